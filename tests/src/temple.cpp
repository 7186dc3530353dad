/*
 * Plays through the temple from its page to the fight or the sweep. The server's player and the
 * client's gROLEDATA each hold a record of the temple's state. The fixture writes both, and the
 * tests check whichever side should have changed. Conditions are awaited with until, while fixed
 * numbers of steps give the page time to accept taps. Longer waits, such as a sweep or midnight,
 * are skipped by advancing the clock.
 */
#include "tests/src/gametest.h"
#include "tests/src/visibletext.h"

#include "engine/label.h"
#include "rules/timeutil.h"
#include "scene/battle/battlebase.h"

struct DragonTemple : GameTest {
    DragonTemple()
    {
        signIn();
        changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 40)["exp"].number()); });
    }
    // Sets the player's current and highest floor in the temple, both on the server and in the client.
    void setFloors(int floor, int best)
    {
        changeRole([&](server::Player& player) {
            const Value state = player.buff()["LongMianShenDian"];
            state.set("CurrLayer", floor);
            state.set("MaxLayer", best);
        });
        // The clone keeps both sides apart, so a later change on the server does not show up here
        // by itself.
        gROLEDATA["DataBuff"].set("LongMianShenDian", player().buff()["LongMianShenDian"].clone());
    }
    // Opens the temple, and chooses one of the buffs that the dragon offers for the next fights.
    void openAndChooseBuff()
    {
        screens::push("dragonTemple");
        ASSERT_TRUE(until([] { return find("box") != nullptr; }));
        // The box ignores taps for a moment after it appears, as the test of quick taps below
        // requires.
        steps(60);
        tap(*find("box")->find("buff_2"));
        ASSERT_TRUE(until([] { return find("box") == nullptr; }));
    }
    // Counts in the client's record. What the server knows is read from player().buff() instead.
    static std::size_t buffCount() { return gROLEDATA["DataBuff"]["LongMianShenDian"]["SkillBuff"].size(); }
};

TEST_F(DragonTemple, TheChosenBuffIsTakenIntoTheFight)
{
    setFloors(1, 1);
    openAndChooseBuff();
    EXPECT_EQ(buffCount(), 1u);
    for (const char* button : {"climb", "again"}) { // the second try follows a defeat
        tap(*find(button));
        // Looks at the top scene anew at each call, and gives null while that scene is not a
        // battle.
        const auto battle = [] { return dynamic_cast<BattleBase*>(director().top()); };
        ASSERT_TRUE(until([&] { return battle() && battle()->getState() == GAME_STATE::FIGHT; })) << button;
        // Reads the server's record, which must hold the choice by the time the fight runs.
        const Value chosen = player().buff()["LongMianShenDian"]["SkillBuff"];
        ASSERT_EQ(chosen.size(), 1u) << button;
        EXPECT_TRUE(battle()->mainRole->checkBuffIdExist(chosen[0].id())) << button;
        // Ends the fight by force, which brings up the button for the second round of the loop.
        battle()->setState(GAME_STATE::LOSE);
        ASSERT_TRUE(until([] { return find("again") != nullptr; }));
        steps(30);
    }
}

TEST_F(DragonTemple, TheChosenBuffIsAlsoTakenIntoAFightThatThePlayerBuys)
{
    setFloors(1, 1);
    changeRole([](server::Player& player) {
        player.give(server::Diamonds, 100);
        // With no attempts left on either side, "climb" first asks whether to buy one, and "sure"
        // pays with the diamonds.
        for (const Value& buff : {player.buff(), gROLEDATA["DataBuff"]})
            buff["LongMianShenDian"].set("TiaoZhanCount", 0);
    });
    openAndChooseBuff();
    tap(*find("climb"));
    tap(*find("sure"));
    ASSERT_TRUE(until([] { return director().top()->name() == "climbScene"; }));
    EXPECT_EQ(player().buff()["LongMianShenDian"]["SkillBuff"].size(), 1u);
}

// Players often tap quickly through the results of the last fight.
TEST_F(DragonTemple, QuickTapsAfterAFightDoNotChooseABuff)
{
    setFloors(1, 1);
    screens::push("dragonTemple");
    tapRepeatedly({640, 480}, 6);
    EXPECT_EQ(buffCount(), 0u);
    steps(30);
    // The same box must still accept a choice later, so the early taps were ignored only for a
    // while.
    tap(*find("box")->find("buff_2"));
    EXPECT_EQ(buffCount(), 1u);
}

