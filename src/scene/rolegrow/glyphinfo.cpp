/*
 * Runs the box for one glyph: it turns taps and presses into requests and shows what the replies
 * changed. Requests go out through the page, which stores accepted changes in the role's record.
 * glyph_ refers to that same record, so the refresh methods find the new values there. Carving
 * runs ahead of the server: it changes the record while the finger is down, and a refusal puts the
 * old values back. Result boxes wait in the queue results_, which effects, timers and the closing
 * of this box empty from the front.
 */
#include "scene/rolegrow/glyphinfo.h"

#include "common/spine.h"
#include "common/systems.h"
#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "rules/glyphs.h"
#include "rules/systems.h"
#include "scene/common/catapult/catapult.h"
#include "scene/common/items/prop_icon_x.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/rolegrow/glyphboxes.h"
#include "scene/rolegrow/glyphs.h"
#include "scene/rolegrow/glyphsicon.h"
#include "scene/scenefun.h"
#include "tools/formulatools.h"
#include "tools/soundtools.h"

#include "base/number.h"
#include "base/random.h"

using namespace glyphs;
using System = OPEN_SYSTEM_LEVEL_TYPE;

namespace {

constexpr Colour enough{0, 255, 0}, tooFew{255, 0, 0};
constexpr int cellCount = 4;

// The four moves add up to zero, for example +2, -2, -2, +2, so the endless loop does not drift
// and repeats every 2.8 seconds. A random draw decides whether the first move is positive or
// negative.
Action floatAction()
{
    constexpr double height = 2, seconds = 0.7;
    const double first = visualRandom().integer(0, 1) ? height : -height;
    return forever(sequence({moveBy(seconds, {0, first}), moveBy(seconds, {0, -first}), moveBy(seconds, {0, -first}),
        moveBy(seconds, {0, first})}));
}

} // namespace

// Slots are numbered from 1, while the group's list starts at 0. The icons must be bound before
// updateUI(), because the refresh methods look them up with findAttachment().
Glyhps_info_ui::Glyhps_info_ui(Node* scene, Glyphs& page, int slot)
    : baseUI("ui_rolegrow/l_glyphs_info_ui", scene), page_(page), glyph_(page.group()[slot - 1]), slot_(slot)
{
    Node& picture = childNode(leftPanel(), "Panel_glyphs");
    binding<glyphs_Icon>(childNode(picture, "icon"));
    picture.setMotion(floatAction());
    changeNotices_ = &createWidget<catapult>(childNode(picture, "ProjectNodeAttri"));
    binding<NeedIcon>(childNode(leftPanel(), "need_icon")).prop().onTap([](const Value& id) {
        rolegrow::equipInfoUI::open({.id = id});
    });
    closedBy(panel(), {"Button_close"});
    // Results whose effect or timer has not ended yet are shown now, or closing would swallow
    // them.
    onClosed([this, &page] {
        while (!results_.empty())
            showNextResult();
        page.updateUI();
    });
    child<Widget>(leftPanel(), "Button_up_stage").onTap([this] { requestNextStage(); });
    child<Widget>(strengthenPanel(), "Button_strengthen").onTap([this] { strengthen(); });
    for (int cell = 1; cell <= cellCount; ++cell) {
        binding<Prop_icon_x>(childNode(carvingPanel(), format("prop%d", cell))).setTouchEnabled(false);
        child<Widget>(carvingPanel(), format("Panel_%d", cell)).onTouch([this, cell](Widget&, TouchPhase phase) {
            // Moving the finger does not end a press. Any other phase after Began does, but only
            // Ended counts as lifted inside the cell.
            if (phase == TouchPhase::Began)
                press(cell);
            else if (phase != TouchPhase::Moved)
                endPress(phase == TouchPhase::Ended);
        });
    }
    SP& glow = childNode(childNode(carvingPanel(), "PanelEffectExpBar"), "NodeEffect").add(SP::create("ui_0306"));
    glow.setAnimation(0, "1", true);
    updateUI();
    showScaleEffect(&panel());
}

