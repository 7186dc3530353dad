/*
 * Tests the game master's commands, which are sent directly or wrapped in a proxy request. They
 * work only while the account's name stands in the list of masters, so the test writes that list
 * first.
 */
#include "tests/server/servertest.h"

#include "base/file.h"
#include "rules/commands.h"

namespace server {

struct GameMaster : ServerTest {
    // Replaces the whole list in the server's folder. The test rewrites it between requests, and
    // the next request already follows the new one.
    void writeMasters(const char* accounts) { base::writeFile(folder.path + "masters.json", accounts); }
};

TEST_F(GameMaster, CommandsWorkOnlyForAccountsThatTheOwnerHasNamed)
{
    const auto give = [this] { return ask(CLI_GM_CHANGEITEM, {{"id", 101}, {"count", 5}, {"type", 1}})["result"].integer(); };
    const double before = player.amountOf(101);
    EXPECT_NE(give(), DONE);
    writeMasters(R"(["somebody"])");
    EXPECT_NE(give(), DONE);
    writeMasters(R"(["tester"])");
    EXPECT_EQ(give(), DONE);
    EXPECT_EQ(player.amountOf(101), before + 5);

    // Wraps a command and its fields in the `data` of a proxy request.
    const auto proxy = [this](std::initializer_list<Value::Entry> fields) {
        return ask(CLI_GM_PROXY, {{"data", Value::record(fields)}});
    };
    EXPECT_EQ(ask(CLI_GM_PROXY)["result"].integer(), DONE);
    // The `PlayerId` of 99 has no effect: the level of the sender changes.
    proxy({{"cmd", CLI_GM_SET_LEVEL}, {"lev", 30}, {"PlayerId", 99}});
    EXPECT_EQ(player.level(), 30);
    proxy({{"cmd", CLI_GM_SET_LEVEL}, {"lev", 12}});
    EXPECT_EQ(player.level(), 12);
    EXPECT_NE(proxy({{"cmd", CLI_GM_SET_LEVEL}, {"lev", 99}})["result"].integer(), DONE);
    // Type 2 sets the amount, while type 1 above added to it. The player therefore has exactly 2
    // afterwards.
    proxy({{"cmd", CLI_GM_CHANGEITEM}, {"id", 101}, {"count", 2}, {"type", 2}});
    EXPECT_EQ(player.amountOf(101), 2);
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(proxy({{"cmd", CLI_GM_RECHARGE_SIMULATOR}, {"id", 1}})["result"].integer(), DONE);
    EXPECT_GT(player.amountOf(Diamonds), diamonds);
    // Jumping to a task also marks earlier ones as finished, here number 77.
    proxy({{"cmd", CLI_GM_GOTO_TASK}, {"num", 101}});
    EXPECT_TRUE(player.role()["TrunkTaskFinished"].has("77"));
    proxy({{"cmd", CLI_GM_COMPLETE_ALL_MISSION}});
    EXPECT_EQ(player.role()["MissionData"]["10201"]["getStarNum"].integer(), 3);
}

} // namespace server
