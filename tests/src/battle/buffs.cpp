/*
 * Checks how buffs combine, block each other, end and change health, in a battle without pictures.
 * The fixture puts in its own buff table, so the numbers in the tests follow from the rows below,
 * and gives hero and foe round amounts of health. Tests add buffs directly with addBuff() and then
 * let time pass in one of two ways: steps() runs the whole battle, while buffMornitor() advances
 * just the hero's buffs by the given seconds. Buffs are removed while time passes, so a test often
 * needs a step before it looks at the list.
 */
#include "tests/src/battle/battletest.h"

namespace {

// The members at the end are initialised before the constructor's body runs, in the order of their
// declaration. That is why the body can already set the health of hero and foe.
struct Buffs : BattleTest {
    Buffs()
    {
        replaceTable("cflist", "{}");
        // mutexType decides how a second buff with the same id combines with the first; rows
        // without it simply stand side by side. Tests compute with these values, so a changed row
        // changes expected numbers further down.
        replaceTable("buff", R"({
            "1": {"id": 1, "mutexType": 1, "layers": 2, "deathremove": 1, "bufftype": 1, "buffpri": 5},
            "2": {"id": 2, "mutexType": 2, "layers": 2},
            "3": {"id": 3, "mutexType": 3, "layers": 2},
            "4": {"id": 4, "mutexType": 4, "layers": 1},
            "5": {"id": 5, "mutexType": 5, "layers": 1, "type": 1, "effectTimes": 3},
            "6": {"id": 6, "mutexType": 6, "layers": 2, "maxlayers": 4},
            "10": {"id": 10, "layers": 3, "absorbtype": 2, "absorbparam": 0.2, "islayerby": 1},
            "11": {"id": 11, "layers": 1, "toplifeadd": 500, "topliferate": 0.1, "scale": 1.2},
            "12": {"id": 12, "layers": 1, "immunitytype": [1], "immunitypri": 5},
            "13": {"id": 13, "layers": 1, "immunitytype": [1], "immunitypri": 6},
            "14": {"id": 14, "layers": 1, "dispeltype": [1], "dispelpri": 6},
            "20": {"id": 20, "layers": 1, "topliferate": -2},
            "21": {"id": 21, "layers": 1, "isstun": 1},
            "30": {"id": 30, "layers": 1, "type": 1, "effectTimes": 3},
            "31": {"id": 31, "layers": 1, "type": 2, "effectTime": 3, "hotaddrate": 0.1},
            "32": {"id": 32, "layers": 2, "type": 2, "effectTime": 1, "hotaddrate": -0.01},
            "22": {"id": 22, "layers": 1, "deformres": "-role_10090", "deformbegin": "chuchang", "deformloop": "daiji", "deformscale": 1, "disengaging": 1, "topliferate": 1},
            "23": {"id": 23, "layers": 1, "isSilence": 1},
            "33": {"id": 33, "layers": 1, "isteamabsorb": 1, "teamabsorbrate": 0.3},
            "34": {"id": 34, "layers": 1, "isteamabsorb": 1, "teamabsorbrate": 0.8},
            "40": {"id": 40, "layers": 1, "deathremove": 1, "deadinfectType": 2}
        })");
        battle().setState(GAME_STATE::FIGHT);
        // All three are set together, so that the hero starts at full health and rates apply to a
        // base of 5000.
        hero.hp = hero.fullhp = hero.initfullhp = 5000;
        foe.hp = foe.fullhp = foe.initfullhp = 1'000'000;
    }
    std::size_t count(std::int64_t id) const
    {
        // Counts the entries in the list and not their layers: one entry with 3 layers counts as
        // 1.
        return std::ranges::count(hero.buffList, id, [](const ActiveBuff& buff) { return buff->id; });
    }
    roleBase& hero = addFighter(RED, 31001, {400, 340}, 10001);
    roleBase& foe = addFighter(BLUE, 31002, {1200, 340}, 10001);
    SkillRef skill = battle::skillRow(3100101);
};

