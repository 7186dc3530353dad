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
    const auto read = readTables("cfg");
    EXPECT_TRUE(read.rows.count("rolelist"));
    for (const auto& fault : check(read).faults)
        ADD_FAILURE() << fault;
}

TEST(Tables, MatchTheCurvesThatTheyAreMadeFrom)
{
    for (const auto& made : calculatedTables()) {
        const auto text = base::readFile("cfg/" + made.name + ".json").value_or("");
        EXPECT_TRUE(text == tableText(made, base::readJson(text).value)) << made.name << " differs from its curve: run build/tables write";
    }
}

// Items name the stages in which players can find them. Such a stage must give the item as a drop or in a chest. For
// enchanted gear, its fragments or its first form are enough.
TEST(Tables, StagesGiveTheItemsThatNameThemAsSource)
{
    const auto rows = readTables("cfg").rows;
    const auto gives = [&rows](const Value& mission, std::int64_t item) {
        for (int drop = 1; drop <= 18; ++drop)
            if (mission[base::format("dropPropsId%d", drop)].integer() == item)
                return true;
        for (const Value& prop : rows.at("propsSet")[mission["mapchest"].toText()]["props"].items())
            if (prop[0].integer() == item)
                return true;
        for (int prize = 1; prize <= 4; ++prize)
            if (rows.at("Chest")[mission["chestId"].toText()][base::format("prop%dID", prize)].integer() == item)
                return true;
        return false;
    };
    for (const auto& item : rows.at("object").fields())
        for (int at = 1; at <= 5; ++at) {
            const Value path = rows.at("path")[item.value[base::format("get_path_%d", at)].toText()];
            const auto type = path["get_type"].integer(), id = item.value["id"].integer(), line = id / 100 * 100;
            if (type != 1 && type != 2 && type != 15)
                continue;
            const Value mission = rows.at("mission")[path["get_id"].toText()];
            EXPECT_TRUE(gives(mission, id) || (id > 15000000 && id != line && (gives(mission, line) || gives(mission, line + 1))))
                << id << " " << item.value["name"].text() << " at " << path["get_desc"].text();
        }
}

// Items also name shops and activities as their sources. The tables of such a place must contain the item, its first
// form, or the item from which it is made.
TEST(Tables, ShopsAndActivitiesGiveTheItemsThatNameThemAsSource)
{
    struct Giver {
        const char *table, *column;
        bool set = false; // the column contains the key of a row in propsSet
    };
    struct Place {
        std::int64_t path;
        std::vector<Giver> givers;
        std::set<std::int64_t> also; // other items that the place gives, such as currencies with columns of their own
    };
    const Place places[] = {{3, {{"honormarketgroup", "propID"}}, {95}}, {29, {{"stagemarket", "propID"}}, {}}, {4, {{"blackmarketgroup", "propID"}}, {}},
        {5, {{"everyday_active_require", "re%d", true}}, {}},
        {6, {{"zhuxiantask", "jiangLiItems"}, {"zhixiantask", "jiangLiItems"}, {"newDaliyTask", "rewardunit", true}}, {48}}, {7, {{"saodang", "prop%dID"}}, {}},
        {9, {{"archaeology", "prop%d"}, {"archaeologyChestEvent", "prop%d"}, {"archaeologyChest3Event", "prop%d"}, {"archaeologyBattleEvent", "prop%d"}, {"archaeologySurprise", "propId"},
                {"archaeologyMarketGroup", "propID"}}, {52}},
        {10, {{"dragonMarketGroup", "propID"}, {"dragonTemple", "propID%d"}, {"dragonTemplePropGroup", "prop%d"}}, {}}, {11, {{"RankAttribute", "Items%d"}, {"CloakExchange", "CloakID"}}, {91}},
        {13, {{"dreamland_level", "rewardid"}}, {}}, {14, {{"goblin_goods", "prop_id"}}, {}},
        {16, {{"Fortinreward", "prop_%d"}, {"WitchKingreward", "prop_%d"}, {"ForinExchange", "ExchangeOutput"}, {"WitchKingExchange", "ExchangeOutput"}, {"KillReward", "KillReward%d"}}, {}},
        {25, {{"hotsale", "propID"}}, {}}, {26, {{"recommend", "buyExpID"}, {"bagitem", "propID"}}, {}}, {27, {}, {49}}, {28, {{"dailydiscount", "item"}, {"dailydiscountres", "itemid"}}, {}}};
    const auto rows = readTables("cfg").rows;
    std::map<std::int64_t, std::set<std::int64_t>> found;
    for (const auto& [path, givers, also] : places) {
        found[path] = also;
        const auto add = [&things = found[path]](const auto& again, const Value& what) -> void {
            for (const auto& [item, count] : what.fields())
                things.insert(Value(item).id());
            for (std::size_t at = 0; what.isList() && at < what.size(); ++at)
                what[at].isList() ? again(again, what[at][0]) : again(again, what[at]);
            things.insert(what.id());
        };
        for (const auto& [table, column, set] : givers)
            for (const Value& row : rows.at(table).items())
                for (int at = 1; at <= 10; ++at)
                    if (const Value what = row[std::string_view(column).find('%') == std::string_view::npos ? std::string(column) : base::format(column, at)]; !what.missing())
                        add(add, set ? rows.at("propsSet")[what.toText()]["props"] : what);
    }
    constexpr std::int64_t gear = 15000000, gems = 1250100, lastGem = 1250699;
    for (const Value& item : rows.at("object").items())
        for (int at = 1; at <= 5; ++at) {
            const std::int64_t path = item[base::format("get_path_%d", at)].integer(), id = item["id"].integer(), line = id / 100 * 100;
            if (!found.contains(path) || found[path].contains(id))
                continue;
            EXPECT_TRUE((id > gear && found[path].contains(line)) || ((id > gear || (id > gems && id <= lastGem)) && found[path].contains(line + 1)))
                << id << " " << item["name"].text() << " at " << rows.at("path")[std::to_string(path)]["get_desc"].text();
        }
}

