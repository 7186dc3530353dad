/*
 * Tests that a battle takes over what the server's records say about the player's role and hero.
 * The record tests sign in, wait until the global gROLEDATA holds a hero, and pass the records to
 * roleBase::create, which turns them into fighters whose values can be read. The growth test does
 * this twice for each case, with the old and the changed record, and compares the results. The
 * lesson test does not sign in but compares configuration tables with each other.
 */
#include "tests/src/gametest.h"

#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"
#include "scene/battle/role/rolebase.h"

#include "base/json.h"

using RolesFromTheServer = GameTest;

// Creates fighters from the records of the player's role and hero, as the server has sent them.
TEST_F(RolesFromTheServer, RolesAndHeroesCanFight)
{
    signIn();
    player().give(1316001, 1); // this item is a card that summons a hero
    // The hero arrives some time after the card is given. The test must stop if it never does,
    // because the next line reads the first entry of the list without checking that there is one.
    ASSERT_TRUE(until([] { return !gROLEDATA["RoleData"]["MercenaryData"].empty(); }));
    const Value mainRole = gROLEDATA["RoleData"], hero = *mainRole["MercenaryData"].items().begin();
    // The main role's record has its role id in "RoleType", a hero's record has it in "id".
    for (const auto& [id, record] : {std::pair{mainRole["RoleType"], mainRole}, {hero["id"], hero}}) {
        const auto fighter = roleBase::create(id.id(), record, record["attriId"].id());
        EXPECT_GT(fighter->fullhp, 0) << id.toText();
        // Only the sum is checked, so a fighter may have just one of the two kinds of attack.
        EXPECT_GT(fighter->atk + fighter->magic, 0) << id.toText();
        EXPECT_TRUE(fighter->normalATKInfo->id > 0) << id.toText();
        EXPECT_FALSE(fighter->res.empty()) << id.toText();
    }
}

TEST_F(RolesFromTheServer, LessonsNameSkillsThatTheirRolesHave)
{
    for (const Value& lesson : cfg("lessonskill").items()) {
        constexpr int skillsPerRole = 100;
        // A skill's id is its role's id followed by two digits, so the division cuts them off:
        // 3100104 / 100 = 31001.
        const Value skill = lesson["skill"], role = cfg("rolelist", skill.id() / skillsPerRole);
        bool has = false;
        for (const char* column : {"skill1", "skill2", "skill3", "skill4", "coreskill"})
            has |= role[column] == skill;
        EXPECT_TRUE(has) << lesson["id"].toText();
        EXPECT_EQ(lessonSkill(lesson["id"].id()), skill.id());
    }
    EXPECT_EQ(lessonSkill(40001), 40001);
}

// Each single improvement of a role (such as a level, a piece of gear or a talent) must change the fighter's values,
// skills or talents.
TEST_F(RolesFromTheServer, EveryKindOfGrowthCountsInTheNextBattle)
{
    signIn();
    player().addHero(31001);
    gameServer->realm.saveChanges();
    ASSERT_TRUE(until([] { return !gROLEDATA["RoleData"]["MercenaryData"].empty(); }));
    const Value main = gROLEDATA["RoleData"], hero = *main["MercenaryData"].items().begin();
    // Lists a fighter's values, attributes, skill levels and talents as plain numbers, in the same
    // order on each call, so that two lists can be compared as a whole. A kind of growth that
    // changes none of these numbers would fail the test.
    const auto abilities = [](const Value& role) {
        const auto fighter = roleBase::create(role.has("RoleType") ? role["RoleType"].id() : role["id"].id(), role);
        std::vector<double> all{fighter->fullhp, fighter->atk, fighter->magic};
        for (const int attribute : gCon.AttriIdArray())
            all.push_back(fighter->attributes.value(attribute));
        for (const char* skill : {"skill1", "skill4", "coreskill"})
            all.push_back(fighter->checkSkillLevel(fighter->value[skill].id()));
        for (const std::int64_t talent : {31001011, 400011, 31001901})
            all.push_back(fighter->CheckTalentExist(talent));
        return all;
    };
    // Each pair holds the record to start from and the fields to replace in it. A field is
    // replaced as a whole, so "StudiedTalent" must contain the full list.
    const std::pair<Value, const char*> grown[] = {{hero, R"({"Lev": 2})"}, {hero, R"({"Stage": 2})"},
        {hero, R"({"QualityLv": 4})"}, {hero, R"({"Rarity": 3})"}, {hero, R"({"StarStage": 1})"},
        {hero, R"({"UpStageEquip": [111001, 0, 0, 0, 0, 0, 0, 0]})"}, {hero, R"({"StudiedSkill": {"3100101": 2}})"},
        {hero, R"({"StudiedTalent": [31001011]})"}, {hero, R"({"StudiedPassiveSkill": {"31001901": 1}})"},
        {hero, R"({"FuMo": [15100101]})"}, {hero, R"({"glyphsGroup": [{"id": 1, "Attributelevel": 1}]})"},
        {hero, R"({"glyphsGroup": [{"id": 1, "Carvedlevel": 1}]})"}, {main, R"({"HuanHua": {"Select": 2}})"},
        {main, R"({"StudiedTalent": [400011]})"}, {main, R"({"glyphsGroup": [{"id": 1, "Attributelevel": 1}]})"},
        {main, R"({"FuMo": [15100101]})"}};
    for (const auto& [role, change] : grown) {
        const std::vector<double> before = abilities(role.clone());
        // Even a const Value can be changed by set(), since it only refers to its data. Without
        // the clone, a change would stay in the hero's record and add up with those of later
        // cases.
        const Value after = role.clone();
        for (const auto& [field, value] : readJson(change, "").fields())
            after.set(field, value);
        EXPECT_NE(abilities(after), before) << change;
    }
    // At quality 3 (blue), the hero's last skill is still locked. Quality 4 unlocks it.
    const Value blue = hero.clone();
    // One clone serves both checks, because each call of create builds a new fighter from what the
    // record holds at that moment.
    blue.set("QualityLv", 3);
    EXPECT_EQ(roleBase::create(31001, blue)->checkSkillLevel(3100104), 0);
    blue.set("QualityLv", 4);
    EXPECT_EQ(roleBase::create(31001, blue)->checkSkillLevel(3100104), 1);
}
