#include "tests/src/gametest.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "progress/friends.h"
#include "progress/goals.h"
#include "progress/oldgods.h"
#include "progress/skilltexts.h"
#include "progress/stars.h"
#include "progress/task.h"
#include "refresh/refreshnode.h"
#include "rules/activities.h"
#include "rules/digging.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/oldgods.h"
#include "rules/rewards.h"
#include "rules/roleattribute.h"
#include "rules/timeutil.h"
#include "rules/trials.h"
#include "scene/rolegrow/enchantrules.h"
#include "scene/rolegrow/upstar.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"

#include <gtest/gtest-spi.h>

namespace {

Value json(std::string_view text) { return readJson(text, "a test"); }

// Fixture with small tables of its own, so that every expected number can be calculated by hand.
struct Rules : GameTest {
    Rules()
    {
        setUpGame();
        files::addSearchPath(files::writableFolder(), true);
        gTime.synchronise(1'766'400'000);
        gLocal.readRole(json(R"({"IP": "127.0.0.1", "Port": 1, "AccountID": 1})"), 1);
    }
    ~Rules() override
    {
        std::filesystem::remove_all(files::writableFolder() + "src");
        for (const std::string& name : replacedTables)
            reloadCfgTable(name);
    }
    void replaceTable(const std::string& name, std::string_view rows)
    {
        writeFile(files::writableFolder() + "src/cfg/" + name + ".json", rows);
        reloadCfgTable(name);
        replacedTables.push_back(name);
    }
    std::vector<std::string> replacedTables;
};

struct Growth : Rules {
    Growth()
    {
        replaceTable("roleLevel",
            R"({"24": {"id": 24, "exp": 55150, "exp2": 37450, "critParam": 14.3, "hasteParam": 16.9, "multistrikeParam": 11.44,
            "blockParam": 13, "defParam": 12, "spellDefParam": 12, "lifeParam": 10.52, "attackParam": 1, "spellParam": 1}})");
        replaceTable("rolelist",
            R"({"31004": {"id": 31004, "attribute": 7, "specialization": 2, "rarity": 1, "heroDeal": 1,
            "skill1": 100, "skill1Value": 30, "Screening": [4]}})");
        replaceTable("specializationlist",
            R"({"2": {"affectAPAttriId": 1, "affectSPAttriId": 0, "attribute101Value": 2, "attribute100Value": 0.1}})");
        replaceTable("roleattribute", R"({"7": {"initAttri1": 1, "newStageGrowId1": 3, "newStarGrowId": 5}})");
        replaceTable("newstagegrow",
            R"({"3": {"growAttri_green1": 2, "extraAttri_white1": 11, "extraAttri_green1": 12,
            "extraAttri_green2": 13}})");
        replaceTable("extraattribute",
            R"({"11": {"attriType": 101, "attriNum": 5}, "12": {"attriType": 101, "attriNum": 6},
            "13": {"attriType": 101, "attriNum": 1000}})");
        replaceTable("newstargrow", R"({"5": {"star1IdSet": 8, "star2IdSet": 9}})");
        replaceTable("newstargrowset", R"({"8": {"initAttri_0": 3}})");
        replaceTable("attribultSet",
            R"({"1": {"attribute1": 10, "attribute5": 20, "attribute101": 50}, "2": {"attribute1": 2, "attribute5": 1},
            "3": {"attribute10": 715, "attribute11": 0.05}, "4": {"attribute101": 100}, "5": {"attribute40": 1200}, "6": {"attribute101": 3}})");
        replaceTable("object",
            R"({"500": {"addAttri": 4}, "501": {"addAttri": 5, "equip_type": 77, "active_ID": 120, "active_quantity": 0.1}})");
        replaceTable("talent",
            R"({"9": {"addAttriType": [101], "addAttri": [7], "addAttriRate": [0.5], "talentValue": 40}})");
        replaceTable("skill", R"({"100": {"addAttri": 0, "addAttriperlvl": 6}})");
        replaceTable("suit",
            R"({"1": {"eq1": 77, "attribultSetid1": 101, "attribute1": 20},
            "2": {"eq1": 77, "eq2": 77, "attribultSetid1": 101, "attribute1": 9999}})");
        replaceTable("Roleexclusive", "{}");
        replaceTable("CarvedMaster",
            R"({"1": {"CMDID1": 101, "CMDPlus1": 2, "CMDID2": 0, "CMDID3": 101, "CMDInitial3": 9999}})");
        hero = json(R"({"uid": "100000001", "id": 31004, "Lev": 24, "QualityLv": 2, "Stage": 1, "Star": 1, "Rarity": 1,
            "UpStageEquip": [500, 0, 0, 0, 0, 0, 0, 0],
            "FuMo": [501, 0, 0, 0, 0, 0, 0, 0], "glyphsGroup": [0, 0, 0, 0, 0, 0, 0, {"id": 1, "Lev": 3}],
            "StudiedTalent": [9, 0], "StudiedSkill": {"100": 3}})");
        gPLAYER.setRoleData(Value::record({{"UserID", 1}, {"DataBuff", Value::record()},
            {"RoleData", Value::record({{"Lev", 24}, {"MercenaryData", Value::record({{"100000001", hero}})}})}}));
    }
    Value hero;
};

