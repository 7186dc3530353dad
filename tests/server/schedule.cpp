/*
 * Registers a few events with the scheduler and checks when, how often and in which order they run
 * as the test clock moves. The handlers write to the shared list `happened`, which the tests
 * compare with the expected lines. Moving the clock runs nothing by itself: events are handled in
 * `runDueEvents` or before a request. The last test moves the wall clock ahead and back again, and
 * checks that waiting times still end when they should.
 */
#include "server/features/mail.h"
#include "tests/server/servertest.h"

#include "rules/commands.h"
#include "rules/timeutil.h"

namespace server {

namespace {

std::vector<std::string> happened;
bool watching = false; // false in the tests of other files, so that the events below do nothing there

// Gives for example "daily 2025-12-22 21:00:00", with the time for which the event was planned,
// which can be long before the time when it is handled.
std::string describe(std::string_view name, double time) { return std::string(name) + " " + TimeUtil::fmtTime(time); }

const Feature testEvents([] {
    // The 3 limits how many missed days are made up for: after 20 days without the server, the
    // handler runs for the last three evenings and not for all of them.
    atHour("test.daily", {.hour = 21}, 3, [](Realm& realm, double time) {
        if (!watching)
            return;
        happened.push_back(describe("daily", time));
        realm.forEachRealPlayer([](Player& player) { player.buff().add("testDaily", 1); });
    });
    atHour("test.sunday", {.hour = 21, .weekday = 7}, 1,
        [](Realm&, double time) { happened.push_back(describe("sunday", time)); });
    // Changes the player and then fails. It is due an hour before the daily event, so if its
    // change were kept, `testDaily` would be 1001 instead of 1 after that evening.
    atHour("test.broken", {.hour = 20}, 1, [](Realm& realm, double) {
        if (!watching)
            return;
        realm.forEachRealPlayer([](Player& player) { player.buff().set("testDaily", 1000); });
        refuse();
    });
    // This kind of event has no fixed hour. It runs at the time given to `scheduleAt` and receives
    // the record that was passed there.
    onDue("test.lot", [](Realm& realm, const Value& lot) {
        happened.push_back("lot " + lot["name"].text());
        sendMail(*realm.find(lot["to"].id()), "拍卖", lot["name"].text());
    });
});

class ScheduledEvents : public ServerTest {
protected:
    ScheduledEvents()
    {
        // The list outlives each test, so lines from an earlier one must go.
        happened.clear();
        watching = true;
    }
    ~ScheduledEvents() override { watching = false; }
    void passHours(double hours)
    {
        time.advance(hours * 3600);
        realm.runDueEvents();
    }
};

TEST_F(ScheduledEvents, HaveUniqueNames)
{
    EXPECT_THROW(atHour("test.daily", {.hour = 3}, 1, [](Realm&, double) {}), std::logic_error);
    EXPECT_THROW(onDue("test.lot", [](Realm&, const Value&) {}), std::logic_error);
}

TEST_F(ScheduledEvents, HappenOnceInOrderAlsoForAbsentPlayers)
{
    realm.runDueEvents(); // now it is Monday, 18:40
    const auto id = player.record["UserID"].id();
    // Due at 21:10, ten minutes after the daily event, which fixes the expected order.
    realm.scheduleAt(realm.clock.now() + 2.5 * 3600, "test.lot", Value::record({{"name", "铜灯"}, {"to", id}}));
    saveChanges();
    player.select(0); // the player leaves the game
    // It is 20:40 now. The broken event was due at 20:00, but it leaves no line in the list.
    passHours(2);
    EXPECT_TRUE(happened.empty());
    passHours(1);
    // At 21:40 both events have run. This further hour shows that neither runs twice.
    passHours(1);
    EXPECT_EQ(happened, (std::vector<std::string>{"daily 2025-12-22 21:00:00", "lot 铜灯"}));
    player.select(id);
    EXPECT_EQ(player.buff()["testDaily"].integer(), 1);
    int letters = 0;
    for (const Value& letter : player.record["Mails"]["list"].items())
        letters += letter["content"].view() == "铜灯";
    EXPECT_EQ(letters, 1);
}

TEST_F(ScheduledEvents, AreCaughtUpAfterADowntimeOfTheServer)
{
    realm.runDueEvents();
    time.advance(20 * 86400); // now it is a Sunday, 18:40
    ask(CLI_SERVERTIME_UPDATE); // missed events must be handled before the first request
    // It is 11 January, 18:40, so that day's events at 21:00 are still to come. The lines are
    // sorted by planned time, not by event.
    EXPECT_EQ(happened,
        (std::vector<std::string>{"sunday 2026-01-04 21:00:00", "daily 2026-01-08 21:00:00",
            "daily 2026-01-09 21:00:00", "daily 2026-01-10 21:00:00"}));
}

// A computer's clock can be some hours ahead, for example if a second operating system sets it to local time.
TEST_F(ScheduledEvents, WaitingTimesDoNotGrowAfterTheClockWasAhead)
{
    constexpr double ahead = 8 * 3600, wait = 30 * 60;
    raiseToLevel(40);
    give(Gold, 1e6);
    const auto done = [this](Command command, std::initializer_list<Value::Entry> fields) {
        return ask(command, fields)["result"].integer() == DONE;
    };
    const auto logIn = [&] { EXPECT_TRUE(done(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}})); };
    const auto chat = [&] { return done(CLI_CHAT_PUBLIC, {{"type", 1}, {"mess", "6/有人吗/"}}); };
    const auto openFreePack = [&] { return done(CLI_TUIJIAN_BUY, {{"id", 1}, {"buyType", 0}}); };
    const auto startTrial = [&](int runs) { return done(CLI_SHILIAN_START, {{"id", 1}, {"nandu", 1}, {"type", runs}}); };
    player.buff()["ShiLian"].ensureRecord("MissionData").set("1", Value::record({{"Star", Value::list({3, 0, 0, 0, 0})}}));
    saveChanges();

