/*
 * Tests which skill a fighter picks by itself, and when none is ready. The fixture places a red
 * caster and a blue victim, and the tests give the caster skills made of a few JSON fields, change
 * one condition and ask getReadySkill for its choice. Conditions come from the skill itself, from
 * the caster's health, buffs, cooldowns and rage, and from the other fighters.
 */
#include "tests/src/battle/duel.h"

namespace {

struct Readiness : Duel {
    roleBase& caster = fighter(RED, 400, R"("Rarity":2)");
    roleBase& victim = fighter(BLUE, 600);

    Readiness() { caster.setTarget(&victim); }
    // Returns 0 if no skill is ready, so that tests can compare plain numbers.
    std::int64_t readySkillId() const
    {
        const SlotRef slot = caster.getReadySkill();
        return slot ? slot->id : 0;
    }
};

TEST_F(Readiness, ChoosesTheBestSkillThatNothingForbids)
{
    struct Case {
        const char* reason;
        const char* fields;
        bool chosen;
    };
    // Skill 6 has the higher castPrelevel and wins against skill 5 unless its extra fields rule it
    // out. The two reach cases show that 30 units of the distance do not count: the fighters are
    // 200 apart, and a radius of 170 is enough while 169 is not. The caster's Rarity is 2, which
    // is too low for "unlockRarity":3.
    for (const Case& c : {
             Case{"nothing forbids it", "", true},
             {"of two equal skills, the first is chosen", R"("castPrelevel":5)", false},
             {"this skill is never chosen", R"("castPrelevel":-1)", false},
             {"the hero has too few skill points", R"("cutPoint":1)", false},
             {"the victim is out of reach", R"("atkradius":169)", false},
             {"the victim is just in reach", R"("atkradius":170)", true},
             {"the skill is for golden heroes", R"("unlockRarity":3)", false},
             {"a role that blocks the skill is there", R"("blockroleId":10010)", false},
             {"the hero has too much health", R"("hpchecktype":2,"needhpmax":0.5)", false},
             {"nobody can be revived", R"("type":8,"needdeathstate":1)", false},
             {"nobody has a harmful buff", R"("needdebuff":1)", false},
         }) {
        // Skills of the case before would otherwise still compete.
        caster.skillInfo.clear();
        giveSkill(caster, skill(R"("id":5,"castPrelevel":5)"));
        // Some cases name castPrelevel a second time. The later value must win, or skill 6 would
        // keep its 6 and be chosen.
        giveSkill(caster, skill(std::string(R"("id":6,"castPrelevel":6)") + (*c.fields ? "," : "") + c.fields));
        EXPECT_EQ(readySkillId(), c.chosen ? 6 : 5) << c.reason;
    }
    // The skills of the loop's last case are still in place: skill 6 needs a harmful buff, and
    // skill 5 is the choice without one.
    replaceTable("buff", R"({"1":{"id":1,"bufftype":1},"2":{"id":2,"bufftype":2}})");
    caster.addBuff(1, -1);
    EXPECT_EQ(readySkillId(), 5) << "a helpful buff must not count";
    caster.addBuff(2, -1);
    EXPECT_EQ(readySkillId(), 6) << "the harmful buff must count";
    caster.setAuto(false);
    caster.normalATKInfo = giveSkill(caster, skill(R"("id":7)"));
    EXPECT_EQ(readySkillId(), 7) << "a hero who is played by hand must only use normal strikes";
}

TEST_F(Readiness, ARevivalWaitsForAFallenFriend)
{
    const SlotRef revival = giveSkill(caster, skill(R"("type":8,"relivetype":1,"relivehp":0.5,"needdeathstate":1)"));
    fighter(BLUE, 900).deadCheck(true);
    EXPECT_EQ(readySkillId(), 0) << "a fallen enemy must not count";
    roleBase& fallen = fighter(RED, 300);
    fallen.deadCheck(true);
    EXPECT_EQ(readySkillId(), revival->id);
    ASSERT_TRUE(caster.roleAction(revival->id));
    steps(2);
    EXPECT_FALSE(fallen.dead());
    // relivehp is a share of the full health: 0.5 * 1000 = 500.
    EXPECT_EQ(fallen.getHP(), 500);
}

TEST_F(Readiness, ComesCloserIfItsLongRangeSkillsCannotBeUsed)
{
    caster.normalATKInfo = giveSkill(caster, skill(R"("id":7,"atkradius":90)"));
    caster.skillInfo.clear();
    giveSkill(caster, skill(R"("id":5,"hpchecktype":2,"needhpmax":0.5)"));
    // At full health, skill 5 is ruled out by needhpmax, so only the normal strike's radius
    // counts. At 40 percent it becomes usable, and its larger radius takes over.
    EXPECT_EQ(caster.getAtkMaxRadius(), 90);
    caster.setHPPercent(40);
    EXPECT_EQ(caster.getAtkMaxRadius(), 2000);
}

TEST_F(Readiness, CooldownsHoldForSkillsAndTheirGroups)
{
    // Each pair in gcd is a group and the seconds for which it is blocked. Using this skill blocks
    // its own group 1 for 0.5 and group 3 for 2 seconds, but not group 2, to which the second
    // skill belongs.
    const SlotRef first = giveSkill(caster, skill(R"("id":5,"castPrelevel":5,"gcdg":1,"gcd":[[1,0.5],[3,2]])"));
    const SlotRef second = giveSkill(caster, skill(R"("id":6,"castPrelevel":4,"gcdg":2)"));
    first->curCD = 1;
    caster.usedSkillEffectGCD(first);
    EXPECT_EQ(caster.GCD[3], 2);
    EXPECT_EQ(readySkillId(), 6);
    // Group 1 is free again and stops at 0 instead of going down to -0.2. The first skill still
    // has 1 - 0.7 = 0.3 seconds of its own cooldown left, so the second one stays the choice.
    caster.timeMornitor(0.7);
    EXPECT_EQ(caster.GCD[1], 0);
    EXPECT_EQ(readySkillId(), 6);
    // This leaves 0.3 - 0.299995 = 0.000005 seconds.
    caster.timeMornitor(0.299995);
    EXPECT_EQ(readySkillId(), 5) << "a tiny rest of the cooldown must not count";
}

TEST_F(Readiness, KeepsTheUltimateForFullRage)
{
    *caster.coreSkill = *giveSkill(caster, skill(R"("id":9,"atkType":2)"));
    // The ultimate was copied into coreSkill, so it survives this. With no other skill left, 0
    // means that the ultimate is held back.
    caster.skillInfo.clear();
    battle().fullAuto = true;
    caster.setAnger(99);
    EXPECT_EQ(readySkillId(), 0);
    // Rage is capped at 100, so the surplus of 30 is lost.
    caster.setAnger(130);
    EXPECT_EQ(caster.anger, 100);
    EXPECT_EQ(readySkillId(), 9);
    battle().fullAuto = false;
    EXPECT_EQ(readySkillId(), 0) << "without fully automatic fighting, the player decides";
    replaceTable("buff", R"({"1":{"id":1,"isSilence":1}})");
    caster.addBuff(1, -1);
    EXPECT_FALSE(caster.isCoreSkillReady());
}

} // namespace
