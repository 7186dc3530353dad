/*
 * Sends requests with forged contents and checks that the player gains nothing by them. Most cases
 * stand in one table and run through the same loop, which compares the player's data before and
 * after each request. The other tests cover limits that need a sequence of steps: names of tester
 * accounts, the number of roles, and the items and stars of a finished stage.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

// Requests that the game's own client never sends. A player who sends them with another program must not gain anything.

namespace server {

struct Fairness : ServerTest {
    static constexpr int necklace = 15100101, potion = 1311002;
    // Starts a stage and reports it as won, using the hash from the start's reply. The usual
    // fields are written after the extra ones and replace those of the same name, so a test can
    // add fields but cannot change `hash` or `win` this way.
    Value win(std::int64_t stage, std::initializer_list<Value::Entry> extraFields = {})
    {
        const Value start = ask(CLI_MISSION_START,
            {{"missionId", stage}, {"mercenaryList", Value::list()}, {"taskType", 1}, {"taskId", 171}});
        const Value request = Value::record(extraFields);
        const Value usualFields = Value::record(
            {{"cmd", CLI_MISSION_END}, {"serialNum", ++serial}, {"hash", start["hash"]}, {"win", 1}});
        for (const auto& [name, value] : usualFields.fields())
            request.set(name, value);
        return realm.handleRequest(player, request);
    }
};

TEST_F(Fairness, ManipulatedRequestsChangeNothing)
{
    raiseToLevel(30);
    // Three potions are the stock for the sales below, where a count of 4 is one more than the
    // player has.
    give(potion, 3);
    player.role()["MissionData"]["10101"].set("getStarNum", 3);
    player.role()["TrunkTaskFinished"].set("3", 0);
    saveChanges();
    const Value uid = player.role()["PropData"].keysById()[0], pieces = Value::record();
    // The places are named by letters where the request should have numbers, and all eight name
    // the same piece.
    for (const char* name : {"a", "b", "c", "d", "e", "f", "g", "h"})
        pieces.set(name, necklace);
    const auto stage = [](std::int64_t mission, const Value& type, const Value& task) {
        return Value::record(
            {{"missionId", mission}, {"mercenaryList", Value::list()}, {"taskType", type}, {"taskId", task}});
    };
    const std::tuple<const char*, Command, Value> cases[] = {
        {"gear in places without a number", CLI_FUMO_INSTALL, Value::record({{"uid", ""}, {"pos", pieces}})},
        {"a stage for a task that is already finished", CLI_MISSION_START, stage(10101, 1, 3)},
        {"a stage for a task of another stage", CLI_MISSION_START, stage(10101, 1, 171)},
        {"the stage of a task that is not open", CLI_MISSION_START, stage(1, 1, 500)},
        {"a negative number of items is sold", CLI_SALE_PROPS, Value::record({{"uid", uid}, {"count", -3}})},
        {"half an item is sold", CLI_SALE_PROPS, Value::record({{"uid", uid}, {"count", 0.5}})},
        {"more items are sold than the player has", CLI_SALE_PROPS, Value::record({{"uid", uid}, {"count", 4}})},
        {"another player's order", CLI_CHONG_ZHI, Value::record({{"intradeno", "T1-1"}})},
    };
    for (const auto& [description, command, request] : cases) {
        // The copies are needed because requests change the record in place; without them, each
        // value would be compared with itself. `fights` belongs to the account and not to the
        // record, so it is compared separately. Creating it beforehand keeps a missing entry from
        // counting as a change.
        const Value before = player.record.clone(), fights = player.account.ensureRecord("fights").clone();
        request.set("cmd", command);
        request.set("serialNum", ++serial);
        realm.handleRequest(player, request);
        EXPECT_TRUE(player.record == before && player.account["fights"] == fights) << description;
    }
}

// Testers of app stores sign in without a password. Their accounts have names like "qavo7", but players can choose such
// names, too.
TEST_F(Fairness, TestersCannotUseThePlayersAccountWithTheSameName)
{
    // A player takes the seventh tester's name first, so that tester gets no account. Number 8 is
    // still free and gets one.
    realm.accounts.create("qavo7", "secret");
    EXPECT_TRUE(realm.accounts.testerAccount(7).missing());
    EXPECT_TRUE(realm.accounts.testerAccount(8).isRecord());
}

TEST_F(Fairness, AnAccountHasAtMostSixRoles)
{
    const auto create = [this](const char* name) {
        return ask(CLI_CREATE_USER, {{"RoleName", name}, {"RoleType", 400}})["result"].integer() == DONE;
    };
    // The fixture already has one role, so these five fill the account up to six.
    for (const char* name : {"第二个", "第三个", "第四个", "第五个", "第六个"})
        EXPECT_TRUE(create(name)) << name;
    EXPECT_FALSE(create("第七个"));
    EXPECT_EQ(player.account["roles"].size(), 6u);
}

TEST_F(Fairness, ItemsFoundDuringAStageCountOnce)
{
    constexpr int stage = 10113, dye = 121020, planted = 3;
    // The stage gets an entry without stars and the task is opened, as `win` starts every stage
    // for task 171.
    player.role()["MissionData"].set(std::to_string(stage),
        Value::record({{"id", stage}, {"getStarNum", 0}, {"count", 0}}));
    openTask(171);
    const Value found = Value::list();
    for (int times = 0; times < 50; ++times)
        found.push(Value::record({{"id", dye}, {"count", 3}}));
    // The request reports 50 finds of 3, which is 150 pieces, but only the 3 that the stage holds
    // are credited. The number of deaths lies below the smallest 64-bit integer, about -9.22e18,
    // and must neither fail nor give more than three stars.
    ASSERT_EQ(win(stage, {{"collectItems", found}, {"deathCount", -9.3e18}})["Star"].integer(), 3);
    EXPECT_EQ(player.amountOf(dye), planted);
}

} // namespace server