TEST_F(Growth, AHerosValuesFollowFromItsTables)
{
    const RoleAttributeCalc calc = RoleAttribute("100000001");
    // The strength is 10 + 24 * 2, and the stamina is 20 + 24.
    EXPECT_EQ(calc.getMainAttribute()[0].value, 58);
    EXPECT_EQ(calc.getMainAttribute()[0].growValue, 2);
    // The fixed part of the attack is calculated in two steps. First, these values are added: 50 at the start, 5 and 6
    // from two quality stages, 100 from gear, 2 * 3 from the carving master (a bonus for glyphs) and 7 from the talent.
    // The talent also raises this sum by half. Then the skill adds 3 * 3, and the suit (a set of gear, here of one
    // piece) adds 20.
    const double flat = (50 + 5 + 6 + 100 + 6 + 7) * 1.5 + 9 + 20, attack = (flat + 58) * 1.1;
    EXPECT_DOUBLE_EQ(calc.value(101), attack);
    EXPECT_DOUBLE_EQ(calc.value(100), 44 * 10.52);
    EXPECT_DOUBLE_EQ(calc.value(11), 0.05 + 715 / 1430.0);
    EXPECT_DOUBLE_EQ(calc.armor.outputParam, 0.5);
    EXPECT_DOUBLE_EQ(calc.getForceValue(), attack * 2 + 44 * 10.52 * 0.1 + 3 * 30 + 40);
    EXPECT_EQ(hero["StarStage"].integer(-1), 0);
}

TEST_F(Growth, ArmourInBattleDependsOnTheAttacker)
{
    struct Unit : BattleUnit {
        Change ignores;
        Change ignoresArmor() const override { return ignores; }
    };
    Unit defender, attacker;
    defender.value = cfg("rolelist", 31004);
    defender.data = hero;
    attacker.data = hero;
    const RoleAttributeCalc calc = RoleAttribute({}, gCon.role_attributeCalculate_battle, {}, &defender);
    EXPECT_DOUBLE_EQ(calc.battle_getArmorInfo(attacker), 0.5);
    attacker.ignores = {5000, 0};
    EXPECT_DOUBLE_EQ(calc.battle_getArmorInfo(attacker), 10) << "10 is the limit, and armour never falls below 0";
    EXPECT_DOUBLE_EQ(calc.battle_getHasteInfo(), 1);

    BattleUnit monster;
    monster.value = json(R"({"id": 10010, "heroDeal": 0})");
    monster.data = json(R"({"Lev": 24, "hp": 900, "atk": 33, "initcritical": 0.2})");
    const RoleAttributeCalc fixed = RoleAttribute({}, gCon.role_attributeCalculate_battle, {}, &monster);
    EXPECT_EQ(std::tuple(fixed.battle_getLifeInfo(), fixed.battle_getAttackInfo(), fixed.battle_getCritInfo()),
        std::tuple(900.0, 33.0, 0.2));
}

TEST_F(Growth, TheChosenSpecialisationDecidesTheMainRolesAttack)
{
    replaceTable("rolelist",
        R"({"400": {"id": 400, "attribute": 7, "createValue": 2, "heroDeal": 1, "specialization": 2,
        "specializationSecond": 3}})");
    replaceTable("specializationlist",
        R"({"2": {"affectAPAttriId": 1}, "3": {"affectAPAttriId": 5, "attribute101Value": 2}})");
    replaceTable("huanhua",
        R"({"1": {"occupationid": 400, "rarity": 1, "zhandouli": 9999},
        "2": {"occupationid": 400, "rarity": 2, "property1type": 101, "property1": 11, "zhandouli": 500}})");
    const Value role = gROLEDATA["RoleData"];
    const Value changes = json(R"({"RoleType": 400, "QualityLv": 1, "Stage": 1, "Star": 1, "Rarity": 1,
        "SelectSpecializationIndex": 2, "StudiedPassiveSkill": [], "HuanHua": {"Select": 2}})");
    for (const auto& [field, value] : changes.fields())
        role.set(field, value);
    // The attack is the sum of a fixed part (66) and one attribute. The fixed part is 50 at the start, 5 from the
    // quality stage and 11 from the outfit. The attribute depends on the chosen specialisation. This role has chosen
    // the second one, which adds the stamina (20). The first one would add the strength (10).
    const RoleAttributeCalc calc = RoleAttribute({}, gCon.role_attributeCalculate_mainRole);
    EXPECT_DOUBLE_EQ(calc.value(101), 66 + 20);
    EXPECT_DOUBLE_EQ(calc.getForceValue(), 86 * 2 + 500);
    BattleUnit fighter;
    fighter.value = cfg("rolelist", 400);
    fighter.data = role;
    const RoleAttributeCalc inBattle = RoleAttribute({}, gCon.role_attributeCalculate_battle, {}, &fighter);
    EXPECT_DOUBLE_EQ(inBattle.battle_getAttackInfo(), 66 + 10) << "battles use only the first specialisation";
}

