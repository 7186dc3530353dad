/*
 * Builds and refreshes the trials page, where the player picks a trial and a difficulty and sees
 * its monsters, conditions and drops. The choice is kept in lastChoice, outside the page object,
 * and most display methods read it through selectedTrial(), trial() or stars(). A new choice goes
 * through switchTrial(), which slides the parts out, calls UpdateListView() and slides them in
 * again; isSliding_ blocks further choices meanwhile. UpdateListView() redraws the page from the
 * player's current data, and its order matters because later steps override parts of earlier ones.
 */
#include "scene/shilian/shilianmainui.h"

#include "common/screens.h"
#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "data/globaldefine.h"
#include "map/map.h"
#include "net/gnet.h"
#include "progress/harvest.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/arrownode.h"
#include "scene/common/items/prop_tips_ui.h"
#include "scene/common/items/propicon.h"
#include "scene/common/keepuptodate.h"
#include "scene/tujian/cardpopup.h"
#include "scene/scenefun.h"
#include "tools/soundtools.h"

#include "engine/scroll.h"

using trials::difficulties;

namespace {

constexpr int monsterCount = 3, dropsPerPage = 6;

// The trial (its index in the list) and the difficulty that the player has chosen last. They are reset at sign-out.
struct Choice {
    // Counts from 0 as a position in listedTrials_, while the difficulty counts from 1 like the
    // columns of the configuration. Lists by difficulty are therefore read at `difficulty - 1`.
    std::size_t index = 0;
    int difficulty = 1;
} lastChoice;
const ClearedAtSignOut clearChoice([] {
    lastChoice = {};
    shilian_win = false;
});

// Fills an entry once, when the list is built. A locked entry is grey and names the chapter that
// must be cleared first. The highlight starts hidden; UpdateListView() shows it for the selected
// trial.
void fillTrial(Node& item, const trials::Trial& trial, bool open)
{
    ImageView& ground = child<ImageView>(item, "Backbj");
    ground.setPicture("images/dungeon/" + trial.row["backgroundimage"].text());
    child<Label>(ground, "WenZi").setText(trial.row["nameimage"].text());
    ground.setGrey(!open);
    ground.setDescendantsGrey(!open);
    child(ground, "guangxiao").setVisible(false);
    child(ground, "Suo").setVisible(!open);
    Label& before = child<Label>(ground, "Lev");
    before.setVisible(!open);
    if (!open)
        before.setText("通关" + cfg("chapterMap", trial.row["unlockMission"])["name"].text());
}

// Writes a condition in green if it is met, otherwise in red.
void showCondition(Node& line, bool isMet, std::initializer_list<std::pair<const char*, std::string>> texts,
    const char* status)
{
    const Colour colour = isMet ? Colour(138, 240, 122) : Colour(255, 122, 104);
    for (const auto& [name, text] : texts) {
        Label& label = child<Label>(line, name);
        if (!text.empty())
            label.setText(text);
        label.setColour(colour);
    }
    Label& state = child<Label>(line, status);
    state.setText(isMet ? "(已达到)" : "(未达到)");
    state.setColour(colour);
}

// Moves a node by `away` from its position in the layout. A move that has not ended yet is stopped first, because
// several moves of one node add up.
void moveAway(Node& node, Vec2 away, double seconds)
{
    constexpr int slideTag = 0x51d3;
    node.stopActions(slideTag);
    // Subtracts the offset that the node already has. A node stopped at 100 on its way to 340
    // moves by another 240, and one at 340 that is called back with `away` zero moves by -340.
    const Vec2 by = away - (node.position() - node.basePosition());
    // Without a duration the node jumps there at once. Otherwise it speeds up when leaving and
    // slows down when coming back.
    seconds > 0 ? node.run(moveBy(seconds, by).ease(away == Vec2() ? sineOut : sineIn), slideTag) : node.addOffset(by);
}

} // namespace

// Splits the drops of a harvest into pages of six, at most four pages. The columns must be filled
// without gaps, since an empty one at the start or the end of a page finishes the search. With 8
// drops, the second page holds drops 7 and 8 and four empty places; with 12, column 13 is empty
// and no third page is made.
std::vector<std::array<Value, 6>> harvestPages(const Value& row)
{
    std::vector<std::array<Value, 6>> pages;
    for (int from = 1; from <= 4 * dropsPerPage && row[format("prop%dID", from)].id() != 0; from += dropsPerPage) {
        pages.emplace_back();
        for (int at = 0; at < dropsPerPage; ++at)
            pages.back()[static_cast<std::size_t>(at)] = row[format("prop%dID", from + at)];
        if (pages.back().back().id() == 0)
            break;
    }
    return pages;
}

