/*
 * Plays the digging screen with taps and keys and compares what the client shows with what the
 * server stores. The client's state comes from archaeology::record() and the server's from
 * player().buff()["KaoGu"]. changeRole() changes the server's side, so tests either send
 * CLI_QIYU_CHECK afterwards or write the same value into the client's record. After a request,
 * waitForReplies() has to come before the next tap that should have an effect.
 */
#include "tests/src/gametest.h"

#include "engine/label.h"
#include "rules/commands.h"
#include "rules/rewards.h"
#include "rules/temporaryrole.h"
#include "scene/archaeology/archaeology.h"
#include "timeupdate/dungeon_count_module.h"

struct DigSite : GameTest {
    DigSite()
    {
        signIn();
        // Players can dig automatically from this level.
        const auto level = static_cast<std::int64_t>(rule("archaeologyUnlockLV"));
        changeRole([level](server::Player& player) { player.addExp(getExpByLevel(level)); });
        screens::push("digScene", 1);
        until([] { return find("dig") != nullptr; });
        steps(30);
        waitForReplies();
    }
    void waitForReplies() // the screen ignores taps until all replies have come
    {
        // Both conditions are needed, because the queue can be empty while the screen is still
        // locked. A failed assertion leaves only this method, so the test itself goes on.
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0 && !gNet.isLock(); }));
        steps(5);
    }
};

TEST_F(DigSite, TwoQuickTapsDigOnlyOnce)
{
    const auto spades = archaeology::record()["Count"].integer();
    // No step runs between the two taps, so the second one comes before the reply to the first.
    tap(*find("dig"));
    tap(*find("dig"));
    ASSERT_TRUE(until([] { return find("gains")->visible(); }));
    EXPECT_EQ(archaeology::record()["Count"].integer(), spades - 1);
    EXPECT_EQ(player().buff()["KaoGu"]["Count"].integer(), spades - 1);
    EXPECT_EQ(static_cast<Label*>(find("step")->find("num"))->text(), "1/10");
}

TEST_F(DigSite, AutomaticDigsContinueUntilThePlayerStopsThem)
{
    const auto spades = [this] { return player().buff()["KaoGu"]["Count"].integer(); };
    const auto before = spades();
    tap(*find("auto"));
    ASSERT_TRUE(until([&] { return spades() == before - 2; }));
    // Without this wait, the tap that stops the digging could be ignored.
    waitForReplies();
    tap(*find("auto"));
    // Gives another dig the time to happen if the tap did not stop them.
    steps(150);
    EXPECT_EQ(spades(), before - 2);
}

TEST_F(DigSite, ADigCountsAlsoIfThePlayerLeavesBeforeItEnds)
{
    const auto spades = archaeology::record()["Count"].integer();
    tap(*find("dig"));
    waitForReplies();
    // Leaves as soon as the reply has come, without waiting for the gains to be shown.
    tap(*find("back"));
    ASSERT_TRUE(until([] { return director().top()->name() != "digScene"; }));
    EXPECT_EQ(archaeology::record()["Count"].integer(), spades - 1);
}

TEST_F(DigSite, ThePreviewOfASitePromisesNoAmounts)
{
    screens::push("archeaScene");
    ASSERT_TRUE(until([] { return find("site_1") != nullptr; }));
    steps(30);
    tap(*find("site_1"));
    ASSERT_TRUE(find("prop1"));
    EXPECT_FALSE(find("prop1")->findDeep("Text_Count")->visible());
}

TEST_F(DigSite, EscapeClosesThePurchaseBoxBeforeTheScreen)
{
    // Sends the key down and up again, then lets the box or the screen close before the next
    // check.
    const auto escape = [this] {
        director().sendKey(Key::Escape, true);
        director().sendKey(Key::Escape, false);
        steps(30);
    };
    tap(*find("count")->find("add"));
    escape();
    EXPECT_EQ(director().top()->name(), "digScene");
    escape();
    EXPECT_NE(director().top()->name(), "digScene");
}

