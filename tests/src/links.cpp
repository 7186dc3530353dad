/*
 * Plays as a player of a given level, follows the game's links one after another and checks that
 * each leads somewhere or tells the player what is missing. A test takes its links from
 * configuration rows, from the nodes on the screen or from a fixed table. It then touches a button
 * or calls the link's function, waits until the game is quiet, and judges the result by the top
 * screen's name, the number of children of the city and the toast text. Before the next link it
 * returns to the city, since these checks compare against a fresh start there.
 */
#include "tests/src/citytest.h"
#include "tests/src/contents.h"

#include "common/gotosw.h"
#include "common/systems.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "progress/goals.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/systems.h"
#include "scene/task/tasklistitem.h"

#include <set>

namespace {

// The parameter is the player's level, so the same links are tried with few and with many features
// unlocked.
struct Links : CityTest, testing::WithParamInterface<int> {
    void enterCity(int day = 1)
    {
        createPlayer(GetParam(), "tester", day);
        returnToCity();
    }
    // Taps the button. Expects that this opens another screen or a panel in the city, or shows what the player lacks.
    void expectLink(const Node& button, const std::string& from, const std::string& description)
    {
        // Searches hand out const nodes, but a touch changes the widget. Casting to a reference
        // throws std::bad_cast for a node that is no widget, so the test fails instead of using a
        // null pointer.
        auto& widget = dynamic_cast<Widget&>(const_cast<Node&>(button));
        // A panel opened in the city does not change the top screen and is noticed only as an
        // additional child. The count must therefore be taken before the touch.
        const std::size_t panels = city_->children().size();
        widget.touch(TouchPhase::Began);
        widget.touch(TouchPhase::Ended);
        waitUntilQuiet();
        const std::string toast = toastText();
        const bool showsReason = toast.find("开启") != toast.npos || toast.find("通关") != toast.npos
            || toast.find("解锁") != toast.npos;
        EXPECT_TRUE(inCity() ? city_->children().size() > panels : director().top()->name() != from || showsReason)
            << description << ": " << toast;
        // This is checked on its own, because the message must not appear even when the link has
        // opened something.
        EXPECT_EQ(toast.find(gCon.MesNoOPenPT), std::string::npos) << description;
    }
};
INSTANTIATE_TEST_SUITE_P(AtLevel, Links, testing::Values(1, 20, 40, 60));

TEST_P(Links, EverySourceOpensItsScreenOrNamesWhatIsMissing)
{
    using Path = PathTypeEnum;
    // The name expected on top for each type that leaves the city. The lookup with at() throws for
    // a type that is not listed, so a new kind of link needs an entry here. The three dungeon
    // types share one name, which is why the contents are compared as well.
    const std::map<std::int64_t, std::string_view> screens{{Path::DUNGEON, "mission_info_scene"},
        {Path::HERO_DUNGEON, "mission_info_scene"}, {Path::DIFFCULT_DUNGION, "mission_info_scene"},
        {Path::OTHER, "pveDungeonScene"}, {Path::ARENA, "pvpScene"}, {Path::SHOP, "mallScene"},
        {Path::ACTIVITY, "Every_Day_Activity_scene"}, {Path::TRIALS, "shilianScene"}, {Path::KAOGU, "archeaScene"},
        {Path::DRAGON_TOWER, "dragonTemple"}, {Path::PRODUCE, "jewelScene"}, {Path::GOBLIN_MALL, "goblin_mall_scene"},
        {Path::WORLD_BOSS, "worldBossScene"}, {Path::WONDERFUL_ACTIVITY, "Activity_scene"}};
    // These types open a panel inside the city, where the screen's name says nothing, so a text on
    // the panel identifies them.
    const std::map<std::int64_t, std::string_view> panels{
        {Path::TASK, "任务"}, {Path::DAILY_TASK, "英雄试炼"}, {Path::HUAN_JING, "今日剩余"}};
    enterCity();
    std::map<Contents, std::pair<Value, Value>> opened; // type and id of all opened places, by what they show
    int places = 0;
    for (const Value& row : cfg("path").items()) {
        const std::int64_t id = row["id"].integer(), type = row["get_type"].integer();
        // Because of the short circuit, the counter grows only for ids above 10000 that are not
        // pure text. Of these, the 9th, 18th, 27th and so on are tested, while rows with smaller
        // ids are all tested.
        if (type == Path::PURE_TEXT || (id > 10000 && ++places % 9 != 0)) // only every ninth stage, to save time
            continue;
        gROLEDATA["DataBuff"]["ShuaBen"].set("JingYingCount", 1); // the last run must be enough for the elite stages
        gotoSWWithPathId(id);
        waitUntilQuiet();
        const std::string toast = toastText();
        const std::string description = row["get_desc"].text() + " " + std::to_string(id) + ": " + toast;
        if (!inCity()) {
            const std::pair place(row["get_type"], row["get_id"]);
            EXPECT_EQ(director().top()->name(), screens.at(type)) << description;
            // If these contents are new, emplace stores the place and the comparison is with
            // itself. If they are known, emplace keeps the old entry, and its type and id must
            // equal those of this row. Two rows for the same place may thus look alike, but two
            // different places may not.
            EXPECT_EQ(opened.emplace(visibleContents(), place).first->second, place)
                << description << " must not show the same as another place";
        } else if (!toast.empty())
            EXPECT_TRUE(toast.find("开启") != toast.npos || toast.find("通关") != toast.npos) << description;
        else
            EXPECT_TRUE(panels.contains(type) && isTextShown(panels.at(type))) << description;
        returnToCity();
    }
}

TEST_P(Links, EveryButtonInTheCityReacts)
{
    enterCity();
    // Names are kept instead of pointers, because every entry is looked up again after a return to
    // the city. A name used twice is tested once.
    std::set<std::string> entries;
    // The lambda receives itself as an argument, since it cannot name itself, and the recursion
    // needs the explicit return type. Only widgets narrower than 400 count, and unnamed ones are
    // left out because they could not be found again.
    const auto collect = [&entries](const Node& node, const auto& self) -> void {
        if (const auto widget = dynamic_cast<const Widget*>(&node);
            widget && widget->touchable() && widget->visibleInTree() && widget->width() < 400 && !node.name().empty())
            entries.insert(node.name());
        // Children are visited even if their parent does not count, so a small button inside a
        // wide container is found.
        for (const Ref<Node>& child : node.children())
            self(*child, self);
    };
    collect(*city_, collect);
    // Without this check, an almost empty city would pass, because the loop below would have
    // little or nothing to test.
    EXPECT_GT(entries.size(), 8U);
    for (const std::string& name : entries) {
        // The cast of a null pointer is null again, so the assertion below covers both a missing
        // node and one that is no widget.
        Widget* const entry = dynamic_cast<Widget*>(visibleNode(name));
        ASSERT_TRUE(entry) << name;
        const std::size_t panels = city_->children().size();
        entry->touch(TouchPhase::Began);
        entry->touch(TouchPhase::Ended);
        waitUntilQuiet();
        EXPECT_TRUE(!inCity() || city_->children().size() > panels) << name;
        EXPECT_EQ(toastText().find(gCon.MesNoOPenPT), std::string::npos) << name;
        returnToCity();
    }
}

TEST_P(Links, TasksOfEachKindLeadToTheirPlace)
{
    enterCity();
    // Holds the task types already tested. All daily tasks share the key -1, whatever their type.
    std::set<std::int64_t> followed;
    // Finds a task in the open panel whose type has not been tested yet. Leaves out story tasks, because tutorials play
    // them.
    const auto next = [&] {
        return firstVisible(city_.get(), [&](const Node& node) {
            const auto item = node.findAttachment<taskListItem>();
            // A node without an item, or a task without a type, is treated like a story task.
            const auto type = item ? item->task().row["type"].integer(gCon.TaskType_plot) : gCon.TaskType_plot;
            // The insertion must come last, because it marks the type as tested. For tasks of the
            // types 2 and 2 and a daily one, the first call yields type 2, the second the daily
            // task, and the third nothing.
            return item && (item->task().isDaily() || type != gCon.TaskType_plot)
                && followed.insert(item->task().isDaily() ? -1 : type).second;
        });
    };
    // Ends because each round adds one key to the set, until no row of a new kind is left. The
    // panel must be opened anew each time, since the loop returns to the city.
    while (true) {
        gTime.registerEvent("openTaksUI", "mainScene");
        waitUntilQuiet();
        Node* const row = next();
        if (!row)
            break;
        // The name is read before the touch, because the row may no longer exist afterwards.
        const std::string name = row->findAttachment<taskListItem>()->task().row["name"].text();
        dynamic_cast<Widget&>(*row).touch(TouchPhase::Ended);
        waitUntilQuiet();
        // A task without a visible button has no link to test, which is no failure.
        if (const Node* go = visibleNode("ButtonGo"))
            expectLink(*go, "mainScene", name);
        returnToCity();
    }
    // Guards against a panel without usable rows, which would end the loop at once. Level 1 needs
    // one kind of task, the other levels three.
    EXPECT_GE(followed.size(), GetParam() == 1 ? 1U : 3U);
}

TEST_P(Links, GoalsOfTheGrowthBookAndOfTheDayLeadToTheirPlace)
{
    // A goal is found behind the button of its day, for example day_3 for stageid 3, so this
    // player starts on day 7.
    enterCity(7);
    std::set<std::int64_t> followed;
    for (const Value& goal : cfg("target").items()) {
        // The insertion comes last here too. A goal that is skipped because it is reached does not
        // use up its gotoid, so a later open goal with the same link is still followed.
        if (goal["gotoid"].integer() == 0 || !isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::GROW_BOOK)
            || checkState(goal).reached || !followed.insert(goal["gotoid"].integer()).second)
            continue;
        screens::push("GrowBook_scene");
        waitUntilQuiet();
        dynamic_cast<Widget*>(visibleNode(format("day_%d", goal["stageid"].integer())))->touch(TouchPhase::Ended);
        waitUntilQuiet();
        // The label may show only the beginning of the goal's description, so a prefix is enough.
        // The row must also contain a "go" node, which is touched next.
        const Node* row = firstVisible(director().top(), [&](const Node& node) {
            const auto hint = dynamic_cast<const Label*>(node.find("des"));
            return hint && goal["condition_des"].text().starts_with(hint->text()) && node.find("go");
        });
        ASSERT_TRUE(row) << goal["condition_des"].text();
        expectLink(childNode(*row, "go"), "GrowBook_scene", goal["condition_des"].text());
        returnToCity();
    }
    // The condition also asks whether the feature is unlocked, so no card is tried at a level
    // where it is closed.
    for (int card = 1; card <= 11 && isCanClickSystemByType(OPEN_SYSTEM_LEVEL_TYPE::EVERY_DAY_ACTIVITY); ++card) {
        screens::push("Every_Day_Activity_scene");
        waitUntilQuiet();
        Node* const sheet = visibleNode(format("card_%d", card));
        dynamic_cast<Widget*>(sheet)->touch(TouchPhase::Ended);
        if (const Node& go = childNode(*sheet, "go"); go.visible()) {
            const std::string name = dynamic_cast<Label&>(childNode(*sheet, "name")).text();
            expectLink(go, "Every_Day_Activity_scene", name);
            // Stricter than expectLink, which accepts a toast about a level as a reason while this
            // screen stays open. A card whose target is still closed should not offer the button
            // at all.
            EXPECT_EQ(toastText().find("级开启"), std::string::npos) << name << " must have no link yet";
        }
        returnToCity();
    }
}