// The server receives the chosen buffs only when the fight begins.
TEST_F(DragonTemple, TheChosenBuffStaysWhenTheRoleIsLoadedAgainAtMidnight)
{
    setFloors(1, 1);
    openAndChooseBuff();
    // Remembered before the clock moves, so that the wait below can tell a new load from earlier
    // ones.
    const int loads = gPLAYER.timesLoaded();
    // Goes one second past midnight. At 23:59:50, it advances by 10 + 1 = 11 seconds.
    clock.advance(TimeUtil::secondsUntilMidnight(gTime.getServerTime()) + 1);
    ASSERT_TRUE(until([&] { return gPLAYER.timesLoaded() > loads && gNet.queuedRequests() == 0; }, 60));
    steps(10);
    EXPECT_FALSE(find("box")) << "the player must not choose again";
    tap(*find("climb"));
    ASSERT_TRUE(until([] { return director().top()->name() == "climbScene"; }));
    EXPECT_EQ(player().buff()["LongMianShenDian"]["SkillBuff"].size(), 1u);
}

// During a sweep, the page is updated for each floor.
TEST_F(DragonTemple, TheTipOfABuffClosesIfThePageIsUpdatedMeanwhile)
{
    setFloors(1, 15);
    openAndChooseBuff();
    tap(*find("sweep"));
    ASSERT_TRUE(until([] { return gROLEDATA["DataBuff"]["LongMianShenDian"]["SaoDangTime"].number() > 0; }));
    // Kept as a position, because the update of the page may replace the node before the pointer
    // is released.
    const Vec2 buff = find("page")->find("buff_1")->centreInScreenSpace();
    director().sendPointer(Director::Pointer::Down, buff);
    steps(3);
    ASSERT_TRUE(find("PanelCon"));
    clock.advance(30); // the sweep of one floor
    steps(3);
    director().sendPointer(Director::Pointer::Up, buff);
    steps(3);
    EXPECT_FALSE(find("PanelCon"));
}

TEST_F(DragonTemple, EscapeDoesNotCancelAFightThatIsLoading)
{
    screens::push("climbScene");
    for (const char* scene : {"climbScene", "battleLoadingScene"}) {
        ASSERT_TRUE(until([scene] { return director().top()->name() == scene; }));
        director().sendKey(Key::Escape, false);
        step();
        EXPECT_EQ(director().top()->name(), scene);
    }
}

TEST_F(DragonTemple, UsesTheLineUpForStagesUntilItHasItsOwn)
{
    // Opens the page and returns the line-up that it has chosen.
    const auto enter = [this] {
        screens::push("dragonTemple");
        steps(3);
        return sDTEmbattle;
    };
    sPVEEmbattle = Value::list({"11"});
    EXPECT_EQ(enter(), sPVEEmbattle);
    gPLAYER.setDTEmbattle(Value::list({"12"}));
    EXPECT_EQ(enter(), Value::list({"12"}));
}

TEST_F(DragonTemple, BeforeTheFirstPossibleSweepNobodyIsToldToReset)
{
    // 0 stands for a player without any progress, and 4 is the last value below the required floor
    // 5.
    for (const int best : {0, 4}) {
        setFloors(0, best);
        screens::push("dragonTemple");
        ASSERT_TRUE(until([] { return find("sweep") != nullptr; }));
        steps(30);
        tap(*find("sweep"));
        EXPECT_EQ(toastText(), "打通第5层以后才能扫荡") << best;
    }
}

TEST_F(DragonTemple, ASweepShowsTheItemsOfEachFloor)
{
    setFloors(3, 12);
    // Starts with three buffs in the client, so that the count of 0 at the end shows that the
    // sweep has used them up.
    gPLAYER.setDTEmbattleBuff(Value::list({11101, 11202, 11103}));
    gROLEDATA["DataBuff"]["LongMianShenDian"].set("SkillBuff", Value::list({11101, 11202, 11103}));
    screens::push("dragonTemple");
    ASSERT_TRUE(until([] { return find("sweep") != nullptr; }));
    steps(30);
    tap(*find("sweep"));
    ASSERT_TRUE(until([] { return find("sweeping")->visible(); }));
    // Seven floors take 7 * 30 = 210 seconds, and one more second passes the end of the seventh.
    clock.advance(7 * 30 + 1);
    ASSERT_TRUE(until([] { return find("row_1") != nullptr; }));
    EXPECT_EQ(static_cast<Label*>(find("row_1")->find("floor"))->text(), "第10层");
    EXPECT_EQ(buffCount(), 0u);
}
