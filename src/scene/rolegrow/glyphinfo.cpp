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

constexpr Colour enough{0, 255, 0}, short_{255, 0, 0};
constexpr int cells = 4;

Action bob()
{
    constexpr double height = 2, seconds = 0.7;
    const double first = visualRandom().integer(0, 1) ? height : -height;
    return forever(sequence({moveBy(seconds, {0, first}), moveBy(seconds, {0, -first}), moveBy(seconds, {0, -first}), moveBy(seconds, {0, first})}));
}

} // namespace

Glyhps_info_ui::Glyhps_info_ui(Node* scene, Glyphs& page, int slot)
    : baseUI("ui_rolegrow/l_glyphs_info_ui", scene), page_(page), glyph_(page.group()[slot - 1]), slot_(slot)
{
    Node& picture = childNode(left(), "Panel_glyphs");
    binding<glyphs_Icon>(childNode(picture, "icon"));
    picture.setMotion(bob());
    changes_ = &createWidget<catapult>(childNode(picture, "ProjectNodeAttri"));
    binding<NeedIcon>(childNode(left(), "need_icon")).prop().onTap([](const Value& id) { rolegrow::equipInfoUI::open({.id = id}); });
    closedBy(panel(), {"Button_close"});
    onClosed([this, &page] {
        while (!results_.empty())
            tellNext();
        page.updateUI();
    });
    child<Widget>(left(), "Button_up_stage").onTap([this] { advance(); });
    child<Widget>(strength(), "Button_strengthen").onTap([this] { strengthen(); });
    for (int cell = 1; cell <= cells; ++cell) {
        binding<Prop_icon_x>(childNode(carving(), format("prop%d", cell))).setTouchEnabled(false);
        child<Widget>(carving(), format("Panel_%d", cell)).onTouch([this, cell](Widget&, TouchPhase phase) {
            if (phase == TouchPhase::Began)
                press(cell);
            else if (phase != TouchPhase::Moved)
                letGo(phase == TouchPhase::Ended);
        });
    }
    SP& glow = childNode(childNode(carving(), "PanelEffectExpBar"), "NodeEffect").add(SP::create("ui_0306"));
    glow.setAnimation(0, "1", true);
    updateUI();
    showScaleEffect(&panel());
}

void Glyhps_info_ui::updateUI()
{
    if (advancing_)
        return;
    refreshCarvedPanel();
    refreshStrengthenPanel();
    refreshOther();
}

void Glyhps_info_ui::tellLater(double seconds, std::function<void()> result)
{
    results_.push_back(std::move(result));
    after(seconds, [this] { tellNext(); });
}

void Glyhps_info_ui::tellNext()
{
    if (results_.empty())
        return;
    const auto result = std::move(results_.front());
    results_.erase(results_.begin());
    result();
}

void Glyhps_info_ui::pulse(std::initializer_list<const char*> labels, Node& panel)
{
    for (const char* label : labels)
        childNode(panel, label).run(sequence({scaleTo(0.2, 1.4), scaleTo(0.2, 1)}));
}

// --- description and next stage ---

void Glyhps_info_ui::refreshOther()
{
    const Value row = glyphRow(glyph_), stone = row["propID"];
    const double have = getHavePropNum(stone), need = row["propNum"].number();
    Label& name = child<Label>(left(), "Text_name");
    name.setText(row["Attributename"].view());
    name.setColour(qualityColour(row["quality"].integer()));
    child<Label>(left(), "Text_desc").setText(row["AttributeDescription"].view());
    childNode(childNode(left(), "Panel_glyphs"), "icon").findAttachment<glyphs_Icon>()->setIcon(glyph_["id"], glyph_["Stage"]);
    Widget& button = child<Widget>(left(), "Button_up_stage");
    const bool last = stone.id() == 0;
    setButtonEnable(button, !last);
    childNode(button, "Image_red").setVisible(!last && have >= need && isCanClickSystemByType(System::GLYPHS_UP_STAGE));
    childNode(left(), "need_icon").setVisible(!last);
    childNode(left(), "Text_last").setVisible(last);
    if (!last)
        childNode(left(), "need_icon").findAttachment<NeedIcon>()->setIcon(stone, have, need);
}

