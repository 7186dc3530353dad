/*
 * Shows the rows of talents of one role and lets the player read, learn and reset them. A row
 * draws itself from the role's data and passes taps to the page, which opens or closes
 * descriptions and sends the requests. The answers come back through receive(), which plays an
 * effect on the row and then refreshes the screen. The page keeps at most one description open,
 * and isResizing_ blocks further openings and closings while a row changes its height. updateUI()
 * must have built the rows before the page can reach them.
 */
#include "scene/rolegrow/talent.h"

#include "common/richtext.h"
#include "common/spine.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/scroll.h"
#include "progress/skilltexts.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/base/messageboxes.h"
#include "scene/base/promptbox.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include <cmath>

namespace {

constexpr int iconCount = 3;
// nextOpenDelay must stay longer than resizeSeconds (about 0.27), because a description that
// replaces another one may only open when the old one has finished closing.
constexpr double resizeSeconds = 8.0 / 30, discSeconds = 0.5, nextOpenDelay = 0.75;
constexpr Colour lockedColour{255, 82, 82};

// The first talent of a row decides the level for the whole row. cell() counts from 1.
std::int64_t unlockLevel(const Value& ids) { return cfg("talent", cell(ids, 1))["unlocklev"].integer(); }

// Makes a widget inside the scrolling list react to taps. If the finger moves up or down, the list scrolls instead.
// `pressedScale` is the scale of the widget while it is pressed.
void onListTap(Widget& widget, double pressedScale, std::function<void()> tapped)
{
    constexpr double maxMovement = 10;
    // The widget must not keep the touch to itself, or the list could not scroll when the finger
    // starts on it.
    widget.setSwallows(false);
    widget.onTouch([pressedScale, tapped = std::move(tapped)](Widget& sender, TouchPhase phase) {
        if (phase == TouchPhase::Moved)
            return;
        // Any phase other than Began and Moved restores the size, so a cancelled touch does not
        // leave the widget scaled.
        sender.setPressScale(phase == TouchPhase::Began ? pressedScale : 1);
        if (phase != TouchPhase::Ended)
            return;
        BUTTON_SOUND();
        // Only vertical movement counts. A finger lifted 12 units above its start has scrolled the
        // list, so `tapped` is not called; at 10 units it still is.
        if (std::abs(sender.lastTouch().position.y - sender.lastTouch().start.y) <= maxMovement)
            tapped();
    });
}

void setEnabledAndGrey(Widget& button, bool usable)
{
    button.setEnabled(usable);
    button.setGrey(!usable);
    button.setDescendantsGrey(!usable);
}

} // namespace

Value studiedTalent(const GrowRole& role, int row) { return cell(role.data["StudiedTalent"], row); }

// The three lists of the row run in parallel: entry `at` of each belongs to the same attribute. A
// rate other than 0 takes precedence over the plain amount.
std::vector<std::string> talentBonuses(const Value& row)
{
    std::vector<std::string> lines;
    const Value types = row["addAttriType"];
    for (int at = 1; at <= valueCount(types); ++at) {
        const std::int64_t id = cell(types, at).id();
        const double share = cell(row["addAttriRate"], at).number();
        const Value plain = cell(row["addAttri"], at);
        const std::string plainAmount = plain.missing() ? "" : getAttrValueStringById(id, plain.number());
        // Rounds instead of truncating, because 0.29 * 100 is slightly below 29 in floating point
        // and would otherwise be shown as 28%.
        const std::string amount = share != 0 ? format("%d%%", std::lround(share * 100)) : plainAmount;
        lines.push_back(format("增加 %s %s", gCon.AttriIdForName(id), amount));
    }
    return lines;
}

// The order of the checks decides the answer. A free reset ignores both the daily limit and the
// price, and a player who has reached the limit is told so even if the diamonds would not suffice
// either. With a limit of 2, a BuyCount of 2 already gives NoMoreToday; a balance equal to the
// price is enough for Paid.
TalentReset nextTalentReset()
{
    const Value resets = gROLEDATA["DataBuff"]["Talent"];
    if (resets["FreeBuyCount"].integer() == 0)
        return TalentReset::Free;
    if (resets["BuyCount"].number() >= gPLAYER.getVipValue()["dailytalentresetcount"].number())
        return TalentReset::NoMoreToday;
    return gPLAYER.getKeJin() >= rule("resetTalentCost") ? TalentReset::Paid : TalentReset::TooPoor;
}

