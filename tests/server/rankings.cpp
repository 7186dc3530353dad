/*
 * Plays a client that asks for rankings, bows to other players and claims gifts, and checks the
 * replies against the player's records. The fixture first raises the player to level 30, and
 * `board` fetches the data of one ranking. Days pass by moving the test clock, and the tests log
 * in again before they look for what a new day has changed. Values written straight into a record
 * are followed by `saveChanges` before the clock moves on.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Rankings : ServerTest {
    Rankings() { raiseToLevel(30); }
    Value board(int type) { return ask(CLI_LOAD_PAIHANG, {{"type", type}})["data"]; }
};

TEST_F(Rankings, SortPlayersByTheValueOfTheBoard)
{
    for (const auto& [type, field] : {std::pair{0, "char_level"}, {1, "zhandouli"}, {3, "shendian_layer"},
             {4, "shengwang"}, {5, "hongbao"}, {6, "gold"}}) {
        const Value rows = board(type);
        ASSERT_GE(rows.size(), 20u) << field;
        // Compares neighbours with "greater or equal", so players with the same value may stand in
        // any order.
        for (std::size_t at = 1; at < rows.size(); ++at)
            ASSERT_GE(rows[at - 1][field].number(), rows[at][field].number());
        EXPECT_GT(rows[0]["zhiye"].integer(), 0);
    }
    give(Gold, 1e9);
    EXPECT_EQ(board(6)[0]["char_id"], player.record["UserID"]) << "the player is the richest now";
}

TEST_F(Rankings, ABowRewardsBothPlayersOnceADay)
{
    Player other(realm, realm.accounts.create("other", "secret"));
    realm.handleRequest(other,
        Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", "另一位"}, {"RoleType", 200}}));
    const auto id = other.record["UserID"].id();
    const double gold = player.amountOf(Gold);
    ASSERT_EQ(ask(CLI_PAIHANG_MOBAI, {{"playerId", id}, {"type", 1}})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold + 50000);
    EXPECT_EQ(other.amountOf(Reputation), 6);
    // The first bow has used up this pair's turn for today, so the same request is now refused.
    // The next line tries a bow to oneself, which is refused as well.
    EXPECT_NE(ask(CLI_PAIHANG_MOBAI, {{"playerId", id}, {"type", 1}})["result"].integer(), DONE);
    EXPECT_NE(ask(CLI_PAIHANG_MOBAI, {{"playerId", player.record["UserID"]}, {"type", 1}})["result"].integer(), DONE);
    EXPECT_NE(ask(CLI_PAIHANG_MOBAI, {{"playerId", realm.population.all()[3]}, {"type", 3}})["result"].integer(), DONE)
        << "the third kind of bow needs a VIP level";
    // The value must differ from 0 before the day changes, or the check below would pass even if
    // nothing were reset.
    player.buff()["PaiHangRecode"].set("MeiRiMoBai", 1); // the gift has been claimed
    saveChanges();
    time.advance(86400);
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_EQ(player.buff()["PaiHangRecode"]["MeiRiMoBai"].integer(), 0) << "each day has its gift for bows";
    EXPECT_EQ(ask(CLI_PAIHANG_MOBAI, {{"playerId", id}, {"type", 1}})["result"].integer(), DONE);
    // Starts at 1 for the bow to `other` just above, which counts towards the same daily limit.
    // Refused bows add 0, so the sum ends at the limit even though the loop tries ten players.
    int bows = 1;
    for (std::size_t at = 0; at < 10; ++at) {
        const Value reply = ask(CLI_PAIHANG_MOBAI, {{"playerId", realm.population.all()[at]}, {"type", 1}});
        bows += reply["result"].integer() == DONE;
    }
    EXPECT_EQ(bows, player.vip("woshiptime"));
}

TEST_F(Rankings, SimulatedPlayersBowOftenEnoughForTheDailyGift)
{
    board(101); // from this first request on, the server counts the other players' bows (a sign of respect)
    time.advance(86400 + 4 * 3600); // the next evening
    // Drops earlier pushes, so that the count below covers just this login.
    pushes.clear();
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    int reputationPushes = 0;
    for (const Value& push : pushes.items())
        reputationPushes += push["cmd"].integer() == CLI_CHANGE_SHENGWANG;
    EXPECT_LT(reputationPushes, 3)
        << "there must not be a packet for each bow, because the client reads only one in each step";
    const Value own = board(101);
    EXPECT_GE(own["mobai_today"].integer(), 6);
    EXPECT_GE(own["shengwang_today"].number(), 50);
    EXPECT_EQ(ask(CLI_MOBAI_LINGQU, {{"type", 1}, {"id", 0}})["result"].integer(), DONE);
    EXPECT_NE(ask(CLI_MOBAI_LINGQU, {{"type", 1}, {"id", 0}})["result"].integer(), DONE);
    const auto claimGiftForTotal = [this] {
        return ask(CLI_MOBAI_LINGQU, {{"type", 100}, {"id", 1}})["result"].integer();
    };
    EXPECT_NE(claimGiftForTotal(), DONE) << "this gift needs ten thousand points of reputation";
    give(Reputation, 10000);
    EXPECT_EQ(claimGiftForTotal(), DONE);
    EXPECT_NE(claimGiftForTotal(), DONE) << "the gift is given only once";
    EXPECT_GT(board(100).size(), 6u);

    const auto nextDay = [this] {
        time.advance(86400);
        ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
        return itemsInLetters("没领的声望奖励");
    };
    EXPECT_TRUE(nextDay().empty()) << "the gift was already claimed";
    // Puts 50 points back as if they had come from bows and were still unclaimed, so the next new
    // day has something to send.
    player.record["Bows"].set("reputation", 50);
    saveChanges();
    EXPECT_EQ(nextDay()[1210621], 18);
}

TEST_F(Rankings, TheGiftForBowsDuringAnAbsenceComesByLetter)
{
    time.advance(14 * 3600); // the next morning
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    time.advance(86400);
    // The day is over, but the letter is not there yet: it comes with the login on the next line.
    EXPECT_TRUE(itemsInLetters("没领的声望奖励").empty());
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_EQ(itemsInLetters("没领的声望奖励")[1210621], 18);
}

} // namespace server