void Glyhps_info_ui::advance()
{
    BUTTON_SOUND();
    const Value row = glyphRow(glyph_);
    if (!isCanClickSystemByType(System::GLYPHS_UP_STAGE))
        return sceneFun.toast(getClickTextByType(System::GLYPHS_UP_STAGE));
    if (getHavePropNum(row["propID"]) < row["propNum"].number())
        return sceneFun.toast("进阶材料不足！");
    page_.sendUpGlyphsStage(slot_);
}

void Glyhps_info_ui::UpGlyphsUpStage(const Value& reply)
{
    advancing_ = true;
    results_.push_back([scene = owner(), glyph = glyph_, props = reply["props"]] { scene->add(make<Glyphs_upStageBox>(scene, glyph, props), LOCAL_ZORDER_SCENE_UI_TOP); });
    SP::playOnce(childNode(childNode(left(), "Panel_glyphs"), "Node_spine_pos"), "ui_0454", "1").onComplete([this] {
        advancing_ = false;
        updateUI();
        tellNext();
    });
}

// --- strengthening ---

void Glyhps_info_ui::refreshStrengthenPanel()
{
    const Value row = glyphRow(glyph_);
    const auto level = glyph_["Attributelevel"].integer(), cap = 2 * page_.owner().data["Lev"].integer();
    const bool top = level >= 2 * static_cast<std::int64_t>(rule("MaxLevel")), capped = !top && level >= cap;
    const double cost = nextLevelPrice(cfg("StrengthenConsume"), level, glyph_["Stage"]);
    const auto value = [&row](std::int64_t at) { return numberText(row["AttributeInitial"].number() + static_cast<double>(at) * row["AttributePlus"].number()); };
    const auto set = [this](const char* name, std::string_view text) { child<Label>(strength(), name).setText(text); };
    set("Text_before_level", format("%d/%d", level, cap));
    set("Text_after_level", format("%d/%d", level + 1, cap));
    set("Text_attr_name", gCon.AttriIdForName(row["AttributeID"].integer()));
    set("Text_before_attr", value(level));
    set("Text_after_attr", value(level + 1));
    set("Text_cost", format("%d", static_cast<std::int64_t>(cost)));
    const bool payable = cost <= gPLAYER.getGold();
    child<Label>(strength(), "Text_cost").setColour(payable ? enough : short_);
    setButtonEnable(child<Widget>(strength(), "Button_strengthen"), payable);
    for (const char* name : {"Button_strengthen", "Text_after_level", "Text_after_attr", "Text_cost", "Sprite_1"})
        childNode(strength(), name).setVisible(!top && !capped);
    for (const char* name : {"Image_42", "Image_42_0"})
        childNode(strength(), name).setVisible(!capped);
    for (const char* name : {"Image_max1", "Image_max2"})
        childNode(strength(), name).setVisible(top);
    childNode(strength(), "Text_capped").setVisible(capped);
}

void Glyhps_info_ui::strengthen()
{
    BUTTON_SOUND();
    ++taps_;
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
    if (nextLevelPrice(cfg("StrengthenConsume"), level, glyph_["Stage"]) > gPLAYER.getGold()) {
        undoStrengthening();
        return sceneFun.toast("金币不足！");
    }
    const Value up = Value::list({0, 0, 0, 0, 0, 0});
    up.set(slot_ - 1, level + 1);
    --taps_;
    strengthening_ = true;
    page_.sendUpGlyphs(up);
}

void Glyhps_info_ui::undoStrengthening()
{
    taps_ = 0;
    strengthening_ = false;
}

void Glyhps_info_ui::upGlyhpsLevel(const roleGrowMainUI::Changes& changes, bool masterRose)
{
    constexpr double later = 1;
    SP::playOnce(childNode(childNode(left(), "Panel_glyphs"), "Node_spine_pos"), "ui_0038", "1_1");
    SP::playOnce(childNode(strength(), "Node_spine_bar_pos"), "ui_0038", "1_2");
    pulse({"Text_before_attr"}, strength());
    if (bannerTime_ == 0) {
        bannerTime_ = 1e-9;
        after(later, [this] { SP::playOnce(childNode(panel(), "Node_success_spine_pos"), "ui_0407", "1"); });
    }
    after(later, [this, changes] {
        for (const auto& [attribute, change] : changes)
            changes_->pushElementAttriNum(attributeLine(attribute, change));
    });
    if (masterRose)
        tellLater(later, [&page = page_] { page.showStrengthMaster(); });
    strengthening_ = false;
    if (taps_ > 0)
        sendStrength();
}

