/*
 * Checks when the blows of a skill land, what a cast costs, and when it is refused or interrupted,
 * with one caster facing one victim. Most tests describe a skill by a fragment of JSON, hand it to
 * the caster and start it with `roleAction`, which returns false if the cast is refused. The
 * fixture then advances the caster by hand and notes the steps in which the victim loses health.
 * The expected numbers fit 30 steps a second. Casts for a script start with `useSkill` instead,
 * and its callback is counted.
 */
#include "tests/src/battle/duel.h"

#include "scene/eventui/plotrole.h"

namespace {

struct Casting : Duel {
    // Both fighters exist before the constructor's body runs, because it needs the victim as the
    // caster's target.
    roleBase& caster = fighter(RED, 400, R"("inithaste":0)");
    roleBase& victim = fighter(BLUE, 600, R"("hp":100000)");

    Casting()
    {
        caster.setTarget(&victim);
        caster.setState(SOILDER_STATE::STATE_ATTACK);
    }
    // Runs this number of steps, and returns in which of them the victim was hit. The first step has the number 1.
    std::vector<int> hits(int count)
    {
        std::vector<int> hitSteps;
        // Health is compared with that of the previous step, so two blows in the same step give
        // one entry. A second call goes on with the same cast, but counts from 1 again.
        double health = victim.getHP();
        for (int step = 1; step <= count; ++step) {
            caster.lockTime = 1000; // prevents a second skill
            caster.Atkupdate(stepTime);
            caster.specialYindaoMornitor(stepTime);
            caster.delayHitMornitor(stepTime, caster.hitList);
            if (victim.getHP() < health)
                hitSteps.push_back(step);
            health = victim.getHP();
        }
        return hitSteps;
    }
};

TEST_F(Casting, GoesThroughItsPhases)
{
    // A wait of 0.5 seconds takes 15 steps after step 1, so the blow lands in step 16. The entry
    // -1 in `delaytime` adds no hit. When `yubeiTime` 0.5 is followed by `chanttime` 1, the sum is
    // 16 + 31 = 47, because the second phase needs its own first step.
    struct Case {
        const char* fields;
        std::vector<int> hits;
    };
    for (const Case& c : {
             Case{R"("delaytime":[0])", {1}},
             {R"("delaytime":[0.5,-1,1])", {16, 31}},
             {R"("yubeiTime":0.5,"delaytime":[0])", {16}},
             {R"("chanttime":1,"delaytime":[0])", {31}},
             // A skill with a cast time (`chanttime`) is not channelled afterwards, although it has a time for
             // channelling (`ydtime`).
             {R"("yubeiTime":0.5,"chanttime":1,"ydtime":3,"hasydprocess":1,"interval":1)", {47}},
             {R"("ydtime":3,"hasydprocess":1,"interval":1)", {1, 30, 60, 90}},
             {R"("ydtime":3,"hasydprocess":0,"interval":1,"firstefttime":0.5)", {15, 45, 75}},
         }) {
        // Cooldowns left from the previous case would block the next cast.
        caster.skillInfo.clear();
        caster.GCD.clear();
        const SlotRef slot = giveSkill(caster, skill(c.fields));
        ASSERT_TRUE(caster.roleAction(slot->id)) << c.fields;
        // 120 steps are 4 seconds, enough for the longest `ydtime` of 3 to run out, so
        // `yd_lastTime` must be back at -1.
        EXPECT_EQ(hits(120), c.hits) << c.fields;
        EXPECT_EQ(caster.yd_lastTime, -1);
    }
}

TEST_F(Casting, CostsPointsAndTime)
{
    const SlotRef slot = giveSkill(caster,
        skill(R"("cd":10,"cdhaste":1,"gcd":1.5,"cutPoint":2,"clearpoint":1,"addPoint":1,"exraspdamagerate":1)"));
    caster.skillPoint = 1;
    EXPECT_FALSE(caster.roleAction(slot->id));
    caster.skillPoint = 5;
    ASSERT_TRUE(caster.roleAction(slot->id));
    EXPECT_EQ(slot->curCD, 10);
    EXPECT_EQ(caster.GCD[1], 1.5);
    // Two of the five points pay for `cutPoint`, and `clearpoint` takes the other three as extra
    // points. `addPoint` then gives one back, which leaves 1.
    EXPECT_EQ(slot->extraSP, 3);
    EXPECT_EQ(caster.usedSkillPoint, 5);
    EXPECT_EQ(caster.skillPoint, 1);
    letHitsArrive(caster);
    EXPECT_ABOUT(victim.fullhp - victim.getHP(), 400);

    replaceTable("buff",
        R"({"1":{"id":1,"hasterate":1},"2":{"id":2,"effectskillid":1,"useskillgcd":3,"freeskillsp":1,"useskillnocd":1}})");
    caster.addBuff(1, -1);
    // No time passes between the casts, so the cooldowns must be removed by hand.
    slot->curCD = caster.GCD[1] = 0;
    caster.skillPoint = 2;
    ASSERT_TRUE(caster.roleAction(slot->id));
    EXPECT_EQ(slot->curCD, 5) << "the buff halves the cooldown";
    caster.addBuff(2, -1, 0, nullptr, {}, 1);
    // Without points, the cast succeeds only because of the second buff. It also replaces the
    // skill's shared cooldown of 1.5 by 3, which the haste of the first buff does not shorten.
    slot->curCD = caster.GCD[1] = caster.skillPoint = 0;
    ASSERT_TRUE(caster.roleAction(slot->id));
    EXPECT_EQ(slot->curCD, 0);
    EXPECT_EQ(caster.GCD[1], 3);
}

TEST_F(Casting, IsNotInterruptedByATapOnAnotherSkill)
{
    const SlotRef chant = giveSkill(caster, skill(R"("chanttime":1)"));
    giveSkill(caster, skill(R"("id":2)"));
    ASSERT_TRUE(caster.roleAction(chant->id));
    EXPECT_FALSE(caster.roleAction(2));
    EXPECT_EQ(caster.chantTime, 1);
    EXPECT_TRUE(caster.roleAction(2, true)) << "a script may interrupt the skill";
    EXPECT_EQ(caster.chantTime, -1);
    // The chant would have hit by step 31, so a single hit in 60 steps shows that it was really
    // dropped.
    EXPECT_EQ(hits(60).size(), 1u);
}

TEST_F(Casting, NotifiesTheScriptOnceWhenItHits)
{
    giveSkill(caster, skill(R"("yubeiTime":0.2,"delaytime":[0.1,0.3],"cutPoint":3)"));
    int notifications = 0;
    caster.useSkill(1, &victim, [&notifications] { ++notifications; });
    // The first blow needs 0.2 + 0.1 seconds, or 9 steps, so 8 are too few.
    EXPECT_EQ(hits(8).size() + static_cast<std::size_t>(notifications), 0u);
    EXPECT_EQ(hits(20).size(), 2u);
    EXPECT_EQ(notifications, 1);
}

TEST_F(Casting, FiguresOfAScriptCanCastInABattle)
{
    constexpr int knight = 31001, strike = 3100101;
    plotRole& figure = battle().pMap->layout->add(make<plotRole>(knight));
    plotRole& other = battle().pMap->layout->add(make<plotRole>(knight));
    figure.placeRole({400, 340});
    other.placeRole({500, 340});
    int notifications = 0;
    figure.useSkill(strike, other, [&notifications] { ++notifications; });
    EXPECT_TRUE(until([&notifications] { return notifications == 1; }, 5));
}

TEST_F(Casting, AnInterruptedChantNoLongerPausesTheOthers)
{
    giveSkill(caster, skill(R"("chanttime":1,"chantpause":1)"));
    ASSERT_TRUE(caster.roleAction(1));
    EXPECT_TRUE(victim.isPause());
    EXPECT_TRUE(caster.interrupt());
    EXPECT_FALSE(victim.isPause());
}

TEST_F(Casting, AnUltimateTakesTheRageAndPausesTheOthers)
{
    *caster.coreSkill = *giveSkill(caster, skill(R"("id":9,"yubeiTime":0.5,"yubeipause":1)"));
    // The skill's data now lives in `coreSkill`. Without the copy in the list, skill 9 can only be
    // found as the ultimate.
    caster.skillInfo.clear();
    battle().activeTeam(BLUE);
    caster.setAnger(60);
    EXPECT_FALSE(caster.roleAction(9));
    caster.setAnger(100);
    ASSERT_TRUE(caster.roleAction(9));
    EXPECT_EQ(caster.anger, 0);
    EXPECT_TRUE(victim.isPause());
    EXPECT_EQ(hits(30), std::vector{16});
    EXPECT_FALSE(victim.isPause());
}

TEST_F(Casting, TheChantBeginsWhenTheLastBlowHasEnded)
{
    giveSkill(caster, skill(R"("chanttime":1,"chantAction":"yinchang")"));
    caster.play("jineng1");
    ASSERT_TRUE(caster.roleAction(1));
    EXPECT_EQ(caster.getCurAnimationName(), "jineng1");
    // Reports the end of the blow directly. Until then, the chant has begun but must not replace
    // the running animation.
    caster.onComplete("jineng1");
    EXPECT_EQ(caster.getCurAnimationName(), "yinchang");
}

} // namespace