// If an item drops in a stage that can be repeated, its sources must name such a stage, and not only stages that can be
// won once.
TEST(Tables, SourcesNameARepeatableStageIfThereIsOne)
{
    constexpr int once = 1, gear = 15;
    const auto rows = readTables("cfg").rows;
    const Value missions = rows.at("mission"), paths = rows.at("path");
    std::set<std::int64_t> left;
    for (const auto& path : paths.fields())
        if (const Value mission = missions[path.key]; mission.isRecord() && mission["type"].integer() != once)
            for (int drop = 1; !mission[base::format("dropPropsId%d", drop)].missing(); ++drop)
                left.insert(mission[base::format("dropPropsId%d", drop)].integer());
    for (const std::int64_t id : left) {
        const Value item = rows.at("object")[id];
        bool again = item["get_path_1"].missing() || item["type"].integer() == gear;
        for (int at = 1; at <= 5; ++at)
            if (const Value mission = missions[paths[item[base::format("get_path_%d", at)].toText()]["get_id"].toText()]; mission.isRecord())
                again = again || mission["type"].integer() != once;
        EXPECT_TRUE(again) << id << " " << item["name"].text();
    }
}

TEST(Tables, EnemiesThatATaskCountsAppearInItsStage)
{
    const auto rows = readTables("cfg").rows;
    for (const char* tasks : {"zhuxiantask", "zhixiantask"})
        for (const auto& task : rows.at(tasks).fields()) {
            const Value stage = rows.at("mission")[task.value["shiJianDiTu"].integer() ? task.value["shiJianDiTu"].toText() : task.value["xiaoGuan"].toText()];
            for (const auto& [enemy, count] : task.value["killMonster"].fields()) {
                int met = 0;
                for (int wave = 1; wave <= 3; ++wave)
                    for (int slot = 1; slot <= 5; ++slot)
                        met += rows.at("enemyWave")[stage[base::format("wave%d", wave)].toText()][base::format("enemy%d", slot)].toText() == enemy.toText();
                EXPECT_GE(met, count.integer(1)) << tasks << " " << task.key.toText() << ": " << enemy.toText() << " in " << stage["name"].text();
            }
        }
}

TEST(Tables, PlacesAreAnnouncedAtTheLevelThatOpensThem)
{
    const auto rows = readTables("cfg").rows;
    // Checks the places by day, the same places by night, and their depths.
    for (const auto& [systems, maps] : {std::pair(1100, 36), {1110, 2100}, {1120, 500000}})
        for (int place = 1; place <= 10; ++place) {
            const Value system = rows.at("systemFunction")[std::to_string(systems + place)], map = rows.at("chapterMap")[std::to_string(maps + place)];
            EXPECT_TRUE(system.missing() || system["unLockLevel"] == map["unLockLevel"]) << system["name"].text();
        }
}

