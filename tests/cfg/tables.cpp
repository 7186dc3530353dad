/*
 * Checks the game's data tables against each other and checks the checker itself. Most tests read
 * the folder cfg afresh with readTables() and follow keys from one table's cells to another
 * table's rows, with numbered columns such as wave1 to wave3 built by base::format(). They share
 * no state, so they can run in any order, but the relative path means they must start in the
 * folder that contains cfg. A row or column that doesn't exist reads as a missing value and not as
 * an error, so many loops run over a fixed range of numbers and let the gaps drop out. Two tests
 * fill a small Tables object by hand and compare the exact faults that check() returns.
 */
#include "base/file.h"
#include "base/format.h"
#include "base/json.h"
#include "cfg/check/check.h"
#include "cfg/curves/calculatedtables.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

using base::Value;
using namespace tables;

TEST(Tables, HaveNoFaults)
{
    // The test for rolelist makes sure that tables were really read. Without it, an empty list of
    // faults could also mean that there was nothing to check.
    const auto read = readTables("cfg");
    EXPECT_TRUE(read.rows.count("rolelist"));
    for (const auto& fault : check(read).faults)
        ADD_FAILURE() << fault;
}

TEST(Tables, MatchTheCurvesThatCalculateThem)
{
    // tableText() gets the present content of the file as well as the curve, and the result is
    // compared as text, so a difference in layout alone fails too. A file that can't be read
    // counts as empty text.
    for (const auto& table : calculatedTables()) {
        const auto text = base::readFile("cfg/" + table.name + ".json").value_or("");
        // EXPECT_TRUE with == instead of EXPECT_EQ keeps both complete tables out of the failure
        // message.
        EXPECT_TRUE(text == tableText(table, base::readJson(text).value))
            << table.name << " differs from its curve: run build/tables write";
    }
}

// Items name the stages in which players can find them. Such a stage must give the item as a drop or in a chest. For
// enchanted gear, it is enough if the stage gives its fragments or the same gear at level 1.
TEST(Tables, StagesGiveTheItemsThatNameThemAsSource)
{
    const auto rows = readTables("cfg").rows;
    // Looks for the item in three places: the stage's own drop columns, the set of props that
    // `mapchest` refers to, and the four slots of the chest that `chestId` refers to. A stage
    // without one of these references simply finds nothing there.
    const auto gives = [&rows](const Value& stage, std::int64_t item) {
        for (int drop = 1; drop <= 18; ++drop)
            if (stage[base::format("dropPropsId%d", drop)].integer() == item)
                return true;
        // Each entry of `props` is a list that starts with the item, so only its element 0 is
        // compared.
        for (const Value& prop : rows.at("propsSet")[stage["mapchest"].toText()]["props"].items())
            if (prop[0].integer() == item)
                return true;
        for (int chestSlot = 1; chestSlot <= 4; ++chestSlot)
            if (rows.at("Chest")[stage["chestId"].toText()][base::format("prop%dID", chestSlot)].integer() == item)
                return true;
        return false;
    };
    for (const auto& item : rows.at("object").fields())
        for (int at = 1; at <= 5; ++at) {
            const Value path = rows.at("path")[item.value[base::format("get_path_%d", at)].toText()];
            // The division cuts off the last two digits, which hold the level of gear: 15010203
            // becomes 15010200.
            const auto type = path["get_type"].integer(), id = item.value["id"].integer(), baseId = id / 100 * 100;
            // Only for these types does the test take `get_id` as the key of a stage. Paths of
            // other types are skipped, because their `get_id` must not be looked up in mission.
            if (type != 1 && type != 2 && type != 15)
                continue;
            const Value stage = rows.at("mission")[path["get_id"].toText()];
            // For example, gear 15010203 passes if the stage gives 15010203 itself, the fragments
            // 15010200 or level 1, 15010201. An id that ends in 00 equals its baseId and must be
            // given directly.
            EXPECT_TRUE(gives(stage, id)
                || (id > 15000000 && id != baseId && (gives(stage, baseId) || gives(stage, baseId + 1))))
                << "item " << id << ", " << item.value["name"].text()
                << ", cannot be found in its stage: " << path["get_desc"].text();
        }
}

