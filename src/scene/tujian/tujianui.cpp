/*
 * Shows heroes, creatures and the creatures' bonuses as paged lists in one container. The tab,
 * filter and view handlers set tab_, filter_, view_ and pageNum_ and then call showList(), which
 * gets the page ready, collects list_ and limits the page number before showInfo() fills the
 * places. Turning a page calls only showInfo(), so it works on the list as last collected.
 * refreshUI() goes through showList() again when data has changed. Taps carry just the number of a
 * place, and the current tab decides what they open.
 */
#include "scene/tujian/tujianui.h"

#include "common/gotosw.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "progress/summoning.h"
#include "rules/cells.h"
#include "rules/creatures.h"
#include "rules/gameconfigdata.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "scene/tujian/tujian_life_showui.h"
#include "scene/tujian/tujian_role_card.h"
#include "tools/records.h"
#include "tools/soundtools.h"

#include "engine/layout.h"

#include <algorithm>

// The factory hands the argument of screens::push() to the constructor, which opens that tab
// first.
const screens::Registered<TujianUI> registered("tujianCabinet", [](const Value& tab) { return make<TujianUI>(tab); });

namespace {

// Added to Bonuses, these numbers are also the keys by which page() finds the two views, so the
// sums must differ from the numbers of the other tabs.
constexpr int attributes = 1, abilities = 2; // the two views of the tab `Bonuses`

bool ownsBooks()
{
    for (const Value& book : ZhaohuanshuList.value().items())
        if (book[0].number() > 0)
            return true;
    return false;
}

bool isOwnedHero(const Value& record) { return record["data"].has("uid"); }

// Sorts from the highest rank to the lowest. Entries of equal rank keep the order of the
// configuration table, so cards don't swap places between two refreshes.
template <class Rank> void sortByRank(std::vector<Value>& list, Rank rank)
{
    std::ranges::stable_sort(list, std::greater<>(), rank);
}

} // namespace

TujianUI::TujianUI(const Value& tab) : baseScene("ui_tujian/U_TujianUI")
{
    setName("tujianCabinet");
    child<Widget>(top("top_node"), "close").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    for (const int number : {int(Heroes), int(Creatures), int(Books)})
        part<Widget>(format("type_btn_%d", number)).onTap([this, number] {
            BUTTON_SOUND();
            changeTab(number);
        });
    part<Widget>("tisheng_btn").onTap([this] {
        BUTTON_SOUND();
        changeTab(Bonuses);
    });
    child<Widget>(part("fenjie"), "fenjie_btn").onTap([] {
        BUTTON_SOUND();
        screens::show("tujianResolveUI");
    });
    for (int filter = Defence; filter <= Recruitable; ++filter)
        child<Widget>(part("check_node"), format("print_btn_%d", filter)).onTap([this, filter] {
            BUTTON_SOUND();
            printBtnClick(filter);
        });
    for (const int view : {attributes, abilities})
        child<Widget>(part("tisheng_check_node"), format("tisheng_%d", view)).onTap([this, view] {
            BUTTON_SOUND();
            tishengTypeClick(view);
        });
    for (const auto& [name, direction] : {std::pair{"up_btn", -1}, {"down_btn", 1}})
        child<Widget>(part(name), "arrow").onTap([this, direction] { turnPage(direction); });
    changeTab(static_cast<int>(tab.integer(Heroes)));
    keepUpToDate(*this, [this] { refreshUI(); });
}

void TujianUI::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "refreshUI")
        refreshUI();
}

void TujianUI::refreshUI()
{
    updateTopInfo();
    // Must be read before showList() rebuilds the list. It tells a list that has just run empty
    // from one that was empty already, where the player's filter stays.
    const bool wasFilled = !list_.empty();
    showList();
    initTagBtnInfo(); // after showList(), because heroes of the line-up do not count as new
    // The player has just recruited the last hero in the filtered list, so the filter is removed.
    if (tab_ == Heroes && wasFilled && list_.empty())
        printBtnClick(All);
}