void Glyhps_info_ui::updateUI()
{
    // While the effect for a new stage plays, the record already holds the new stage and levels of
    // 0. Skipping the refresh keeps the old values on screen until UpGlyphsUpStage() calls this
    // again.
    if (isAdvancing_)
        return;
    refreshCarvedPanel();
    refreshStrengthenPanel();
    refreshOther();
}

void Glyhps_info_ui::showResultLater(double seconds, std::function<void()> result)
{
    // The timer is not tied to this result: it shows the oldest one in the queue. Each entry comes
    // with one timer or effect, so all get their turn.
    results_.push_back(std::move(result));
    after(seconds, [this] { showNextResult(); });
}

void Glyhps_info_ui::showNextResult()
{
    if (results_.empty())
        return;
    // The entry leaves the queue before it is called, so a result that itself changes the queue
    // cannot run twice.
    const auto result = std::move(results_.front());
    results_.erase(results_.begin());
    result();
}

void Glyhps_info_ui::pulseLabels(std::initializer_list<const char*> labels, Node& panel)
{
    for (const char* label : labels)
        childNode(panel, label).run(sequence({scaleTo(0.2, 1.4), scaleTo(0.2, 1)}));
}

// --- description and next stage ---

void Glyhps_info_ui::refreshOther()
{
    const Value row = glyphRow(glyph_), stone = row["propID"];
    const double have = getHavePropNum(stone), need = row["propNum"].number();
    Label& name = child<Label>(leftPanel(), "Text_name");
    name.setText(row["Attributename"].view());
    name.setColour(qualityColour(row["quality"].integer()));
    child<Label>(leftPanel(), "Text_desc").setText(row["AttributeDescription"].view());
    childNode(childNode(leftPanel(), "Panel_glyphs"), "icon")
        .findAttachment<glyphs_Icon>()
        ->setIcon(glyph_["id"], glyph_["Stage"]);
    Widget& button = child<Widget>(leftPanel(), "Button_up_stage");
    // A stone id of 0 marks the last stage. There is no price then, so the button is disabled and
    // a text takes the place of the stone's icon.
    const bool last = stone.id() == 0;
    setButtonEnable(button, !last);
    childNode(button, "Image_red").setVisible(!last && have >= need && isCanClickSystemByType(System::GLYPHS_UP_STAGE));
    childNode(leftPanel(), "need_icon").setVisible(!last);
    childNode(leftPanel(), "Text_last").setVisible(last);
    if (!last)
        childNode(leftPanel(), "need_icon").findAttachment<NeedIcon>()->setIcon(stone, have, need);
}

void Glyhps_info_ui::requestNextStage()
{
    if (isAdvancing_) // the new stage and its price are not shown yet
        return;
    BUTTON_SOUND();
    const Value row = glyphRow(glyph_);
    if (!isCanClickSystemByType(System::GLYPHS_UP_STAGE))
        return sceneFun.toast(getClickTextByType(System::GLYPHS_UP_STAGE));
    if (getHavePropNum(row["propID"]) < row["propNum"].number())
        return sceneFun.toast("进阶材料不足！");
    unsentTaps_ = 0; // otherwise, these taps would strengthen the new stage
    page_.sendUpGlyphsStage(slot_);
}

void Glyhps_info_ui::UpGlyphsUpStage(const Value& reply)
{
    isAdvancing_ = true;
    // This result has no timer. It is queued before the effect starts, so closing the box during
    // the effect still shows it.
    results_.push_back([scene = owner(), glyph = glyph_, props = reply["props"]] {
        scene->add(make<Glyphs_upStageBox>(scene, glyph, props), LOCAL_ZORDER_SCENE_UI_TOP);
    });
    SP::playOnce(childNode(childNode(leftPanel(), "Panel_glyphs"), "Node_spine_pos"), "ui_0454", "1").onComplete([this] {
        // Must be cleared first, or updateUI() would return without refreshing.
        isAdvancing_ = false;
        updateUI();
        showNextResult();
    });
}

