/*
 * Checks when rules act and what they do to damage, buffs, cooldowns and anger. A test writes its
 * rules as JSON, and heroWith() puts them into the table and then adds a fighter of the red team.
 * After that the test either calls cfCheck() with a gate or causes an event, such as a new buff or
 * a death, that leads to a check by itself. A rule acts only at the gate whose number is in its
 * `checkgate`, and `damageby` stays 1 if no rule changes it.
 */
#include "tests/src/battle/battletest.h"

namespace {

// Tests of the rules in the table `cflist`, which change damage or add buffs when something happens in a battle.
struct Triggers : BattleTest {
    // The rules below write this gate as the number 12. In the same way, `checkgate` 1 belongs to
    // CFTP_HIT and 18 to CFTP_CALL.
    static constexpr int before = CF_CHECK_TYPE::CFTP_BEFORE_HIT;
    Triggers()
    {
        // Buff 1 brings 3 layers at once, and `srcbufftype` is compared with its type 7. Buff 2
        // brings one layer at a time and has room for 99, so its layers count how many times it
        // was given.
        replaceTable("buff",
            R"({"1": {"id": 1, "mutexType": 2, "layers": 3, "maxlayers": 9, "bufftype": 7},
            "2": {"id": 2, "mutexType": 6, "layers": 1, "maxlayers": 99}})");
    }
    roleBase& heroWith(std::string_view rules)
    {
        // The fighter is added after the table is replaced, so its rules are already there when it
        // is created.
        replaceTable("cflist", rules);
        roleBase& hero = addFighter(RED, 31001, {400, 340}, 10001);
        battle().setState(GAME_STATE::FIGHT);
        return hero;
    }
};

TEST_F(Triggers, ActOnlyIfAllTheirConditionsAreMet)
{
    // Each text is inserted into a rule that doubles the damage, so `damageby` is 2 if all
    // conditions hold and 1 if a single one fails. In the row with `needfriendID`, the hero is the
    // only red fighter, so a fighter counts as its own friend.
    const struct {
        const char* conditions;
        bool fires;
    } cases[] = {
        {R"("rate": 1)", true},
        {R"("rate": 0)", false},
        {R"("rate": 1, "needskill": [3100101])", true},
        {R"("rate": 1, "needskill": [3100102])", false},
        {R"("rate": 1, "needskill": [-1])", false},
        {R"("rate": 1, "hpchecktype": 1, "needhpmin": 0, "needhpmax": 0.3)", true},
        {R"("rate": 1, "hpchecktype": 1, "needhpmin": 0, "needhpmax": 0.29)", false},
        {R"("rate": 1, "hpchecktype": 2, "needhpmax": 0.5)", false},
        {R"("rate": 1, "hpchecktype": 3, "needhpmin": 0.9, "needhpmax": 1)", false},
        {R"("rate": 1, "needbuff": 1, "needbufflayers": 3)", true},
        {R"("rate": 1, "needbuff": 1, "needbufflayers": 4)", false},
        {R"("rate": 1, "forbidbuff": 1)", false},
        {R"("rate": 1, "srcbuff": 1, "srcbufftype": 7)", true},
        {R"("rate": 1, "srcbuff": 2)", false},
        {R"("rate": 1, "srcbufftype": 6)", false},
        {R"("rate": 1, "needcritical": 1)", false},
        {R"("rate": 1, "needsp": 1, "needspmin": 2, "needspmax": 3)", true},
        {R"("rate": 1, "needsp": 1, "needspmin": 3, "needspmax": 5)", false},
        {R"("rate": 1, "needexpendsp": 6)", false},
        {R"("rate": 1, "needblock": 1)", false},
        {R"("rate": 1, "needfriendID": 31001)", true},
        {R"("rate": 1, "forbidfriendID": [31009, 31001])", false},
        {R"("rate": 1, "needteskill": [123456])", false},
        {R"("rate": 1, "forbidtalent": [123456])", true},
        {R"("rate": 1, "needtargetbuff": 1, "needtargetbuffiswho": 1)", false},
    };
    const SkillRef skill = battle::skillRow(3100101);
    roleBase& foe = addFighter(BLUE, 31002, {1200, 340}, 10001);
    for (const auto& testCase : cases) {
        roleBase& hero = heroWith(
            format(R"({"9": {"id": 9, "owner": [31001], "checkgate": 12, "damagetimesrate": 2, "targetType": 1, %s}})",
                testCase.conditions));
        // These values lie on the limits in the table, which are inclusive: health of 0.3 passes a
        // maximum of 0.3 but not 0.29, and 2 skill points pass a minimum of 2 but not 3. Five
        // spent points are too few for `needexpendsp` 6.
        hero.hp = 0.3 * hero.fullhp;
        hero.skillPoint = 2;
        hero.usedSkillPoint = 5;
        hero.addBuff(1, -1);
        EXPECT_EQ(cfCheck({.src = &hero, .target = &foe, .gate = before, .value = skill, .srcbuff = 1}).damageby,
            testCase.fires ? 2 : 1)
            << testCase.conditions;
        // At another gate the rule must do nothing, even in the rows where its conditions hold.
        EXPECT_EQ(cfCheck({.src = &hero, .gate = CF_CHECK_TYPE::CFTP_HIT, .value = skill}).damageby, 1);
        // Without this, the heroes of earlier rows would stay in the red team and add up.
        battle().redTeamList.clear();
        hero.remove();
    }
}

