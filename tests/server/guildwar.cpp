/*
 * Plays through a guild war by sending requests to a realm whose clock the tests move, and
 * compares the replies, letters and shared records with what that hour should bring. The fixture
 * first makes the player a member of an existing guild. passTimeUntil() then moves the clock, runs
 * the due events and asks for the stage, in this order, so that its reply shows the state after
 * the events. Battles run in another process and in real time, so moving the clock doesn't finish
 * them, and tests that need their results poll with waitForBattles(). Two tests call decideMatch()
 * and lineStateAt() on hand-made records instead.
 */
#include "server/duels.h"
#include "server/features/guild.h"
#include "server/features/warmatches.h"
#include "tests/server/servertest.h"

#include "base/log.h"
#include "rules/commands.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace server {

struct GuildWar : ServerTest {
    GuildWar()
    {
        raiseToLevel(30);
        // The loop doesn't stop at the first match, so the last guild of level 3 to 5 is used.
        // `id` stays 0 if there is none, and the tests need a real guild.
        for (const Guild& each : allGuilds(realm))
            if (each.level() >= 3 && each.level() <= 5)
                id = each.id();
        guild().addMember(ownId());
        saveChanges();
    }
    // Runs after the body of each test with this fixture, while `log` still exists, so a failure
    // of the other process fails the test even if the results look plausible.
    ~GuildWar() override
    {
        EXPECT_FALSE(log.contains("the program duels could not compute"))
            << "the program `duels` exists, but does not work";
    }
    Guild guild() { return findGuild(realm, id); }
    std::int64_t ownId() const { return player.record["UserID"].id(); }
    void makeLeader()
    {
        guild().record.set("HuiZhangId", ownId());
        saveChanges();
    }
    // Lets time pass until this time on Tuesday, 23 December, a day with a guild war. Returns the server's reply about
    // the current phase of the war.
    Value passTimeUntil(int hour, int minute = 0)
    {
        // This is 16:00 UTC on 22 December 2025, which is midnight in UTC+8. All hours in these
        // tests are in that time zone.
        const double midnight = 1'766'419'200;
        // The step is relative to the realm's present time, so calls must go forward in time.
        // Hours above 23 reach later days: (48, 5) is Thursday, 00:05.
        time.advance(midnight + hour * 3600 + minute * 60 - realm.clock.now());
        realm.runDueEvents();
        return ask(CLI_UNION_BATTLE_STAGE);
    }
    // Waits for the results of the battles, because another process fights them in real time.
    Value waitForBattles()
    {
        Value now = ask(CLI_UNION_BATTLE_STAGE)["data"];
        // Gives up after 3000 waits of 20 ms, about a minute. The last reply is returned even
        // then, so the caller's expectations fail instead of the test hanging.
        for (int tries = 0; tries < 3000 && now["fight"][0].empty(); ++tries) {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
            now = ask(CLI_UNION_BATTLE_STAGE)["data"];
        }
        return now;
    }
    // A Value refers to shared data, and the server goes on changing this record. Without the
    // clone, a result kept for a later comparison would change with it.
    Value matches() { return realm.sharedRecord("guildwar")["matches"].clone(); }
    int letters(std::string_view title)
    {
        int count = 0;
        for (const Value& letter : ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"].items())
            count += letter["title"].view() == title;
        return count;
    }
    std::int64_t id = 0;
    base::LogCapture log;
};

TEST_F(GuildWar, StagesFollowTheClock)
{
    const Value before = passTimeUntil(9);
    EXPECT_EQ(before["stage"].integer(), 1);
    EXPECT_EQ(before["data"].size(), 8u) << "the bracket of the last war is shown";
    struct Case {
        int hour, minute, stage, round, left;
    };
    // `left` is the number of seconds until the stage ends: at 19:31 it is 240, so the stage ends
    // at 19:35. The fights of the first round then last until 19:55, as 19:36 plus 1140 seconds
    // shows. At 21:00, 27 hours are left, which is midnight before Thursday.
    for (const Case& c : {Case{10, 0, 2, 1, 4 * 3600}, {14, 0, 3, 1, 5 * 3600}, {19, 0, 4, 1, 1800},
             {19, 31, 5, 1, 240}, {19, 36, 6, 1, 1140}, {19, 56, 4, 2, 240}, {20, 4, 5, 2, 60}, {20, 6, 6, 2, 1140},
             {20, 26, 4, 3, 240}, {20, 31, 5, 3, 240}, {20, 36, 6, 3, 1140}, {21, 0, 7, 3, 27 * 3600}}) {
        const Value now = passTimeUntil(c.hour, c.minute);
        EXPECT_EQ(now["stage"].integer(), c.stage) << c.hour << ":" << c.minute;
        EXPECT_EQ(now["round"].integer(), c.round) << c.hour << ":" << c.minute;
        EXPECT_EQ(now["stageEndTime"].integer(), c.left) << c.hour << ":" << c.minute;
    }
    std::map<std::int64_t, int> scores;
    for (const Value& each : ask(CLI_UNION_BENJIE_SAIKUANG)["data"].items())
        ++scores[each["score"].integer()];
    // Maps each score to the number of guilds that have it. Of the eight guilds, four end with 0
    // and the others with 4, 5, 6 and 7, so no two of these share a place.
    EXPECT_EQ(scores, (std::map<std::int64_t, int>{{0, 4}, {4, 1}, {5, 1}, {6, 1}, {7, 1}}));
    const Value history = ask(CLI_UNION_BATTLE_HISTORY)["data"];
    ASSERT_EQ(history.size(), 3u);
    const Value best = ask(CLI_UNION_BATTLE_HISTROY_MVP,
        {{"saiji", history[0]["saiji"]}, {"id", history[0]["rank"][0]["id"]}});
    EXPECT_GT(best["data"][0]["damage"].number(), 0);
}

TEST_F(GuildWar, EachPeriodBeginsAtTheTimeInTheTable)
{
    const Value periods = realm.tables("gildewarperiod");
    // Changes the realm's own table, although `periods` is const, because the Value refers to the
    // same data. The end of one period and the start of the next are moved together, so that no
    // gap or overlap arises.
    periods["1"].set("endminute", 11 * 60 + 25);
    periods["2"].set("startminute", 11 * 60 + 25);
    // The reply's time lies two days and ten hours before the sign-up begins, so this offset is
    // added before comparing with 11:25.
    EXPECT_EQ(passTimeUntil(9)["battleBeginTime"].number() + 2 * 86400 + 36000, 1'766'419'200 + 11 * 3600 + 25 * 60);
    // Takes 29 steps of five minutes, from 9:00 to 11:25. Only the events run here, without any
    // request, so the period must change by itself.
    for (int minutes = 0; minutes < 2 * 60 + 25; minutes += 5) {
        time.advance(300);
        realm.runDueEvents();
    }
    EXPECT_EQ(realm.sharedRecord("guildwar")["period"].integer(), 2) << "although no player has looked at the war";
}

TEST_F(GuildWar, ShorterPeriodsHaveAsManyParticipants)
{
    const Value periods = realm.tables("gildewarperiod");
    int begin = 10 * 60;
    for (const char* period : {"2", "3"}) { // guilds sign up, and then their members join
        // The start is stored before `begin` grows, so period 2 lasts from 10:00 to 10:30, period
        // 3 from 10:30 to 11:00, and period 4 starts at 11:00. The check at 11:01 thus comes after
        // members could join.
        periods[period].set("startminute", begin);
        periods[period].set("endminute", begin += 30);
    }
    periods["4"].set("startminute", begin);
    passTimeUntil(11, 1);
    const Value rosters = realm.sharedRecord("guildwar")["rosters"];
    std::size_t members = 0;
    for (const Value& roster : rosters.items())
        members += roster["members"].size();
    EXPECT_EQ(rosters.size(), 8u);
    EXPECT_GE(members, 8 * 13u);
}

TEST_F(GuildWar, TakesPlaceAlsoAfterTheClockWasAhead)
{
    passTimeUntil(15);
    ask(CLI_UNION_BATTLE_MEMBER_SIGN_UP, {{"type", 1}, {"data", Value::list()}});
    // The jumps from 15:00 lead to 23:00 on the same day, to 21:00 on Wednesday, and a year ahead.
    // The request after each jump makes the server deal with the war at the wrong time before the
    // clock goes back.
    for (const double ahead : {8 * 3600.0, 30 * 3600.0, 365 * 86400.0}) {
        time.advance(ahead);
        realm.runDueEvents();
        ask(CLI_UNION_BATTLE_STAGE);
        time.advance(-ahead);
        EXPECT_EQ(passTimeUntil(15)["stage"].integer(), 3) << ahead;
    }
    const Value fights = passTimeUntil(19, 36);
    EXPECT_EQ(fights["stage"].integer(), 6);
    EXPECT_TRUE(fights["data"]["left"]["data"].has(std::to_string(ownId()))) << "the player takes part";
}

TEST_F(GuildWar, GivesEachRewardOnceAlsoIfTheClockWasAhead)
{
    guild().member(ownId()).set("autosign", 1);
    saveChanges();
    passTimeUntil(15);
    int claimed = 0;
    // Tries to claim after each step, and counts a claim only if the server accepts it.
    const auto pass = [&](double seconds) {
        time.advance(seconds);
        realm.runDueEvents();
        claimed += ask(CLI_UNION_BATTLE_GET_REWARD)["result"].integer() == 0;
    };
    constexpr double hour = 3600, day = 24 * hour;
    // Some jumps end after Tuesday's war, others after Thursday's, and 3 days comes twice, so the
    // same wars are passed repeatedly. Each time the clock returns to Tuesday, 15:00, when members
    // can still join.
    for (const double ahead : {8 * hour, 3 * day, 30 * hour, 365 * day, 3 * day}) {
        pass(ahead);
        time.advance(-ahead);
        EXPECT_EQ(passTimeUntil(15)["stage"].integer(), 3) << ahead;
    }
    pushes = Value::list();
    // A reward reaches the player either through a claim or in a letter, so the two counts are
    // added. Looking at one of them would miss a reward given twice in different ways.
    const int before = claimed + letters("公会战奖励");
    const auto lots = [&] { return guild().record["lots"].size(); };
    const auto sold = lots();
    // Lets time pass until Saturday. The two wars in these days must give no rewards, because the server has already
    // given them while its clock was ahead.
    for (int hours = 0; hours < 4 * 24; ++hours)
        pass(hour);
    EXPECT_EQ(claimed + letters("公会战奖励"), before);
    // Lots may leave the auction as time passes, so their number may fall, but a repeated guild
    // reward would raise it.
    EXPECT_LE(lots(), sold);
    for (int hours = 0; hours < 24; ++hours)
        pass(hour);
    EXPECT_EQ(claimed + letters("公会战奖励"), before + 1) << "only the reward of Saturday's war is new";
}

TEST_F(GuildWar, OnlyTheLeaderOfAGuildWithABannerCanSignUp)
{
    // Otherwise the guild could be signed up without its leader, and the refusals below would
    // prove nothing.
    guild().record.set("autosign", 0);
    passTimeUntil(11);
    guild().record.set("flag", nullptr);
    saveChanges();
    EXPECT_NE(ask(CLI_UNION_BATTTLE_SIGN_UP)["result"].integer(), 0) << "only the leader can sign up the guild";
    EXPECT_NE(ask(CLI_UNION_LOAD_FLAG_LIST)["result"].integer(), 0);
    makeLeader();
    EXPECT_NE(ask(CLI_UNION_BATTTLE_SIGN_UP)["result"].integer(), 0) << "the guild has no banner";
    const Value free = ask(CLI_UNION_LOAD_FLAG_LIST)["data"];
    ASSERT_GT(free.size(), 10u);
    const auto all = allGuilds(realm);
    // Picks any guild but the player's own, whose banner has just been removed, to have a banner
    // that is already taken.
    const Guild other = all[all[0].id() == id ? 1 : 0];
    EXPECT_LT(free.indexOf(other.record["flag"]), 0);
    EXPECT_NE(ask(CLI_UNION_CHANGE_LOGO, {{"id", other.record["flag"]}})["result"].integer(), 0);
    EXPECT_EQ(ask(CLI_UNION_CHANGE_LOGO, {{"id", free[3]}})["id"], free[3]);
    EXPECT_EQ(ask(CLI_UNION_BATTTLE_SIGN_UP)["result"].integer(), 0);
    EXPECT_NE(ask(CLI_UNION_BATTTLE_SIGN_UP)["result"].integer(), 0) << "the guild has already signed up";
    const Value joining = passTimeUntil(14);
    // A guild that doesn't take part gets -1 here instead of a list, as the next test shows.
    EXPECT_TRUE(joining["data"].isList()) << "the guild takes part";
}

TEST_F(GuildWar, MembersOfOtherGuildsSeeTheParticipants)
{
    guild().record.set("autosign", 0);
    saveChanges();
    const Value joining = passTimeUntil(15);
    EXPECT_EQ(joining["data"].integer(), -1);
    EXPECT_EQ(joining["data1"].size(), 8u);
    // The offset of two days and ten hours is on both sides, so the reply's time must be Tuesday's
    // midnight itself.
    EXPECT_EQ(joining["battleBeginTime"].number() + 2 * 86400 + 36000, 1'766'419'200 + 2 * 86400 + 36000)
        << "the next war begins on Thursday at ten";
    EXPECT_NE(ask(CLI_UNION_BATTLE_MEMBER_SIGN_UP, {{"type", 1}, {"data", Value::list()}})["result"].integer(), 0);
}

TEST_F(GuildWar, AMemberSignsUpLeadsFightsAndIsRewardedOnce)
{
    passTimeUntil(9);
    makeLeader();
    saveChanges();
    passTimeUntil(15);
    const Value hero = player.addHero(31003)["uid"];
    saveChanges();
    // Measured after the hero was added but before it signs up, so the increase below can come
    // only from the sign-up.
    const double strengthAlone = strengthInWar(realm, ownId());
    const Value signUp = ask(CLI_UNION_BATTLE_MEMBER_SIGN_UP, {{"type", 1}, {"data", Value::list({hero})}});
    EXPECT_EQ(signUp["result"].integer(), 0);
    EXPECT_GT(strengthInWar(realm, ownId()), strengthAlone)
        << "the heroes that have signed up count, not those in other line-ups";
    EXPECT_NE(ask(CLI_UNION_BATTLE_GET_REWARD)["errMsg"].text(), "");
    const Value ready = passTimeUntil(19, 31)["data"];
    EXPECT_EQ(ready["leader"].id(), ownId());
    EXPECT_NE(ready["enemyId"].id(), 0);
    // There are three lines with six places each, and 0 marks an empty place.
    const Value lines = Value::list({Value::list({ownId(), 0, 0, 0, 0, 0}), Value::list(), Value::list()});
    EXPECT_EQ(ask(CLI_UNION_BATTLE_BUZHEN, {{"data", lines}})["result"].integer(), 0);
    // Naming the same member twice must be refused. The first line-up has to remain in force,
    // which the check of `zhenxing` after the battles relies on.
    const Value wrongLines = Value::list({Value::list({ownId(), ownId()}), Value::list(), Value::list()});
    EXPECT_NE(ask(CLI_UNION_BATTLE_BUZHEN, {{"data", wrongLines}})["result"].integer(), 0);

    passTimeUntil(19, 35);
    const Value fighting = waitForBattles();
    EXPECT_EQ(fighting["left"]["zhenxing"][0][0].id(), ownId());
    for (const Value& enemy : fighting["right"]["zhenxing"][1].items())
        EXPECT_TRUE(enemy.id() == 0 || fighting["right"]["data"].has(enemy.toText()));
    // Lines are counted from 1 in this request, but from 0 in the lists above, so this is the line
    // in which the player was placed.
    const Value fight = ask(CLI_UNION_BATTLE_FIGHT_DATA, {{"line", 1}});
    if (fight["result"].integer() == 0) { // needs the program `duels`, which may not have been built
        EXPECT_TRUE(fight["redData"]["playerId"].id() == ownId() || fight["blueData"]["playerId"].id() == ownId());
    }
    // One minute before the fights of the first round end at 19:55. State 2 would mean that a line
    // is still being fought.
    const Value lateReply = passTimeUntil(19, 54);
    for (const Value& line : lateReply["data"]["fight"].items())
        EXPECT_NE(line["state"].integer(), 2) << "all fights are decided in time";

    const double rewardTime = ask(CLI_GONGHUI_LOAD)["data"]["warReward"].number();
    EXPECT_GT(rewardTime, realm.clock.now());
    EXPECT_EQ(lateReply["warReward"].number(), rewardTime)
        << "members who have joined since then get the time of the reward, too";
    // The reply's `reward` is 2 while the reward waits and 3 once it has been claimed. The same
    // claim sets `warReward` to 0, and a second one is refused.
    EXPECT_EQ(passTimeUntil(21)["reward"].integer(), 2) << "the reward can be claimed";
    EXPECT_LE(rewardTime, realm.clock.now());
    EXPECT_NE(ask(CLI_GONGHUI_LOAD)["data"]["warReward"].number(), 0);
    EXPECT_GE(guild().record["lots"].size(), 4u) << "the guild's own reward must be sold in its auction";
    const Value reward = ask(CLI_UNION_BATTLE_GET_REWARD);
    EXPECT_EQ(reward["props"].size(), 4u);
    EXPECT_EQ(ask(CLI_UNION_BATTLE_STAGE)["reward"].integer(), 3);
    EXPECT_EQ(ask(CLI_GONGHUI_LOAD)["data"]["warReward"].number(-1), 0);
    EXPECT_NE(ask(CLI_UNION_BATTLE_GET_REWARD)["result"].integer(), 0);
}

// If the server is killed before it has saved the results, the battles are fought again.
TEST_F(GuildWar, RepeatedBattlesEndTheSame)
{
    passTimeUntil(15);
    ask(CLI_UNION_BATTLE_MEMBER_SIGN_UP, {{"type", 1}, {"data", Value::list()}});
    passTimeUntil(19, 35);
    const Value begun = matches();
    waitForBattles();
    const Value fought = matches();
    // Puts back the matches as they were before the results, and empties `realm.duels` so that
    // nothing from the first run is reused. Equal results then mean that the battles don't depend
    // on chance that differs between runs.
    realm.sharedRecord("guildwar").set("matches", begun);
    saveChanges();
    realm.duels.clear();
    waitForBattles();
    EXPECT_EQ(matches(), fought);
    realm.sharedRecord("guildwar").set("matches", begun);
    saveChanges();
    realm.duels.clear();
    passTimeUntil(20);
    for (const Value& match : matches().items())
        EXPECT_TRUE(match.has("winner"))
            << "the match is decided even if there was no request until the end of the round";
}

TEST_F(GuildWar, DuelsDecidedByStrengthHavePlausibleKillsAndDamage)
{
    constexpr std::size_t members = 6, fighters = 5; // members on each side of a line, and fighters of each member
    const auto players = realm.population.all();
    const Value match = Value::record({{"lines", Value::list()}});
    for (std::size_t line = 0; line < 3; ++line) {
        const Value reds = Value::list(), blues = Value::list();
        for (std::size_t at = 0; at < members; ++at) {
            // Each line takes its own block of 20 players: the third has reds 40 to 45 and blues
            // 50 to 55. Nobody fights twice, and the population must have at least 56 players.
            reds.push(players[line * 20 + at]);
            blues.push(players[line * 20 + 10 + at]);
        }
        match["lines"].push(Value::record({{"reds", reds}, {"blues", blues}, {"seed", line}}));
    }
    decideMatch(realm, match);
    for (const Value& line : match["lines"].items()) {
        double kills[] = {0, 0};
        for (const Value& duel : line["duels"].items()) {
            // `winIndex` is 1 if red wins, while `damage` and `killNum` are indexed by side, with
            // red at 0 and blue at 1.
            const int winner = duel["winIndex"].integer() == 1 ? 0 : 1;
            EXPECT_GT(duel["damage"][winner].number(), duel["damage"][1 - winner].number());
            for (const int side : {0, 1})
                kills[side] += duel["killNum"][side].number();
        }
        // A side can't kill more fighters than its enemies bring to the line, which is 6 * 5 = 30.
        EXPECT_LE(std::max(kills[0], kills[1]), members * fighters);
    }
}

TEST_F(GuildWar, MostPlacesInTheLinesAreTaken)
{
    passTimeUntil(19, 31);
    const Value rosters = realm.sharedRecord("guildwar")["rosters"];
    std::vector<std::size_t> sizes;
    for (const Value& roster : rosters.items())
        sizes.push_back(roster["members"].size());
    ASSERT_EQ(sizes.size(), 8u);
    std::ranges::sort(sizes);
    // The sizes are in ascending order, so the third smallest being 13 or more means that at least
    // six of the eight guilds have that many. Two guilds may have fewer.
    EXPECT_GE(sizes[2], 13u) << "most of the 18 places must be taken";
}

TEST(GuildWarLine, ShowsTheNextPairBetweenTwoDuels)
{
    const auto duel = [](int red, int blue, double begin, int winner) {
        return Value::record({{"red", red}, {"blue", blue}, {"begin", begin}, {"battleTime", 10}, {"winIndex", winner}});
    };
    // Red 1 beats blue 2 from 0 to 10 seconds, then loses to blue 3 from 12.5 to 22.5. Second 11
    // falls into the pause between them, when the next pair is shown and one blue has fallen.
    const Value line = Value::record({{"reds", Value::list({1})}, {"blues", Value::list({2, 3})},
        {"duels", Value::list({duel(1, 2, 0, 1), duel(1, 3, 12.5, -1)})}});
    EXPECT_EQ(lineStateAt(line, 9).duel["blue"].integer(), 2);
    EXPECT_EQ(lineStateAt(line, 11).duel["blue"].integer(), 3);
    EXPECT_EQ(lineStateAt(line, 11).fallen[1], 1u);
    EXPECT_FALSE(lineStateAt(line, 11).hasEnded);
    // Here 1 is the index of the blue side, not a `winIndex`, where 1 would mean red. The only red
    // has fallen, so the line is over.
    EXPECT_EQ(lineStateAt(line, 23).winner, 1);
}

TEST_F(GuildWar, SendsALetterBeforeTheWarAndAnUnclaimedReward)
{
    passTimeUntil(9);
    makeLeader();
    saveChanges();
    passTimeUntil(15);
    EXPECT_NE(ask(CLI_UNION_BATTLE_MEMBER_SIGN_UP_AUTO, {{"autosign", 1}, {"autosendmail", 1}})["result"].integer(), 0)
        << "the VIP level is too low";
    ask(CLI_UNION_BATTLE_MEMBER_SIGN_UP_AUTO, {{"autosign", 0}, {"autosendmail", 1}});
    EXPECT_EQ(ask(CLI_GONGHUI_LOAD)["data"]["Members"][ownId()]["autosendmail"].integer(), 1)
        << "the box must show the saved setting";
    ask(CLI_UNION_BATTLE_MEMBER_SIGN_UP, {{"type", 1}, {"data", Value::list()}});
    // Stops between 19:00 and 19:30, before the first round, so that the letter about tonight's
    // war is sent while it is still of use.
    passTimeUntil(19, 5);
    passTimeUntil(19, 36);
    // The player leaves after the fights have begun and never claims the reward. It must still
    // arrive by letter, but only once the war has ended at midnight before Thursday.
    guild().removeMember(ownId());
    saveChanges();
    passTimeUntil(21);
    EXPECT_EQ(letters("今晚公会战"), 1);
    EXPECT_EQ(letters("公会战奖励"), 0);
    passTimeUntil(48, 5);
    EXPECT_EQ(letters("公会战奖励"), 1);
}

} // namespace server