    logIn();
    EXPECT_TRUE(startTrial(1)) << "the trial must begin before the clock goes wrong";
    time.advance(wait / 2);
    time.setWall(base::clock::wall() + ahead);
    logIn();
    EXPECT_TRUE(chat() && openFreePack() && done(CLI_DAZAO_SHUAXIN, {{"auto", 1}}));
    // Only six minutes pass while the clock is ahead, so after it is set back, most of each
    // waiting time must still remain.
    passHours(0.1);
    time.setWall(base::clock::wall() - ahead);
    realm.runDueEvents();
    logIn();
    EXPECT_FALSE(chat());
    EXPECT_FALSE(openFreePack());
    pushes.clear();
    // Adds 15 minutes, which makes 21 since the chat message and 36 since the start of the trial.
    passHours(wait / 2 / 3600);
    EXPECT_TRUE(chat());
    EXPECT_FALSE(lastPush(CLI_CHAT_PUBLIC).missing());
    EXPECT_TRUE(done(CLI_SHILIAN_END, {{"win", 1}}))
        << "heroes that left before the clock was ahead return at the right time";
    // Goes in steps of a minute, so that the simulated players get many chances to chat, as on a
    // running server.
    for (int minutes = 0; minutes < 30; ++minutes)
        passHours(1.0 / 60);
    int lines = 0;
    for (const Value& push : pushes.items())
        lines += push["cmd"].integer() == CLI_CHAT_PUBLIC && push["playerId"].id() != player.record["UserID"].id();
    EXPECT_GT(lines, 3) << "simulated players continue to chat";
    // `freeCD` is in minutes, while `passHours` takes hours.
    passHours(player.tables("recommend", 1)["freeCD"].number() / 60);
    EXPECT_TRUE(openFreePack());
    passHours(player.tables.rule("CraftsmanResetInterval"));
    EXPECT_TRUE(done(CLI_DAZAO_SHUAXIN, {{"auto", 1}}));
}

} // namespace

} // namespace server