void TujianUI::updateTopInfo()
{
    const Insight insight = Insight::now();
    child<Label>(child(top("money"), "yueli"), "yueli_txt").setText(format("%d/%d", insight.used, insight.limit));
    child<Label>(child(top("money"), "fenchen"), "fenchen_txt").setText(Value(gPLAYER.getArcaneStive()).toText());
}

// --- the lists ---

std::vector<Value> TujianUI::loadRoleData() const
{
    std::vector<Value> heroes;
    for (const Value& row : cfg("rolelist").items()) {
        // Only heroes marked with isCall belong in this list.
        if (row["isCall"].integer() != 1)
            continue;
        const Value record = GET_CALL_ROLE_DATA(row["id"], true), hero = record["data"];
        // Heroes in the current line-up are flagged for the sorting below and stop counting as
        // new.
        if (hero.has("uid") && isCurrPveEmbattle(hero["uid"])) {
            record.set("isGoBattble", 1);
            hero.set("IsNew", 0);
        }
        heroes.push_back(record);
    }
    // Compares the line-up first, then ownership, level, quality and rarity. A hero of level 5 in
    // the line-up therefore comes before one of level 60 outside it.
    sortByRank(heroes, [](const Value& one) {
        const Value hero = one["data"];
        return std::tuple(one["isGoBattble"].integer(), isOwnedHero(one), hero["Lev"].integer(),
            hero["QualityLv"].integer(), one["jsonData"]["rarity"].integer());
    });
    return heroes;
}

std::vector<Value> TujianUI::loadLifeData() const
{
    std::vector<Value> entries;
    for (const Value& row : cfg("hLife").items())
        entries.push_back(creatureRecord(row));
    // The second rank depends on the first: for owned creatures it means active, for the others
    // that the dust is enough to pay for them. The order is active, inactive, affordable, too
    // expensive, each group by falling rarity. The amount of dust is read once for the whole
    // sorting.
    sortByRank(entries, [dust = gPLAYER.getArcaneStive()](const Value& record) {
        const bool owned = record["data"].isRecord();
        return std::tuple(owned,
            owned ? creatures::isActive(record["data"]) : record["jsonData"]["cost_stive"].number() <= dust,
            record["jsonData"]["rarity"].integer());
    });
    return entries;
}

std::vector<Value> TujianUI::creaturesWithSkill() const
{
    std::vector<Value> active;
    // A creature counts only if it is active and its row names a skill. changeTab() also uses the
    // result to choose the view that opens first.
    for (const Value& life : LifeList.value().items())
        if (const Value row = cfg("hLife", life["id"]); creatures::isActive(life) && row["skill_param_id"].id())
            active.push_back(creatureRecord(row));
    return active;
}

// Also answers questions that have nothing to do with the chosen filter: showInfo() calls it with
// Recruitable to place the red points.
bool TujianUI::matchesFilter(const Value& record, int filter) const
{
    const Value row = record["jsonData"];
    switch (filter) {
    case All: return true;
    case Golden: return row["rarity"].integer() == gCon.Role_rarity_Golden;
    // Shards are looked up only for heroes the player doesn't own.
    case Recruitable: return !isOwnedHero(record) && shardsOfHero(row["id"]).hasEnough();
    default: return row["printType"].integer() == filter;
    }
}

// --- pages ---