// --- strengthening ---

void Glyhps_info_ui::refreshStrengthenPanel()
{
    const Value row = glyphRow(glyph_);
    // The cap is twice the role's level, so a role at level 30 can take a glyph to 60. A glyph at
    // twice MaxLevel counts as top and not as capped, so the two states exclude each other.
    const auto level = glyph_["Attributelevel"].integer(), cap = 2 * page_.owner().data["Lev"].integer();
    const bool top = level >= 2 * static_cast<std::int64_t>(rule("MaxLevel")), capped = !top && level >= cap;
    const double cost = nextLevelPrice(cfg("StrengthenConsume"), level, glyph_["Stage"]);
    // The attribute grows evenly with the level. With AttributeInitial 100 and AttributePlus 5,
    // level 3 gives 115 and level 4 gives 120.
    const auto value = [&row](std::int64_t at) {
        return numberText(row["AttributeInitial"].number() + static_cast<double>(at) * row["AttributePlus"].number());
    };
    const auto set = [this](const char* name, std::string_view text) {
        child<Label>(strengthenPanel(), name).setText(text);
    };
    set("Text_before_level", format("%d/%d", level, cap));
    set("Text_after_level", format("%d/%d", level + 1, cap));
    set("Text_attr_name", gCon.AttriIdForName(row["AttributeID"].integer()));
    set("Text_before_attr", value(level));
    set("Text_after_attr", value(level + 1));
    set("Text_cost", format("%d", static_cast<std::int64_t>(cost)));
    const bool payable = cost <= gPLAYER.getGold();
    child<Label>(strengthenPanel(), "Text_cost").setColour(payable ? enough : tooFew);
    setButtonEnable(child<Widget>(strengthenPanel(), "Button_strengthen"), payable);
    for (const char* name : {"Button_strengthen", "Text_after_level", "Text_after_attr", "Text_cost", "Sprite_1"})
        childNode(strengthenPanel(), name).setVisible(!top && !capped);
    for (const char* name : {"Image_42", "Image_42_0"})
        childNode(strengthenPanel(), name).setVisible(!capped);
    for (const char* name : {"Image_max1", "Image_max2"})
        childNode(strengthenPanel(), name).setVisible(top);
    childNode(strengthenPanel(), "Text_capped").setVisible(capped);
}

void Glyhps_info_ui::strengthen()
{
    if (isAdvancing_)
        return;
    BUTTON_SOUND();
    // While a request is pending, the tap is only counted, and upGlyhpsLevel() sends it after the
    // reply. Three quick taps thus become three requests in a row.
    ++unsentTaps_;
    if (!strengthening_)
        sendStrength();
}

// Strengthens the glyph by one level. While a request is pending, further taps are only counted. The next request is
// sent after the reply.
void Glyhps_info_ui::sendStrength()
{
    const auto level = glyph_["Attributelevel"].integer();
    if (level >= 2 * page_.owner().data["Lev"].integer())
        return undoStrengthening();
    // Giving up also drops the remaining taps, so the message appears once and not once per tap.
    if (nextLevelPrice(cfg("StrengthenConsume"), level, glyph_["Stage"]) > gPLAYER.getGold()) {
        undoStrengthening();
        return sceneFun.toast("金币不足！");
    }
    // The request lists a new level for each slot, and 0 means unchanged. Slot 3 at level 7 gives
    // 0, 0, 8, 0, 0, 0.
    const Value up = Value::list({0, 0, 0, 0, 0, 0});
    up.set(slot_ - 1, level + 1);
    --unsentTaps_;
    strengthening_ = true;
    page_.sendUpGlyphs(up);
}

