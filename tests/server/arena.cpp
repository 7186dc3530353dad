/*
 * These tests play the arena the way a client does and compare the replies, the stored records and
 * the pushed messages. A fight is a chain of requests: SHUAXIN offers opponents with a hash, PIPEI
 * picks one of them with that hash, START takes the opponent's data and the heroes and returns
 * another hash, and END reports the result with it. The fixture wraps this chain so that a test
 * can play a whole fight in one call. Several tests also write tiers, scores or counters straight
 * into the records, then move the clock and let OPEN or the due events catch up.
 */
#include "server/features/arena.h"
#include "server/fights.h"
#include "tests/server/servertest.h"

#include "rules/arena.h"
#include "rules/commands.h"

namespace server {

struct Arena : ServerTest {
    Arena()
    {
        raiseToLevel(30);
        // START names heroes by the uid that addHero returns, not by these ids, so the uids are
        // collected for later fights.
        for (const int hero : {31001, 31002, 31004, 31006})
            heroes.push(player.addHero(hero)["uid"]);
        saveChanges();
    }
    Value drawOpponent()
    {
        const Value offer = ask(CLI_JINGJICHANG_SHUAXIN, {{"money", 0}});
        // "rand" counts from 1: a value of 1 selects data[0], and with five opponents 5 selects
        // data[4].
        const Value opponent = offer["data"][offer["rand"].integer() - 1];
        const Value reply = ask(CLI_JINGJICHANG_PIPEI, {{"id", opponent["UserID"]}, {"hash", offer["hash"]}});
        // This is EXPECT because ASSERT returns without a value, which does not compile in a
        // function that returns one.
        EXPECT_EQ(reply["result"].integer(), DONE);
        return opponent;
    }
    // Returns the whole reply to START, so that a caller can either take the hash from it or check
    // that the start was refused.
    Value begin()
    {
        const Value opponent = drawOpponent();
        return ask(CLI_JINGJICHANG_START,
            {{"data", ask(CLI_GET_PLAYER_INFO, {{"dstId", opponent["UserID"]}})}, {"PVPEmabattleData", heroes}});
    }
    // The hash comes from begin(), so a new opponent is drawn and the fight started before END is
    // sent.
    Value fight(bool win) { return ask(CLI_JINGJICHANG_END, {{"win", win ? 1 : 0}, {"hash", begin()["hash"]}}); }
    // Moves the player and 30 simulated players with higher scores to the highest tier. Returns the standings of the
    // simulated players.
    Value becomeLegend()
    {
        // The result is the live record of the realm and not a copy. A test can change scores in
        // it later to move the player up or down.
        const Value standings = realm.sharedRecord("arena").ensureRecord("standings");
        for (int other = 0; other < 30; ++other)
            standings.set(std::to_string(firstSimulatedId + other),
                Value::record({{"exp", 200}, {"stage", arena::legendTier}, {"score", 1e6}}));
        // The player gets the same tier and stars as the 30 others, so only the score decides the
        // rank. With 1e6 points each they stay ahead, which puts the player at 31.
        player.role().set("JieWei", arena::legendTier);
        player.role().set("JieWeiExp", 200);
        saveChanges();
        return standings;
    }
    Value heroes = Value::list();
};

TEST_F(Arena, StarsAreCountedAsInTheClient)
{
    EXPECT_EQ(fight(true)["JieWei"].integer(), 0);
    EXPECT_EQ(fight(true)["LeiSheng"].integer(), 2);
    // Read after the second fight, so that the increase checked below can only come from the
    // third.
    const double honour = player.amountOf(Honour);
    const Value third = fight(true); // the third victory in a row gives two stars, and the chest for three victories
    // One star for each of the first two victories and two for the third: 1 + 1 + 2 = 4.
    EXPECT_EQ(player.role()["JieWeiExp"].integer(), 4);
    EXPECT_EQ(third["JieWei"].integer(), 1);
    EXPECT_EQ(third["baoXiang"].size(), 1u);
    EXPECT_GT(player.amountOf(Honour), honour);
    EXPECT_EQ(fight(false)["JieWei"].integer(), 1) << "a defeat costs no stars in low tiers, and never raises the tier";
    EXPECT_EQ(player.role()["JieWeiExp"].integer(), 4);
    // All fights have been ended by now and "1" is not the hash of any of them, so a claimed
    // victory must be refused.
    EXPECT_EQ(ask(CLI_JINGJICHANG_END, {{"win", 1}, {"hash", "1"}})["result"].integer(), REFUSED);
}

TEST_F(Arena, ADayAllowsFifteenFights)
{
    // ASSERT stops the loop at the first refusal and prints how many fights were allowed before
    // it.
    for (int count = 0; count < 15; ++count)
        ASSERT_EQ(fight(false)["result"].integer(), DONE) << count;
    // Only the start is refused. drawOpponent() still expects DONE, so picking an opponent must
    // work even when no fight is left.
    EXPECT_NE(begin()["result"].integer(), DONE);
}

TEST_F(Arena, FightsAreOnlySoldToPlayersWhoHaveNoneLeft)
{
    player.buff()["Vip"].set("Lev", 2);
    give(Diamonds, 1000);
    // "Points" counts the fights that are used up: 15 means that none is left, 0 that all are.
    const auto buyAfter = [this](int fights) {
        player.buff()["JingJiChang"].set("Points", fights);
        saveChanges();
        return ask(CLI_JINGJICHANG_BUY_POINT)["result"].integer();
    };
    EXPECT_EQ(buyAfter(15), DONE);
    // Read after the successful purchase, so that the last check shows that the refused one costs
    // nothing.
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(buyAfter(0), REFUSED) << "midnight has restored all fights while the box for the purchase was open";
    EXPECT_EQ(player.amountOf(Diamonds), diamonds);
}

TEST_F(Arena, OpponentsStayUntilThePlayerPaysForOthers)
{
    const Value first = ask(CLI_JINGJICHANG_SHUAXIN, {{"money", 0}});
    const Value again = ask(CLI_JINGJICHANG_SHUAXIN, {{"money", 0}});
    ASSERT_EQ(first["data"].size(), 5u);
    // An unpaid request while an offer stands is answered with 5 instead of DONE, but still
    // carries the same five opponents.
    EXPECT_EQ(again["result"].integer(), 5);
    EXPECT_TRUE(again["data"] == first["data"]);
    give(Diamonds, 1000);
    const double before = player.amountOf(Diamonds);
    const Value newOffer = ask(CLI_JINGJICHANG_SHUAXIN, {{"money", 1}});
    EXPECT_FALSE(newOffer["hash"] == first["hash"]);
    // Each of the five new opponents is compared with each of the five old ones, so even one that
    // returns at another position is found.
    for (const Value& opponent : newOffer["data"].items())
        for (const Value& previous : first["data"].items())
            EXPECT_NE(opponent["UserID"].id(), previous["UserID"].id()) << "the player has paid for other opponents";
    EXPECT_EQ(player.amountOf(Diamonds), before - player.tables.rule("arenaRefreshCost"));
    // Paying makes the old offer invalid: its hash no longer selects an opponent, although both
    // values come from a genuine reply.
    const Value reply = ask(CLI_JINGJICHANG_PIPEI, {{"id", first["data"][0]["UserID"]}, {"hash", first["hash"]}});
    EXPECT_EQ(reply["result"].integer(), REFUSED);
}

TEST_F(Arena, NoOpponentsAreSoldWhileTheSeasonEnds)
{
    give(Diamonds, 1000);
    const double end = arena::seasonEnd(ask(CLI_JINGJICHANG_OPEN)["OpenTime"].number(), realm.clock.now(), true);
    // Moves the clock to 60 seconds after the arena has closed. The current time is subtracted
    // because advance() takes a distance and not a point in time.
    time.advance(end - arena::closedSecondsBeforeEnd + 60 - realm.clock.now());
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_NE(ask(CLI_JINGJICHANG_SHUAXIN, {{"money", 1}})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds);
}

TEST_F(Arena, OpponentsOfAnEarlierSeasonAreReplacedForPlayersWhoHaveNotFought)
{
    // The opponent is only picked and START is never sent, so there is no open fight that could be
    // lost.
    drawOpponent();
    time.advance(30 * 86400);
    EXPECT_EQ(ask(CLI_JINGJICHANG_OPEN)["LastSelect"].id(), 0);
    // An offer that still stood would be answered with 5, so DONE proves that a new one was made.
    EXPECT_EQ(ask(CLI_JINGJICHANG_SHUAXIN, {{"money", 0}})["result"].integer(), DONE) << "the opponents are new";
}

TEST_F(Arena, ClosingTheGameDuringAFightLosesTheFight)
{
    // The victories lift the player out of the low tiers, where a defeat costs no star. Setting
    // "Points" to 0 after each makes the unfinished fight the only one counted at the end.
    for (int wins = 0; wins < 14; ++wins) {
        fight(true);
        player.buff()["JingJiChang"].set("Points", 0);
        saveChanges();
    }
    const auto stars = player.role()["JieWeiExp"].integer();
    begin();
    // The fight has no END. OPEN finds it still open and books it as a defeat, which costs one
    // star.
    EXPECT_EQ(ask(CLI_JINGJICHANG_OPEN)["JieWeiExp"].integer(), stars - 1);
    EXPECT_EQ(player.buff()["JingJiChang"]["Points"].integer(), 1);
}

TEST_F(Arena, AFightThatIsOpenWhenTheSeasonEndsIsLostInThatSeason)
{
    player.role().set("JieWei", 15);
    player.role().set("JieWeiExp", 38);
    begin();
    // Any seven days contain a Sunday evening, so the season ends while the fight is open.
    time.advance(7 * 86400);
    const Value next = ask(CLI_JINGJICHANG_OPEN);
    // The defeat must be booked before the season is closed: 38 - 1 = 37 goes into the old result,
    // and the new season starts from the full "resetExp" of tier 15.
    EXPECT_EQ(next["LastResult"]["JieWeiExp"].integer(), 37);
    EXPECT_EQ(next["JieWeiExp"], player.tables("arenaqualify", 15)["resetExp"])
        << "the new season begins without a defeat";
    EXPECT_EQ(player.buff()["JingJiChang"]["LastLost"].integer(), 0);
}

TEST_F(Arena, ASeasonEndsOnSundayAlsoForAbsentPlayers)
{
    for (int wins = 0; wins < 14; ++wins) {
        fight(true);
        player.buff()["JingJiChang"].set("Points", 0);
        saveChanges();
    }
    const Value before = ask(CLI_JINGJICHANG_OPEN);
    time.advance(30 * 86400);
    const Value next = ask(CLI_JINGJICHANG_OPEN);
    // 0 announces a new season and 1 means that the player has already been told, so the first
    // OPEN after the change differs from the second.
    EXPECT_EQ(next["NewSaiJi"].integer(), 0);
    EXPECT_EQ(ask(CLI_JINGJICHANG_OPEN)["NewSaiJi"].integer(), 1) << "the new season is announced only once";
    EXPECT_EQ(next["SaiJiId"].integer(), before["SaiJiId"].integer() + 1)
        << "after a long absence, the season changes only once";
    EXPECT_EQ(next["LastResult"]["JieWei"].integer(), before["JieWei"].integer());
    EXPECT_LT(next["JieWeiExp"].integer(), before["JieWeiExp"].integer());
    int letters = 0;
    for (const Value& letter : player.record["Mails"]["list"].items())
        letters += letter["sender"].view() == "秤砣";
    EXPECT_GE(letters, 2);
    EXPECT_EQ(ask(CLI_LOAD_SAIJI_HISTORY, {{"SaiJiId", before["SaiJiId"]}})["data"].size(), 20u);
}

TEST_F(Arena, LegendsAreRewardedForTheirRank)
{
    becomeLegend();
    // The 30 simulated legends keep their higher scores, so even a victory leaves the player right
    // behind them.
    ASSERT_EQ(fight(true)["PaiMing"].integer(), 31);
    time.advance(6 * 86400 + 3 * 3600); // past the end of the season on Sunday evening
    ask(CLI_JINGJICHANG_OPEN);
    std::map<std::int64_t, double> perDay, perSeason;
    for (const auto& [set, items] : {std::pair{1105, &perDay}, {1005, &perSeason}}) // for the ranks 21 to 100
        for (const Value& item : player.tables("propsSet", set)["props"].items())
            (*items)[item[0].id()] = item[1].number();
    // The time that has passed covers seven daily rewards, so an item that comes 10 times a day is
    // expected 70 times.
    for (auto& [item, count] : perDay)
        count *= 7;
    EXPECT_EQ(itemsInLetters("竞技场每日奖励"), perDay);
    EXPECT_EQ(itemsInLetters("赛季奖励"), perSeason);
}

TEST_F(Arena, ANewLegendIsInTheNewsOnceInEachSeason)
{
    const Value row = player.tables("arenarank", 1);
    ASSERT_EQ(row["level"].integer(), arena::legendTier);
    // Puts the player one victory below the highest tier, wins, and returns the text of the news
    // that follows. The text is empty if there was none.
    const auto newsAfterReachingLegend = [&] {
        player.role().set("JieWei", arena::legendTier - 1);
        player.role().set("JieWeiExp", row["exp"]);
        saveChanges();
        EXPECT_EQ(fight(true)["JieWei"].integer(), arena::legendTier);
        // News is sent by a later event and not by the fight itself. Clearing the messages here
        // and waiting 15 seconds leaves only what that event sends.
        pushes.clear();
        time.advance(15);
        realm.runDueEvents();
        return lastPush(CLI_SYSTEM_GUANGBO)["mess"].text();
    };
    const std::string name = player.role()["RoleName"].text();
    EXPECT_NE(newsAfterReachingLegend().find(name), std::string::npos);
    EXPECT_EQ(newsAfterReachingLegend(), "");
    time.advance(14 * 86400);
    realm.runDueEvents();
    pushes.clear();
    // The first run may leave news to a later event, so a second run after 15 seconds is needed
    // before its absence proves anything.
    time.advance(15);
    realm.runDueEvents();
    EXPECT_TRUE(lastPush(CLI_SYSTEM_GUANGBO).missing()) << "a season that ended days ago is not in the news";
    EXPECT_NE(newsAfterReachingLegend().find(name), std::string::npos);
}

TEST_F(Arena, ABetterRankAmongLegendsGivesOnlyTheDifference)
{
    const Value standings = becomeLegend();
    double diamonds = 0;
    // The player first ranks behind all others, then passes them when their scores drop to 0, and
    // finally wins again without a change of rank.
    for (const int rank : {31, 1, 1}) {
        if (rank == 1)
            for (const Value& other : standings.items())
                other.set("score", 0);
        // Starting with an empty list keeps a reward from the previous fight from being counted
        // twice.
        pushes = Value::list();
        ASSERT_EQ(fight(true)["PaiMing"].integer(), rank);
        if (const Value reward = lastPush(CLI_JJC_JIANGLI); reward["type"].integer() == 1)
            diamonds += reward["num"].number();
    }
    // The payments add up to the reward for the best rank. If rank 31 gave 50 and rank 1 gave 200,
    // they would be 50, 150 and nothing.
    EXPECT_EQ(diamonds, player.tables("legend", 0)["arriveReward"].number());
    EXPECT_TRUE(lastPush(CLI_JJC_JIANGLI).missing()) << "the last fight gives no reward for the rank or the tier again";
}

TEST_F(Arena, AClosedFightIsLostAgainstItsOpponent)
{
    // An open fight is noted in two places, and each round destroys one of them: the entry in the
    // list of open fights, or the opponent in the arena record. The other must be enough to find
    // the opponent.
    for (const bool isReplaced : {true, false}) {
        const Value opponent = drawOpponent();
        ask(CLI_JINGJICHANG_START,
            {{"data", ask(CLI_GET_PLAYER_INFO, {{"dstId", opponent["UserID"]}})}, {"PVPEmabattleData", heroes}});
        const Value record = player.buff()["JingJiChang"];
        if (isReplaced)
            beginFight(player, "another kind", Value::record()); // replaces the arena fight in the list of open fights
        else
            record.remove("opponent"); // earlier versions of the server did not save the opponent
        // The loss depends on the difference between the scores. With 1e6 against 50000 it must
        // stay within 100 points.
        realm.sharedRecord("arena")["standings"][opponent["UserID"].toText()].set("score", 1e6);
        player.role().set("JiFen", 50000);
        saveChanges();
        ask(CLI_JINGJICHANG_OPEN);
        EXPECT_NEAR(player.role()["JiFen"].number(), 50000, 100)
            << "a defeat by a much better player costs next to nothing";
        EXPECT_TRUE(record["open"].missing());
    }
}

TEST_F(Arena, SimulatedPlayersFightToo)
{
    const Value board = ask(CLI_JINGJICHANG_PAIHANG)["data"];
    ASSERT_EQ(board.size(), 100u);
    EXPECT_GE(board[0]["RoleData"]["JieWeiExp"].integer(), board[99]["RoleData"]["JieWeiExp"].integer());
    // The events run after each hour, as on a server that is never off. The test after the next
    // one skips a whole day in one step.
    for (int hour = 0; hour < 48; ++hour) {
        time.advance(3600);
        realm.runDueEvents();
    }
    EXPECT_FALSE(ask(CLI_JINGJICHANG_PAIHANG)["data"] == board);
}

TEST_F(Arena, ADayWithoutTheServerChangesScoresAsLittleAsAnyOtherDay)
{
    ask(CLI_JINGJICHANG_PAIHANG);
    // The standings are changed in place, so the comparison needs a real copy.
    const Value before = realm.sharedRecord("arena")["standings"].clone();
    time.advance(86400);
    realm.runDueEvents();
    int changed = 0;
    for (const auto& [id, standing] : before.fields()) {
        const double change = realm.sharedRecord("arena")["standings"][id]["score"].number()
            - standing["score"].number();
        EXPECT_LT(std::abs(change), 25000) << "nobody wins or loses all fights of a day";
        changed += change != 0;
    }
    // Without this check the test would also pass if no simulated player had fought at all.
    EXPECT_GT(changed, 50);
}

TEST_F(Arena, FightsThatWereMissedWhileTheServerWasOffAreNotInTheNews)
{
    ask(CLI_JINGJICHANG_PAIHANG);
    // Everybody is put one star below the highest tier, so nearly any victory in the missed day
    // could cause news.
    for (const auto& [id, standing] : realm.sharedRecord("arena")["standings"].fields()) {
        standing.set("stage", arena::legendTier - 1);
        standing.set("exp", player.tables("arenarank", 1)["exp"].number() - 1); // one victory is enough to be a legend
    }
    realm.saveChanges();
    time.advance(86400);
    realm.runDueEvents();
    time.advance(15);
    realm.runDueEvents();
    EXPECT_TRUE(lastPush(CLI_SYSTEM_GUANGBO).missing()) << lastPush(CLI_SYSTEM_GUANGBO)["mess"].text();
}

} // namespace server