TEST_F(Buffs, CombineWithEqualBuffsAsTheirRowSays)
{
    // By type: 1 keeps the first buff, 2 takes the second, 3 keeps both. 4 adds the times up to
    // 1.3 times the new one: 1 + 6 = 7, but 10 + 6 becomes 7.8. 5 adds the pools, 50 + 60 = 110,
    // unless the new pool is 0. 6 adds layers up to maxlayers: 2 + 1 = 3, but 2 + 9 becomes 4.
    const struct {
        std::int64_t id;
        double firstTime, firstPool, time, pool;
        std::optional<double> layers;
        std::size_t records;
        double timeNow, poolNow, layersNow;
    } cases[] = {
        {1, 10, 0, 6, 0, 9, 1, 10, 0, 2},
        {2, 10, 0, 6, 0, 9, 1, 6, 0, 9},
        {3, 10, 0, 6, 0, 9, 2, 10, 0, 2},
        {4, 10, 0, 6, 0, {}, 1, 7.8, 0, 1},
        {4, 1, 0, 6, 0, {}, 1, 7, 0, 1},
        {5, 6, 50, 6, 60, {}, 1, 8, 110, 1},
        {5, 6, 50, 6, 0, {}, 2, 6, 50, 1},
        {6, 10, 0, 6, 0, 1, 1, 6, 0, 3},
        {6, 10, 0, 6, 0, 9, 1, 6, 0, 4},
    };
    for (const auto& testCase : cases) {
        hero.buffList.clear();
        hero.addBuff(testCase.id, testCase.firstTime, testCase.firstPool, &foe);
        hero.addBuff(testCase.id, testCase.time, testCase.pool, &foe, {}, testCase.layers);
        SCOPED_TRACE(testCase.id);
        ASSERT_EQ(count(testCase.id), testCase.records);
        // The first entry is the older one, which matters when two entries are left.
        const ActiveBuff buff = hero.buffList.front();
        EXPECT_DOUBLE_EQ(buff->time, testCase.timeNow);
        EXPECT_DOUBLE_EQ(buff->dotdamage, testCase.poolNow);
        EXPECT_EQ(buff->layers, testCase.layersNow);
    }
}

TEST_F(Buffs, ChangeSizeAndHealthButKeepTheShareOfHealth)
{
    hero.hp = 2500;
    hero.addBuff(11, 1, 0, &hero);
    // The fixed amount is added before the rate applies: (5000 + 500) * 1.1 = 6050. The hero had
    // half of his health and keeps half, 3025.
    EXPECT_DOUBLE_EQ(hero.fullhp, 6050);
    EXPECT_DOUBLE_EQ(hero.hp, 3025);
    // Can still be read after addBuff(), because the size changes in the following steps and not
    // at once.
    const double size = hero.scale();
    steps(20);
    EXPECT_NEAR(hero.scale(), size * 1.2, 1e-6);
    // 60 steps are 2 seconds by now, so the buff of 1 second has ended and its changes are undone.
    steps(40);
    EXPECT_DOUBLE_EQ(hero.fullhp, 5000);
    EXPECT_DOUBLE_EQ(hero.hp, 2500);
    EXPECT_NEAR(hero.scale(), size, 1e-6);
    // A rate of -2 would give 5000 * (1 - 2) = -5000; the maximum stops at 1.
    hero.addBuff(20, 1, 0, &hero); // would lower the maximum health below 0
    EXPECT_EQ(hero.fullhp, 1);
}