TEST_F(CityTest, TheFirstClosedShopAndDigSiteNameTheMapThatOpensThem)
{
    createPlayer(20);
    // Walks from the map of this mission to the first one whose progress is below its length. A
    // map with 10 of 10 stages is skipped, one with 3 of 10 is taken.
    dungeon::Id map = dungeon::getMapIdByMissionId(10101);
    while (dungeon::getDungeonProgress(map) == dungeon::getDungeonLength(map)) // skips all finished maps
        map = dungeon::getNextMapIdByMapId(map);
    const std::string condition = "通关" + cfg("chapterMap", map)["name"].toText();
    returnToCity();
    screens::push("goblin_mall_scene");
    waitUntilQuiet();
    ASSERT_TRUE(visibleNode("lock_text"));
    EXPECT_EQ(labelText(*visibleNode("lock_text")), condition);
    std::string message;
    // Tries site 1, 2 and so on until one answers with a toast. A site that gives none is passed
    // over, and the assertion on the node ends the search after the last site.
    for (int site = 1; message.empty(); ++site) {
        returnToCity();
        screens::push("archeaScene");
        waitUntilQuiet();
        ASSERT_TRUE(visibleNode(format("site_%d", site))) << "no site is closed";
        tap(*visibleNode(format("site_%d", site)));
        tap(*visibleNode("ok"));
        message = toastText();
    }
    // The shop's text must equal the condition, while the message of the dig site may go on after
    // it.
    EXPECT_TRUE(message.starts_with(condition)) << message;
}