TEST_F(DigSite, AnEncounterCanBeOpenedAndThenDisappears)
{
    changeRole([](server::Player& player) {
        const Value encounter = Value::record({{"id", 11}, {"time", player.clock.now() - 3600}, {"Die", 0},
            {"ChongZhiCount", 0}, {"BuyCount", Value::list({0, 0, 0})}});
        player.buff()["KaoGu"].set("QiYu", Value::record({{"9", encounter}}));
    });
    // The encounter was written on the server's side only, so the client has to ask for it.
    gNet.SendPack(Value::record({{"cmd", CLI_QIYU_CHECK}}));
    waitForReplies();
    tap(*find("event_1"));
    steps(30);
    tap(*find("ok"));
    ASSERT_TRUE(until([] { return archaeology::encounters().empty(); }));
    EXPECT_TRUE(until([] { return find("dlg") == nullptr; })) << "the box closes with the last encounter";
}

TEST_F(DigSite, AChestOfAnotherEncounterIsNotOpenedWhenTheShownOneExpires)
{
    constexpr int threeChests = 16, hours = 12;
    changeRole([](server::Player& player) {
        // An encounter lasts 12 hours, so its start is set back by that time less the seconds
        // left. With 60 seconds left, it began 11 hours and 59 minutes ago. The first chest is
        // already marked as bought.
        const auto encounter = [&](double secondsLeft) {
            return Value::record({{"id", threeChests}, {"time", player.clock.now() - hours * 3600 + secondsLeft},
                {"Die", 0}, {"ChongZhiCount", 0}, {"BuyCount", Value::list({1, 0, 0})}});
        };
        player.buff()["KaoGu"].set("QiYu", Value::record({{"9", encounter(60)}, {"10", encounter(9000)}}));
        player.give(server::Diamonds, 100);
    });
    gNet.SendPack(Value::record({{"cmd", CLI_QIYU_CHECK}}));
    waitForReplies();
    tap(*find("event_1"));
    steps(30);
    tap(*find("chest_2"));
    ASSERT_TRUE(find("Image_Bg")) << "the second chest costs diamonds, so the player is asked";
    // Ends the encounter with 60 seconds left while the question is still open. The other one has
    // 9000 seconds and stays.
    clock.advance(70);
    ASSERT_TRUE(until([] { return archaeology::encounters().size() == 1; }));
    waitForReplies();
    // Agrees to a purchase that was offered for the expired encounter. The other encounter's
    // chests must stay as they were.
    tap(*find("Image_Bg")->findDeep("ok"));
    waitForReplies();
    EXPECT_EQ(player().buff()["KaoGu"]["QiYu"]["10"]["BuyCount"], Value::list({1, 0, 0}));
}

// Merchants do not ask before they sell something.
TEST_F(DigSite, ATapOnAnEncounterThatJustExpiredBuysNothingFromTheNext)
{
    constexpr int merchant = 1002, hours = 12;
    changeRole([](server::Player& player) {
        const auto encounter = [&](double secondsLeft) {
            return Value::record({{"id", merchant}, {"time", player.clock.now() - hours * 3600 + secondsLeft}});
        };
        player.buff()["KaoGu"].set("QiYu", Value::record({{"9", encounter(60)}, {"10", encounter(9000)}}));
        player.give(server::Diamonds, 5000);
    });
    gNet.SendPack(Value::record({{"cmd", CLI_QIYU_CHECK}}));
    waitForReplies();
    const double diamonds = player().amountOf(server::Diamonds);
    tap(*find("event_1"));
    steps(30);
    clock.advance(70);
    // Also waits for the lock to go. Otherwise the tap could be ignored for that reason, and the
    // test would prove nothing.
    ASSERT_TRUE(until([] { return archaeology::encounters().size() == 1 && !gNet.isLock(); }));
    tap(*find("page")->findDeep("ok"));
    EXPECT_EQ(player().amountOf(server::Diamonds), diamonds);
    ASSERT_TRUE(find("page")) << "the box must still offer the other encounter";
    // The first tap only met the change to the other encounter. This second one is meant for it
    // and must buy.
    tap(*find("page")->findDeep("ok"));
    waitForReplies();
    EXPECT_LT(player().amountOf(server::Diamonds), diamonds);
}

