/*
 * These tests cover three kinds of presents: gifts for time online, gift codes and red packets
 * shared between players. Each is claimed through its command, and a second claim must be refused
 * with its own result or give nothing more. The red packets also involve simulated players, who
 * act through events that run only when the clock is advanced and runDueEvents() is called.
 */
#include "tests/server/servertest.h"

#include "base/file.h"
#include "rules/commands.h"

namespace server {

using City = ServerTest;

TEST_F(City, TheGiftForTimeOnlineIsGivenOnce)
{
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_GT(player.buff()["ZaiXianJiangLi"]["Time"].number(), 0);
    const double gold = player.amountOf(Gold);
    // Selecting the player has set a waiting time, so a claim right away is too early. After 31
    // seconds the same request succeeds.
    EXPECT_NE(ask(CLI_ZAIXIANJIANGLI_LINGQU)["result"].integer(), DONE);
    time.advance(31);
    const Value reply = ask(CLI_ZAIXIANJIANGLI_LINGQU);
    EXPECT_EQ(reply["result"].integer(), DONE);
    EXPECT_EQ(reply["id"].integer(), 2);
    EXPECT_EQ(player.amountOf(Gold), gold + 2000);
    // The wait for the next gift has only begun, so an immediate second claim fails.
    EXPECT_NE(ask(CLI_ZAIXIANJIANGLI_LINGQU)["result"].integer(), DONE);

    constexpr int potion = 1311001;
    player.role().set("Lev", 46);
    saveChanges();
    time.advance(61);
    ask(CLI_ZAIXIANJIANGLI_LINGQU);
    EXPECT_EQ(player.amountOf(potion), 2) << "the gift is the same at each level";
}

TEST_F(City, OnlyOneGiftCodeOfEachKindWorks)
{
    // AAA and BBB share a kind, OLD expired long ago, and Small is not written in capitals. Each
    // code thus leads to a different answer below.
    base::writeFile(realm.accounts.store.folder() + "codes.json",
        R"({"AAA": {"props": [[48, 100]], "kind": "spring"}, "BBB": {"props": [[48, 100]], "kind": "spring"}, "OLD": {"props": [[48, 1]], "until": 5}, "Small": {"props": [[48, 1]]}})");
    const auto redeem = [&](const char* code) { return ask(CLI_CARD_DUI_HUAN, {{"card", code}})["result"].integer(); };
    EXPECT_EQ(redeem("AAA"), 0);
    // The refusals differ: 5 for a code that this player has used, 12 for another code of the same
    // kind, 9 for an expired one and 4 for an unknown one.
    EXPECT_EQ(redeem("AAA"), 5);
    EXPECT_EQ(redeem("BBB"), 12);
    EXPECT_EQ(redeem("OLD"), 9);
    EXPECT_EQ(redeem("NONE"), 4);
    EXPECT_EQ(redeem("SMALL"), 0) << "the client sends all codes in capitals";
}

TEST_F(City, ARedPacketGivesEachPlayerOneShare)
{
    const Value kind = player.tables("red", 410);
    player.give(410, 1);
    const double gold = player.amountOf(Gold);
    const Value sent = ask(CLI_HONG_BAO_CREATE, {{"id", 410}});
    ASSERT_EQ(sent["result"].integer(), DONE);
    EXPECT_EQ(sent["id"].id(), 410);
    EXPECT_EQ(player.amountOf(410), 0);
    EXPECT_EQ(lastPush(CLI_CHANGE_GOLD)["num"].number(), gold + kind["RedExtrasend"].number())
        << "the sender gets gold, too";
    // The newest packet has the number in "last". It is a different number from the item id 410 in
    // the reply.
    const double packetId = realm.sharedRecord("redpackets")["last"].number();
    const Value share = ask(CLI_HONG_BAO_QIANG, {{"Flag", packetId}});
    EXPECT_EQ(share["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold + kind["RedExtrasend"].number() + share["Num"].number());
    EXPECT_LT(share["Num"].number(), kind["RedTotalAmount"].number());
    EXPECT_EQ(ask(CLI_HONG_BAO_QIANG, {{"Flag", packetId}})["result"].integer(), 3);

    // The player has given away gold, and others can take shares of it. Simulated players who are online do so a little
    // later. This must not need an event for each of them, because many events slow the server down.
    int events = 0;
    for (const Value& event : realm.sharedRecord("moments")["later"].items())
        events += event["kind"].view() == "redpacket.share";
    EXPECT_EQ(events, 1);
    // The clock moves second by second so that events run close to their time, including any that
    // an earlier event has added.
    for (int seconds = 0; seconds < 290; ++seconds) {
        time.advance(1);
        realm.runDueEvents();
    }
    EXPECT_LT(realm.sharedRecord("redpackets")["open"][packetId]["shares"].number(), kind["SendNum"].number() / 2);
}

TEST_F(City, ADayAllowsAFewSharesOfRedPackets)
{
    // The two items are limited separately, so the shares taken of the first must not reduce those
    // of the second.
    for (const auto& [item, limit] : {std::pair(310, "JBRedLimit"), {340, "RedLimit"}}) {
        give(item, 20);
        int taken = 0;
        // Each round sends a new packet and takes a share of it, so a refusal comes from the daily
        // limit and not from an earlier share. The loop also ends when the 20 items are used up.
        for (std::int64_t result = DONE; taken < 20 && result == DONE; taken += result == DONE) {
            ask(CLI_HONG_BAO_CREATE, {{"id", item}});
            result = ask(CLI_HONG_BAO_QIANG, {{"Flag", realm.sharedRecord("redpackets")["last"]}})["result"].integer();
        }
        EXPECT_EQ(taken, player.vip(limit)) << limit;
    }
}

} // namespace server