TEST_F(Triggers, CombineTheirEffectsAndGiveLayersForSpentPoints)
{
    roleBase& hero = heroWith(R"({
        "1": {"id": 1, "owner": [31001], "checkgate": 12, "rate": 1, "targetType": 1, "damagetimesrate": 1.2, "ignorearmorrate": 0.2, "buffId": 2, "lasttime": 5, "needexpendsp": 2},
        "2": {"id": 2, "owner": [31001, 5], "checkgate": 12, "rate": 1, "targetType": 1, "damagetimesrate": 1.5, "ignorearmorrate": 0.5, "cd": 1}})");
    hero.usedSkillPoint = 5;
    const TriggerResultRecord result = cfCheck({.src = &hero, .gate = before});
    // Damage factors are multiplied: 1.2 * 1.5 = 1.8. For armor, the parts that remain are
    // multiplied: 0.8 * 0.5 = 0.4 remains, so 0.6 is ignored.
    EXPECT_DOUBLE_EQ(result.damageby, 1.8);
    EXPECT_DOUBLE_EQ(result.armorIgnoreRate, 0.6);
    // The first rule takes its price of 2 points as often as it can: 5 points pay for two layers
    // of buff 2, and 1 point is left.
    EXPECT_EQ(hero.usedSkillPoint, 1);
    ASSERT_TRUE(hero.checkBuffIdExist(2, 2));
    EXPECT_EQ(hero.checkBuffIdExist(2)->time, 5);
    EXPECT_EQ(cfCheck({.src = &hero, .gate = before}).damageby, 1)
        << "the first rule has no points left, and the second one is cooling down";
}

TEST_F(Triggers, RulesThatTriggerThemselvesComeToAnEnd)
{
    roleBase& hero = heroWith(
        R"({"1": {"id": 1, "owner": [31001], "checkgate": 4, "rate": 1, "targetType": 1, "buffId": 2, "lasttime": 5}})");
    hero.addBuff(2, 5);
    ASSERT_TRUE(hero.checkBuffIdExist(2));
    // The rule gives buff 2, which triggers the rule again. It has no cooldown, and the buff
    // allows 99 layers, so a result below 20 means that something other than the layer limit ends
    // the chain.
    EXPECT_LT(hero.checkBuffIdExist(2)->layers, 20);
    hero.buffList.clear();
    hero.cfList.clear();
    roleBase& other = heroWith(
        R"({"1": {"id": 1, "owner": [31001], "checkgate": 4, "rate": 1, "targetType": 1, "buffId": 2, "lasttime": 5, "cd": 1}})");
    other.addBuff(1, 5);
    EXPECT_EQ(other.checkBuffIdExist(2)->layers, 1)
        << "the cooldown must begin before the rule's own buff can trigger the rule again";
}