TEST_F(Growth, SummonedUnitsInheritFromTheirSummoner)
{
    replaceTable("inherit", R"({"1": {"atkrate": 0.5}})");
    BattleUnit caller, summoned;
    caller.value = cfg("rolelist", 31004);
    caller.data = summoned.data = hero;
    RoleAttributeCalc ofCaller = RoleAttribute({}, gCon.role_attributeCalculate_battle, {}, &caller);
    caller.calc = &ofCaller;
    summoned.owner = &caller;
    summoned.value = json(R"({"id": 9001, "heroDeal": 1, "attribute": 7, "specialization": 2, "inheritid": 1})");
    const RoleAttributeCalc calc = RoleAttribute({}, gCon.role_attributeCalculate_battle, {}, &summoned);
    const double attackOfSummoner = ((50 + 5 + 6 + 100 + 6 + 7) * 1.5 + 9 + 20 + 58) * 1.1;
    EXPECT_DOUBLE_EQ(calc.battle_getAttackInfo(), attackOfSummoner * 1.5);
    EXPECT_DOUBLE_EQ(calc.battle_getLifeInfo(), 44 * 10.52) << "only the values in its row are inherited";
}

TEST_F(Growth, StarsFollowEachOtherAndTextsShowTheirValues)
{
    EXPECT_EQ(getNextStarAndStarStage(31004, {6, 9}), std::nullopt);
    EXPECT_EQ(getNextStarAndStarStage(31004, {1, 9}), (StarStage{2, 0}));
    EXPECT_EQ(getPreStarAndStarStage({0, 0}), std::nullopt);
    EXPECT_EQ(getPreStarAndStarStage({2, 0}), (StarStage{1, 9}));
    EXPECT_EQ(getAttrValueStringById(11, 0.29), "29%");
    EXPECT_EQ(getAttrValueStringById(101, 1520), "1520");
    const Value skill = json(
        R"({"desc": "@和@,#秒", "text_num1": [10, 20], "text_num2": [0.5, 0], "text_num3": [0, 5], "atkType": 1, "cd": [8, -1]})");
    EXPECT_EQ(skillText(skill, 100, 0), "60和25,7秒");
    EXPECT_EQ(learntSkillNumbers(skill, "@", 3, 100, 0).front(), "80") << "the damage grows with the skill's level";
    EXPECT_EQ(skillCoolDown(skill, 3), "5");
}

struct Dungeons : Rules {
    Dungeons()
    {
        replaceTable("chapter", R"({"1": {"id": 1, "type": 1, "index": 1, "mapId1": 1, "mapId2": 2}})");
        replaceTable("chapterMap",
            R"({"1": {"id": 1, "MissionId1": 10101, "MissionId2": 10102},
            "2": {"id": 2, "MissionId1": 10201, "preMapId": 1, "preMapId2": 1, "unLockLevel": 5}})");
        replaceTable("mission",
            R"({"10101": {"id": 10101, "type": 1}, "10102": {"id": 10102, "type": 3},
            "10201": {"id": 10201, "type": 2}})");
        gPLAYER.setRoleData(json(R"({"UserID": 1, "DataBuff": {"ShuaBen": {"ShuaXinCount": 30}},
            "RoleData": {"RoleType": 400, "Lev": 5,
            "ChapterData": {}, "MissionMapData": {}, "MissionData": {}}})"));
        dungeon::openFirstDungeon(DUNGEON_TYPE::NORMAL);
    }
};

TEST_F(Dungeons, AVictoryOpensTheNextStage)
{
    EXPECT_EQ(dungeon::getCurrMissionIdByType(1), 10101);
    dungeon::setPveDungeonBattleReturn(9101, 3); // warriors play stage 9101 instead of 10101
    EXPECT_EQ(sMission.getItemByKey("10101")["getStarNum"].integer(), 3);
    EXPECT_EQ(dungeon::getCurrMissionIdByType(1), 10102);
    gROLEDATA["RoleData"].set("Lev", 4);
    dungeon::setPveDungeonBattleReturn(10102, 1);
    EXPECT_EQ(dungeon::getCurrMapIdByType(1), 1) << "the next map needs level 5";
    gROLEDATA["RoleData"].set("Lev", 5);
    dungeon::tryOpenNeedDungeon();
    EXPECT_EQ(dungeon::getCurrMissionIdByType(1), 10201);
    dungeon::setPveDungeonBattleReturn(10102, 0);
    EXPECT_EQ(dungeon::getMissionMapStarNum(1), 1) << "a worse result must change nothing";
    EXPECT_EQ(gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"].integer(), 28);
    EXPECT_THROW(dungeon::getTypeByMissionId(77), DungeonError);
}

TEST_F(Dungeons, TasksFollowEachOther)
{
    replaceTable("zhuxiantask", R"({
        "1": {"id": 1, "previousId": 0, "nextId": 2, "type": 0, "xiaoGuan": 10101, "openYinDaoTask": 1, "killMonster": 0, "taskMessFront": "去打", "taskMessBack": "回来"},
        "2": {"id": 2, "previousId": 1, "nextId": 3, "type": 0, "openYinDaoTask": 1, "limitLev": 30, "killMonster": {"7": 5}},
        "3": {"id": 3, "previousId": 2, "nextId": 1, "type": 0, "xiaoGuan": 10102, "openYinDaoTask": 1, "limitLev": 5, "killMonster": {"7": 5}}})");
    replaceTable("zhixiantask", "{}");
    gTask.init();
    gTask.updateCurTask();
    EXPECT_EQ(gTask.getCurTaskString(), "去打");
    EXPECT_FALSE(refreshRedPoint(MOD_TASK));
    gROLEDATA["RoleData"].set("CurTaskInfo", json(R"({"TrunkTask": {"3": {"7": 2}}})"));
    dungeon::setMissionStar(10101, 2);
    gTask.updateCurTask();
    EXPECT_EQ(gTask.getCurTaskString(), "回来");
    EXPECT_TRUE(refreshRedPoint(MOD_TASK));
    gROLEDATA["RoleData"].set("TrunkTaskFinished", json(R"({"1": 1})"));
    gTask.updateCurTask();
    EXPECT_EQ(gTask.getMissionTask(10102).id, 3) << "task 2 is left out, because it needs level 30";
    EXPECT_EQ(gTask.getCurLogicTaskInfo()["TrunkTask"]["3"]["list"]["7"]["have"].integer(), 3);
}