Node& TujianUI::page(int tab)
{
    Node& container = part("panelContainer");
    // An empty layout means that the page comes from elsewhere: the heroes' page is already in the
    // container, and the attributes are a registered panel.
    const struct {
        int tab;
        const char *name, *layout;
    } pages[] = {{Heroes, "item_1", ""}, {Creatures, "item_2", "ui_tujian/U_TujianLifeUI"},
        {Bonuses + attributes, "item_11", ""}, {Bonuses + abilities, "item_12", "ui_tujian/U_TujianLifeSkillUI"}};
    const auto found = std::ranges::find(pages, tab, [](const auto& page) { return page.tab; });
    if (Node* const existing = container.find(found->name)) {
        if (tab == Bonuses + attributes)
            existing->remove(); // creatures may have been activated or deactivated since it was made
        else if (tab != Heroes || heroCards_[0])
            return *existing;
    }
    if (tab == Bonuses + attributes) {
        const Ref<Node> view = screens::panel("tujianLifeAttrUI");
        // The name lets the search above find this view next time and replace it.
        view->setName(found->name);
        return container.add(view);
    }
    Node& made = tab == Heroes ? child(container, found->name)
                               : container.add(child(*loadLayout(found->layout), found->name).detach());
    for (std::size_t at = 0; at < perPage; ++at) {
        Node& place = child(made, format(tab == Bonuses + abilities ? "skill_%d" : "role_%d", at + 1));
        // Captures the place, not the record, because the same place shows another record after a
        // page turn.
        const auto openDetails = [this, at] { handleTap(at); };
        if (tab == Heroes) {
            heroCards_[at] = &binding<Tujian_role_card>(place);
            heroCards_[at]->item().onTap(openDetails);
        } else if (tab == Creatures) {
            creatureCards_[at] = &binding<Tujian_life_card>(place);
            creatureCards_[at]->item().onTap(openDetails);
        } else {
            skillNodes_[at] = &place;
            child<Widget>(place, "item").onTap(openDetails);
        }
    }
    return made;
}

void TujianUI::changeTab(int tab)
{
    // Returns before any state changes, so the current tab stays selected behind the box.
    if (tab == Books) { // the summoning books are not shown on this screen, but in a box of their own
        screens::show("tujianZhaohuanshuUI");
        return;
    }
    tab_ = tab;
    filter_ = All;
    pageNum_ = 1;
    for (const int number : {int(Heroes), int(Creatures)})
        child(part(format("type_btn_%d", number)), "select_img").setVisible(number == tab);
    child(part("tisheng_btn"), "select_img").setVisible(tab == Bonuses);
    part("check_node").setVisible(tab == Heroes);
    part("tisheng_check_node").setVisible(tab == Bonuses);
    // Opens the skills if an active creature has one, otherwise the attributes. tishengTypeClick()
    // calls showList() itself.
    if (tab == Bonuses)
        return tishengTypeClick(creaturesWithSkill().empty() ? attributes : abilities);
    showList();
    initTagBtnInfo();
}

void TujianUI::tishengTypeClick(int view)
{
    view_ = view;
    pageNum_ = 1;
    for (const int otherView : {attributes, abilities}) {
        Widget& drawer = child<Widget>(part("tisheng_check_node"), format("tisheng_%d", otherView));
        // The chosen view's button is the one that is not bright; the filter buttons in showList()
        // work the same way.
        drawer.setBright(otherView != view);
        child(drawer, "select").setVisible(otherView == view);
    }
    showList();
}

void TujianUI::printBtnClick(int filter)
{
    // A second tap on the chosen filter removes it. A call with All gives All whatever was set
    // before, which refreshUI() relies on.
    filter_ = filter == filter_ ? All : filter;
    pageNum_ = 1;
    showList();
}