// Some items name shops or activities in which players can get them. The tables of such a shop or activity must contain
// the item. For gear and gems, the lowest level is enough, because the player can make the higher ones from it.
TEST(Tables, ShopsAndActivitiesGiveTheItemsThatNameThemAsSource)
{
    // Names a column that contains items. If the name has a %d, it stands for the columns with the
    // numbers 1 to 10.
    struct ItemColumn {
        const char *table, *column;
        bool isRewardSet = false; // the column contains the key of a row in propsSet
    };
    // Joins a source, by its number in the columns get_path_1 to get_path_5 of an item, with all
    // columns from which players get items there.
    struct Place {
        std::int64_t path;
        std::vector<ItemColumn> itemColumns;
        // Other items that this source gives, such as currencies with columns of their own.
        std::set<std::int64_t> otherItems;
    };
    // Sources that are not in this list are not checked at all, so a new shop or activity needs an
    // entry here before its items are compared.
    const Place places[] = {
        {3, {{"honormarketgroup", "propID"}}, {95}},
        {29, {{"stagemarket", "propID"}}, {}},
        {4, {{"blackmarketgroup", "propID"}}, {}},
        {5, {{"everyday_active_require", "re%d", true}}, {}},
        {6, {{"zhuxiantask", "jiangLiItems"}, {"zhixiantask", "jiangLiItems"}, {"newDaliyTask", "rewardunit", true}}, {48}},
        {7, {{"saodang", "prop%dID"}}, {}},
        {9,
            {{"archaeology", "prop%d"}, {"archaeologyChestEvent", "prop%d"}, {"archaeologyChest3Event", "prop%d"},
                {"archaeologyBattleEvent", "prop%d"}, {"archaeologySurprise", "propId"},
                {"archaeologyMarketGroup", "propID"}},
            {52}},
        {10, {{"dragonMarketGroup", "propID"}, {"dragonTemple", "propID%d"}, {"dragonTemplePropGroup", "prop%d"}}, {}},
        {11, {{"RankAttribute", "Items%d"}, {"CloakExchange", "CloakID"}}, {91}},
        {13, {{"dreamland_level", "rewardid"}}, {}},
        {14, {{"goblin_goods", "prop_id"}}, {}},
        {16,
            {{"Fortinreward", "prop_%d"}, {"WitchKingreward", "prop_%d"}, {"ForinExchange", "ExchangeOutput"},
                {"WitchKingExchange", "ExchangeOutput"}, {"KillReward", "KillReward%d"}},
            {}},
        {25, {{"hotsale", "propID"}}, {}},
        {26, {{"recommend", "buyExpID"}, {"bagitem", "propID"}}, {}},
        {27, {}, {49}},
        {28, {{"dailydiscount", "item"}, {"dailydiscountres", "itemid"}}, {}},
    };
    const auto rows = readTables("cfg").rows;
    // Maps the number of a source to all items that it gives. It must be complete before the loop
    // over the items below starts.
    std::map<std::int64_t, std::set<std::int64_t>> found;
    for (const auto& [path, itemColumns, otherItems] : places) {
        found[path] = otherItems;
        // Collects items from the different shapes that a cell can have: a record with items as
        // keys, a list of items, a list of pairs, or a single item. A lambda can't name itself, so
        // it gets itself as the argument `self` for the recursion.
        const auto add = [&items = found[path]](const auto& self, const Value& value) -> void {
            for (const auto& [item, count] : value.fields())
                items.insert(Value(item).id());
            // From a pair of item and count, only the first element is passed on. With [[48, 5]],
            // this adds 48; if the whole pair were passed on, its count 5 would be added as an
            // item too.
            for (std::size_t at = 0; value.isList() && at < value.size(); ++at)
                value[at].isList() ? self(self, value[at][0]) : self(self, value[at]);
            items.insert(value.id());
        };
        for (const auto& [table, column, isRewardSet] : itemColumns)
            for (const Value& row : rows.at(table).items())
                for (int at = 1; at <= 10; ++at) {
                    // A column without %d is read ten times with the same name. This changes
                    // nothing, because the set keeps each item once.
                    const bool isNumbered = std::string_view(column).find('%') != std::string_view::npos;
                    const std::string name = isNumbered ? base::format(column, at) : std::string(column);
                    // Missing columns are skipped instead of ending the loop, so a gap in the
                    // numbers does not hide the columns after it.
                    if (const Value value = row[name]; !value.missing())
                        add(add, isRewardSet ? rows.at("propsSet")[value.toText()]["props"] : value);
                }
    }
    // Bounds of the ids, which tell gear and gems from other items. Gear is everything above the
    // first number; gems lie above the second one, up to and including the third one.
    constexpr std::int64_t gear = 15000000, gems = 1250100, lastGem = 1250699;
    for (const Value& item : rows.at("object").items())
        for (int at = 1; at <= 5; ++at) {
            const std::int64_t path = item[base::format("get_path_%d", at)].integer(), id = item["id"].integer();
            const std::int64_t baseId = id / 100 * 100;
            // contains() must come first. For an unlisted source, found[path] would create an
            // empty set, and the next item that names this source would then be reported.
            if (!found.contains(path) || found[path].contains(id))
                continue;
            // Gear may be replaced by its fragments or its level 1, but a gem only by its level 1:
            // for gem 1250305, the source must give 1250301 if it doesn't give the gem itself.
            EXPECT_TRUE((id > gear && found[path].contains(baseId))
                || ((id > gear || (id > gems && id <= lastGem)) && found[path].contains(baseId + 1)))
                << "item " << id << ", " << item["name"].text()
                << ", is not given by its source: " << rows.at("path")[std::to_string(path)]["get_desc"].text();
        }
}