// --- tests with the game's real tables ---

TEST_F(Rules, EveryKindOfGrowthMakesEveryHeroStronger)
{
    EXPECT_GE(cfg("newsummonbook").size(), 18u);
    for (const Value& summoned : cfg("newsummonbook").items()) {
        const Value row = cfg("rolelist", summoned["heroid"]);
        const Value hero = json(R"({"uid": "7", "Lev": 30, "QualityLv": 2, "Stage": 1, "Star": 1, "StarStage": 0})");
        hero.set("id", row["id"]);
        hero.set("Rarity", row["rarity"]);
        gPLAYER.setRoleData(Value::record({{"UserID", row["id"]}, {"DataBuff", Value::record()},
            {"RoleData", Value::record({{"Lev", 30}, {"MercenaryData", Value::record({{"7", hero}})}})}}));
        double before = RoleAttribute("7").getForceValue();
        EXPECT_GT(before, 0) << row["name"].toText();
        const auto expectStronger = [&](const char* kind) {
            const double now = RoleAttribute("7").getForceValue();
            EXPECT_GT(now, before) << row["name"].toText() << " by " << kind;
            before = now;
        };
        for (const auto& [field, value] :
            {std::pair{"Lev", 31}, {"Stage", 2}, {"QualityLv", 3}, {"StarStage", 1}, {"Star", 2}}) {
            hero.set(field, value);
            expectStronger(field);
        }
        hero.set("UpStageEquip", Value::list({getEquipset(row["id"], {2, 1})["equip1"]}));
        expectStronger("gear");
        hero.set("FuMo", Value::list({15100101}));
        expectStronger("enchanting");
        hero.set("glyphsGroup", json(R"([{"id": 1, "Attributelevel": 1, "Carvedlevel": 1}])"));
        expectStronger("glyphs");
        hero.set("StudiedSkill", Value::record({{row["skill1"].toText(), 2}}));
        expectStronger("skills");
        hero.set("StudiedTalent", Value::list({row["talent1"][0]}));
        expectStronger("talents");
        hero.set("StudiedPassiveSkill", Value::record({{row["passiveSkills"][0].toText(), 1}}));
        expectStronger("passive skills");
        gROLEDATA["RoleData"].set("GuShen", json(R"({"1": {"star": 1, "stage": 1, "jewel": [1, 0, 0, 0, 0, 0]}})"));
        expectStronger("old gods");
    }
}

TEST_F(Rules, EveryTaskCanBeReachedAndFinished)
{
    gPLAYER.setRoleData(json(
        R"({"UserID": 1, "DataBuff": {}, "RoleData": {"RoleType": 400, "Lev": 1, "ChapterData": {}, "MissionMapData": {}, "MissionData": {},
        "PropData": {}, "CurTaskInfo": {"TrunkTask": {}, "BranchTask": {}}}})"));
    const Value role = gROLEDATA["RoleData"];
    gTask.init();
    const auto clear = [](const Value& stage) {
        dungeon::openMission(stage.id());
        dungeon::setMissionStar(stage.id(), 3);
    };
    // Changes the client's data so that all conditions of the task are fulfilled.
    const auto carryOut = [&](int clueType, const Value& id, const Value& row) {
        const Value wanted = gTask.getCurLogicTaskInfo()[clueType == 1 ? "TrunkTask" : "BranchTask"][id]["list"];
        const Value remaining = Value::record();
        for (const auto& [key, condition] : wanted.fields()) {
            remaining.set(key, 0);
            sProps.insertItemForKey(key.toText(), Value::record({{"id", key.id()}, {"count", condition["need"]}}));
        }
        role["CurTaskInfo"][clueType == 1 ? "TrunkTask" : "BranchTask"].set(id, remaining);
        if (row["xiaoGuan"].id() != 0)
            clear(row["xiaoGuan"]);
    };
    for (const auto& [clueType, name] : {std::pair{1, "zhuxiantask"}, {2, "zhixiantask"}}) {
        const Value tasks = cfg(name), finished = gPLAYER.getFinishTaskInfo(clueType);
        for (bool hasOpenTasks = true; hasOpenTasks || role["Lev"].integer() < 100;) {
            gTask.updateCurTask();
            const auto open = gTask.getCurLogicTaskInfo()[clueType == 1 ? "TrunkTask" : "BranchTask"].keysById();
            hasOpenTasks = !open.empty();
            if (!hasOpenTasks)
                role.add("Lev", 1);
            for (const Value& id : open) {
                carryOut(clueType, id, tasks[id]);
                gTask.updateCurTask();
                ASSERT_TRUE(gTask.IsTaskFinish(clueType, id)) << name << " " << id.toText();
                finished.set(id, 1);
            }
        }
        for (const auto& [id, row] : tasks.fields())
            EXPECT_TRUE(row["openYinDaoTask"].integer() != 1 || finished.has(id.view()))
                << name << " " << id.toText() << " can never be reached";
    }
}