Value shiLianMainUI::trialRecord() { return gROLEDATA.ensureRecord("DataBuff").ensureRecord("ShiLian"); }
// at() throws if the index is outside the list, so the trials have to be added before anything
// asks for the selected one.
shiLianMainUI::ListedTrial& shiLianMainUI::selectedTrial() { return listedTrials_.at(lastChoice.index); }
int shiLianMainUI::chosenDifficulty() { return lastChoice.difficulty; }
// Looks up the stars anew at each call, so a fight that ended after the list was built is taken
// into account.
trials::Trial shiLianMainUI::trial()
{
    return {gROLEDATA["RoleData"], selectedTrial().trial.row,
        trials::starsOf(trialRecord(), selectedTrial().trial.row["ID"])};
}
int shiLianMainUI::stars() { return static_cast<int>(trial().stars[lastChoice.difficulty - 1].integer()); }

// The list must be filled before chooseInitialTrial(), which limits the index to its size. The
// handlers are connected after that, when there is a valid choice to work on.
shiLianMainUI::shiLianMainUI(Node* scene) : baseUI("ui_shilian/l_ShiLianUI", scene)
{
    addTrials();
    chooseInitialTrial();
    for (int difficulty = 1; difficulty <= difficulties; ++difficulty)
        child<Widget>(difficultyPanel(difficulty), "button").onTouch([this, difficulty](Widget&, TouchPhase phase) {
            // The whole panel shrinks while its button is held. Any other phase restores it, so a
            // touch that is cancelled leaves the panel at full size without choosing anything.
            difficultyPanel(difficulty)
                .setPressScale(phase == TouchPhase::Began || phase == TouchPhase::Moved ? 0.9 : 1);
            if (phase == TouchPhase::Ended)
                chooseDifficulty(difficulty);
        });
    for (int monster = 1; monster <= monsterCount; ++monster)
        child<Widget>(getChildByName("bj"), format("RoleButton%d", monster))
            .onTap([this, monster] { showModel(monster); });
    getChildByName<Widget>("Return").onTap([] {
        UI_CLOSE_SOUND();
        sceneFun.popScene();
    });
    Node& drops = getChildByName("DiaoLuo");
    PageView& pages = child<PageView>(drops, "PageView");
    // The captured references refer to the nodes and not to local objects, so they remain usable
    // after the constructor has returned.
    const auto arrows = [&drops, &pages] {
        child(drops, "leftButton").setVisible(pages.current() > 0);
        // Adding 1 on the left avoids `size() - 1`, which would wrap around to a huge number if
        // there are no pages.
        child(drops, "rightButton").setVisible(pages.current() + 1 < pages.pages().size());
    };
    pages.onTurn(arrows);
    for (const auto& [name, by] : {std::pair{"leftButton", -1}, {"rightButton", 1}})
        binding<arrowNode>(child(drops, name)).setCallbackFun([&pages, by](TouchPhase phase) {
            if (phase != TouchPhase::Ended)
                return;
            UI_PAGECHANGE_SOUND();
            // Calculated as int, because going back from page 0 would wrap around in an unsigned
            // type. There is no upper limit here; the right arrow is hidden on the last page
            // instead.
            pages.showPage(static_cast<std::size_t>(std::max(0, static_cast<int>(pages.current()) + by)));
        });
    bindActions();
    every(1, [this] { showStamina(); }); // stamina regenerates
    keepUpToDate(*this, [this] { UpdateListView(); });
}

// --- choosing a trial and a difficulty ---