// If an item drops in a stage that can be repeated, its sources must name such a stage, and not only stages that can be
// won once.
TEST(Tables, SourcesNameARepeatableStageIfThereIsOne)
{
    // Here `gear` is a value of the column `type`, not a bound of ids as in the test before.
    constexpr int wonOnce = 1, gear = 15;
    const auto rows = readTables("cfg").rows;
    const Value stages = rows.at("mission"), paths = rows.at("path");
    std::set<std::int64_t> droppedItems;
    // The key of a path is used as the key of a stage, so a stage counts only if path has a row
    // with the same key. The inner loop ends at the first drop column that is missing.
    for (const auto& path : paths.fields())
        if (const Value stage = stages[path.key]; stage.isRecord() && stage["type"].integer() != wonOnce)
            for (int drop = 1; !stage[base::format("dropPropsId%d", drop)].missing(); ++drop)
                droppedItems.insert(stage[base::format("dropPropsId%d", drop)].integer());
    for (const std::int64_t id : droppedItems) {
        const Value item = rows.at("object")[id];
        // Items that name no source at all, and gear, are exempt and count as repeatable from the
        // start.
        bool isRepeatable = item["get_path_1"].missing() || item["type"].integer() == gear;
        // One repeatable stage among the five sources is enough. Sources that don't lead to a row
        // in mission neither help nor harm.
        for (int at = 1; at <= 5; ++at)
            if (const Value stage = stages[paths[item[base::format("get_path_%d", at)].toText()]["get_id"].toText()];
                stage.isRecord())
                isRepeatable = isRepeatable || stage["type"].integer() != wonOnce;
        EXPECT_TRUE(isRepeatable)
            << "all sources of item " << id << ", " << item["name"].text()
            << ", are stages that can be won only once";
    }
}

// Items that a task needs from enemies must not depend on luck, or players could get stuck in the
// task.
TEST(Tables, EnemiesAlwaysDropTheItemsOfATask)
{
    constexpr int always = 101;
    const auto rows = readTables("cfg").rows;
    for (const char* tasks : {"zhuxiantask", "zhixiantask"})
        for (const Value& task : rows.at(tasks).items())
            for (const Value& enemy : task["killMonster"].items()) {
                const Value drops = rows.at("droplist")[enemy["diaoLuoId"].toText()];
                // The fallback `always` lets enemies pass that name no row in droplist, because
                // they have nothing that could fail to drop.
                EXPECT_GE(drops["value1"].integer(always), always) << "task " << task["id"].toText();
            }
}