// --- a row ---

Node& talentItem::icon(int place) const { return childNode(list(), format("TalentIcon_%d", place)); }

// Does the work that is needed once per row. It also binds the icons that updateUI() later looks
// up and uses without a check, so it has to run before the first updateUI().
void talentItem::onAttach()
{
    for (int place = 1; place <= iconCount; ++place) {
        const Value id = cell(ids_, place);
        talentIcon& shown = binding<talentIcon>(icon(place));
        shown.setInfo(id);
        childNode(list(), format("SpriteDisc_%d", place)).setVisible(id.id() != 0);
        onListTap(shown.item(), 1.08, [this, id] { page_.toggle(*this, id); });
    }
    child<Label>(list(), "TextStudyConditions").setText(format("LV.%d", unlockLevel(ids_)));
    // selected_ is read when the button is tapped, not now, so the request carries the choice of
    // that moment.
    onListTap(child<Widget>(list(), "ButtonStudy"), 1, [this] { page_.study(*this, selected_); });
    onListTap(child<Widget>(list(), "ButtonReset"), 1, [this] { page_.askForReset(*this); });
    onListTap(child<Widget>(getChildByName("PanelInfo"), "ButtonUp"), 1, [this] { page_.hideDesc(*this); });
}

void talentItem::updateUI()
{
    const bool reached = page_.shownRole().data["Lev"].integer() >= unlockLevel(ids_);
    const Value studied = studiedTalent(page_.shownRole(), index_);
    // A talent counts as learnt only if the role has also reached the level of the row. Below that
    // level the row shows a disabled study button, whatever the data contains.
    const bool learnt = reached && studied.id() != 0, free = nextTalentReset() == TalentReset::Free;
    const auto visible = [this](bool shown, std::initializer_list<const char*> names) {
        for (const char* name : names)
            childNode(list(), name).setVisible(shown);
    };
    visible(!learnt, {"ButtonStudy"});
    visible(learnt, {"ButtonReset"});
    // The price appears for every state other than Free, so it also stays visible when the limit
    // is reached or the player cannot pay.
    visible(learnt && !free, {"Image_NumBg", "Sprite_TokenBg", "TextTokenNum"});
    visible(learnt && free, {"SpriteFreeIcon"});
    child<Label>(list(), "TextTokenNum").setText(format("%d", static_cast<int>(rule("resetTalentCost"))));
    // Needs an open description, not just a selected talent. After a tap that first has to close
    // another description, the button therefore stays grey until the new text opens.
    setEnabledAndGrey(child<Widget>(list(), "ButtonStudy"), reached && !describedTalent_.missing());
    setEnabledAndGrey(child<Widget>(list(), "ButtonReset"), reached);
    child<Label>(list(), "TextStudyConditions").setColour(reached ? Colour() : lockedColour);
    for (int place = 1; place <= iconCount; ++place) {
        talentIcon& shown = *icon(place).findAttachment<talentIcon>();
        const Value id = cell(ids_, place);
        // In a row that is unlocked but has no learnt talent, all icons keep their colours. Once
        // one is learnt, the others turn grey.
        shown.setGrayEnable(!reached || (learnt && id.id() != studied.id()));
        shown.setIsSelect(!selected_.missing() && selected_.id() == id.id());
        // The formatted names are temporaries. They live until the end of this statement, so the
        // pointers stay valid during the call.
        visible(!reached && id.id() != 0, {format("ChainA%d", place).c_str(), format("ChainB%d", place).c_str()});
    }
}

void talentItem::setSelected(const Value& id)
{
    selected_ = id;
    updateUI();
}

void talentItem::setShownTalent(const Value& id)
{
    describedTalent_ = id;
    updateUI();
}