// The page also calls this after a refusal. If strengthening_ stayed set, strengthen() would go on
// counting taps without sending them.
void Glyhps_info_ui::undoStrengthening()
{
    unsentTaps_ = 0;
    strengthening_ = false;
}

void Glyhps_info_ui::upGlyhpsLevel(const roleGrowMainUI::Changes& changes, bool masterRose)
{
    constexpr double noticeDelay = 1;
    SP::playOnce(childNode(childNode(leftPanel(), "Panel_glyphs"), "Node_spine_pos"), "ui_0038", "1_1");
    SP::playOnce(childNode(strengthenPanel(), "Node_spine_bar_pos"), "ui_0038", "1_2");
    pulseLabels({"Text_before_attr"}, strengthenPanel());
    if (bannerSeconds_ == 0) {
        // Any value above 0 starts the clock in update(). Until it passes 3 seconds and returns to
        // 0, further replies start no second banner.
        bannerSeconds_ = 1e-9;
        after(noticeDelay, [this] { SP::playOnce(childNode(panel(), "Node_success_spine_pos"), "ui_0407", "1"); });
    }
    after(noticeDelay, [this, changes] {
        for (const auto& [attribute, change] : changes)
            changeNotices_->pushElementAttriNum(attributeLine(attribute, change));
    });
    if (masterRose)
        showResultLater(noticeDelay, [&page = page_] { page.showStrengthMaster(); });
    // Cleared before sendStrength(), which sets it again if it sends. The page has stored the new
    // level by now, so the next request builds on it.
    strengthening_ = false;
    if (unsentTaps_ > 0)
        sendStrength();
}

// --- carving ---

double Glyhps_info_ui::carvedExpOf(int level) const { return carvedExp(cfg("CarvedExp"), level, glyph_["Stage"]); }

void Glyhps_info_ui::refreshCarvedPanel()
{
    const bool open = isCanClickSystemByType(System::GLYPHS_CARVED);
    Node &section = childNode(panel(), "Panel_carved"), &cover = childNode(section, "Panel_close");
    cover.setVisible(!open);
    carvingPanel().setVisible(open);
    if (!open)
        return child<Label>(cover, "Text_level").setText(format("雕纹精雕将在%s", getClickTextByType(System::GLYPHS_CARVED)));
    const Value row = glyphRow(glyph_);
    const int level = static_cast<int>(glyph_["Carvedlevel"].integer());
    const auto set = [this](const std::string& name, std::string_view text) {
        child<Label>(carvingPanel(), name).setText(text);
    };
    set("Text_carved_level", std::to_string(level));
    set("Text_before", format("%d/%d", level, maxCarved));
    set("Text_after", format("%d/%d", level + 1, maxCarved));
    for (int at = 1; at <= 2; ++at) {
        const auto value = [&](int atLevel) {
            return numberText(row[format("CarvedInitial%d", at)].number()
                + atLevel * row[format("CarvedPlus%d", at)].number());
        };
        set(format("Text_attr_name%d", at), gCon.AttriIdForName(row[format("CarvedID%d", at)].integer()));
        set(format("Text_before_attr%d", at), value(level));
        set(format("Text_after_attr%d", at), value(level + 1));
    }
    const bool full = level >= maxCarved;
    for (const char* name : {"Text_after", "Text_after_attr1", "Text_after_attr2"})
        childNode(carvingPanel(), name).setVisible(!full);
    for (const char* name : {"Image_max1", "Image_max2", "Image_max3"})
        childNode(carvingPanel(), name).setVisible(full);
    refreshExpBar();
    for (int cell = 1; cell <= cellCount; ++cell)
        showInk(cell);
}

