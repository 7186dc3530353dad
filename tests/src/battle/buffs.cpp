#include "tests/src/battle/arena.h"

namespace {

struct Buffs : Arena {
    Buffs()
    {
        table("cflist", "{}");
        table("buff", R"({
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
            "21": {"id": 21, "layers": 1, "isstun": 1}
        })");
        battle().setState(GAME_STATE::FIGHT);
        hero.hp = hero.fullhp = hero.initfullhp = 5000;
        foe.hp = foe.fullhp = foe.initfullhp = 1'000'000;
    }
    std::size_t count(std::int64_t id) const
    {
        return std::ranges::count(hero.buffList, id, [](const ActiveBuff& one) { return one->id; });
    }
    roleBase& hero = join(RED, 31001, {400, 340}, 10001);
    roleBase& foe = join(BLUE, 31002, {1200, 340}, 10001);
    SkillRef skill = battle::skillRow(3100101);
};

TEST_F(Buffs, meetTheirLikeAsTheRowSays)
{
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
    for (const auto& one : cases) {
        hero.buffList.clear();
        hero.addBuff(one.id, one.firstTime, one.firstPool, &foe);
        hero.addBuff(one.id, one.time, one.pool, &foe, {}, one.layers);
        SCOPED_TRACE(one.id);
        ASSERT_EQ(count(one.id), one.records);
        const ActiveBuff buff = hero.buffList.front();
        EXPECT_DOUBLE_EQ(buff->time, one.timeNow);
        EXPECT_DOUBLE_EQ(buff->dotdamage, one.poolNow);
        EXPECT_EQ(buff->layers, one.layersNow);
    }
}

TEST_F(Buffs, changeLifeAndSizeAndKeepTheShareOfLife)
{
    hero.hp = 2500;
    hero.addBuff(11, 1, 0, &hero);
    EXPECT_DOUBLE_EQ(hero.fullhp, 6050);
    EXPECT_DOUBLE_EQ(hero.hp, 3025);
    const double size = hero.scale();
    steps(20);
    EXPECT_NEAR(hero.scale(), size * 1.2, 1e-6);
    steps(40);
    EXPECT_DOUBLE_EQ(hero.fullhp, 5000);
    EXPECT_DOUBLE_EQ(hero.hp, 2500);
    EXPECT_NEAR(hero.scale(), size, 1e-6);
    hero.addBuff(20, 1, 0, &hero); // takes more than there is
    EXPECT_EQ(hero.fullhp, 1);
}

TEST_F(Buffs, areKeptOutAndDrivenOutByStrongerOnesAlone)
{
    hero.addBuff(12, -1, 0, &hero);
    hero.addBuff(1, 5, 0, &foe, skill);
    EXPECT_EQ(count(1), 1u) << "as strong is not stronger";
    hero.addBuff(14, 5, 0, &foe, skill);
    steps(1);
    EXPECT_EQ(count(1), 0u);
    hero.addBuff(13, -1, 0, &hero);
    hero.addBuff(1, 5, 0, &foe, skill);
    EXPECT_EQ(count(1), 0u);
    hero.addBuff(1, 5, 0, &foe);
    EXPECT_EQ(count(1), 1u) << "an aura passes";
}

TEST_F(Buffs, endWithAnyLengthOfStepAndOnlyThen)
{
    hero.addBuff(2, 0.5, 0, &foe);
    hero.addBuff(3, -1, 0, &foe);
    hero.buffMornitor(2);
    EXPECT_EQ(count(2), 0u);
    EXPECT_EQ(count(3), 1u);
    hero.removeBuffById(3, -1);
    EXPECT_EQ(count(3), 1u);
    hero.buffMornitor(0.01);
    EXPECT_EQ(count(3), 0u);
}

TEST_F(Buffs, shieldsTakeBlowsInTheirOrderUntilTheyBreak)
{
    hero.addBuff(10, 9, 0, &hero);
    hero.addBuff(10, 9, 0, &hero);
    ASSERT_EQ(count(10), 2u);
    EXPECT_DOUBLE_EQ(hero.buffList[0]->absorbTotal, 3000);
    EXPECT_EQ(hero.checkBuffAbsorb(2000), 0);
    EXPECT_EQ(hero.checkBuffAbsorb(1500), 0);
    EXPECT_EQ(hero.buffList[0]->layers, 0);
    EXPECT_NEAR(hero.buffList[1]->absorbCur, 500, 1e-6);
    EXPECT_NEAR(hero.checkBuffAbsorb(2600), 100, 1e-6);
}

TEST_F(Buffs, stunHoldsUntilItIsOver)
{
    hero.addBuff(21, 1, 0, &foe);
    EXPECT_EQ(hero.getState(), SOILDER_STATE::STATE_STUN);
    steps(28);
    EXPECT_EQ(hero.getState(), SOILDER_STATE::STATE_STUN);
    steps(4);
    EXPECT_NE(hero.getState(), SOILDER_STATE::STATE_STUN);
}

} // namespace