// The height of the panel is the sum of the part above the text, the text itself, a gap and the
// bonus lines with their foot. Two bonuses move y from 14 to 70, so a text 60 high needs 138 below
// the upper part.
Node& talentItem::fillDescription(const Value& id)
{
    constexpr double font = 20, line = 28, gap = 8, foot = 14;
    const Value row = cfg("talent", id), colour = row["namecolor"];
    Node &info = getChildByName("PanelInfo"), &sheet = childNode(info, "PanelDesc");
    Node& place = childNode(sheet, "TextDesc");
    Label& name = child<Label>(sheet, "TextName");
    name.setText(row["name"].toText());
    name.setColour({static_cast<int>(colour[0].integer()), static_cast<int>(colour[1].integer()),
        static_cast<int>(colour[2].integer())});
    place.removeChildren();
    const Ref<richText> text = richText::create(font, {}, {place.width(), 0}, std::floor(font * 0.3));
    text->setStringWithKeyword(row["des"].view(), colouredWords("talentdescolor"));
    text->adaptHeight();
    // Anchors the text at its top left corner and puts it at the top edge of its place, so longer
    // texts grow downwards.
    text->setAnchor(0, 1);
    text->setPosition(0, place.height());
    place.add(text);

    // This tag marks the copied bonus lines, so that the next description can remove them without
    // touching the template they are cloned from.
    constexpr int added = 0x7a1;
    info.removeChildren(added);
    double y = foot;
    std::vector<std::string> bonuses = talentBonuses(row);
    std::ranges::reverse(bonuses); // the lines are added from the bottom up
    for (const std::string& bonus : bonuses) {
        const Ref<Node> bonusRow = childNode(info, "PanelAddAttriItem").clone();
        bonusRow->setTag(added);
        bonusRow->setVisible(true);
        bonusRow->setY(y);
        child<Label>(*bonusRow, "Text").setText(bonus);
        info.add(bonusRow);
        y += line;
    }
    const double above = info.height() - place.y();
    info.setSize(info.width(), above + text->height() + gap + y);
    info.relayout();
    info.setVisible(true);
    return info;
}

// The middle disc turns against the other two. The turns are relative, so the 100 degrees of
// closing cancel the -100 of opening.
void talentItem::rotateDiscs(double degrees)
{
    for (int disc = 1; disc <= iconCount; ++disc)
        childNode(list(), format("SpriteDisc_%d", disc)).run(rotateBy(discSeconds, disc == 2 ? -degrees : degrees));
}

void talentItem::flashAll(std::string_view animation) const
{
    for (int place = 1; place <= iconCount; ++place)
        if (icon(place).visible())
            SP::playOnce(childNode(icon(place), "NodeEffect"), "ui_0289", animation, {}, 10);
}

// `done` is tied to the end of the animation. It is not called if the row does not contain the
// talent.
void talentItem::flashOne(const Value& id, std::string_view animation, std::function<void()> done) const
{
    for (int place = 1; place <= iconCount; ++place)
        if (cell(ids_, place).id() == id.id())
            if (SP& light = SP::playOnce(childNode(icon(place), "NodeEffect"), "ui_0289", animation, {}, 10); done)
                light.onComplete(done);
}

// --- the page ---