void shiLianMainUI::addTrials()
{
    constexpr int maxTrials = 50;
    ListView& list = child<ListView>(getChildByName("Listbj"), "ListView");
    // The ids must be consecutive from 1, because the first missing one ends the list.
    for (int id = 1; id <= maxTrials && cfg("Trial", id).isRecord(); ++id) {
        const Value row = cfg("Trial", id);
        const trials::Trial trial{gROLEDATA["RoleData"], row, trials::starsOf(trialRecord(), row["ID"])};
        const Ref<Widget> item = copyLayout("ui_shilian/n_shilianlist");
        // The first trial is open from the start, so every player has something to fight. The
        // others depend on CheckMission().
        listedTrials_.push_back({trial, id == 1 || trial.CheckMission(), item.get()});
        fillTrial(*item, trial, listedTrials_.back().open);
        child<Widget>(*item, "Backbj")
            .onTouch([this, index = listedTrials_.size() - 1, item = item.get()](Widget& ground, TouchPhase phase) {
                ground.setPressScale(phase == TouchPhase::Began || phase == TouchPhase::Moved ? 0.9 : 1);
                if (phase == TouchPhase::Ended)
                    chooseTrial(index);
            });
        list.push(item);
    }
    // The inner container's y runs from height() - inner().height() at the top of the list to 0 at
    // its end. With heights of 500 and 800, the upper arrow shows above -299.5 and the lower one
    // below -0.5. The half pixel absorbs rounding.
    list.onScroll([this, &list](ScrollView::Event) {
        child(getChildByName("Listbj"), "top")
            .setVisible(list.inner().y() > list.height() - list.inner().height() + 0.5);
        child(getChildByName("Listbj"), "bottom").setVisible(list.inner().y() < -0.5);
    });
}

// Selects the trial that is being harvested (a harvest gives a trial's rewards without a fight, but takes hours). If
// there is no harvest, selects the last trial in the list that the player can fight.
void shiLianMainUI::chooseInitialTrial()
{
    // Each playable trial overwrites the choice, so the last one remains unless the harvested
    // trial ends the loop. If none is playable, the earlier choice is kept.
    for (std::size_t index = 0; index < listedTrials_.size(); ++index) {
        const trials::Trial& trial = listedTrials_[index].trial;
        if (!listedTrials_[index].open || !trial.isPlayable(1))
            continue;
        lastChoice = {index, trial.CountNanDu()};
        if (isHarvesting() && trialRecord()["id"].id() == trial.row["ID"].id()) {
            lastChoice.difficulty = static_cast<int>(trialRecord()["NanDu"].integer(1));
            break;
        }
    }
    // The kept index may come from an earlier page, so it is limited to the entries of this list.
    lastChoice.index = std::min(lastChoice.index, listedTrials_.size() - 1);
    // At least 1, so that a list with a single trial does not divide by zero. Index 2 of 5 trials
    // scrolls to 2 / 4 = 50 percent.
    const double lastIndex = std::max(1.0, static_cast<double>(listedTrials_.size()) - 1);
    child<ListView>(getChildByName("Listbj"), "ListView")
        .jumpTo(0, std::floor(static_cast<double>(lastChoice.index) / lastIndex * 100));
}

// The sound confirms each tap, even one that is refused. During a harvest the selection must not
// change, because showHarvest() displays the time and the marked difficulty on the selected trial.
void shiLianMainUI::chooseTrial(std::size_t index)
{
    BUTTON_SOUND();
    if (isSliding_ || index == lastChoice.index)
        return;
    if (!listedTrials_[index].open)
        return sceneFun.toast("该关卡尚未解锁，请通关对应地下城副本");
    if (isHarvesting())
        return sceneFun.toast("当前有其他关卡正在收割中，请结束收割后再来进行新的挑战吧！");
    // Must happen before the index changes, since selectedTrial() follows the index.
    // UpdateListView() highlights the new entry later.
    child(child(*selectedTrial().item, "Backbj"), "guangxiao").setVisible(false);
    lastChoice.index = index;
    switchTrial();
}

// Unlike a locked trial, a difficulty that is not playable yet can be chosen. The page then shows
// its unmet conditions and a dimmed Start button.
void shiLianMainUI::chooseDifficulty(int difficulty)
{
    BUTTON_SOUND();
    if (isSliding_ || difficulty == lastChoice.difficulty)
        return;
    if (isHarvesting())
        return sceneFun.toast("当前关卡正在收割中，请收割结束后再进行新的挑战吧！");
    lastChoice.difficulty = difficulty;
    switchTrial();
}

// --- opening the page and changing the trial ---

void shiLianMainUI::onEnter()
{
    baseUI::onEnter();
    // A record that still has an id without a running harvest belongs to a fight.
    if (trialRecord()["id"].id() != 0 && !isHarvesting())
        // Reports to the server that the last fight has ended, whether it was won or lost.
        gNet.SendPack(Value::record({{"cmd", CLI_SHILIAN_END}}));
    // Puts the parts outside the screen without an animation, so that the page opens with the same
    // slide as after a change of trial.
    moveOut(0);
    moveIn();
}