// While a feature is locked, its button is hidden, or a text says at which level it unlocks.
TEST_F(CityTest, EachFeatureCanBeOpenedFromExactlyItsLevelOn)
{
    using System = OPEN_SYSTEM_LEVEL_TYPE;
    const std::string growth = "bottom_btn_node/btn_2", dungeons = "bottom_btn_node/btn_9", bar = "Panel_btn1";
    // The buttons of a row are touched in order, so each must be visible after the touch before
    // it. WORLD_BOSS has two rows because two ways lead there, and both are tested.
    const struct {
        int system;
        std::vector<std::string> buttons; // the buttons that lead to the feature; "a/b" is the button b inside a
    } features[] = {
        {System::ONLINE_REWARD, {"zxjl"}},
        {System::FIRST_CHARGE, {"left_node/btn_1"}},
        {System::LOGIN_GIFT, {"left_node/btn_3"}},
        {System::MESSAGE, {"btn_message"}},
        {System::MONTH_WEEK_CARD, {"Panel_month_week_card/Button_week_card"}},
        {System::GROW_BOOK, {"Panel_grow_book"}},
        {System::SHANG_CHENG, {"shopNode"}},
        {System::OLD_GOD, {"gushenNode"}},
        {System::RANK_LIST, {"Panel_rank_list"}},
        {System::AIREN_XUNBAO, {"Panel_anren"}},
        {System::WORLD_BOSS, {"bossNode"}},
        {System::DIAN_JIN_SHOU, {"Panel_Gold"}},
        {System::TRIALS, {"bottom_btn_node/btn_3"}},
        {System::ARENA, {"bottom_btn_node/btn_4"}},
        {System::KAOGU, {"bottom_btn_node/btn_6"}},
        {System::UNION, {"bottom_btn_node/btn_8"}},
        {System::HERO_DUNGION, {dungeons, "PanelHeroDungeon"}},
        {System::DIFFCULT_DUNGION, {dungeons, "PanelDifficultyDungeon"}},
        // the bar with more buttons
        {System::ACHIEVEMET, {bar, "entry_1"}},
        {System::DAILY_TASK, {bar, "entry_2"}},
        {System::HUAN_JING, {bar, "entry_3"}},
        {System::ACTIVITY, {bar, "entry_4"}},
        {System::RESTAURANT_CHEN, {bar, "entry_5"}},
        {System::PRODUCE, {bar, "entry_6"}},
        {System::DRAGON_TOWER, {bar, "entry_7"}},
        {System::FRIEND, {bar, "entry_8"}},
        {System::EVERY_DAY_ACTIVITY, {bar, "entry_9"}},
        {System::REBIRTH, {bar, "entry_10"}},
        {System::WORLD_BOSS, {bar, "entry_11"}},
        // the growth of the main role
        {System::ROEL_EVOLVE, {growth, "ButtonUpStar"}},
        {System::ROLE_PASSIVE_SKILL, {growth, "ButtonPassiveSkill"}},
        {System::ROLE_TALENT, {growth, "ButtonTalent"}},
        {System::R0LE_GLYPHS, {growth, "ButtonGlyphs"}},
        {System::GLYPHS_UP_STAGE, {growth, "ButtonGlyphs", "Panel_glyphs1", "Button_up_stage"}},
        {System::GLYPHS_CARVED, {growth, "ButtonGlyphs", "Panel_glyphs1"}},
        {System::FUMO, {growth, "ButtonFuMo"}},
        {System::CHANGE_CLOTHES, {growth, "ButtonChangeClothes"}},
    };
    // Splits at the first slash. The container is needed because names repeat: btn_3 exists in
    // left_node and in bottom_btn_node, and they belong to different features.
    const auto find = [](std::string_view path) {
        const std::size_t slash = path.find('/');
        Node* const first = visibleNode(path.substr(0, slash));
        return slash == path.npos
            ? first
            : firstVisible(first, [&](const Node& node) { return node.name() == path.substr(slash + 1); });
    };
    const auto canOpen = [&](int system, const std::vector<std::string>& buttons) {
        sceneFun.setFromType(0); // otherwise, the city would open the bar again from which the last screen was opened
        returnToCity();
        for (const std::string& name : buttons) {
            Widget* const button = dynamic_cast<Widget*>(find(name));
            if (!button)
                return false;
            button->touch(TouchPhase::Began);
            button->touch(TouchPhase::Ended);
            waitUntilQuiet();
        }
        // A missing button has already returned false. This covers the other way to lock a
        // feature, where the button can be touched but only explains the lock.
        return !isTextShown(getClickTextByType(system));
    };
    createPlayer(1);
    std::set<std::int64_t> levels;
    // Each feature adds its level and the one below. Features at 10 and 11 together give 9, 10 and
    // 11, each visited once.
    for (const auto& feature : features)
        levels.insert({unlockLevel(feature.system) - 1, unlockLevel(feature.system)});
    // The set is sorted, which matters because one player goes through all levels and can only
    // gain experience.
    for (const std::int64_t level : levels) {
        changeRole([level](server::Player& player) {
            // Adds just the difference: with 120 points and 500 needed, 380 are added. The maximum
            // prevents a negative amount.
            player.addExp(std::max(0.0, getExpByLevel(level) - player.role()["Exp"].number()));
        });
        gPLAYER.setMainRoleOldLevel(level); // the new level is not celebrated, because that would cover the city
        for (const auto& [system, buttons] : features)
            if (const auto neededLevel = unlockLevel(system); neededLevel == level || neededLevel == level + 1) {
                // A feature unlocked at 20 must stay closed at 19 and open at 20. Other levels are
                // not tried for it.
                EXPECT_EQ(canOpen(system, buttons), neededLevel == level)
                    << getSystemFunctionValue(system)["name"].text() << " at level " << level;
            }
    }
}

} // namespace