talent::talent(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_talent", screen) { setUpdating(true); }

ListView& talent::list() const { return part<ListView>("ListView"); }

void talent::updateUI()
{
    // Stores the new key and compares it with the old one in one step. The rows are rebuilt only
    // for another role; otherwise they are just refreshed, which keeps the open description and
    // the scroll position.
    if (const std::string roleKey = role().uid() + "/" + role().roleId().toText();
        std::exchange(shownRoleKey_, roleKey) != roleKey)
        build();
    for (talentItem* row : rows_)
        row->updateUI();
}

void talent::handlePageLeft() { shownRoleKey_.clear(); } // when the page opens again, all descriptions are closed

void talent::build()
{
    list().removeItems();
    // These are plain pointers to the rows in the list, so they have to go together with the
    // items.
    rows_.clear();
    // A row that is removed during its animation may never reach the step that clears this flag,
    // and taps would then stay blocked.
    isResizing_ = false;
    const Value row = role().row();
    // Reading stops at the first missing field, so the numbering must have no holes. A row without
    // talents needs an empty field.
    for (int at = 1; row.has(format("talent%d", at)); ++at) {
        const Value ids = row[format("talent%d", at)];
        const Ref<Widget> item = makeWidget<talentItem>(*this, ids, at);
        if (ids.empty()) // an empty row is hidden, but keeps its place
            item->setVisible(false);
        else
            rows_.push_back(item->findAttachment<talentItem>());
        list().push(item);
    }
    list().jumpToTop();
}

void talent::update(double)
{
    // The inner container is at lowestY when the list is scrolled to its top, and at 0 when it is
    // at the bottom. With a list 500 high and a content of 800, "top" shows above -299 and
    // "bottom" below -1.
    constexpr double tolerance = 1;
    const double lowestY = list().height() - list().inner().height();
    part("top").setVisible(list().inner().y() > lowestY + tolerance);
    part("bottom").setVisible(list().inner().y() < -tolerance);
}

void talent::toggle(talentItem& row, const Value& id)
{
    if (isResizing_)
        return;
    // Must be read before unSelectAllItem(), which clears it.
    const bool wasOpen = !row.shownTalent().missing() && row.shownTalent().id() == id.id();
    unSelectAllItem();
    if (wasOpen)
        return;
    row.setSelected(id);
    const auto open = [this, &row, id] {
        // The state may have changed during the delay: another talent may have been tapped, or a
        // second tap on this one may have opened it already.
        if (!isResizing_ && row.shownTalent().missing() && row.selected().id() == id.id())
            showDesc(row, id);
    };
    // isResizing_ is set here only if unSelectAllItem() has just started to close a description.
    // The new one then waits for it.
    row.node().after(isResizing_ ? nextOpenDelay : 0, open);
}

void talent::unSelectAllItem()
{
    for (talentItem* row : rows_) {
        row->setSelected({});
        hideDesc(*row);
    }
}

// The text has to be filled in first, because its panel gives the height the row grows to. Setting
// the shown talent then enables the study button.
void talent::showDesc(talentItem& row, const Value& id)
{
    UI_PAGECHANGE_SOUND();
    row.rotateDiscs(-100);
    const double height = row.fillDescription(id).height();
    row.setShownTalent(id);
    resizeRow(row, height, {});
}

void talent::hideDesc(talentItem& row)
{
    // A closed row is left alone, so unSelectAllItem() can call this for each row without a sound
    // or an animation.
    if (isResizing_ || row.shownTalent().missing())
        return;
    UI_PAGECHANGE_SOUND();
    row.rotateDiscs(100);
    row.setShownTalent({});
    // The row counts as closed from now on, but its text stays visible until the row has shrunk.
    resizeRow(row, 0, [&row] { row.getChildByName("PanelInfo").setVisible(false); });
}

// Changes the height of a row with a short animation. `descriptionHeight` is the height of the text below the talents,
// or 0 to close it. When a description opens, the list scrolls so that the text can be seen: the lower the row, the
// further.
void talent::resizeRow(talentItem& row, double descriptionHeight, std::function<void()> done)
{
    isResizing_ = true;
    Node& node = row.node();
    const double from = node.height(), to = row.getChildByName("PanelList").height() + descriptionHeight;
    const double hidden = list().inner().height() - list().height(), count = static_cast<double>(list().items().size());
    // The current scroll position in percent, 0 at the top and 100 at the bottom. If 300 units are
    // hidden and the container is at -150, this is 50. A list that fits has nothing to scroll and
    // would divide by 0.
    const double before = hidden > 0 ? std::clamp((list().inner().y() + hidden) / hidden * 100, 0.0, 100.0) : 0;
    // The target in percent. With five rows, row 1 gives 25 + 8 - 30 = 3, row 3 gives 75 + 24 - 30
    // = 69, and row 5 is clamped to 100. Hidden empty rows count too, as they do in index().
    const double after = count > 1 ? std::clamp(row.index() / (count - 1) * 100 + 8 * row.index() - 30, 0.0, 100.0) : 0;
    node.run(sequence({animateValue(resizeSeconds, 0, 1,
                           [this, &node, from, to, before, after](double part) {
                               node.setSize(node.width(), from + (to - from) * part);
                               node.relayout();
                               // The list must place its items for the new height before it jumps,
                               // because the percentage refers to the current content.
                               list().placeItems();
                               if (to > from)
                                   list().jumpTo(0, before + (after - before) * sineOut(part));
                           }),
        [this, done = std::move(done)] {
            // Cleared before `done`, so that `done` could start another change of height.
            isResizing_ = false;
            if (done)
                done();
        }}));
}

// --- learning and resetting ---

void talent::study(const talentItem& row, const Value& id)
{
    if (id.missing())
        return sceneFun.toast("请选择要学习的天赋!");
    // receive() takes the row and the talent from the tempData of the reply, so the record has to
    // contain both.
    const Value requested = Value::record({{"idx", row.index()}, {"skillId", id}});
    sendRequest(role().isMain() ? CLI_MAINROLE_STUDY_TALENT : CLI_MERCENARY_STUDY_TALENT, "mercenaryUID",
        {{"idx", row.index()}, {"skillId", id}, {"tempData", requested}});
    unSelectAllItem();
}

void talent::askForReset(const talentItem& row)
{
    const TalentReset reset = nextTalentReset();
    if (reset == TalentReset::NoMoreToday)
        return keZhuanNotEnough::open("VIP等级提升可增加重置天赋次数上限，快去提升");
    if (reset == TalentReset::TooPoor)
        return sceneFun.toast("氪钻不足!");
    const std::string question = reset == TalentReset::Free
        ? "重置这一行的天赋，重新选择。\n第一次重置免费，是否确定？"
        : format("花费%d氪钻重置这一行的天赋，\n重新选择。是否确定？", static_cast<int>(rule("resetTalentCost")));
    const auto box = sure_and_cancel_box(question);
    // Copies the index instead of keeping the row, because the box stays open for as long as the
    // player likes and the rows may be rebuilt meanwhile.
    box->setSureCallback([this, index = row.index()] {
        sendRequest(CLI_RESET_TALENT, "uid", {{"idx", index}, {"tempData", index}});
        unSelectAllItem();
    });
    sceneFun.getCurScene()->add(box, LOCAL_ZORDER_BASE_UI + 1);
}

void talent::receive(const Value& reply)
{
    if (hasSucceeded(reply, CLI_MAINROLE_STUDY_TALENT) || hasSucceeded(reply, CLI_MERCENARY_STUDY_TALENT))
        backStudyTalent(reply["tempData"]["idx"], reply["tempData"]["skillId"]);
    if (!hasSucceeded(reply, CLI_RESET_TALENT))
        return;
    // The balance and the counters have to be stored before backResetTalent(), which redraws the
    // rows: they use nextTalentReset() to choose between the free icon and the price.
    gPLAYER.setKeJin(reply["KeJin"]);
    const Value resets = gROLEDATA.ensureRecord("DataBuff").ensureRecord("Talent");
    resets.set("BuyCount", reply["BuyCount"]);
    // Stores how many free resets the player has used. This is at least 1 after any reset, because the free reset is
    // used before the paid ones.
    resets.set("FreeBuyCount", std::max<std::int64_t>(1, reply["FreeBuyCount"].integer()));
    backResetTalent(reply["tempData"]);
}

void talent::backStudyTalent(const Value& index, const Value& id)
{
    const auto flash = [id](const talentItem& row, bool last) {
        last ? row.flashOne(id, "1_2", {}) : row.flashAll("1_3");
    };
    playRowEffect(index, 100, flash, [this, id] {
        screen().pushTipText(cfg("talent", id)["name"].view());
        screen().updateAfterGrowth();
    });
}

void talent::backResetTalent(const Value& index)
{
    // The id is read before the entry is cleared, because the effect still has to find the icon of
    // the forgotten talent.
    const Value list = role().data["StudiedTalent"], id = studiedTalent(role(), static_cast<int>(index.integer()));
    if (id.missing())
        return;
    // The row numbers start at 1, but set() counts from 0: row 3 is stored at position 2.
    list.set(index.integer() - 1, 0);
    updateUI();
    const auto notify = [] { sceneFun.toast("重置天赋成功,可以重新学习新的天赋了"); };
    // Runs in the opposite order to learning: first the single talent, then the whole row. The
    // message appears when the animation of the single talent ends.
    const auto flash = [id, notify](const talentItem& row, bool last) {
        last ? row.flashAll("1_3") : row.flashOne(id, "1_2", notify);
    };
    playRowEffect(index, -100, flash, [this] {
        screen().updateAttribult();
        screen().updateUI();
        screen().playForceAction();
        screen().playRoleBaseEffect();
    });
}

void talent::playRowEffect(const Value& index, double degrees,
    const std::function<void(const talentItem&, bool last)>& effect, std::function<void()> done)
{
    constexpr double secondEffectDelay = 1.2, endDelay = 1.7;
    // Searches by number, because rows_ leaves out empty rows: if row 2 is empty, row 3 is at
    // position 1.
    const auto row = std::ranges::find(rows_, index.integer(),
        [](const talentItem* item) { return std::int64_t{item->index()}; });
    // Has to come before touches are blocked, because nothing would release them again. `done` is
    // not called in this case.
    if (row == rows_.end())
        return;
    screen().showEffectModel(true);
    (*row)->rotateDiscs(degrees);
    effect(**row, false);
    // `effect` is copied, because the caller's function object is gone by the time the second part
    // starts.
    after(secondEffectDelay, [effect, &shown = **row] { effect(shown, true); });
    after(endDelay, [this, done = std::move(done)] {
        done();
        screen().showEffectModel(false);
    });
}