// --- carving ---

double Glyhps_info_ui::carvedExpOf(int level) const { return carvedExp(cfg("CarvedExp"), level, glyph_["Stage"]); }

void Glyhps_info_ui::refreshCarvedPanel()
{
    const bool open = isCanClickSystemByType(System::GLYPHS_CARVED);
    Node &whole = childNode(panel(), "Panel_carved"), &cover = childNode(whole, "Panel_close");
    cover.setVisible(!open);
    carving().setVisible(open);
    if (!open)
        return child<Label>(cover, "Text_level").setText(format("雕纹精雕将在%s", getClickTextByType(System::GLYPHS_CARVED)));
    const Value row = glyphRow(glyph_);
    const int level = static_cast<int>(glyph_["Carvedlevel"].integer());
    const auto set = [this](const std::string& name, std::string_view text) { child<Label>(carving(), name).setText(text); };
    set("Text_carved_level", std::to_string(level));
    set("Text_before", format("%d/%d", level, maxCarved));
    set("Text_after", format("%d/%d", level + 1, maxCarved));
    for (int at = 1; at <= 2; ++at) {
        const auto value = [&](int of) { return numberText(row[format("CarvedInitial%d", at)].number() + of * row[format("CarvedPlus%d", at)].number()); };
        set(format("Text_attr_name%d", at), gCon.AttriIdForName(row[format("CarvedID%d", at)].integer()));
        set(format("Text_before_attr%d", at), value(level));
        set(format("Text_after_attr%d", at), value(level + 1));
    }
    const bool full = level >= maxCarved;
    for (const char* name : {"Text_after", "Text_after_attr1", "Text_after_attr2"})
        childNode(carving(), name).setVisible(!full);
    for (const char* name : {"Image_max1", "Image_max2", "Image_max3"})
        childNode(carving(), name).setVisible(full);
    refreshExpBar();
    for (int cell = 1; cell <= cells; ++cell)
        showInk(cell);
}

void Glyhps_info_ui::refreshExpBar()
{
    const int level = static_cast<int>(glyph_["Carvedlevel"].integer());
    const bool full = level >= maxCarved;
    const double from = carvedExpOf(level), span = full ? 0 : carvedExpOf(level + 1) - from, exp = glyph_["CarvedExp"].number() - from;
    const double percent = span > 0 ? std::clamp(exp / span * 100, 0.0, 100.0) : 100;
    child<Label>(carving(), "Text_progress").setText(full ? "" : format("%d/%d", static_cast<std::int64_t>(exp), static_cast<std::int64_t>(span)));
    LoadingBar& bar = child<LoadingBar>(carving(), "progress_bar");
    bar.setPercent(percent);
    Node& glow = childNode(carving(), "PanelEffectExpBar");
    glow.setSize(bar.width() * percent / 100, glow.height());
}

void Glyhps_info_ui::showInk(int cell)
{
    const std::int64_t ink = inkItems[cell - 1];
    Prop_icon_x& icon = *childNode(carving(), format("prop%d", cell)).findAttachment<Prop_icon_x>();
    const double count = std::max(0.0, getHavePropNum(ink) - (cell == usedCell_ ? fed_ : 0));
    icon.setIcon(ink, count);
    icon.setCountIsVisible(true);
    icon.setGray(count <= 0);
    child<Label>(carving(), format("Text_add_exp%d", cell)).setText(format("+%dEXP", cfg("object", ink)["quantity"].integer()));
}

void Glyhps_info_ui::press(int cell)
{
    held_ = 0;
    usedCell_ = cell;
    fed_ = 0;
    asked_ = false;
    stepTime_ = 0;
    before_ = glyph_.clone();
    wasFull_ = glyph_["Carvedlevel"].integer() >= maxCarved;
    if (getHavePropNum(inkItems[cell - 1]) <= 0)
        return;
    if (wasFull_)
        return sceneFun.toast("精雕等级已满！");
    held_ = cell;
    childNode(carving(), format("prop%d", cell)).setPressScale(1.08);
}