// The new choice is already stored when this is called, but the display changes only after the old
// content is gone. The wait of 0.5 seconds matches the monsters' fade in moveOut(), which takes
// longer than the 0.2 seconds of the parts.
void shiLianMainUI::switchTrial()
{
    constexpr double slideSeconds = 0.5;
    moveOut(0.2);
    after(slideSeconds, [this] {
        UpdateListView();
        moveIn();
    });
}

constexpr double slideDistance = 340; // far enough to move even the widest part off the screen
constexpr Vec2 rightwards{slideDistance, 0}, upwards{0, slideDistance}, downwards{0, -slideDistance};
// Both directions use this table, so a part added here also comes back. moveIn() ignores the
// vector and returns each part to its place in the layout.
constexpr std::pair<const char*, Vec2> slidingParts[] = {{"DiaoLuo", rightwards}, {"Return", rightwards},
    {"Start", rightwards}, {"ShouGe", rightwards}, {"ShengYu", rightwards}, {"JiaSu", rightwards},
    {"LingQu", rightwards}, {"top", upwards}, {"bottom", downwards}, {"Level1", downwards}, {"Level2", downwards},
    {"Level3", downwards}, {"Level4", downwards}, {"Level5", downwards}};

// Blocks choices until moveIn() has finished, so each call has to be followed by moveIn(). With
// zero seconds, everything jumps and the monsters vanish at once.
void shiLianMainUI::moveOut(double seconds)
{
    isSliding_ = true;
    for (const auto& [name, where] : slidingParts)
        moveAway(getChildByName(name), where, seconds);
    for (int monster = 1; monster <= monsterCount; ++monster)
        seconds > 0 ? monsterNode(monster).run(fadeOut(0.5)) : monsterNode(monster).setOpacity(0);
}

void shiLianMainUI::moveIn()
{
    constexpr double slideTime = 0.2, appearSeconds = 1.2;
    for (const auto& [name, where] : slidingParts)
        moveAway(getChildByName(name), {}, slideTime);
    for (int monster = 1; monster <= monsterCount; ++monster) {
        // Ends a fade-out that may still be running, as it would work against the fade-in.
        monsterNode(monster).stopActions();
        monsterNode(monster).setOpacity(0);
        monsterNode(monster).run(fadeIn(appearSeconds));
    }
    // Choices are possible again when the monsters are fully visible, which is one second after
    // the other parts have arrived.
    after(appearSeconds, [this] { isSliding_ = false; });
}

// --- display ---

void shiLianMainUI::UpdateListView()
{
    child<Label>(getChildByName("top"), "Text").setText(selectedTrial().trial.row["spec"].text());
    if (selectedTrial().open)
        child(child(*selectedTrial().item, "Backbj"), "guangxiao").setVisible(true);
    showMap();
    showStamina();
    showDifficulties();
    // Takes the last fight out of the member, so that the next refresh does not find the same
    // success again.
    const LastFight lastFight = std::exchange(lastFight_, {});
    // True if the fight was on the difficulty still selected and raised its stars to the maximum.
    // A difficulty that already had them before the fight does not count.
    const bool hasJustWonAllStars = lastFight.difficulty == lastChoice.difficulty && lastFight.stars != trials::maxStars
        && stars() == trials::maxStars;
    if (hasJustWonAllStars && lastChoice.difficulty < difficulties)
        JieSuo(lastChoice.difficulty + 1);
    UpdateBottom();
    showMonsters();
    showDrops();
    // This changes only the look. A tap still reaches Start(), which then points to the list of
    // conditions.
    getChildByName<Widget>("Start").setBright(trial().isPlayable(lastChoice.difficulty));
    showHarvest();
}

// Keeps the map if the trial uses the same one, since this method runs with every refresh and most
// changes of difficulty do not need a new map.
void shiLianMainUI::showMap()
{
    constexpr int behind = -1, noLoops = 0;
    constexpr double lower = -100; // y of the map, so that its ground is below the monsters' feet
    Node& ground = getChildByName("bj");
    const Value row = selectedTrial().trial.row;
    // Null if no map has been added yet. The node is found again by the name that is set below.
    auto* map = dynamic_cast<BattleMap*>(ground.find("map"));
    if (map && map->mapId == row["mapID"].id())
        return;
    if (map)
        map->remove();
    BattleMap& made = ground.add(BattleMap::create(row["mapID"].id(), noLoops), behind);
    made.setName("map");
    made.setPosition(row["mapX"].number(), lower);
}