TEST(Tables, EnemiesThatATaskCountsAppearInItsStage)
{
    const auto rows = readTables("cfg").rows;
    for (const char* tasks : {"zhuxiantask", "zhixiantask"})
        for (const auto& task : rows.at(tasks).fields()) {
            const Value ownStage = task.value["shiJianDiTu"], campaignStage = task.value["xiaoGuan"];
            // The task's own stage takes precedence. If its number is 0 or missing, the enemies
            // are looked up in the stage of the campaign.
            const Value stage = rows.at("mission")[(ownStage.integer() ? ownStage : campaignStage).toText()];
            for (const auto& [enemy, count] : task.value["killMonster"].fields()) {
                // Counts how often the enemy stands in the stage, over three waves with five slots
                // each. Every slot counts, so a task for two enemies is fulfilled by one in wave 1
                // and one in wave 3.
                int placed = 0;
                for (int number = 1; number <= 3; ++number) {
                    const Value wave = rows.at("enemyWave")[stage[base::format("wave%d", number)].toText()];
                    // toText() brings both sides to the same form, because the enemy is the key of
                    // a record while the slot is the value of a column.
                    for (int slot = 1; slot <= 5; ++slot)
                        placed += wave[base::format("enemy%d", slot)].toText() == enemy.toText();
                }
                // An entry without a count asks for at least one enemy, through the fallback 1.
                EXPECT_GE(placed, count.integer(1))
                    << tasks << " " << task.key.toText() << " counts more enemies "
                    << enemy.toText() << " than appear in " << stage["name"].text();
            }
        }
}

TEST(Tables, PlacesAreAnnouncedAtTheLevelThatOpensThem)
{
    const auto rows = readTables("cfg").rows;
    // Each place of the game's world has three maps: one with normal stages, one with hero stages and one with elite
    // stages.
    for (const auto& [systems, maps] : {std::pair(1100, 36), {1110, 2100}, {1120, 500000}})
        for (int place = 1; place <= 10; ++place) {
            // The number of the place is added to both bases: the third place has system 1103 with
            // map 39 for normal stages, and system 1123 with map 500003 for elite stages. A place
            // without an announcement is fine.
            const Value system = rows.at("systemFunction")[std::to_string(systems + place)];
            const Value map = rows.at("chapterMap")[std::to_string(maps + place)];
            EXPECT_TRUE(system.missing() || system["unLockLevel"] == map["unLockLevel"])
                << system["name"].text() << " is announced at another level than the one that opens its map";
        }
    // The hero dungeon (12) and the elite dungeon (48) must be open when their first maps are announced.
    for (const auto& [dungeon, map] : {std::pair("12", "2101"), {"48", "500001"}}) {
        const Value system = rows.at("systemFunction")[dungeon];
        // An equal level is allowed here, since the dungeon and its first map may open together.
        EXPECT_LE(system["unLockLevel"].integer(), rows.at("chapterMap")[map]["unLockLevel"].integer())
            << "the first map is announced before " << system["name"].text() << " unlocks";
    }
}

