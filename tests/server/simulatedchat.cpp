/*
 * Sends chat messages and friend requests to simulated players and checks how they react. The
 * reactions do not come with the reply to a request: they appear in `pushes` or in the friendship
 * records once the clock has moved and the due events have run. So each test sends something, lets
 * time pass and then looks at what has arrived. Where a text is chosen at random, the table `talk`
 * gives the set of texts that fit.
 */
#include "server/features/simulatedchat.h"
#include "server/features/friends.h"
#include "server/features/news.h"
#include "tests/server/servertest.h"

#include "rules/commands.h"

#include <set>

namespace server {

// Tests of the simulated players' chat with a player who is the only real one on the server.
struct SimulatedPlayers : ServerTest {
    SimulatedPlayers()
    {
        talkRandom().reseed(1); // otherwise, the number of accepted friend requests would differ between runs
        raiseToLevel(30);
        ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    }
    // Runs the due events after every 5 seconds, so that events that lead to further events happen
    // close to their proper times. Other numbers are rounded up: 12 seconds take three steps,
    // which is 15 seconds.
    void passSeconds(double seconds)
    {
        for (; seconds > 0; seconds -= 5) {
            time.advance(5);
            realm.runDueEvents();
        }
    }
    // Skips players who already have a friendship record with the player, so repeated calls return
    // the same one until such a record exists or that player goes offline. Returns 0 if nobody
    // fits.
    std::int64_t findOnlinePlayer()
    {
        for (const std::int64_t id : realm.population.all())
            if (realm.population.isOnline(id) && realm.population.levelOf(id) > 10
                && friendshipWith(player, id).missing())
                return id;
        return 0;
    }
    std::size_t pushCount(Command command, int channel = 0) const
    {
        std::size_t count = 0;
        for (const Value& push : pushes.items())
            count += push["cmd"].integer() == command && (channel == 0 || push["type"].integer() == channel);
        return count;
    }
};

TEST_F(SimulatedPlayers, AnswerAPrivateQuestionOnce)
{
    const std::int64_t playerId = findOnlinePlayer();
    // Both messages are sent before any time passes, so one answer has to serve for both, and it
    // must fit the question and not the greeting after it.
    for (const char* text : {"6/进化石哪里刷/", "6/在吗/"})
        ASSERT_EQ(ask(CLI_CHAT_PRIVATE, {{"playerId", playerId}, {"mess", text}})["result"].integer(), DONE);
    passSeconds(30);
    ASSERT_EQ(pushCount(CLI_CHAT_PRIVATE), 1u);
    const std::string answer = lastPush(CLI_CHAT_PRIVATE)["mess"].text();
    std::set<std::string> fitting;
    for (const Value& row : player.tables("talk").items())
        if (row["where"].view() == "private" && row["on"].view() == "where.evolve")
            fitting.insert("6/" + row["text"].text() + "/");
    EXPECT_TRUE(fitting.contains(answer)) << answer;
}

TEST_F(SimulatedPlayers, AnswerWhenTheyAreOnlineAgain)
{
    // Four days, or 345,600 seconds. The chosen player must be offline now and online at the end
    // of that time, otherwise the single call of runDueEvents() below could not bring an answer.
    constexpr double away = 4 * 86400;
    std::int64_t playerId = 0;
    for (const std::int64_t id : realm.population.all())
        if (!realm.population.isOnline(id) && !realm.population.isOnline(id, realm.clock.now() + away)
            && realm.population.levelOf(id) > 10)
            playerId = id;
    ASSERT_NE(playerId, 0);
    ASSERT_EQ(ask(CLI_CHAT_PRIVATE, {{"playerId", playerId}, {"mess", "6/你好*在吗/"}})["result"].integer(), DONE);
    time.advance(away); // simulates that the server is not running: does not call runDueEvents() during this time
    realm.runDueEvents();
    ASSERT_EQ(pushCount(CLI_CHAT_PRIVATE), 1u);
    std::set<std::string> greetings;
    for (const Value& row : player.tables("talk").items())
        if (row["where"].view() == "private" && row["on"].view() == "greeting")
            greetings.insert("6/" + row["text"].text() + "/");
    EXPECT_TRUE(greetings.contains(lastPush(CLI_CHAT_PRIVATE)["mess"].text()))
        << "the client sends a slash as a star, which must not be taken for a masked insult";
}

TEST_F(SimulatedPlayers, AnswerAQuestionInTheWorldChat)
{
    give(Gold, 10);
    ASSERT_EQ(ask(CLI_CHAT_PUBLIC, {{"type", 1}, {"mess", "6/进化石哪里有？/"}})["result"].integer(), DONE);
    passSeconds(60);
    // Several players may answer a public question, each in other words, so only the name of the
    // place is searched for.
    std::size_t answers = 0;
    for (const Value& push : pushes.items())
        answers += push["cmd"].integer() == CLI_CHAT_PUBLIC && push["mess"].view().find("污染之地") != std::string::npos;
    EXPECT_GE(answers, 1u);
}

TEST_F(SimulatedPlayers, BecomeFriendsAndSendFlowers)
{
    std::vector<std::int64_t> requested;
    for (int each = 0; each < 6; ++each)
        if (const std::int64_t playerId = findOnlinePlayer();
            ask(CLI_REQUEST_FRIEND, {{"dstId", playerId}})["result"].integer() == DONE)
            requested.push_back(playerId);
    passSeconds(90);
    std::size_t friends = 0;
    for (const std::int64_t playerId : requested)
        friends += friendshipWith(player, playerId)["State"].integer() == 1;
    EXPECT_GE(friends, 3u) << "most of them accept the request";
    passSeconds(3600);
    double affinity = 0;
    for (const std::int64_t playerId : requested)
        affinity += friendshipWith(player, playerId)["HaoGanDu"].number();
    EXPECT_GE(affinity, 10);
    EXPECT_FALSE(ask(CLI_LOAD_LIWU_LIST)["data"].empty());

    // Makes each friendship up to three more times. With six accepted requests that is up to 24
    // friendships, but the list may still hold no more than six flowers.
    for (int times = 0; times < 3; ++times) {
        for (const std::int64_t playerId : requested) {
            ask(CLI_REMOVE_FRIEND, {{"dstId", playerId}});
            ask(CLI_REQUEST_FRIEND, {{"dstId", playerId}});
        }
        passSeconds(90);
    }
    passSeconds(3600);
    EXPECT_LE(ask(CLI_LOAD_LIWU_LIST)["data"].size(), requested.size()) << "each new friend sends only one flower";
}

TEST_F(SimulatedPlayers, ChatOnlyWhileAPlayerIsOnline)
{
    std::set<std::string> texts;
    passSeconds(2 * 3600);
    for (const Value& push : pushes.items())
        if (push["cmd"].integer() == CLI_CHAT_PUBLIC) {
            // insert() reports false for a text that is already in the set, so a repeated message
            // fails here.
            EXPECT_TRUE(texts.insert(push["mess"].text()).second) << push["mess"].text();
            EXPECT_EQ(push["mess"].view().find('{'), std::string::npos) << push["mess"].text();
        }
    EXPECT_GE(texts.size(), 8u);
    EXPECT_LE(texts.size(), 80u);
    // Without a function to send with, the player counts as offline.
    player.send = nullptr;
    passSeconds(1800);
    EXPECT_FALSE(realm.sharedRecord("talk")["chatters"].boolean())
        << "simulated players do not chat while no player is online";
}

} // namespace server