void TujianUI::showList()
{
    // Bonuses has a page for each view, so its key is the sum of both numbers; the other tabs use
    // their own number.
    const int shownTab = tab_ == Bonuses ? Bonuses + view_ : tab_;
    Node& chosen = page(shownTab);
    // Pages stay in the container once they are built, so all but the chosen one must be hidden.
    for (const Ref<Node>& entry : part("panelContainer").children())
        entry->setVisible(entry.get() == &chosen);
    // Stays empty for the attributes, because that view fills itself when it is made.
    std::vector<Value> all;
    if (tab_ == Heroes)
        all = loadRoleData();
    else if (tab_ == Creatures)
        all = loadLifeData();
    else if (view_ == abilities)
        all = creaturesWithSkill();
    list_.clear();
    // The filter applies to heroes only; the other lists are taken over whole.
    std::ranges::copy_if(all, std::back_inserter(list_),
        [this](const Value& entry) { return tab_ != Heroes || matchesFilter(entry, filter_); });
    for (int filter = Defence; filter <= Recruitable; ++filter)
        child<Widget>(part("check_node"), format("print_btn_%d", filter)).setBright(filter != filter_);
    const bool untaught = tab_ == Bonuses && view_ == abilities;
    Node& empty = part("Image_no_call_tips");
    // The hint appears only where its text gives the reason: no active creature has a skill, or
    // the shards are not enough for any hero. Other empty lists stay without a hint.
    empty.setVisible(list_.empty() && (untaught || (tab_ == Heroes && filter_ == Recruitable)));
    child<Label>(empty, "Text").setText(untaught ? "激活的生物还没有教你技能" : "碎片还不够召唤谁");
    // Rounds up, so a single entry beyond a full page gets a page of its own. An empty list still
    // counts as one page; otherwise pageNum_ would drop to 0 and showInfo() would start before the
    // list.
    sumPageNum_ = std::max(1, (static_cast<int>(list_.size()) + perPage - 1) / perPage);
    // The last page may have become empty: a hero who was just recruited is no longer in the list of heroes who can be
    // recruited.
    pageNum_ = std::min(pageNum_, sumPageNum_);
    showInfo();
}

void TujianUI::showInfo()
{
    part("up_btn").setVisible(pageNum_ > 1);
    part("down_btn").setVisible(pageNum_ < sumPageNum_);
    // Decides what deserves a red point on the arrows: a hero who can be recruited or a creature
    // that can be activated. The bonuses have none.
    const auto hasMark = [this](const Value& one) {
        return tab_ == Heroes ? matchesFilter(one, Recruitable) : tab_ == Creatures && canActivate(one["data"]);
    };
    // Searches the entries before and after the current page, not the page itself. The minimum
    // stops at the end of the list when the last page is not full.
    const auto first = list_.begin() + (pageNum_ - 1) * perPage, end = list_.end();
    child(part("up_btn"), "red").setVisible(std::any_of(list_.begin(), first, hasMark));
    child(part("down_btn"), "red")
        .setVisible(std::any_of(first + std::min<std::ptrdiff_t>(perPage, end - first), end, hasMark));
    // The attributes have no places for cards, so the loop below has nothing to fill.
    if (tab_ == Bonuses && view_ == attributes)
        return;
    const auto nodeAt = [this](std::size_t at) -> Node& {
        if (tab_ == Heroes)
            return heroCards_[at]->node();
        return tab_ == Creatures ? creatureCards_[at]->node() : *skillNodes_[at];
    };
    for (std::size_t at = 0; at < perPage; ++at) {
        // The first entry of the page plus the place. handleTap() uses the same formula to get
        // back to the record.
        const std::size_t entry = static_cast<std::size_t>(pageNum_ - 1) * perPage + at;
        const bool isUsed = entry < list_.size();
        Node& place = nodeAt(at);
        place.setVisible(isUsed);
        if (!isUsed)
            continue;
        const Value &record = list_[entry], row = record["jsonData"];
        if (tab_ == Heroes) {
            heroCards_[at]->initRoleItemUI(record);
            // These marks come after initRoleItemUI(), which has just set the card up for this
            // record.
            if (matchesFilter(record, Recruitable)) {
                heroCards_[at]->setImageColor();
                heroCards_[at]->setRedPoint(true);
            }
        } else if (tab_ == Creatures)
            creatureCards_[at]->initLifeItemUI(record);
        else {
            const Node& item = child(place, "item");
            child<Sprite>(item, "rarity_bg")
                .setPicture(format("images/life_rarity/tisheng_%d.png", row["rarity"].integer()));
            child<Sprite>(item, "qua_bg")
                .setPicture(format("images/life_rarity/quality_%d.png", row["quality"].integer()));
            Label& name = child<Label>(item, "qua_name_txt");
            name.setText(row["name"].view());
            name.setColour(gCon.Role_qualityColor(row["quality"].integer()));
            child<Label>(item, "text").setText(creatureBonusText(row));
        }
    }
}