TEST_F(Buffs, AreBlockedAndRemovedOnlyByStrongerOnes)
{
    // A time of -1 means that the buff does not run out. Row 12 protects with priority 5, equal to
    // that of buff 1, and row 13 with 6, which is enough to block it.
    hero.addBuff(12, -1, 0, &hero);
    hero.addBuff(1, 5, 0, &foe, skill);
    EXPECT_EQ(count(1), 1u) << "an equal priority does not block the buff";
    hero.addBuff(14, 5, 0, &foe, skill);
    steps(1);
    EXPECT_EQ(count(1), 0u);
    hero.addBuff(13, -1, 0, &hero);
    hero.addBuff(1, 5, 0, &foe, skill);
    EXPECT_EQ(count(1), 0u);
    // No skill is passed here, and that is what marks the buff as an aura.
    hero.addBuff(1, 5, 0, &foe);
    EXPECT_EQ(count(1), 1u) << "an aura is not blocked";
}

TEST_F(Buffs, EndOnTimeWhateverTheLengthOfAStep)
{
    hero.addBuff(2, 0.5, 0, &foe);
    hero.addBuff(3, -1, 0, &foe);
    // One step of 2 seconds, four times as long as the buff lasts.
    hero.buffMornitor(2);
    EXPECT_EQ(count(2), 0u);
    EXPECT_EQ(count(3), 1u);
    hero.removeBuffById(3, -1);
    // removeBuffById() does not shorten the list itself. The entry goes in the next
    // buffMornitor(), so code that runs in between still meets it.
    EXPECT_EQ(count(3), 1u);
    hero.buffMornitor(0.01);
    EXPECT_EQ(count(3), 0u);
}

TEST_F(Buffs, ShieldsTakeBlowsInTheirOrderUntilTheyBreak)
{
    hero.addBuff(10, 9, 0, &hero);
    hero.addBuff(10, 9, 0, &hero);
    ASSERT_EQ(count(10), 2u);
    // Each layer takes a fifth of 5000, so 3 layers take 3000.
    EXPECT_DOUBLE_EQ(hero.buffList[0]->absorbTotal, 3000);
    EXPECT_EQ(hero.checkBuffAbsorb(2000), 0);
    // The first shield has 1000 left and breaks; the second takes the other 500. It can then take
    // 2500 more, so 100 of the blow of 2600 get through.
    EXPECT_EQ(hero.checkBuffAbsorb(1500), 0);
    EXPECT_EQ(hero.buffList[0]->layers, 0);
    EXPECT_NEAR(hero.buffList[1]->absorbCur, 500, 1e-6);
    EXPECT_NEAR(hero.checkBuffAbsorb(2600), 100, 1e-6);
}

// Buff 31 restores a tenth of the health every 3 seconds. If it ends between two of these moments, it restores a
// smaller share for the remaining time. If it lasts less than 3 seconds, it restores the whole tenth at its end.
TEST_F(Buffs, GiveTheirWholeEffectInTheirTime)
{
    // Buff 30 spreads its pool of 600 over 3 blows. Buff 32 takes 0.01 * 5000 for each of its 2
    // layers, which is 100 every second.
    const struct {
        std::int64_t id;
        double seconds, pool, change;
        int changes;
    } cases[] = {
        {30, 6, 600, -600, 3},
        {31, 10, 0, 500 * (3 + 1 / 3.0), 4},
        {31, 6, 0, 500 * 2, 2},
        {31, 2, 0, 500, 1},
        {32, 5, 0, -100 * 5, 5},
    };
    for (const auto& testCase : cases) {
        // Leaves room in both directions, so that neither the loss of 600 nor the gain of about
        // 1667 meets a limit.
        hero.hp = 2000;
        hero.addBuff(testCase.id, testCase.seconds, testCase.pool, &foe);
        int changes = 0;
        for (double last = hero.hp; !hero.buffList.empty(); last = hero.hp) {
            hero.buffMornitor(stepTime);
            changes += hero.hp != last;
        }
        // The sum may differ by 6 percent, but the number of changes must be exact.
        EXPECT_NEAR(hero.hp - 2000, testCase.change, std::abs(testCase.change) * 0.06)
            << testCase.id << " for " << testCase.seconds;
        EXPECT_EQ(changes, testCase.changes) << testCase.id << " for " << testCase.seconds;
    }
}