TEST(Tables, TutorialsWaitUntilTheirFeatureIsUnlocked)
{
    const auto rows = readTables("cfg").rows;
    // Maps the last part of a tutorial's script name to the name of its feature in systemFunction.
    // The names must match exactly, so a feature that is renamed in the table must be renamed here
    // too.
    const std::map<std::string, std::string> features{{"Talent", "角色天赋"}, {"EnterHeroStage", "英雄地下城"},
        {"Arena", "竞技场"}, {"BlackMarket", "商店街"}, {"Guild", "公会"}, {"Jewel", "项链栏"}, {"Crusade", "远征试炼"},
        {"Glyphs", "雕纹"}, {"GlyphsAuto", "一键强化雕纹"}, {"Archeology", "考古"}, {"Enchanting", "附魔升级"},
        {"Dreamland", "幻境"}, {"GlyphsAdvanced", "雕纹进阶"}, {"DragonTemple", "龙眠神殿"}, {"HeroTrial", "英雄试炼"},
        {"Jewelcrafting", "首饰打造"}, {"Oldgod", "古神"}, {"PassiveSkill", "角色加成"}, {"HeroAdvanced", "角色进化"}};
    std::size_t found = 0;
    for (const Value& task : rows.at("zhuxiantask").items()) {
        const std::string script = rows.at("plot")[task["currTaskId"].toText()]["scriptFile"].text();
        // Takes the text after the last underscore. Without an underscore, rfind() returns npos,
        // and npos + 1 is 0, so the whole name is looked up.
        const auto feature = features.find(script.substr(script.rfind('_') + 1));
        for (const Value& system : rows.at("systemFunction").items())
            if (feature != features.end() && system["name"].view() == feature->second) {
                EXPECT_GE(task["limitLev"].integer(), system["unLockLevel"].integer()) << script;
                ++found;
            }
    }
    // Without this count, a renamed script or feature would match nothing, and its levels would
    // silently go unchecked.
    EXPECT_EQ(found, features.size());
}

// Before the first victory, the page of the trials shows the items of the row for 0 stars.
TEST(Tables, TrialsShowAllRewardsBeforeTheFirstVictory)
{
    const auto rows = readTables("cfg").rows;
    for (const Value& trial : rows.at("Trial").items())
        for (int difficulty = 1; difficulty <= 5; ++difficulty) {
            // One set of items for each number of stars, from 0 to 3. Only the ids are collected,
            // so the counts of the rewards may differ.
            std::set<std::int64_t> items[4];
            // The row for 0 stars must be read first, because each set is compared with items[0].
            // std::ranges::includes() needs sorted ranges, which std::set provides.
            for (int stars = 0; stars <= 3; ++stars) {
                const Value id = trial[base::format("diff%dstar%d", difficulty, stars)];
                for (const auto& [column, value] : rows.at("saodang")[id.toText()].fields())
                    if (column.view().ends_with("ID"))
                        items[stars].insert(value.id());
                EXPECT_TRUE(std::ranges::includes(items[0], items[stars]))
                    << trial["nameimage"].text() << ", difficulty " << difficulty << ", " << stars << " stars";
            }
        }
}