void Glyhps_info_ui::letGo(bool inside)
{
    held_ = 0;
    childNode(carving(), format("prop%d", usedCell_)).setPressScale(1);
    if (glyph_["Carvedlevel"].integer() > before_["Carvedlevel"].integer())
        tellCarved();
    const std::int64_t ink = inkItems[usedCell_ - 1];
    if (getHavePropNum(ink) > 0) {
        asked_ = true;
        if (!wasFull_)
            page_.sendUpGlyphsCarved(ink, fed_, slot_);
    } else if (inside) {
        BUTTON_SOUND();
        rolegrow::equipInfoUI::open({.id = ink, .kind = rolegrow::equipInfoUI::Thing});
    }
}

// Called when the number of an item in the bag has changed. fed_ counts the ink that was used, but that the server has
// not taken from the bag yet. Before the request is sent, a change has another reason, so fed_ stays.
void Glyhps_info_ui::thingsChanged(const Value& push)
{
    if (asked_ && usedCell_ > 0 && push["id"].id() == inkItems[usedCell_ - 1])
        fed_ = 0;
}

void Glyhps_info_ui::update(double dt)
{
    constexpr double step = 0.05, bannerLasts = 3;
    if (bannerTime_ > 0 && (bannerTime_ += dt) > bannerLasts)
        bannerTime_ = 0;
    if (held_ == 0 || (stepTime_ += dt) < step)
        return;
    stepTime_ = 0;
    feed();
}

void Glyhps_info_ui::feed()
{
    constexpr double seconds = 0.3;
    const int cell = held_;
    const std::int64_t ink = inkItems[cell - 1];
    ++fed_;
    Node &icon = childNode(carving(), format("prop%d", cell)), &drop = carving().add(icon.clone(), 3);
    drop.setScale(0.7);
    drop.run(sequence({together({moveTo(seconds, childNode(carving(), "progress_bar").position()), scaleTo(seconds, 0.1)}), [this, &drop] {
                           refreshExpBar();
                           SP::playOnce(childNode(carving(), "Node_up_exp_pos"), "ui_0036", "1_2");
                           drop.remove();
                       }}));
    showInk(cell);
    if (getHavePropNum(ink) <= fed_) {
        held_ = 0;
        sceneFun.toast("没有该物品了！");
    }
    changeCarvedExp(cfg("object", ink)["quantity"].number());
}

void Glyhps_info_ui::changeCarvedExp(double gain)
{
    const Value levels = cfg("CarvedExp");
    const int before = static_cast<int>(glyph_["Carvedlevel"].integer()), now = carvedLevel(levels, glyph_.add("CarvedExp", gain), glyph_["Stage"]);
    if (now <= before)
        return;
    glyph_.set("Carvedlevel", now);
    if (now >= maxCarved) {
        held_ = 0;
        sceneFun.toast("精雕到最高等级了！");
    }
    showUpCarvedEffect();
    updateUI();
}

void Glyhps_info_ui::showUpCarvedEffect()
{
    SP::playOnce(childNode(childNode(left(), "Panel_glyphs"), "Node_spine_pos"), "ui_0038", "1_1");
    SP::playOnce(childNode(childNode(panel(), "Panel_carved"), "Node_spine_bar_pos"), "ui_0038", "1_2");
    SP::playOnce(childNode(carving(), "Node_up_exp_pos"), "ui_0036", "1_1");
    pulse({"Text_before_attr1", "Text_before_attr2"}, carving());
}

// Opens one box for all carving levels that were gained while the finger was down.
void Glyhps_info_ui::tellCarved()
{
    constexpr double boxComes = 0.5;
    tellLater(boxComes, [scene = owner(), glyph = glyph_, &page = page_] {
        scene->add(make<Glyphs_Carved_box>(scene, glyph, [&page] { page.showMaster(); }), LOCAL_ZORDER_SCENE_UI_TOP);
    });
}

void Glyhps_info_ui::undoCarving()
{
    fed_ = 0;
    for (const char* field : {"Carvedlevel", "CarvedExp"})
        if (before_.has(field))
            glyph_.set(field, before_[field]);
}