TEST(Tables, EachFaultNamesTableRowAndColumn)
{
    Tables given;
    given.declarations["t"] = base::readJson(R"({"columns": {"id": "needed whole", "next": "to t", "n{1..3}": "whole 1..9",
        "a": "list number", "b": "list number", "text": "format d", "gift": "list reward", "later": "to unwritten"},
        "rules": [["chain", "next"], ["gapless", 1], ["together", "a", "b"], ["unbroken", "n{1..3}"]]})").value;
    const std::pair<const char*, const char*> cases[] = {
        {R"({"1": {"id": 1, "n1": 2, "a": [1], "b": [2], "text": "%d", "later": 5}})", ""},
        {R"({"1": {"id": 2}})", "t 1 id: differs from the row's key"},
        {R"({"1": {"id": 1, "nxet": 1}})", "t 1 nxet: is not declared"},
        {R"({"1": {"id": 1, "next": 7}})", "t 1 next: leads to t 7, which does not exist"},
        {R"({"1": {"id": 1, "next": 1}})", "t 1 next: the chain never ends"},
        {R"({"2": {"id": 2}})", "t 1 : this row is missing between the others"},
        {R"({"1": {"id": 1, "n1": "2"}})", "t 1 n1: is no number"},
        {R"({"1": {"id": 1, "n1": 10}})", "t 1 n1: is outside 1..9"},
        {R"({"1": {"id": 1, "n1": 1, "n3": 1}})", "t 1 n3: is never read: a member before it is empty"},
        {R"({"1": {"id": 1, "a": [1, 2], "b": [1]}})", "t 1 b: is not as long as a"},
        {R"({"1": {"id": 1, "text": "%d%d"}})", "t 1 text: does not take 'd'"},
        {R"({"1": {"id": 1, "gift": [[48]]}})", "t 1 gift: entry 1 is no pair of item and count"},
    };
    for (const auto& [rows, fault] : cases) {
        given.rows["t"] = base::readJson(rows).value;
        const auto found = check(given).faults;
        EXPECT_EQ(found, *fault ? std::vector<std::string>{fault} : std::vector<std::string>{}) << rows;
    }
    given.declarations["t"] = base::readJson(R"({"complete": true, "columns": {"id": "needed whole", "open": "switch"}})").value;
    given.rows["t"] = base::readJson(R"({"1": {"id": 1, "open": 0}, "2": {"id": 2}})").value;
    EXPECT_EQ(check(given).faults, std::vector<std::string>{"t 2 open: must be written, a 0 too"});
}

TEST(Tables, BrokenPromisesOfTheTablesAreFaults)
{
    const auto open = [](const char* more) { return base::readJson(std::string(R"({"columns": {"id": "whole")") + more).value; };
    Tables given;
    given.declarations["zhixiantask"] = open(R"(, "xiaoGuan": "to mission", "killMonster": "any"}})");
    given.declarations["mission"] = open(R"(, "boss": "whole"}})");
    given.declarations["object"] = open(R"(, "name": "text", "type": "whole"}, "idle": [9]})");
    given.declarations["shop"] = open(R"(, "item": "to object", "name": "text"}, "sells": ["item"], "called": "name", "screens": {"1": "shops/first"}})");
    given.screens["shops/first"] = {"黑市"};
    given.rows["mission"] = base::readJson(R"({"7": {"id": 7, "boss": 14}})").value;
    given.rows["object"] = base::readJson(R"({"1": {"id": 1, "name": "月刃碎片", "type": 30}, "2": {"id": 2, "name": "药水", "type": 9}})").value;
    const auto with = [&given](const char* table, const char* rows) {
        Tables changed = given;
        changed.rows[table] = base::readJson(rows).value;
        if (!changed.rows.contains("shop"))
            changed.rows["shop"] = base::readJson(R"({"1": {"id": 1, "item": 1, "name": "黑市"}})").value;
        return check(changed).faults;
    };
    using Faults = std::vector<std::string>;
    EXPECT_EQ(with("zhixiantask", R"({"5": {"id": 5, "xiaoGuan": 7, "killMonster": {"14": 1}}, "6": {"id": 6, "xiaoGuan": 7, "killMonster": {"10": 2}}})"), Faults{});
    EXPECT_EQ(with("zhixiantask", R"({"5": {"id": 5, "xiaoGuan": 7, "killMonster": {"10": 1}}})"), Faults{"zhixiantask 5 killMonster: asks for a common enemy, where 14 leads"});
    EXPECT_EQ(with("shop", R"({"1": {"id": 1, "item": 1, "name": "黑市"}, "2": {"id": 2, "item": 2}})"), Faults{"shop 2 item: sells 药水, which nothing can use"});
    EXPECT_EQ(with("shop", R"({"1": {"id": 1, "item": 1, "name": "黑市商店"}})"), Faults{"shop 1 name: 黑市商店 does not stand on shops/first"});
    EXPECT_EQ(with("object", R"({"1": {"id": 1, "name": "月刃碎片", "type": 30}, "3": {"id": 3, "name": "月刃碎片", "type": 63}})"),
        (Faults{"object 3 月刃碎片: nothing gives it", "object 3 name: 月刃碎片 is 1 already"}));
}