// Runs every second as well as with each refresh, so it only updates existing nodes. The
// percentage is rounded down: 45 of 120 gives 37.
void shiLianMainUI::showStamina()
{
    const double stamina = gPLAYER.getPowerPoint();
    const double maxStamina = cfg("roleLevel", gPLAYER.getRoleLevel())["TrialsNumber"].number();
    Node& bar = getChildByName("top_button");
    child<Label>(child(bar, "Add"), "CurrNum").setText(Value(rule("expedition_cost")).toText());
    child<Label>(child(child(bar, "show"), "Panel_power"), "Text_power_value")
        .setText(format("%d/%d", stamina, maxStamina));
    child<LoadingBar>(child(bar, "show"), "hpbar").setPercent(std::floor(stamina / maxStamina * 100));
}

// A difficulty that is not playable shows chains and no stars at all. Otherwise the earned stars
// are filled from the left, so 2 stars fill Star1 and Star2.
void shiLianMainUI::showDifficulties()
{
    const trials::Trial chosen = trial();
    for (int difficulty = 1; difficulty <= difficulties; ++difficulty) {
        const bool playable = chosen.isPlayable(difficulty);
        Node &panel = difficultyPanel(difficulty), &icon = child(panel, "icon");
        child(panel, "shougezhong").setVisible(false);
        child(panel, "select").setVisible(difficulty == lastChoice.difficulty);
        // The pictures are numbered in one row, first the icons and then the captions: difficulty
        // 1 uses 2.png and 7.png, difficulty 2 uses 3.png and 8.png.
        child<Sprite>(panel, "icon").setPicture(format("images/ui/shilian/%d.png", difficulty + 1));
        child<Sprite>(panel, "wenzi").setPicture(format("images/ui/shilian/%d.png", difficulty + 6));
        for (const char* chain : {"left", "right"})
            child(icon, chain).setVisible(!playable);
        for (int star = 1; star <= trials::maxStars; ++star) {
            child(panel, format("Star%d", star)).setVisible(playable);
            child(child(panel, format("Star%d", star)), "yes")
                .setVisible(star <= chosen.stars[difficulty - 1].integer());
        }
    }
}

// Lists what the chosen difficulty requires and whether the player meets it. The first difficulty
// just needs a level; the conditions about heroes also stay hidden if the configuration requires
// zero of them.
void shiLianMainUI::UpdateBottom()
{
    constexpr const char* names[] = {"简单", "普通", "精英", "史诗", "传说"};
    const trials::Trial chosen = trial();
    const int now = lastChoice.difficulty;
    // Inserts the chosen difficulty into the column name, for example "mission%dLevel" becomes
    // "mission3Level".
    const auto required = [&](const char* column) { return chosen.row[format(column, now)].integer(); };
    Node& needs = getChildByName("bottom");
    const auto line = [&](const char* name, bool shown) -> Node& {
        Node& condition = child(needs, name);
        condition.setVisible(shown);
        return condition;
    };
    showCondition(line("Image_2", true), chosen.CheckLevel(now),
        {{"Text_2", format("1. 主角等级达到%d级", required("mission%dLevel"))}}, "Text_21");
    // The text names the difficulty before this one: for 3 it is names[1]. The visibility check
    // also keeps difficulty 1 out of this branch, where the index would be negative.
    if (Node& before = line("Image_1", now > 1); before.visible())
        showCondition(before, chosen.CheckNanDu(now),
            {{"Text_1", ""}, {"Text_11", format("三星通关%s  (%s)", chosen.row["nameimage"].text(), names[now - 2])}},
            "Text_12");
    if (Node& heroQuality = line("Image_4", now > 1 && required("mission%dnumber") > 0); heroQuality.visible())
        showCondition(heroQuality, chosen.CheckHeroQuality(now),
            {{"Text_4", format("3. 拥有%d个%s品质英雄", required("mission%dnumber"), gCon.qualityStageOfName(required("mission%dqualityLv"), required("mission%dstage")))}}, "Text_41");
    if (Node& heroStars = line("Image_3", now > 1 && required("mission%dStarnumber") > 0); heroStars.visible()) {
        showCondition(heroStars, chosen.CheckHeroStar(now),
            {{"Text_3", format("4. 拥有%2d个", required("mission%dStarnumber"))}, {"Text_32", ""}}, "Text_33");
        // Set separately from showCondition(), so this number keeps its own colour whether or not
        // the condition is met.
        child<Label>(heroStars, "Text_31").setText(std::to_string(required("mission%dStar")));
    }
}