void Glyhps_info_ui::refreshExpBar()
{
    const int level = static_cast<int>(glyph_["Carvedlevel"].integer());
    const bool full = level >= maxCarved;
    // CarvedExp is a running total, so the bar shows only the part gained since this level began.
    // If this level starts at 100, the next at 250 and the total is 160, the text is 60/150 and
    // the bar stands at 40 percent. At the highest level the span is 0, and the bar is full.
    const double from = carvedExpOf(level), span = full ? 0 : carvedExpOf(level + 1) - from;
    const double exp = glyph_["CarvedExp"].number() - from;
    const double percent = span > 0 ? std::clamp(exp / span * 100, 0.0, 100.0) : 100;
    child<Label>(carvingPanel(), "Text_progress")
        .setText(full ? "" : format("%d/%d", static_cast<std::int64_t>(exp), static_cast<std::int64_t>(span)));
    LoadingBar& bar = child<LoadingBar>(carvingPanel(), "progress_bar");
    bar.setPercent(percent);
    Node& glow = childNode(carvingPanel(), "PanelEffectExpBar");
    glow.setSize(bar.width() * percent / 100, glow.height());
}

void Glyhps_info_ui::showInk(int cell)
{
    const std::int64_t ink = inkItems[cell - 1];
    Prop_icon_x& icon = *childNode(carvingPanel(), format("prop%d", cell)).findAttachment<Prop_icon_x>();
    // The bag still counts the ink used in this press, so that is subtracted, but only for the
    // cell it came from. With 10 in the bag and 3 used, 7 are shown.
    const double count = std::max(0.0, getHavePropNum(ink) - (cell == lastCell_ ? usedInk_ : 0));
    icon.setIcon(ink, count);
    icon.setCountIsVisible(true);
    icon.setGray(count <= 0);
    child<Label>(carvingPanel(), format("Text_add_exp%d", cell))
        .setText(format("+%dEXP", cfg("object", ink)["quantity"].integer()));
}

// The state is reset before the early returns, because endPress() also follows a press that uses
// no ink. On those returns pressedCell_ stays 0, so update() does nothing.
void Glyhps_info_ui::press(int cell)
{
    pressedCell_ = 0;
    lastCell_ = cell;
    usedInk_ = 0;
    carvingSent_ = false;
    secondsSinceInk_ = 0;
    // This has to be a clone. A plain reference would change along with the record, and nothing
    // could be undone.
    glyphBeforePress_ = glyph_.clone();
    wasFull_ = glyph_["Carvedlevel"].integer() >= maxCarved;
    if (getHavePropNum(inkItems[cell - 1]) <= 0)
        return;
    if (wasFull_)
        return sceneFun.toast("精雕等级已满！");
    pressedCell_ = cell;
    childNode(carvingPanel(), format("prop%d", cell)).setPressScale(1.08);
}

void Glyhps_info_ui::endPress(bool inside)
{
    pressedCell_ = 0;
    childNode(carvingPanel(), format("prop%d", lastCell_)).setPressScale(1);
    if (glyph_["Carvedlevel"].integer() > glyphBeforePress_["Carvedlevel"].integer())
        showCarvedResult();
    const std::int64_t ink = inkItems[lastCell_ - 1];
    // Ink used in this press still counts in the bag, so using up the last one leads to the
    // request as well. The item's box opens only if there was no ink, and only if the finger was
    // lifted inside.
    if (getHavePropNum(ink) > 0) {
        carvingSent_ = true;
        if (!wasFull_)
            page_.sendUpGlyphsCarved(ink, usedInk_, slot_);
    } else if (inside) {
        BUTTON_SOUND();
        rolegrow::equipInfoUI::open({.id = ink, .kind = rolegrow::equipInfoUI::Item});
    }
}

// Called when the number of an item in the bag has changed. `usedInk_` counts the ink that was used, but that the
// server has not removed from the bag yet. If the number of this ink changes after the request was sent, the server has
// removed it. Earlier changes have other causes.
void Glyhps_info_ui::handleItemChange(const Value& push)
{
    if (carvingSent_ && lastCell_ > 0 && push["id"].id() == inkItems[lastCell_ - 1])
        usedInk_ = 0;
}