TEST(Tables, EachFaultNamesTableRowAndColumn)
{
    // The declaration has one example of each kind of rule that the cases below break. The tables
    // and the column's rules are given only in memory, so changes in cfg can't affect this test.
    Tables given;
    given.declarations["t"] = base::readJson(
        R"({"about": "Rows", "columns": {"id": "needed whole: key", "next": "to t", "n{1..3}": "whole 1..9: a digit",
        "a": "list number", "b": "list number", "text": "format d", "gift": "list reward", "later": "to unwritten"},
        "rules": [["chain", "next"], ["gapless", 1], ["together", "a", "b"], ["unbroken", "n{1..3}"]]})")
                                  .value;
    // Each case has the rows of the table t and the only fault that they may cause; an empty text
    // means no fault. The first case also shows that a reference to a table that doesn't exist,
    // `unwritten`, is accepted.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"1": {"id": 1, "n1": 2, "a": [1], "b": [2], "text": "%d", "later": 5}})", ""},
        {R"({"1": {"id": 2}})", "t 1 id: differs from the row's key"},
        {R"({"1": {"id": 1, "nxet": 1}})", "t 1 nxet: is not declared"},
        {R"({"1": {"id": 1, "next": 7}})", "t 1 next: refers to t 7, which does not exist"},
        {R"({"1": {"id": 1, "next": 1}})", "t 1 next: leads in a circle"},
        {R"({"2": {"id": 2}})", "t 1 : is missing, but rows must be numbered without gaps"},
        {R"({"1": {"id": 1, "n1": "2"}})", "t 1 n1: is not a number"},
        {R"({"1": {"id": 1, "n1": 10}})", "t 1 n1: is not in the range 1..9"},
        {R"({"1": {"id": 1, "n1": 1, "n3": 1}})", "t 1 n3: is never read, because a column before it is empty"},
        {R"({"1": {"id": 1, "a": [1, 2], "b": [1]}})", "t 1 b: must have as many entries as a"},
        {R"({"1": {"id": 1, "text": "%d%d"}})", "t 1 text: does not have placeholders for 'd'"},
        {R"({"1": {"id": 1, "gift": [[48]]}})", "t 1 gift: entry 1 is not a pair of item and count"},
    };
    for (const auto& [rows, fault] : cases) {
        // Replaces all rows, so no case sees those of the case before. The comparison is exact: a
        // second, unexpected fault fails the case too.
        given.rows["t"] = base::readJson(rows).value;
        const auto found = check(given).faults;
        EXPECT_EQ(found, *fault ? std::vector<std::string>{fault} : std::vector<std::string>{}) << rows;
    }
    // In a table that is declared as complete, a 0 must be written out. Row 1 does so and passes,
    // while row 2 leaves the column out and is reported.
    given.declarations["t"] = base::readJson(
        R"({"about": "Rows", "complete": true, "columns": {"id": "needed whole", "open": "switch"}})")
                                  .value;
    given.rows["t"] = base::readJson(R"({"1": {"id": 1, "open": 0}, "2": {"id": 2}})").value;
    EXPECT_EQ(check(given).faults,
        std::vector<std::string>{"t 2 open: is missing, but this table must also contain zeros"});
}

TEST(Tables, TasksAndGoodsThatCannotWorkAreFaults)
{
    // The text before `rest` leaves two braces open, those of the columns and of the declaration.
    // Each `rest` must close both, and can put more settings between the two closing braces.
    const auto declaration = [](const char* rest) {
        return base::readJson(std::string(R"({"about": "Rows", "columns": {"id": "whole")") + rest).value;
    };
    Tables given;
    given.declarations["zhixiantask"] = declaration(R"(, "xiaoGuan": "to mission", "killMonster": "any"}})");
    given.declarations["mission"] = declaration(R"(, "boss": "whole"}})");
    // `idle` lists the types of items that have no use. Item 2 below has type 9, so a shop that
    // sells it is a fault.
    given.declarations["object"] = declaration(R"(, "name": "text", "type": "whole"}, "idle": [9]})");
    given.declarations["shop"] = declaration(
        R"(, "item": "to object", "name": "text"}, "sells": ["item"], "called": "name", "screens": {"1": "shops/first"}})");
    // The texts on the layout of shop 1, with which check() compares the name in the shop's row.
    given.screens["shops/first"] = {"黑市"};
    given.rows["mission"] = base::readJson(R"({"7": {"id": 7, "boss": 14}})").value;
    const char* const items
        = R"({"1": {"id": 1, "name": "月刃碎片", "type": 30}, "2": {"id": 2, "name": "药水", "type": 9}})";
    given.rows["object"] = base::readJson(items).value;
    // Works on a copy, so each call differs from the valid tables in just one table. Unless the
    // case brings its own shop, one is added that sells item 1; otherwise item 1 could be reported
    // as one that players cannot get.
    const auto with = [&given](const char* table, const char* rows) {
        Tables changed = given;
        changed.rows[table] = base::readJson(rows).value;
        if (!changed.rows.contains("shop"))
            changed.rows["shop"] = base::readJson(R"({"1": {"id": 1, "item": 1, "name": "黑市"}})").value;
        return check(changed).faults;
    };
    using Faults = std::vector<std::string>;
    // Both tasks are valid: task 5 counts one enemy, the stage's leader 14, and task 6 counts two
    // of another enemy. The next case shows that a single enemy other than the leader is a fault.
    EXPECT_EQ(
        with("zhixiantask",
            R"({"5": {"id": 5, "xiaoGuan": 7, "killMonster": {"14": 1}}, "6": {"id": 6, "xiaoGuan": 7, "killMonster": {"10": 2}}})"),
        Faults{});
    EXPECT_EQ(with("zhixiantask", R"({"5": {"id": 5, "xiaoGuan": 7, "killMonster": {"10": 1}}})"),
        Faults{"zhixiantask 5 killMonster: must be 14, the leader of the stage's enemies"});
    EXPECT_EQ(with("shop", R"({"1": {"id": 1, "item": 1, "name": "黑市"}, "2": {"id": 2, "item": 2}})"),
        Faults{"shop 2 item: sells 药水, which nothing can use"});
    // The name contains the text of the layout, but this is not enough: the complete name must be
    // there.
    EXPECT_EQ(with("shop", R"({"1": {"id": 1, "item": 1, "name": "黑市商店"}})"),
        Faults{"shop 1 name: 黑市商店 is not on the layout shops/first"});
    // The new item 3 causes two faults, since no shop sells it and its name is already taken by
    // item 1. The parentheses around Faults keep the macro from splitting its arguments at the
    // comma in the braces.
    EXPECT_EQ(
        with("object",
            R"({"1": {"id": 1, "name": "月刃碎片", "type": 30}, "3": {"id": 3, "name": "月刃碎片", "type": 63}})"),
        (Faults{"object 3 月刃碎片: players cannot get it", "object 3 name: 月刃碎片 is also the name of 1"}));
}