TEST_F(Triggers, ShortenCooldownsAndLengthenChannelsUpToTheirLimit)
{
    roleBase& hero = heroWith(R"({
        "1": {"id": 1, "owner": [31001], "checkgate": 1, "rate": 1, "targetType": 1, "cutcdTime": 5, "cutcdSkills": [0]},
        "2": {"id": 2, "owner": [31001], "checkgate": 1, "rate": 1, "targetType": 1, "ydtimeadd": 1, "ydtimeaddmax": 2.5}})");
    hero.coreSkill->curCD = 7;
    hero.normalATKInfo->curCD = 3;
    hero.yd_lastTime = 3;
    // Each check adds 1 until the total reaches `ydtimeaddmax`: 3 + 1 + 1 + 0.5 = 5.5, and the
    // fourth check adds nothing.
    for (const double length : {4.0, 5.0, 5.5, 5.5}) {
        cfCheck({.src = &hero, .gate = CF_CHECK_TYPE::CFTP_HIT});
        EXPECT_DOUBLE_EQ(hero.yd_lastTime, length);
    }
    // Each check takes off 5, but never goes below zero: 7, 2, 0. The entry 0 in `cutcdSkills`
    // reaches both the core skill and the normal attack.
    EXPECT_EQ(hero.coreSkill->curCD, 0);
    EXPECT_EQ(hero.normalATKInfo->curCD, 0);
}

TEST_F(Triggers, ConnectCreaturesWithTheirSummoner)
{
    roleBase& hero = heroWith(R"({"1": {"id": 1, "owner": [31001], "checkgate": 18, "rate": 1, "targetType": 6,
        "needskill": [31002], "buffId": 2, "lasttime": 5},
        "2": {"id": 2, "owner": [31002], "checkgate": 1, "rate": 1, "targetType": 5, "rageadd": 7}})");
    for (const std::int64_t id : {31002, 31003}) {
        roleBase& summon = addFighter(RED, id, {500, 340}, 10001);
        summon.setOwner(hero);
        cfCheck({.src = &hero, .target = &summon, .gate = CF_CHECK_TYPE::CFTP_CALL, .call = &summon});
        // At this gate `needskill` is compared with the id of the called creature, so only 31002
        // gets the buff.
        EXPECT_EQ(summon.checkBuffIdExist(2) != nullptr, id == 31002);
        cfCheck({.src = &summon, .gate = CF_CHECK_TYPE::CFTP_HIT});
    }
    // `targetType` 5 sends the anger to the summoner. Only creature 31002 owns that rule, so the
    // hero gets 7 once and not 14.
    EXPECT_EQ(hero.anger, 7);
}

TEST_F(Triggers, ADeathCanAffectBothTeams)
{
    roleBase& hero = heroWith(R"({
        "1": {"id": 1, "owner": [31001], "checkgate": 14, "rate": 1, "targetType": 4, "buffId": 1, "lasttime": 5},
        "2": {"id": 2, "owner": [31001], "checkgate": 14, "rate": 1, "targetType": 3, "targetId": 31003, "buffId": 2,
            "lasttime": 5}})");
    const roleBase& enemy = addFighter(BLUE, 31002, {900, 340}, 10001);
    const roleBase& avenger = addFighter(RED, 31003, {500, 340}, 10001);
    const roleBase& other = addFighter(RED, 31004, {300, 340}, 10001);
    // The dying hero's own rules still act: `targetType` 4 reaches the enemy, and `targetType` 3
    // reaches only the teammate named by `targetId`.
    hero.deadCheck(true);
    const auto buffs = [](const roleBase& role) {
        return std::pair(role.checkBuffIdExist(1) != nullptr, role.checkBuffIdExist(2) != nullptr);
    };
    EXPECT_EQ(buffs(enemy), std::pair(true, false));
    EXPECT_EQ(buffs(avenger), std::pair(false, true));
    EXPECT_EQ(buffs(other), std::pair(false, false));
}

} // namespace