TEST_F(Rules, DropsFollowTheirWeights)
{
    replaceTable("droplist",
        R"({"1": {"type": 1, "bag1": 1, "value1": 0, "bag2": 2, "value2": 101},
        "2": {"type": 2, "bag1": 1, "value1": 0, "bag2": 2, "value2": 3}, "3": {"type": 2}})");
    replaceTable("baglist", R"({"1": {"obj1": 5, "num1": 1}, "2": {"obj1": 6, "num1": 2, "obj2": 7, "num2": 0}})");
    for (int times = 0; times < 20; ++times)
        for (const int list : {1, 2})
            EXPECT_EQ(getDropPropById(list), json(R"([{"id": 6, "count": 2}])"));
    EXPECT_TRUE(getDropPropById(3).missing());
}

TEST_F(Rules, EnchantingIsMarkedWhileTheBagHasGearForIt)
{
    gPLAYER.setRoleData(json(
        R"({"UserID": 1, "DataBuff": {}, "RoleData": {"RoleType": 400, "Lev": 60, "PropData": {"1": {"id": 999, "count": 1}},
        "MercenaryData": {"7": {"uid": "7", "id": 31001, "Lev": 1, "Rarity": 1, "QualityLv": 1, "Stage": 1, "Star": 1, "FuMo": [0, 0, 0, 0, 0, 0, 0, 0]}}}})"));
    const auto isMarked = [] {
        refreshRedPoint(MOD_MERCENARY_LIST);
        return RefreshNodeTab(MOD_MERCENARY_LIST).getChildByName("Mercenary7")->getChildByName("fumo")->result();
    };
    EXPECT_FALSE(isMarked());
    sProps.insertItemForKey("2", json(R"({"id": 15100101, "count": 1})"));
    EXPECT_TRUE(isMarked()) << "an unknown item before the gear must not hide it";
    sProps.value().remove("2");
    EXPECT_FALSE(isMarked());
}

TEST_F(Rules, AnUpgradeNeedsAllOfItsMaterials)
{
    constexpr int necklace = 15100101, blue = 3;
    gPLAYER.setRoleData(json(R"({"UserID": 1, "DataBuff": {}, "RoleData": {"RoleType": 400, "Rarity": 1, "Gold": 1e9}})"));
    const GrowRole role{gROLEDATA["RoleData"]};
    role.data.set("QualityLv", blue);
    std::vector<std::pair<Value, double>> forStage, forGear; // ids and amounts of the materials
    for (const Value& material : nextStage(role).materials.items())
        forStage.emplace_back(material["id"], material["num"].number());
    for (const enchanting::Material& material : enchanting::upgradeOf(necklace).materials)
        forGear.emplace_back(material.id, material.need);
    const struct {
        const char* upgrade;
        const std::vector<std::pair<Value, double>>& materials;
        std::function<bool()> canPay;
    } cases[] = {
        {"a hero's next quality stage", forStage, [&] { return nextStage(role).canPay(); }},
        {"a piece of enchanted gear", forGear, [] { return enchanting::upgradeOf(necklace).canPay(); }},
    };
    for (const auto& [upgrade, materials, canPay] : cases) {
        ASSERT_GE(materials.size(), 2u) << upgrade;
        // Gives the player all materials, and then one too few of each.
        for (std::size_t missing = 0; missing <= materials.size(); ++missing) {
            role.data.set("PropData", Value::record());
            for (std::size_t at = 0; at < materials.size(); ++at) {
                const auto& [id, needed] = materials[at];
                const double owned = needed - (at + 1 == missing);
                sProps.insertItemForKey(id.toText(), Value::record({{"id", id}, {"count", owned}}));
                if (id.id() == ItemId::Relics)
                    gROLEDATA["DataBuff"].set("ShengWuSuiPian", owned);
            }
            EXPECT_EQ(canPay(), missing == 0) << upgrade << " without material " << missing;
        }
    }
}