TEST_F(Buffs, ATransformationEndsBetweenWaves)
{
    // The rate of 1 doubles the health to 10,000. With 60 seconds to go, the transformation can
    // only end through reset().
    hero.addBuff(22, 60, 0, &foe);
    steps(3);
    ASSERT_EQ(hero.getState(), SOILDER_STATE::STATE_DEFORM);
    ASSERT_EQ(hero.fullhp, 10'000);
    hero.reset();
    EXPECT_FALSE(hero.deformer);
    EXPECT_EQ(hero.fullhp, 5000);
    steps(1);
    EXPECT_NE(hero.getState(), SOILDER_STATE::STATE_DEFORM);
}

TEST_F(Buffs, SilenceInterruptsOnlySpells)
{
    for (const int kind : {ATK_TYPE::PHYSICS, ATK_TYPE::MAGIC}) {
        // The record and its row are copied, because changing atkType in the shared row would
        // affect other users of the table.
        hero.curSkill = std::make_shared<RoleSkillRecord>(*hero.skillInfo.at(0));
        hero.curSkill->value = std::make_shared<SkillRow>(*skill);
        hero.curSkill->value->atkType = kind;
        hero.chantTime = 3;
        hero.addBuff(23, 1, 0, &foe);
        EXPECT_EQ(hero.chantTime > 0, kind == ATK_TYPE::PHYSICS);
    }
}

TEST_F(Buffs, CanPassFromADeadHeroToALivingEnemy)
{
    hero.addBuff(40, 9, 0, &foe);
    hero.addBuff(2, 9, 0, &foe);
    steps(60);
    // Makes the hero count as dead although he has health left. Buff 40 leaves him because of
    // deathremove, while buff 2, without it, stays.
    hero.deadCheck(true);
    EXPECT_EQ(count(40), 0u);
    EXPECT_EQ(count(2), 1u);
    ASSERT_TRUE(foe.checkBuffIdExist(40));
    // The enemy gets the full 9 seconds, although 2 of them had passed on the hero.
    EXPECT_EQ(foe.checkBuffIdExist(40)->time, 9);
}

TEST_F(Buffs, GuardsTakeNoMoreThanTheWholeBlow)
{
    roleBase &first = addFighter(RED, 31004, {300, 300}, 10001), &second = addFighter(RED, 31005, {300, 400}, 10001);
    first.addBuff(33, -1, 0, &first);
    second.addBuff(34, -1, 0, &second);
    const double firstHealth = first.fullhp, secondHealth = second.fullhp;
    // The rates add up to 1.1. The first guard takes 300, and the second would take 800 but finds
    // only 700 left, so nothing remains for the hero.
    EXPECT_EQ(hero.getTeamBuffAbsorb(&foe, skill, 1000), 0);
    EXPECT_NEAR(firstHealth - first.hp, 300, 18);
    EXPECT_NEAR(secondHealth - second.hp, 700, 42);
    HitRecord price{.num = 100, .src = &hero};
    EXPECT_NEAR(hero.roleHurt(price), 100, 6) << "guards do not take the price of the hero's own skills";
    hero.deadCheck(true);
    EXPECT_EQ(hero.getTeamBuffAbsorb(&foe, skill, 1000), 1000) << "guards take nothing for a dead hero";
}

TEST_F(Buffs, StunLastsUntilItsEnd)
{
    hero.addBuff(21, 1, 0, &foe);
    EXPECT_EQ(hero.getState(), SOILDER_STATE::STATE_STUN);
    // The stun lasts 30 steps. The checks after 28 and 32 leave two steps of tolerance on either
    // side.
    steps(28);
    EXPECT_EQ(hero.getState(), SOILDER_STATE::STATE_STUN);
    steps(4);
    EXPECT_NE(hero.getState(), SOILDER_STATE::STATE_STUN);
}

} // namespace
