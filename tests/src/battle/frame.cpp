/*
 * Tests the rules of the battle as a whole: when a fight is won or lost, who is paused, chosen as
 * a target, given auras or revived, and what remains after a death. `Frame` starts with a single
 * wave and a `Controls` object as the display that the battle reports to. Most tests place
 * fighters, prepare waves, tables or a boss, and then call `kill`, which also decides the result,
 * so that preparation has to come first. Time passes only through `steps`, at about 30 steps a
 * second.
 */
#include "tests/src/battle/duel.h"
#include "tests/src/temporaryscreen.h"

#include "common/screens.h"
#include "data/globaldefine.h"
#include "scene/common/dialoguebox.h"

namespace {

struct Controls : BattleHud {
    bool hasControls() const override { return true; }
    // `broken` adds 1 or 0, so skills that are hidden without being interrupted are not counted.
    void bossSkillHide(bool broken) override { interruptedSkills += broken; }
    int interruptedSkills = 0;
};

struct Frame : Duel {
    Frame()
    {
        battle().mainUI = controls;
        // Wave 1 of a list with one entry is the last wave, so a test wins when all enemies fall.
        // Tests that need the fight to go on set a longer list.
        battle().wavelist = Value::list({1});
        battle().wave = 1;
    }
    // Follows a death through in one call: `deadCheck` handles the role, and `checkGameResult`
    // then decides about the fight. The state can therefore be checked right away, without a step.
    void kill(roleBase& role)
    {
        role.hp = 0;
        role.deadCheck();
        battle().checkGameResult();
    }
    std::shared_ptr<Controls> controls = std::make_shared<Controls>();
};

TEST_F(Frame, TheClockEndsTheFightInItsLastSecond)
{
    battle().setState(GAME_STATE::FIGHT);
    steps(300);
    EXPECT_EQ(battle().getState(), GAME_STATE::FIGHT) << "a clock that was never set must not end the fight";
    battle().battleTime = 5;
    battle().lockbattletime = true;
    // 150 steps are 5 seconds, enough to use up the whole clock if the lock didn't hold it.
    steps(150);
    EXPECT_EQ(battle().battleTime, 5);
    battle().lockbattletime = false;
    // The fight is lost when one second is left, not at zero: from 5 s, 119 steps (3.97 s) are
    // still too few, and 122 steps (4.07 s) are enough.
    steps(119);
    EXPECT_EQ(battle().getState(), GAME_STATE::FIGHT);
    steps(3);
    EXPECT_EQ(battle().getState(), GAME_STATE::LOSE);
}

TEST_F(Frame, ATeamThatFallsTogetherWithItsEnemiesLoses)
{
    roleBase &hero = fighter(RED, 500), &enemy = fighter(BLUE, 700);
    hero.hp = 0;
    // Without a result check here, both teams are already empty when `kill` looks at them. The
    // loss must be found before the win.
    hero.deadCheck();
    kill(enemy);
    EXPECT_EQ(battle().getState(), GAME_STATE::LOSE);
}

TEST_F(Frame, ABossTakesItsWholeWaveAlongInSlowMotion)
{
    fighter(RED, 500);
    roleBase &boss = fighter(BLUE, 700), &guard = fighter(BLUE, 800);
    controls->setBoss(&boss);
    // The second entry means that another wave follows, so the battle goes to `WAIT_GO` instead of
    // `WIN`.
    battle().wavelist = Value::list({1, 2});
    kill(boss);
    EXPECT_TRUE(guard.dead());
    EXPECT_EQ(battle().getState(), GAME_STATE::WAIT_GO);
    steps(60);
    // The slow motion still runs after 60 steps and must have restored the normal speed after 120.
    // A scale that stayed at 0.3 would slow down everything that follows.
    EXPECT_EQ(director().timeScale(), 0.3);
    steps(60);
    EXPECT_EQ(director().timeScale(), 1);
}

TEST_F(Frame, CreaturesOfAFallenSummonerAppearOnlyWhileTheFightContinues)
{
    const SkillRef hounds = skill(R"("type":3,"callOffset":[-80],"callorigin":1)");
    // Queues a creature that is due in 0.5 s and kills its summoner at once. The 30 steps are
    // about a second, so a creature that is allowed to come has come by then.
    const auto fallsAfterSummoning = [&](roleBase& summoner) {
        summoner.callRoleList.push_back({.delayTime = 0.5, .CallId = {400308}, .callData = summoner.data, .value = hounds});
        kill(summoner);
        steps(30);
    };
    fighter(RED, 500).setState(SOILDER_STATE::STATE_DEFORM); // in this state, the fighter does nothing
    roleBase &first = fighter(BLUE, 700), &last = fighter(BLUE, 1500);
    last.setState(SOILDER_STATE::STATE_DEFORM);
    fallsAfterSummoning(first);
    EXPECT_EQ(battle().blueTeamList.size(), 2u) << "the other enemy and the creature";
    fallsAfterSummoning(last);
    // The creature of the first summoner doesn't keep the fight going: when `last` falls, the
    // fight is won and the list is emptied.
    EXPECT_EQ(battle().getState(), GAME_STATE::WIN);
    EXPECT_TRUE(battle().blueTeamList.empty());
}

TEST_F(Frame, AFightThatATutorialHasPausedStillEnds)
{
    fighter(RED, 500);
    roleBase& boss = fighter(BLUE, 700);
    controls->setBoss(&boss);
    // Pauses the fight when the boss dies, like a tutorial that shows a text at this moment.
    battle().setDeadCallback([this](roleBase&) { battle().FORCE_STAND(true); });
    // The callback pauses the fight during this call, so the win can't show yet. It must be kept
    // and appear when the pause is lifted, as no later death would trigger it again.
    kill(boss);
    EXPECT_EQ(battle().getState(), GAME_STATE::FORCE_STAND);
    battle().FORCE_STAND(false);
    EXPECT_EQ(battle().getState(), GAME_STATE::WIN);
    battle().FORCE_STAND(true);
    EXPECT_EQ(battle().getState(), GAME_STATE::WIN) << "a fight that has ended can't be paused";
}

TEST_F(Frame, OnlyABossThatIsChantingIsInterrupted)
{
    roleBase& boss = fighter(BLUE, 700);
    controls->setBoss(&boss);
    // The order matters because the counter adds up: -1 means no chant and leaves it at 0, then 2
    // raises it to 1.
    for (const double chant : {-1.0, 2.0}) {
        boss.chantTime = chant;
        boss.stunReset();
        EXPECT_EQ(controls->interruptedSkills, chant > 0);
    }
}

TEST_F(Frame, TheBattleIsPausedUntilTheLastUltimateHasEnded)
{
    roleBase &first = fighter(RED, 400), &second = fighter(RED, 500), &enemy = fighter(BLUE, 700);
    battle().BigSKillPause(first);
    // Two ultimates overlap, so the pause belongs to both heroes. The end of the first must not
    // release the enemy while the second still holds it.
    battle().BigSKillPause(second);
    EXPECT_FALSE(first.isPause());
    EXPECT_TRUE(enemy.isPause());
    const auto summon = roleBase::create(400301, {}, 10001);
    battle().pMap->layout->add(summon);
    // The unit joins after 0.1 s, about three steps, and so in the middle of the pause.
    battle().pushRoleToWaitJoinBattleList(summon, 0.1);
    steps(5);
    EXPECT_TRUE(summon->isPause()) << "a unit that joins meanwhile must be paused, too";
    battle().BigSKillResume(first);
    EXPECT_TRUE(enemy.isPause());
    // `second` never calls `BigSKillResume`, so its death has to give up its share of the pause.
    kill(second);
    EXPECT_FALSE(enemy.isPause()) << "a dead hero must not keep the battle paused";
    EXPECT_FALSE(summon->isPause());
}

TEST_F(Frame, TargetsAreChosenByReachAndPriority)
{
    roleBase& archer = fighter(RED, 500);
    giveSkill(archer, skill(R"("atkradius":200)"));
    // The reach for choosing a target comes from the normal strike. With 200 from position 500,
    // `near` at 650 is inside and `far` at 900 is outside.
    archer.normalATKInfo = archer.skillInfo.front();
    roleBase &behind = fighter(BLUE, 100), &far = fighter(BLUE, 900), &near = fighter(BLUE, 650);
    for (roleBase* enemy : {&behind, &far, &near})
        enemy->setState(SOILDER_STATE::STATE_ACTIVE);
    EXPECT_EQ(battle().findRoleTarget(archer), &behind) << "an enemy that was passed is always in reach";
    behind.setState(SOILDER_STATE::STATE_SLEEP);
    EXPECT_EQ(battle().findRoleTarget(archer), &near);
    near.setVisible(false);
    EXPECT_EQ(battle().findRoleTarget(archer), nullptr);
    // Unlike `findRoleTarget`, this search also finds an invisible enemy.
    EXPECT_EQ(battle().findClosestEnemy(archer), &near);
    // The larger bound comes first here, and only `far` at 900 lies between the two.
    EXPECT_EQ(battle().findRangeRoleList(archer, 950, 880, 0, true).size(), 1u);
}

TEST_F(Frame, AurasAreAddedOnceAndEndWithTheirBearer)
{
    replaceTable("buff", R"({"1": {"id": 1, "layers": 1}, "2": {"id": 2, "layers": 1}, "3": {"id": 3, "layers": 1}})");
    roleBase &bearer = fighter(RED, 500), &ally = fighter(RED, 400), &enemy = fighter(BLUE, 700);
    // Target 1 is the bearer's whole team with itself, 2 the enemies and 3 the bearer alone. The
    // ally therefore gets one buff, the enemy one and the bearer two, and the second `redAura`
    // must not add more.
    bearer.value = json(R"("aura": [1, 2, 3], "auraTarget": [1, 2, 3], "auraneedskill": [0, 0, 0])");
    battle().redAura();
    battle().redAura();
    EXPECT_EQ(ally.buffList.size(), 1u);
    EXPECT_EQ(enemy.buffList.size(), 1u);
    EXPECT_EQ(bearer.buffList.size(), 2u);
    enemy.addBuff(3, -1, 0, &enemy);
    // Removal has to look at who gave a buff, not just at its id, because the enemy has given
    // itself buff 3.
    battle().removeAuraWhenRoleDead(bearer);
    EXPECT_FALSE(ally.checkBuffIdExist(1, 1));
    EXPECT_FALSE(bearer.checkBuffIdExist(3, 1));
    EXPECT_TRUE(enemy.checkBuffIdExist(3, 1)) << "the enemy's own buff 3 must stay";
}

TEST_F(Frame, RevivedHeroesReturnBesideTheirHealer)
{
    roleBase &healer = fighter(RED, 500), &first = fighter(RED, 600), &second = fighter(RED, 650);
    roleBase& enemy = fighter(BLUE, 900);
    kill(first);
    kill(second);
    kill(enemy);
    battle().reliveRolelast(healer, 0.5, 0);
    ASSERT_EQ(battle().redTeamList.size(), 2u);
    // `first` fell before `second`, and this call brings back `first`. It returns 100 to the left
    // of the healer at 500, not where it died at 600.
    EXPECT_EQ(battle().redTeamList.back().get(), &first);
    EXPECT_EQ(first.x(), 400);
    EXPECT_EQ(first.hp, 500);
    battle().reliveAll(healer, 0.5, 0);
    EXPECT_EQ(battle().redTeamList.size(), 3u);
    EXPECT_EQ(battle().waitReliveList.size(), 1u) << "the enemy must not be revived";
}

TEST_F(Frame, RevivedUnitsGetTheirAurasAndCountAsKilledOnce)
{
    replaceTable("buff", R"({"1": {"id": 1, "layers": 1, "deathremove": 1}})");
    roleBase &priest = fighter(BLUE, 900), &bearer = fighter(BLUE, 800);
    fighter(RED, 100);
    bearer.value = json(R"("aura": [1], "auraTarget": [1], "auraneedskill": [0])");
    bearer.index = 3;
    bearer.isOverKill = true;
    bearer.overKill = 50;
    battle().blueAura();
    // The second round kills the same unit again. Its gold and its entry among the killed enemies
    // must not be added twice, while its aura has to end and return each time.
    for (int times = 0; times < 2; ++times) {
        kill(bearer);
        steps(1);
        EXPECT_FALSE(priest.checkBuffIdExist(1, 1));
        EXPECT_EQ(battle().overKillGoldNum, 50);
        EXPECT_EQ(battle().killedEnemyList.size(), 1u);
        battle().reliveRolefirst(priest, 0.5, 0);
        EXPECT_TRUE(priest.checkBuffIdExist(1, 1));
        EXPECT_TRUE(bearer.checkBuffIdExist(1, 1));
    }
}

TEST_F(Frame, LootIsLeftAlsoWhenTheNextWaveComesEarly)
{
    battle::pictures = true;
    roleBase& enemy = fighter(BLUE, 700);
    enemy.dropList = Value::list({Value::record({{"id", 48}, {"count", 5}})});
    kill(enemy);
    // No step runs after the kill, so the death animation can't have ended. Clearing the list of
    // the dead must still drop the loot.
    battle().clearWaitRelive();
    EXPECT_EQ(battle().pMap->droplayout->children().size(), 1u);
}

TEST_F(Frame, WinnersLineUpAroundTheMiddle)
{
    for (int heroes = 0; heroes < 5; ++heroes)
        fighter(RED, 500, "", 31001);
    const std::vector<Vec2> places = battle().getCheerPos();
    ASSERT_EQ(places.size(), 5u);
    // The places run from right to left over a width of 1024, with the third at 640. A sixth hero
    // gives an empty list, so callers can't rely on having a place for each hero.
    EXPECT_EQ(places[0].x - places[4].x, 1024);
    EXPECT_EQ(places[2].x, 640);
    fighter(RED, 500, "", 31001);
    EXPECT_TRUE(battle().getCheerPos().empty());
}

// A dialogue box that completes each line at once, and records it.
struct Speaker : Node, DialogueBox {
    void resetId(std::int64_t left, std::int64_t right) override
    {
        lines.push_back(left != 0 ? "left" : right != 0 ? "right" : "");
    }
    void setLeftText(std::string_view text) override { lines.emplace_back(text); }
    void setRightText(std::string_view text) override { lines.emplace_back(text); }
    void setRoleScale(double) override {}
    void setOffset(Vec2) override {}
    void play(std::string_view, bool) override {}
    bool isFinish() override { return true; }
    // Static because the screen creates the box itself and the test has no pointer to it. The list
    // is never emptied, so another test that uses it would see these lines too.
    static inline std::vector<std::string> lines;
};

TEST_F(Frame, ABossSaysItsLastWordsOnce)
{
    replaceTable("missiontalk",
        R"({"1": {"id": 1, "talkcontent": "灯灭了", "bsx": 10010}, "3": {"id": 3, "talkcontent": "睡吧", "bsx": 10010, "isleft": 1}})");
    const TemporaryScreen known("dialogueUI", screens::MakeNode([](const Value&) { return make<Speaker>(); }));
    gLocal.readRole(json(R"("IP": "127.0.0.1", "Port": 1, "AccountID": 1)"), 1);
    // Row 2 doesn't exist in the table, so it must be skipped without a gap or an extra tap.
    battle().hmission = json(R"("dialogue3": [1, 2, 3])");
    battle().missionId = 10115;
    roleBase &hero = fighter(RED, 500), &boss = fighter(BLUE, 700);
    controls->setBoss(&boss);
    // This call must not mark the talk as done, or the real one below would not appear.
    EXPECT_FALSE(battle().bossTalk(3, {})); // without pictures, there are no dialogues
    battle::pictures = true;
    kill(hero);
    steps(8); // waits until the dialogue has been visible for a moment
    // The loss is held back while the boss speaks, and comes after the second tap, one for each
    // line.
    EXPECT_EQ(battle().getState(), GAME_STATE::FIGHT);
    EXPECT_TRUE(boss.isPause());
    for (int taps = 0; taps < 2; ++taps) {
        director().sendPointer(Director::Pointer::Down, {600, 400});
        director().sendPointer(Director::Pointer::Up, {600, 400});
        steps(1);
    }
    EXPECT_EQ(Speaker::lines, (std::vector<std::string>{"right", "灯灭了", "left", "睡吧"}));
    EXPECT_EQ(battle().getState(), GAME_STATE::LOSE);
    EXPECT_FALSE(boss.isPause());
    // The key joins the mission's id and the kind of talk, and its presence stops a repetition.
    EXPECT_TRUE(gLocal.getRoleParam({"missionBossTalk"}).has("10115_3"));
    EXPECT_FALSE(battle().bossTalk(3, {}));
}

} // namespace
