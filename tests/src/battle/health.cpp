/*
 * Tests what a hit or a cure does to a fighter: its health, state and rage, the killer's reward,
 * the statistics, reflected damage and the push. `hurt` builds a small hit and sends it through
 * `roleHurt`, whose result is the health that was lost. Fighters have 1000 health unless their row
 * says otherwise, and hits count only while the battle is in a fight.
 */
#include "tests/src/battle/duel.h"

namespace {

struct Wounds : Duel {
    static double hurt(roleBase& victim, roleBase& source, double amount, bool byBuff = false)
    {
        HitRecord hit;
        hit.num = amount;
        hit.src = &source;
        hit.id = 1;
        hit.value = skill("");
        hit.isBuff = byBuff;
        return victim.roleHurt(hit, byBuff);
    }
};

TEST_F(Wounds, CostHealthWakeTheTeamAndAreRecorded)
{
    roleBase& attacker = fighter(RED, 400);
    roleBase& victim = fighter(BLUE, 500);
    roleBase& ally = fighter(BLUE, 600);
    battle().prepareStatistics(RED);
    const double lost = hurt(victim, attacker, 400);
    EXPECT_ABOUT(lost, 400);
    EXPECT_EQ(victim.getHP(), 1000 - lost);
    EXPECT_EQ(ally.getState(), SOILDER_STATE::STATE_ACTIVE);

    HitRecord heal;
    heal.num = 900;
    heal.src = &attacker;
    victim.roleCure(heal);
    EXPECT_EQ(victim.getHP(), 1000);
    const BattleStatistics& statistics = *battle().getRoleTJData(attacker);
    // `damage` keeps the amount of the hit, and `effectDamage` what the victim lost. In the same
    // way, 900 was healed, but only the missing health counts as effective.
    EXPECT_EQ(statistics.damage, 400);
    EXPECT_EQ(statistics.effectDamage, lost);
    EXPECT_ABOUT(statistics.cure, 900);
    EXPECT_EQ(statistics.effectCure, lost);

    battle().setState(GAME_STATE::WAIT);
    EXPECT_EQ(hurt(victim, attacker, 400), 0) << "nobody can be hurt between fights";
}

TEST_F(Wounds, KillUnlessTheyComeFromABuff)
{
    roleBase& attacker = fighter(RED, 400);
    roleBase& victim = fighter(BLUE, 500);
    fighter(BLUE, 600);
    victim.setHP(100);
    // 300 would be far more than the remaining 100, but damage from a buff stops at 1 health.
    hurt(victim, attacker, 300, true);
    EXPECT_EQ(victim.getHP(), 1);
    hurt(victim, attacker, 300);
    EXPECT_TRUE(victim.dead());
    EXPECT_EQ(victim.killer.get(), &attacker);
    EXPECT_EQ(attacker.anger, 30);
    EXPECT_EQ(battle().blueTeamList.size(), 1u);
    EXPECT_EQ(hurt(victim, attacker, 300), 0) << "dead fighters take no more damage";
}

TEST_F(Wounds, AKillByTheMainRoleGivesItsHeroesRageAndMayBeAnOverkill)
{
    roleBase& main = fighter(RED, 400, "", 400);
    battle().mainRole = &main;
    std::vector<roleBase*> heroes;
    for (const std::int64_t hero : {31001, 31002, 31003})
        heroes.push_back(&fighter(RED, 300, "", hero));
    // Two amounts of damage to a victim that has 100 of 1000 health left.
    for (const auto& [amount, isOverkill] : {std::pair{280.0, false}, {380.0, true}}) {
        // The hits go about 180 and 280 beyond the 100 health left, so the limit for an overkill
        // lies between 18% and 28% of the full 1000.
        roleBase& victim = fighter(BLUE, 500);
        victim.setHP(100);
        hurt(victim, main, amount);
        EXPECT_EQ(victim.isOverKill, isOverkill) << amount;
        // The only enemy has just died, which can end the fight, and outside a fight the next hit
        // would do nothing.
        battle().setState(GAME_STATE::FIGHT);
    }
    // Each of the two kills gives every hero 10 rage, and the main role itself gets none.
    for (const roleBase* hero : heroes)
        EXPECT_NEAR(hero->anger, 20, 1e-9);
    EXPECT_EQ(main.anger, 0);
}

TEST_F(Wounds, ReflectedDamageComesToAnEnd)
{
    replaceTable("cflist",
        R"({"1":{"id":1,"owner":[0],"checkgate":3,"rate":1,"targetType":2,"damagereboundrate":1,"damagereboundtype":[1],"cd":1}})");
    replaceTable("buff", R"({"1":{"id":1,"hurtreflectdamage":1}})");
    roleBase& attacker = fighter(RED, 400, R"("hp":1000000)");
    roleBase& victim = fighter(BLUE, 500, R"("hp":1000000)");
    attacker.addBuff(1, -1, 0, &attacker, skill(""));
    victim.addBuff(1, -1, 0, &victim, skill(""));
    // Both sides reflect damage. If reflected damage were reflected without limit, this call would
    // never return; the bounds allow a loss of less than 10000 from a hit of 100.
    hurt(victim, attacker, 100);
    EXPECT_LT(attacker.getHP(), 1000000);
    EXPECT_GT(attacker.getHP(), 990000);
}

TEST_F(Wounds, PushBackTheVictim)
{
    roleBase& attacker = fighter(RED, 400);
    roleBase& victim = fighter(BLUE, 500);
    HitRecord hit;
    hit.num = 10;
    hit.src = &attacker;
    hit.value = skill("");
    hit.beatback = true;
    hit.beattime = 0.2;
    hit.beatdis = 60;
    hit.beatheight = 40;
    victim.roleHurt(hit);
    // A hit wakes its victim, so it is put back to sleep to keep its own walking out of the
    // measured position.
    victim.setState(SOILDER_STATE::STATE_SLEEP);
    steps(3);
    // Halfway through the 0.2 s the victim is above its final height of 340, so it flies in an
    // arc. After nine steps it has landed, 60 further back.
    EXPECT_GT(victim.y(), 345);
    victim.setState(SOILDER_STATE::STATE_SLEEP);
    steps(6);
    EXPECT_NEAR(victim.y(), 340, 1e-6);
    EXPECT_NEAR(victim.x(), 560, 12);
}

} // namespace