// An enemy without a position would stand outside the screen. After the first wave, the party walks on, so the map must
// scroll.
TEST(Tables, EveryEnemyHasAPositionAndLaterWavesAScrollingMap)
{
    const auto rows = readTables("cfg").rows;
    for (const auto& [fights, waves] : {std::pair("mission", "enemyWave"), std::pair("guildmission", "waveconfig")})
        for (const Value& fight : rows.at(fights).items())
            for (int waveNumber = 1; waveNumber <= 3; ++waveNumber) {
                const Value wave = rows.at(waves)[fight[base::format("wave%d", waveNumber)].toText()];
                // Only a second or third wave that really exists needs a scrolling map; in the
                // table map, type 2 is a map that stands still.
                EXPECT_FALSE(waveNumber > 1 && wave.isRecord()
                    && rows.at("map")[fight["mapId"].toText()]["type"].integer() == 2)
                    << "fight " << fight["id"].toText() << " has several waves, but its map does not scroll";
                int enemies = 0;
                for (int slot = 1; slot <= 5; ++slot)
                    enemies += wave[base::format("enemy%d", slot)].id() != 0;
                // Only the position for the highest number is looked up: three enemies need the
                // column x3. A wave that is missing or empty has 0 enemies and needs no position.
                EXPECT_TRUE(enemies == 0
                    || rows.at("initpos")[wave["standid"].toText()].has(base::format("x%d", enemies)))
                    << "wave " << wave["id"].toText() << " has more enemies than positions";
            }
}

// Each VIP level announces new features in its column `special`. Its other columns and the table `commondata` must
// unlock them at the same level.
TEST(Tables, VipLevelsUnlockTheFeaturesThatTheyAnnounce)
{
    const auto rows = readTables("cfg").rows;
    const Value levels = rows.at("VIP"), rules = rows.at("commondata");
    for (const auto& [announcement, column] : {std::pair("PVPGM", "PvpFunction"), {"RD", "redian"},
             {"ZDKG", "archaeologyUnlock"}, {"HUANJINGSAODANG", "dreamlandsweepon"}, {"GS", "godautomatic"},
             {"GHZCJ", "AutoSign"}, {"GHZBM", "AutoParticipate"}, {"HUANJINGWANMEI", "dreamlandperfecton"},
             {"BOSSFH", "BossResurrectionFree"}}) {
        // Both searches go up from level 0 and stop at the first match, or at 16 if there is none.
        // A feature that is announced at level 5 but never unlocked thus gives 5 and 16, and
        // fails.
        int announcedLevel = 0, unlockLevel = 0;
        while (levels[std::to_string(announcedLevel)]["special"].indexOf(announcement) < 0 && announcedLevel < 16)
            ++announcedLevel;
        while (levels[std::to_string(unlockLevel)][column].integer() != 1 && unlockLevel < 16)
            ++unlockLevel;
        EXPECT_EQ(announcedLevel, unlockLevel) << column << " is not unlocked at the VIP level that announces it";
        // Two of the features also have their level in commondata. For the others, `rule` stays
        // empty and this comparison is skipped.
        std::string rule;
        if (std::string_view(announcement) == "RD")
            rule = "goldenCardPackUnlockVIP";
        else if (std::string_view(announcement) == "ZDKG")
            rule = "archaeologyUnlockVIP";
        if (!rule.empty()) {
            EXPECT_EQ(rules[rule]["value"].integer(), unlockLevel)
                << "the rule " << rule << " names another VIP level than the table";
        }
    }
}