// An enemy without a position would stand outside the screen. After the first wave, the party walks on, so the map must
// scroll.
TEST(Tables, EveryEnemyHasAPositionAndLaterWavesAScrollingMap)
{
    const auto rows = readTables("cfg").rows;
    for (const auto& [fights, waves] : {std::pair("mission", "enemyWave"), std::pair("guildmission", "waveconfig")})
        for (const Value& fight : rows.at(fights).items())
            for (int number = 1; number <= 3; ++number) {
                const Value wave = rows.at(waves)[fight[base::format("wave%d", number)].toText()];
                EXPECT_FALSE(number > 1 && wave.isRecord() && rows.at("map")[fight["mapId"].toText()]["type"].integer() == 2) << fight["id"].toText();
                int coming = 0;
                for (int slot = 1; slot <= 5; ++slot)
                    coming += wave[base::format("enemy%d", slot)].id() != 0;
                EXPECT_TRUE(coming == 0 || rows.at("initpos")[wave["standid"].toText()].has(base::format("x%d", coming))) << wave["id"].toText();
            }
}

// The features that a VIP level announces must be those that its columns and the rules unlock.
TEST(Tables, VipLevelsUnlockTheFeaturesThatTheyAnnounce)
{
    const auto rows = readTables("cfg").rows;
    const Value levels = rows.at("VIP"), rules = rows.at("commondata");
    for (const auto& [told, column] : {std::pair("PVPGM", "PvpFunction"), {"RD", "redian"}, {"ZDKG", "archaeologyUnlock"}, {"HUANJINGSAODANG", "dreamlandsweepon"}, {"GS", "godautomatic"},
             {"GHZCJ", "AutoSign"}, {"GHZBM", "AutoParticipate"}, {"HUANJINGWANMEI", "dreamlandperfecton"}, {"BOSSFH", "BossResurrectionFree"}}) {
        int tells = 0, opens = 0;
        while (levels[std::to_string(tells)]["special"].indexOf(told) < 0 && tells < 16)
            ++tells;
        while (levels[std::to_string(opens)][column].integer() != 1 && opens < 16)
            ++opens;
        EXPECT_EQ(tells, opens) << column;
        if (const std::string rule = std::string_view(told) == "RD" ? "goldenCardPackUnlockVIP" : std::string_view(told) == "ZDKG" ? "archaeologyUnlockVIP" : ""; !rule.empty()) {
            EXPECT_EQ(rules[rule]["value"].integer(), opens) << rule;
        }
    }
}

// The experience from the stages and tasks of a place must be enough for the level of the next place, because new
// players have no other source of experience yet.
TEST(Tables, NewPlayersReachTheLevelOfTheNextPlace)
{
    const auto rows = readTables("cfg").rows;
    const Value places = rows.at("chapter")["1"];
    double learnt = 0;
    for (int place = 1; place <= 2; ++place) {
        const Value map = rows.at("chapterMap")[places[base::format("mapId%d", place)].toText()];
        const auto opens = rows.at("chapterMap")[places[base::format("mapId%d", place + 1)].toText()]["unLockLevel"].integer();
        for (int stage = 1; map.has(base::format("MissionId%d", stage)); ++stage)
            learnt += rows.at("mission")[map[base::format("MissionId%d", stage)].toText()]["mainroleExp"].number();
        double tasks = 0;
        for (const char* kind : {"zhuxiantask", "zhixiantask"})
            for (const Value& task : rows.at(kind).items())
                if (task["limitLev"].integer() < opens)
                    tasks += task["jingYan"].number();
        EXPECT_GE(learnt + tasks, rows.at("roleLevel")[std::to_string(opens)]["exp"].number()) << "after place " << place;
    }
}

// The guide to the trials promises this.
TEST(Tables, TrialsGiveMoreExperienceThanAnyRepeatableStage)
{
    const auto rows = readTables("cfg").rows;
    const auto mission = [&rows](const Value& id) { return rows.at("mission")[id.toText()]; };
    for (const Value& trial : rows.at("Trial").items())
        for (int difficulty = 1; difficulty <= 5; ++difficulty) {
            double most = 0;
            for (const Value& map : rows.at("chapterMap").items())
                for (int stage = 1; map.has(base::format("MissionId%d", stage)) && map["unLockLevel"].integer() <= trial[base::format("mission%dLevel", difficulty)].integer(); ++stage)
                    if (const Value again = mission(map[base::format("MissionId%d", stage)]); again["performNumMax"].integer() > 0)
                        most = std::max(most, again["mainroleExp"].number());
            EXPECT_GT(mission(trial[base::format("mission%d", difficulty)])["mainroleExp"].number(), most) << trial["nameimage"].text() << " " << difficulty;
        }
}