// Rebuilds the three figures from the columns for the chosen difficulty, such as "diff2res3" for
// monster 3 on difficulty 2. The countdown in showHarvest() also calls this when the time is up,
// to switch the figures to their defeated pose.
void shiLianMainUI::showMonsters()
{
    const Value row = selectedTrial().trial.row;
    const bool defeated = shiLianModule::checkShouGeTime();
    for (int monster = 1; monster <= monsterCount; ++monster) {
        const auto column = [&](const char* name) { return row[format(name, lastChoice.difficulty, monster)]; };
        // Kept for showModel(), which passes the power on when the player taps this monster.
        monsterPower_[static_cast<std::size_t>(monster) - 1] = column("diff%dres%dfp").number();
        Node& at = monsterNode(monster);
        // The figures of the previous call have to go first, or they would pile up in the node.
        at.removeChildren();
        at.setZ(1);
        const Ref<roleBase> figure = roleBase::create(column("diff%dres%d").id());
        figure->notForBattle();
        figure->setScale(figure->scale() * column("scale%dres%d").number(1));
        figure->spine->setAnimation(0, defeated ? figure->siName : row[format("res%dyuxuan", monster)].text());
        // Queued behind the first animation, so the figure goes over to a loop after its entrance.
        // A defeated figure gets no second animation.
        if (!defeated)
            figure->spine->addAnimation(0, figure->daijiName, true);
        at.add(figure);
    }
}

void shiLianMainUI::showDrops()
{
    Node& drops = getChildByName("DiaoLuo");
    child(drops, "learnt").setVisible(gPLAYER.getRoleLevel() < gCon.Role_Level_Max);
    const Value trial = selectedTrial().trial.row;
    const Value stage = cfg("mission", trial[format("mission%d", lastChoice.difficulty)]);
    child<Label>(drops, "learnt").setText(format("主角经验 +%d", stage["mainroleExp"]));
    // The harvest depends on the stars as well as on the difficulty, so a better result can bring
    // a different list of drops.
    const Value harvest = cfg("saodang", trial[format("diff%dstar%d", lastChoice.difficulty, stars())]);
    // Stores the new id and compares the old one in a single step.
    if (std::exchange(shownHarvest_, harvest["id"]) == harvest["id"])
        return; // keeps the page that the player has opened
    PageView& pages = child<PageView>(drops, "PageView");
    pages.removeChildren();
    for (const auto& page : harvestPages(harvest)) {
        const Ref<Widget> shown = copyLayout("ui_shilian/n_shilianitems");
        for (int at = 0; at < dropsPerPage; ++at) {
            const Value id = page[static_cast<std::size_t>(at)];
            Node& place = child(child(*shown, "items"), format("node%d", at + 1));
            // A place without an item is hidden, as the last page may be only partly filled.
            place.setVisible(id.id() != 0);
            if (id.id() == 0)
                continue;
            propIcon& icon = binding<propIcon>(place);
            icon.setPropInfo(id);
            icon.clickScaleEnable(true, false);
            icon.onTap([](const Value& item) { Prop_tips_UI::open(item); });
        }
        pages.push(shown);
    }
    // The arrows are set directly for the first of the new pages, in case no page turn is reported
    // for them.
    child(drops, "leftButton").setVisible(false);
    child(drops, "rightButton").setVisible(pages.pages().size() > 1);
}

// Plays the unlock effect on the panel of the next difficulty. Full stars on the previous one are
// not enough: the other conditions, such as the level, must be met too, and the fight must have
// been won.
void shiLianMainUI::JieSuo(int difficulty)
{
    if (!shilian_win || !trial().isPlayable(difficulty))
        return;
    const Node& icon = child(difficultyPanel(difficulty), "icon");
    for (const std::string& animation : {format("%d_0", difficulty), format("%d_1", difficulty), std::string("6_0")})
        SP::playOnce(difficultyPanel(difficulty), "ui_0200", animation, icon.position(), 1);
    // Uses up the win, so that the effect plays once.
    shilian_win = false;
}

// Relies on showMonsters() having stored the power for the current difficulty. Monsters count from
// 1 here and from 0 in the array.
void shiLianMainUI::showModel(int monster)
{
    constexpr int withPower = 4;
    BUTTON_SOUND();
    const Value id = selectedTrial().trial.row[format("diff%dres%d", lastChoice.difficulty, monster)];
    screens::show("tujian_role_showUI",
        Value::record({{"card", id}, {"calltype", withPower},
            {"power", monsterPower_[static_cast<std::size_t>(monster) - 1]},
            {"from", screenCentreOf(monsterNode(monster))}}));
}