// Each place of the game's world unlocks at a certain level. The stages and tasks before it must give enough experience
// for this level, because new players have no other source of experience yet.
TEST(Tables, NewPlayersReachTheLevelOfTheNextPlace)
{
    const auto rows = readTables("cfg").rows;
    const Value places = rows.at("chapter")["1"];
    // Grows from place to place, because a player who reaches the second place has already won the
    // stages of the first one. Each stage is counted once.
    double fromStages = 0;
    for (int place = 1; place <= 2; ++place) {
        const Value map = rows.at("chapterMap")[places[base::format("mapId%d", place)].toText()];
        const Value nextMap = rows.at("chapterMap")[places[base::format("mapId%d", place + 1)].toText()];
        const auto nextLevel = nextMap["unLockLevel"].integer();
        for (int stage = 1; map.has(base::format("MissionId%d", stage)); ++stage)
            fromStages += rows.at("mission")[map[base::format("MissionId%d", stage)].toText()]["mainroleExp"].number();
        // Starts again at 0 for each place, unlike fromStages: the condition on the level selects
        // the tasks of earlier places again, so a running sum would count them twice.
        double fromTasks = 0;
        for (const char* kind : {"zhuxiantask", "zhixiantask"})
            for (const Value& task : rows.at(kind).items())
                if (task["limitLev"].integer() < nextLevel)
                    fromTasks += task["jingYan"].number();
        EXPECT_GE(fromStages + fromTasks, rows.at("roleLevel")[std::to_string(nextLevel)]["exp"].number())
            << "the stages and tasks of place " << place << " give too little experience for the next place";
    }
}

// The tutorial about the trials tells players that they get the most experience in them.
TEST(Tables, TrialsGiveMoreExperienceThanAnyRepeatableStage)
{
    const auto rows = readTables("cfg").rows;
    const auto mission = [&rows](const Value& id) { return rows.at("mission")[id.toText()]; };
    for (const Value& trial : rows.at("Trial").items())
        for (int difficulty = 1; difficulty <= 5; ++difficulty) {
            // The best experience from a repeatable stage, searched anew for each difficulty,
            // because a higher level opens more maps.
            double maxExperience = 0;
            const auto level = trial[base::format("mission%dLevel", difficulty)].integer();
            for (const Value& map : rows.at("chapterMap").items()) {
                const bool isOpen = map["unLockLevel"].integer() <= level;
                // `isOpen` in the condition skips the whole map if a player at the level of this
                // difficulty can't enter it yet.
                for (int stage = 1; isOpen && map.has(base::format("MissionId%d", stage)); ++stage)
                    if (const Value repeatable = mission(map[base::format("MissionId%d", stage)]);
                        repeatable["performNumMax"].integer() > 0)
                        maxExperience = std::max(maxExperience, repeatable["mainroleExp"].number());
            }
            // The trial must give strictly more; the same experience as the best stage is already
            // a failure.
            EXPECT_GT(mission(trial[base::format("mission%d", difficulty)])["mainroleExp"].number(), maxExperience)
                << "difficulty " << difficulty << " of " << trial["nameimage"].text()
                << " gives less experience than a stage";
        }
}