void TujianUI::turnPage(int direction)
{
    // Swipes get here without an arrow, so the limits are checked here as well. list_ is not
    // collected again.
    if (pageNum_ + direction < 1 || pageNum_ + direction > sumPageNum_)
        return;
    UI_PAGECHANGE_SOUND();
    pageNum_ += direction;
    showInfo();
}

void TujianUI::DirectionChange(int direction)
{
    enum { Across = 1 };
    if (direction == Across)
        turnPage(directionX() ? -1 : 1);
}

void TujianUI::initTagBtnInfo()
{
    int newHeroes = 0;
    bool canRecruit = false;
    // Counts new heroes over all the player's heroes and recruitable ones over the whole table, so
    // neither result depends on the chosen filter or page.
    for (const Value& hero : sMercenaryData.value().items())
        newHeroes += hero["IsNew"].integer() == 1;
    for (const Value& row : cfg("newsummonbook").items())
        canRecruit |= canSummon(row);
    const Node& tab = part("type_btn_1");
    child(tab, "have_node").setVisible(newHeroes > 0);
    child<Label>(child(tab, "have_node"), "num").setText(std::to_string(newHeroes));
    child(tab, "tishi_img").setVisible(canRecruit);
    // The point on the creatures' tab uses the same test as the arrows in showInfo().
    child(part("type_btn_2"), "tishi_img").setVisible(anyOf(LifeList.value(), canActivate));
    child(child(part("check_node"), "print_btn_6"), "Image_red").setVisible(canRecruit);
    part("type_btn_5").setVisible(ownsBooks());
    // The way to the bonuses is offered only from the creatures' tab and while the bonuses are
    // open.
    part("tisheng_btn").setVisible(tab_ == Creatures || tab_ == Bonuses);
    part("tisheng_btn").setY(part(ownsBooks() ? "tisheng_btn" : "type_btn_5").y());
    // The entrance to the box for dust is hidden when the bag has no cards of any of the three
    // rarities.
    part("fenjie").setVisible(cardsInBag() != std::array<double, 3>{});
}

// --- taps on a card ---

void TujianUI::handleTap(std::size_t place)
{
    // The end of a drag must not open a card.
    if (dragged())
        return;
    BUTTON_SOUND();
    if (tab_ == Heroes)
        return roleItemClick(*heroCards_[place]);
    if (tab_ == Creatures)
        return lifeItemClick(*creatureCards_[place]);
    // Skill places are plain nodes that hold no record, unlike the cards, so the record is looked
    // up in list_.
    const Value& record = list_[static_cast<std::size_t>(pageNum_ - 1) * perPage + place];
    screens::show("tujian_life_showUI",
        Value::record({{"id", record["jsonData"]["id"]}, {"from", screenCentreOf(*skillNodes_[place])}}));
}

void TujianUI::roleItemClick(const Tujian_role_card& card)
{
    const Value record = card.record();
    // Without a uid there is no hero whose growth could be shown, so the popup for recruiting
    // opens instead.
    if (!isOwnedHero(record)) {
        screens::show("tujian_role_showUI",
            Value::record({{"card", record}, {"calltype", 1}, {"from", screenCentreOf(card.node())}}));
        return;
    }
    markAsSeen(record["data"], HeroKind);
    gotoRoleGrowByUidAndType(record["data"]["uid"]);
}

void TujianUI::lifeItemClick(const Tujian_life_card& card)
{
    const Value record = card.record();
    // Only an owned creature has a record that can be marked as seen. The popup opens either way
    // and gets just the id, as it does from the list of skills.
    if (record["data"].isRecord())
        markAsSeen(record["data"], CreatureKind);
    screens::show("tujian_life_showUI",
        Value::record({{"id", record["jsonData"]["id"]}, {"from", screenCentreOf(card.node())}}));
}
