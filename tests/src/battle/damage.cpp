/*
 * Checks the damage of single blows and the chance that a buff lands by calling the rules
 * directly, without running a battle. The tests place a RED and a BLUE fighter, shape them and the
 * skill with JSON fragments, and compare the returned hit or chance with a value worked out by
 * hand. Fighters start from the fixture's plain numbers, so only what a case changes moves the
 * result.
 */
#include "tests/src/battle/duel.h"

namespace {

struct Blows : Duel {};

TEST_F(Blows, DependOnPowerSkillAndLevel)
{
    const std::string learnt = R"("StudiedSkill":{"1":4},"magic":50)";
    struct Case {
        const char* skill;
        bool tick;
        double extraSP;
        int divide;
        double expected;
    };
    for (const Case& c : {
             // With skill level 4 and attack 100 this is 1.5 * 100 + 20 + 4 * 5 = 190. The tick in
             // the next case reads the dot columns instead: 0.5 * 100 + 3 + 4 * 2 = 61. The last
             // case would do 5000, but is capped at 0.3 of the victim's 1000 health.
             Case{R"("damageby":1.5,"damageadd":20,"add_step":5,"dotdamageby":9)", false, 0, 1, 190},
             {R"("damageby":9,"dotdamageby":0.5,"dotdamageadd":3,"add_dotstep":2)", true, 0, 1, 61},
             {R"("damageType":3,"atkType":2)", false, 0, 1, 50},
             {R"("exraspdamagerate":0.5)", false, 3, 1, 250},
             {R"("aoeequ":1)", false, 0, 4, 25},
             {R"("aoeequ":0)", false, 0, 4, 100},
             {R"("damageby":50,"damagehprate":0.3)", false, 0, 1, 300},
         }) {
        roleBase& attacker = fighter(RED, 400, learnt);
        roleBase& victim = fighter(BLUE, 500);
        TriggerResultRecord changes;
        changes.divide = c.divide;
        EXPECT_NEAR(victim.getDamage(skill(c.skill), attacker, c.tick, c.extraSP, &changes).num, c.expected, 1e-9) << c.skill;
    }
}

TEST_F(Blows, CanStrikeTwiceMoreAndBeBlocked)
{
    roleBase& attacker = fighter(RED, 400, R"("initmultistrike":1)");
    roleBase& victim = fighter(BLUE, 500, R"("initblock":1)");
    const HitRecord hit = victim.getDamage(skill(""), attacker);
    ASSERT_EQ(hit.msList.size(), 2u);
    // The extra strike is worth 40 before the block, and 70 % of it gets through.
    EXPECT_NEAR(hit.msList[0].num, 28, 1e-9) << "exactly 30 % of the damage must be blocked";
    EXPECT_EQ(hit.msList[0].time, 0.15);
    EXPECT_EQ(hit.msList[1].time, 0.3);
    EXPECT_TRUE(hit.msList[1].jian && hit.msList[1].msList.empty());
    EXPECT_TRUE(hit.dang);
    EXPECT_NEAR(hit.num + hit.dangnum, 100, 1e-9);

    const HitRecord spell = victim.getDamage(skill(R"("damageType":2)"), attacker);
    EXPECT_FALSE(spell.dang || spell.msList[0].dang) << "spells can't be blocked";
}

TEST_F(Blows, NeverHealHoweverWellTheVictimIsProtected)
{
    // Together the two reductions exceed the whole damage, so without a lower limit the result
    // would be negative.
    replaceTable("buff", R"({"1":{"id":1,"damagedvtype":[1],"damagedvrate":0.8},"2":{"id":2,"rangeatkcutrate":1.5}})");
    roleBase& attacker = fighter(RED, 400);
    roleBase& victim = fighter(BLUE, 500);
    victim.addBuff(1, -1);
    victim.addBuff(2, -1);
    EXPECT_EQ(victim.getDamage(skill(R"("targetnumMax":3)"), attacker).num, 0);
}

TEST_F(Blows, ABuffIsLessLikelyForEachLevelOfTheVictim)
{
    roleBase& caster = fighter(RED, 400, R"("Lev":30,"StudiedSkill":{"1":4})");
    roleBase& victim = fighter(BLUE, 500, R"("Lev":40)");
    // With true, the fighters' levels count: 0.985 to the power of 40 - 30. With false, the
    // skill's level counts instead: level 4 stands for 17, and a skill that is not learnt for 0.
    EXPECT_NEAR(caster.skillHitRate(*skill(""), victim, true), 0.860, 0.001);
    EXPECT_NEAR(caster.skillHitRate(*skill(""), victim, false), std::pow(0.985, 40 - 17), 1e-9);
    EXPECT_NEAR(caster.skillHitRate(*skill(R"("id":2)"), victim, false), std::pow(0.985, 40), 1e-9)
        << "the caster has not learnt this skill";
}

} // namespace