namespace server {

TEST_F(Arena, HonourBuysEachItemThatTheTierUnlocksOnce)
{
    const Value goods = player.tables("stagemarket", 1);
    give(Honour, 5000);
    // The shop goes by "MaxJieWei", so the test changes this field and leaves the current tier
    // alone.
    player.buff().set("MaxJieWei", goods["stage"].integer() - 1);
    saveChanges();
    EXPECT_NE(ask(CLI_JIEWEI_SHOP, {{"id", 1}})["result"].integer(), DONE) << "the player's tier is too low";
    player.buff().set("MaxJieWei", goods["stage"]);
    saveChanges();
    const double left = 5000 - goods["cost"].number();
    // The refused attempt before must not have cost anything, since the whole 5000 are still there
    // to pay from.
    EXPECT_EQ(ask(CLI_JIEWEI_SHOP, {{"id", 1}})["RongYu"].number(), left);
    EXPECT_NE(ask(CLI_JIEWEI_SHOP, {{"id", 1}})["result"].integer(), DONE);
    const Value page = ask(CLI_GET_JUNXU_LIST)["JunXu"]["propGroup"][0];
    ASSERT_EQ(page.size(), 8u);
    for (const Value& item : page.items())
        EXPECT_GT(item["id"].id(), 0) << "there are enough goods for level 30";
    // "idx" counts from 1, so 3 belongs to page[2]. Both shops take from the same honour, which is
    // why the price comes off what the first purchase left.
    EXPECT_EQ(ask(CLI_JUNXU_BUY, {{"type", 1}, {"idx", 3}, {"id", page[2]["id"]}})["RongYu"].number(),
        left - page[2]["cost"].number());
}

} // namespace server