TEST_F(Rules, ALimitIsReachedExactly)
{
    gPLAYER.setRoleData(json(R"({"UserID": 1, "DataBuff": {"Vip": {"Lev": 0}},
        "RoleData": {"RoleType": 400, "GuShen": {"1": {"star": 0}}}})"));
    const Value god = cfg("godmain", 1);
    const auto setStars = [](double stars) { gROLEDATA["RoleData"]["GuShen"]["1"].set("star", stars); };
    const auto setFriends = [](double count) {
        const Value all = Value::list();
        for (int id = 1; id <= count; ++id)
            all.push(Value::record({{"UserID", id}, {"State", 1}}));
        gLogicData.set("FriendListData", all);
    };
    const struct {
        const char* description;
        double limit;
        std::function<void(double)> setAmount;
        std::function<bool()> isReached;
    } cases[] = {
        {"the stars for an old god's second skill", god["unlock1"].number(), setStars,
            [&] { return getOldGodSkill(1) == god["skill2ID"].id(); }},
        {"the stars for an old god's last skill", god["unlock4"].number(), setStars,
            [&] { return getOldGodSkill(1) == god["skill5ID"].id(); }},
        {"the maximum number of friends", static_cast<double>(friends::maxCount()), setFriends,
            [] { return !friends::canAddFriend(); }},
    };
    for (const auto& [description, limit, setAmount, isReached] : cases)
        for (const int missing : {1, 0}) {
            setAmount(limit - missing);
            EXPECT_EQ(isReached(), missing == 0) << description << ": " << limit - missing;
        }
}

TEST_F(Rules, EachPieceOfGearSuitsTheHeroWhoLacksIt)
{
    constexpr int hero = 31001;
    const Value record = json(R"({"uid": "7", "Star": 1, "StarStage": 0, "UpStageEquip": [0, 0, 0, 0, 0, 0, 0, 0]})");
    record.set("id", hero);
    gPLAYER.setRoleData(Value::record({{"UserID", 1}, {"DataBuff", Value::record()},
        {"RoleData", Value::record({{"MercenaryData", Value::record({{"7", record}})}})}}));
    const Value set = getEquipset(hero, {1, 0});
    for (int slot = 1; slot <= gCon.Equipset_num; ++slot) {
        const Value piece = set[format("equip%d", slot)];
        EXPECT_EQ(getHeroListCanUseEqu(piece), std::vector<std::int64_t>{hero}) << "slot " << slot;
        record["UpStageEquip"].set(slot - 1, piece);
        EXPECT_TRUE(getHeroListCanUseEqu(piece).empty()) << "slot " << slot;
    }
}

TEST_F(Rules, ReachedGoalsStayReachedInANewSeason)
{
    gPLAYER.setRoleData(json(R"({"UserID": 1, "DataBuff": {"MaxJieWei": 12}, "RoleData": {"RoleType": 400, "JieWei": 8}})"));
    EXPECT_TRUE(checkState(json(R"({"id": 1, "target_type": 22, "target_condition1": 12})")).reached);
    EXPECT_FALSE(checkState(json(R"({"id": 1, "target_type": 22, "target_condition1": 13})")).reached);
    EXPECT_EQ(activities::progressOf(gROLEDATA, "1", json(R"({"condition_type": 1})"), 0), 12)
        << "the same for the goals of activities";
}

TEST_F(Rules, RedPointsShowWhatCanBeDoneNow)
{
    const double now = gTime.getServerTime(), hour = 3600; // 18:40
    gPLAYER.setRoleData(json(R"({"UserID": 1, "DataBuff": {"Vip": {"Lev": 0}}, "RoleData": {"RoleType": 400, "Lev": 60,
        "Gold": 0, "PropData": {"1": {"id": 15100100, "count": 900}}}})"));
    EXPECT_FALSE(refreshRedPoint(MOD_BAG_EQUIP)) << "enough fragments, but no gold to make the piece";
    gROLEDATA["RoleData"].set("Gold", 1e6);
    EXPECT_TRUE(refreshRedPoint(MOD_BAG_EQUIP));

    const Value shop = gROLEDATA["DataBuff"].ensureRecord("JunXu");
    const auto refreshed = [&](double ago) {
        shop.set("FreeShuaXinCount", 1);
        shop.set("FreeShuaXinTime", now - ago);
        return refreshRedPoint(MOD_SHOP_SET);
    };
    EXPECT_FALSE(refreshed(hour));
    EXPECT_TRUE(refreshed(2 * hour)) << "a free refresh is available again";

    for (const auto& [ago, fresh] : {std::pair(20 * hour, false), {22 * hour, true}, {3 * hour, false}}) {
        gLocal.setRoleParam(now - ago, {"JunXuCheckTime"});
        EXPECT_EQ(refreshRedPoint(MOD_ARENA_JUNXU), fresh) << "the shop's last goods came yesterday at 21:00";
    }

    const Value board = json(R"({"dayActiveData": [1, 1, 1, 1, 1, 1, 0], "dayExtrData": [0, 0, 0, 0]})");
    board.set("dayActiveTime", TimeUtil::midnight(now) - 6 * TimeUtil::day);
    sMonthSign = ServerList(board);
    EXPECT_TRUE(refreshRedPoint(MOD_SIGN));
    board["dayActiveData"].set(6, 1);
    EXPECT_TRUE(refreshRedPoint(MOD_SIGN)) << "the weekly gift can be claimed";
    board["dayExtrData"].set(0, 1);
    EXPECT_FALSE(refreshRedPoint(MOD_SIGN));

    for (int day = 8; day >= 1; --day) {
        gTime.setOpenServerTime(now - (day - 1) * TimeUtil::day);
        EXPECT_EQ(refreshRedPoint(MOD_GROW_BOOK), day <= 7) << "day " << day << "; the growth book ends after a week";
    }
    for (const Value& meal : cfg("food").items()) {
        const Value from = meal["starttime"];
        gTime.synchronise(TimeUtil::midnight(now) + from[0].number() * hour + from[1].number() * 60 + 60);
        EXPECT_TRUE(refreshRedPoint(MOD_TILI_ACTIVITY)) << meal["name"].text() << " is served now";
    }
}