TEST_F(DigSite, AnExpiredEncounterHasNothingToTake)
{
    // Changes only the client's record. The two calls lie one hour before and one hour after the
    // end of the 12 hours.
    const auto hasChestAfter = [](double hoursAgo) {
        archaeology::record().set("QiYu",
            Value::record({{"9", Value::record({{"id", 11}, {"time", gTime.getServerTime() - hoursAgo * 3600}})}}));
        return archaeology::hasFreeChest();
    };
    EXPECT_TRUE(hasChestAfter(11));
    EXPECT_FALSE(hasChestAfter(13));
}

TEST_F(DigSite, AFullChestIsOpenedBeforeTheNextDig)
{
    changeRole([](server::Player& player) { player.buff()["KaoGu"].set("SurpriseCount", 10); });
    // The client does not hear of the change above, so its own record needs the same value.
    archaeology::record().set("SurpriseCount", 10);
    const auto spades = archaeology::record()["Count"].integer();
    tap(*find("dig"));
    waitForReplies();
    EXPECT_EQ(player().buff()["KaoGu"]["LastSurpriseId"].integer(), 1);
    // The tap opened the chest instead of digging, so no spade was used.
    EXPECT_EQ(player().buff()["KaoGu"]["Count"].integer(), spades);
}

TEST_F(DigSite, ClientAndServerCountDigsAlikeAtEachVipLevel)
{
    constexpr int shovel = 1350010, offers = 11;
    gDungeonCount.begin();
    const auto digsOnBothSides = [this] {
        // The server adds regenerated digs only when it is asked to, so this must come before the
        // comparison.
        player().regenerate();
        EXPECT_EQ(archaeology::record()["Count"].integer(), player().buff()["KaoGu"]["Count"].integer());
        return archaeology::record()["Count"].integer();
    };
    for (int at = 0; at < offers; ++at) {
        const auto level = gPLAYER.getVipValue()["ID"].integer();
        const auto maxDigs = gPLAYER.getVipValue()["archaeologyMaxCount"].integer();
        // Each round orders another offer and then reports its payment, which must raise the VIP
        // level.
        gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO},
            {"id", cfg("shangpin").keysById()[static_cast<std::size_t>(at)]}}));
        waitForReplies();
        for (const Value& number : player().account["orders"].keysById())
            gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI}, {"intradeno", number}}));
        waitForReplies();
        ASSERT_GT(gPLAYER.getVipValue()["ID"].integer(), level);
        changeRole([&](server::Player& player) {
            // The old limit is below the new one, so there is room for more digs. If it was 10,
            // both sides must show 12 after the regeneration and the used item.
            player.buff()["KaoGu"].set("Count", maxDigs);
            player.give(shovel, 1);
        });
        archaeology::record().set("Count", maxDigs); // this was the limit before the VIP level rose
        clock.advance(1201); // digs have regenerated, but the server has not added them yet
        steps(60);
        // An item is used by its uid, which is known only after a search through the player's
        // items.
        for (const Value& item : player().role()["PropData"].items())
            if (item["id"].integer() == shovel)
                gNet.SendPack(Value::record({{"cmd", CLI_USE_ITEM}, {"uid", item["uid"]}}));
        waitForReplies();
        EXPECT_EQ(digsOnBothSides(), maxDigs + 2) << "VIP " << level + 1;
        clock.advance(1201);
        steps(60);
        // Compares both sides once more after regeneration alone. The returned count is not needed
        // here.
        digsOnBothSides();
    }
}