void Glyhps_info_ui::update(double dt)
{
    constexpr double step = 0.05, bannerDuration = 3;
    if (bannerSeconds_ > 0 && (bannerSeconds_ += dt) > bannerDuration)
        bannerSeconds_ = 0;
    // Time adds up only while a cell is pressed. It restarts at 0 without keeping the rest, so a
    // frame uses at most one ink: frames of 0.03 seconds give one every 0.06 seconds.
    if (pressedCell_ == 0 || (secondsSinceInk_ += dt) < step)
        return;
    secondsSinceInk_ = 0;
    useInk();
}

void Glyhps_info_ui::useInk()
{
    constexpr double seconds = 0.3;
    const int cell = pressedCell_;
    const std::int64_t ink = inkItems[cell - 1];
    ++usedInk_;
    Node &icon = childNode(carvingPanel(), format("prop%d", cell)), &drop = carvingPanel().add(icon.clone(), 3);
    drop.setScale(0.7);
    const Vec2 progressBar = childNode(carvingPanel(), "progress_bar").position();
    // Unless a level is gained, the bar catches up only when the drop arrives, 0.3 seconds after
    // the ink was counted.
    drop.run(sequence({together({moveTo(seconds, progressBar), scaleTo(seconds, 0.1)}), [this, &drop] {
        refreshExpBar();
        SP::playOnce(childNode(carvingPanel(), "Node_up_exp_pos"), "ui_0036", "1_2");
        drop.remove();
    }}));
    showInk(cell);
    // This ink was the last one. Further use stops here, but the ink itself still counts, so its
    // experience is added below.
    if (getHavePropNum(ink) <= usedInk_) {
        pressedCell_ = 0;
        sceneFun.toast("没有该物品了！");
    }
    changeCarvedExp(cfg("object", ink)["quantity"].number());
}

void Glyhps_info_ui::changeCarvedExp(double gain)
{
    const Value levels = cfg("CarvedExp");
    const int before = static_cast<int>(glyph_["Carvedlevel"].integer());
    // The level is worked out from the whole total and not stepped by one, so a single ink can
    // raise it by several levels.
    const int now = carvedLevel(levels, glyph_.add("CarvedExp", gain), glyph_["Stage"]);
    if (now <= before)
        return;
    glyph_.set("Carvedlevel", now);
    // Clearing pressedCell_ stops update() from using more ink, although the finger is still down.
    if (now >= maxCarved) {
        pressedCell_ = 0;
        sceneFun.toast("精雕到最高等级了！");
    }
    showUpCarvedEffect();
    updateUI();
}

void Glyhps_info_ui::showUpCarvedEffect()
{
    SP::playOnce(childNode(childNode(leftPanel(), "Panel_glyphs"), "Node_spine_pos"), "ui_0038", "1_1");
    SP::playOnce(childNode(childNode(panel(), "Panel_carved"), "Node_spine_bar_pos"), "ui_0038", "1_2");
    SP::playOnce(childNode(carvingPanel(), "Node_up_exp_pos"), "ui_0036", "1_1");
    pulseLabels({"Text_before_attr1", "Text_before_attr2"}, carvingPanel());
}

// Opens one box for all carving levels that were gained while the finger was down.
void Glyhps_info_ui::showCarvedResult()
{
    constexpr double boxDelay = 0.5;
    // The callback given to the box runs showMaster(), which does nothing unless a reply has
    // raised the carving master.
    showResultLater(boxDelay, [scene = owner(), glyph = glyph_, &page = page_] {
        scene->add(make<Glyphs_Carved_box>(scene, glyph, [&page] { page.showMaster(); }), LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

// Since glyph_ refers to the role's record, this corrects the record too. The page refreshes the
// display right after the call.
void Glyhps_info_ui::undoCarving()
{
    usedInk_ = 0;
    for (const char* field : {"Carvedlevel", "CarvedExp"})
        if (glyphBeforePress_.has(field))
            glyph_.set(field, glyphBeforePress_[field]);
}