TEST_F(Rules, ARedPointMarksEachRewardThatCanBeClaimed)
{
    const struct {
        const char* description;
        int redPoint;
        const char *claimable, *other; // fields of DataBuff when the reward can be claimed, and when it cannot
    } rewards[] = {
        // This harvest ends at `Time`. The game's time is 1766400000.
        {"a harvest", MOD_YUAN_ZHENG, R"({"ShiLian": {"Type": 1, "Time": 1766399990}})",
            R"({"ShiLian": {"Type": 1, "Time": 1766409990}})"},
        {"an achievement", MOD_ACHIEVEMENT, R"({"ChengJiu": {"1101001": {"Finish": 1, "LingQu": 0}}})",
            R"({"ChengJiu": {"1101001": {"Finish": 1, "LingQu": 1}}})"},
        {"a gift for a payment", MOD_FIRST_CHARGE, R"({"ShouChong": [2, 1, 0]})", R"({"ShouChong": [2, 2, 0]})"},
        {"a chest for activity", MOD_EVERY_DAY_ACTIVITY,
            R"({"EverydayActive": {"lingQu": 0, "Cards": {"1": {"curr": 99}, "2": {"curr": 99}}}})",
            R"({"EverydayActive": {"lingQu": 5, "Cards": {"1": {"curr": 99}, "2": {"curr": 99}}}})"},
    };
    for (const auto& reward : rewards)
        for (const bool isClaimable : {true, false}) {
            const Value role = json(R"({"UserID": 1, "RoleData": {"RoleType": 400, "Lev": 60}})");
            role.set("DataBuff", json(isClaimable ? reward.claimable : reward.other));
            gPLAYER.setRoleData(role);
            EXPECT_EQ(refreshRedPoint(reward.redPoint), isClaimable) << reward.description;
        }
    gROLEDATA["DataBuff"].set("GongHui", json(R"({"id": 5})"));
    for (const int daysAgo : {1, 0}) {
        const Value me = Value::record({{"MeiRiDay", gTime.getDayNum() - daysAgo}});
        sceneFun.setUnionData(Value::record({{"myData", me}}));
        EXPECT_EQ(refreshRedPoint(MOD_UNION), daysAgo == 1) << "the guild's daily gift";
    }
    sceneFun.setUnionData({});
    for (const auto kind : {friends::Parcel::Gift, friends::Parcel::Help}) {
        const Value parcels = json(R"([{"id": 1}])");
        friends::storeParcels(kind, parcels);
        EXPECT_TRUE(refreshRedPoint(MOD_FRIENDS)) << "a parcel from a friend";
        friends::removeParcels(kind, parcels);
        EXPECT_FALSE(refreshRedPoint(MOD_FRIENDS));
    }
}

TEST_F(Rules, ARedPointStaysUntilTheLastOneIsUsed)
{
    const double now = gTime.getServerTime();
    const Value role = json(R"({"UserID": 1, "DataBuff": {"Vip": {"Lev": 0}}, "RoleData": {"RoleType": 400, "Lev": 60}})");
    const auto buff = [](const char* record) { return gROLEDATA["DataBuff"].ensureRecord(record); };
    const auto vip = [&](const char* limit) {
        gPLAYER.setRoleData(role.clone());
        return gPLAYER.getVipValue()[limit].number();
    };
    const double fights = rule("JingJiChangZhanDouMaxPoint"), dreams = vip("dreamlandcount"),
                 refreshes = vip("storeFreeRefresh");
    const Value god = cfg("godmain", 1), hero = cfg("newsummonbook", 1), chests = cfg("archaeologySurprise");
    // A rune costs gold and another material.
    const std::vector<oldgods::Price> rune =
        oldgods::priceOf(oldgods::runeRow([](auto name) { return cfg(name); }, 1, 1, 1));
    const auto setItem = [](const Value& id, double count) {
        sProps.insertItemForKey(id.toText(), Value::record({{"id", id}, {"count", count}}));
    };
    const auto refreshesIn = [&](const char* shop) {
        return [=](double left) {
            buff(shop).set("FreeShuaXinCount", refreshes - left);
            buff(shop).set("FreeShuaXinTime", now);
        };
    };
    const struct {
        const char* description;
        int redPoint;
        double needed; // the smallest amount for which there is a red point
        std::function<void(double)> setAmount;
    } cases[] = {
        {"fights in the arena", MOD_ARENA, 1, [&](double left) { buff("JingJiChang").set("Points", fights - left); }},
        {"dreams behind the first door", MOD_HUANJING, 1,
            [&](double left) { buff("HuanJing").set("TiaoZhanCount", Value::list({dreams - left, dreams})); }},
        {"dreams behind the second door", MOD_HUANJING, 1,
            [&](double left) { buff("HuanJing").set("TiaoZhanCount", Value::list({dreams, dreams - left})); }},
        {"stamina for a trial", MOD_YUAN_ZHENG, trials::fightStamina,
            [&](double owned) { buff("ShiLian").set("TiaoZhanCount", owned); }},
        {"blows in the forge", MOD_PRODUCE, 1, [&](double left) { buff("DaZao").set("TotalDZCount", left); }},
        {"fights in the dragon temple", MOD_DRAGON_TOWER, 1,
            [&](double left) { buff("LongMianShenDian").set("TiaoZhanCount", left); }},
        {"free refreshes of the temple's shop", MOD_SHOP_SET, 1, refreshesIn("LMSDShop")},
        {"free refreshes of the honour shop", MOD_SHOP_SET, 1, refreshesIn("JunXu")},
        {"free refreshes of the diggers' shop", MOD_SHOP_SET, 1, refreshesIn("WuQiShop")},
        {"free refreshes of the black market", MOD_SHOP_SET, 1, refreshesIn("heiShi")},
        {"digs for a chest", MOD_KAOGU, digging::nextChest(chests, {})["step"].number(),
            [&](double digs) { buff("KaoGu").set("SurpriseCount", digs); }},
        {"shards of a hero", MOD_HERO, hero["herofragmentnum"].number(),
            [&](double owned) { setItem(hero["herofragment"], owned); }},
        {"gold to wake an old god", MOD_GUSHEN_HUANXING, god["Itemnumber"].number(),
            [&](double owned) { gROLEDATA["RoleData"].set("Gold", owned); }},
        {"materials for a god's next rune", MOD_GUSHEN, rune.at(1).amount,
            [&](double owned) {
                gROLEDATA["RoleData"].set("GuShen", json(R"({"1": {"star": 1, "stage": 0}})"));
                gROLEDATA["RoleData"].set("Gold", rune.at(0).amount);
                setItem(rune.at(1).item, owned);
            }},
        {"expeditions that have returned", MOD_DAILYTASK, 1,
            [&](double returned) {
                DailyTaskDataList = Value::list({Value::record({{"finish", 0}, {"Star", 0}, {"time", now + 1 - returned}})});
            }},
        {"rewards for a guild war", MOD_UNION, 1,
            [&](double rewards) {
                buff("GongHui").set("id", 5);
                sceneFun.setUnionData(Value::record(
                    {{"myData", Value::record({{"MeiRiDay", gTime.getDayNum()}})}, {"warReward", rewards}}));
            }},
    };
    gLocal.setRoleParam(now, {"JunXuCheckTime"}); // otherwise, new goods in its shop would mark the arena
    for (const auto& [description, redPoint, needed, setAmount] : cases)
        for (const double missing : {0, 1}) {
            gPLAYER.setRoleData(role.clone());
            setAmount(needed - missing);
            EXPECT_EQ(refreshRedPoint(redPoint), missing == 0) << needed - missing << " " << description;
        }
    DailyTaskDataList = Value::list();
    sceneFun.setUnionData({});
}

TEST(RedPoints, AFailingCheckHidesNoOtherRedPoint)
{
    LogCapture log;
    RefreshNode root("root");
    int checks = 0;
    root.addChild(make<RefreshNode>("broken")).addRefreshFun([]() -> bool { throw std::runtime_error("no row"); });
    root.addChild(make<RefreshNode>("good")).addRefreshFun([&] {
        ++checks;
        return true;
    });
    EXPECT_TRUE(root.refreshForRecursive());
    EXPECT_TRUE(root.refreshForRecursive());
    EXPECT_EQ(checks, 1) << "only nodes that were marked as changed are checked again";
}

TEST_F(Rules, ARewardOnAnyActivityPageMarksTheButtonInTheCity)
{
    struct OnePage : ActiveModule {
        int page = 0;
        bool canClaim(int type) override { return type == page; }
    } rewards;
    ActiveModule* const before = std::exchange(gFun.activity, &rewards);
    EXPECT_FALSE(refreshRedPoint(MOD_ACTIVITY));
    for (const activities::GoalSet& set : activities::goalSets) {
        rewards.page = set.page;
        EXPECT_TRUE(refreshRedPoint(MOD_ACTIVITY)) << "page " << set.page;
        EXPECT_TRUE(set.page >= activities::firstNewPage || ACTIVE_isOpne[set.page] > 0)
            << "page " << set.page << " is never shown, because ACTIVE_isOpne has a 0 for it";
    }
    gFun.activity = before;
}

} // namespace

#ifdef WATCH_COLUMNS
TEST_F(GameTest, AColumnThatNoTableHasIsReportedOnce)
{
    setUpGame();
    for (const Value& meal : {cfg("food")["1"], gameServer->realm.tables("food")["1"]}) {
        EXPECT_NONFATAL_FAILURE(EXPECT_TRUE(meal["nmae"].missing()), "the table food has no column \"nmae\"");
        EXPECT_TRUE(meal["nmae"].missing());
    }
    // Reading this missing column is no error: code finds the end of numbered columns by reading one column too many.
    EXPECT_TRUE(cfg("composition")["1"]["materialID5"].missing());
}
#endif
