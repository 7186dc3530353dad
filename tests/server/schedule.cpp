#include "server/features/mail.h"
#include "tests/server/servertest.h"

#include "rules/commands.h"
#include "rules/timeutil.h"

namespace server {

namespace {

std::vector<std::string> happened;
bool watching = false; // only true in this file's tests, so that the events below do nothing in all others

std::string told(std::string_view what, double time) { return std::string(what) + " " + TimeUtil::fmtTime(time); }

const Feature trials([] {
    atHour("test.daily", {.hour = 21}, 3, [](Realm& realm, double time) {
        if (!watching)
            return;
        happened.push_back(told("daily", time));
        realm.forEachRealPlayer([](Player& player) { player.buff().add("testDaily", 1); });
    });
    atHour("test.sunday", {.hour = 21, .weekday = 7}, 1, [](Realm&, double time) { happened.push_back(told("sunday", time)); });
    atHour("test.broken", {.hour = 20}, 1, [](Realm& realm, double) {
        if (!watching)
            return;
        realm.forEachRealPlayer([](Player& player) { player.buff().set("testDaily", 1000); });
        refuse();
    });
    onDue("test.lot", [](Realm& realm, const Value& lot) {
        happened.push_back("lot " + lot["name"].text());
        sendMail(*realm.find(lot["to"].id()), "拍卖", lot["name"].text());
    });
});

class Moments : public ServerTest {
protected:
    Moments()
    {
        happened.clear();
        watching = true;
    }
    ~Moments() override { watching = false; }
    void passHours(double hours)
    {
        time.advance(hours * 3600);
        realm.runDueEvents();
    }
};

TEST_F(Moments, HappenOnceInOrderAlsoForAbsentPlayers)
{
    realm.runDueEvents(); // it is Monday, 18:40
    const auto id = player.record["UserID"].id();
    realm.scheduleAt(realm.clock.now() + 2.5 * 3600, "test.lot", Value::record({{"name", "铜灯"}, {"to", id}}));
    saveChanges();
    player.select(0); // the player leaves the game
    passHours(2);
    EXPECT_TRUE(happened.empty());
    passHours(1);
    passHours(1);
    EXPECT_EQ(happened, (std::vector<std::string>{"daily 2025-12-22 21:00:00", "lot 铜灯"}));
    player.select(id);
    EXPECT_EQ(player.buff()["testDaily"].integer(), 1);
    int letters = 0;
    for (const Value& letter : player.record["Mails"]["list"].items())
        letters += letter["content"].view() == "铜灯";
    EXPECT_EQ(letters, 1);
}

TEST_F(Moments, AreMadeUpForAfterADowntimeOfTheServer)
{
    realm.runDueEvents();
    time.advance(20 * 86400); // until a Sunday, 18:40
    ask(CLI_SERVERTIME_UPDATE); // the first request must find all missed events done
    EXPECT_EQ(happened, (std::vector<std::string>{"sunday 2026-01-04 21:00:00", "daily 2026-01-08 21:00:00", "daily 2026-01-09 21:00:00", "daily 2026-01-10 21:00:00"}));
}

// A clock can be some hours ahead on a computer with a second operating system that sets it to local time.
TEST_F(Moments, WaitingTimesDoNotGrowAfterTheClockWasAhead)
{
    constexpr double ahead = 8 * 3600, wait = 30 * 60;
    raiseToLevel(40);
    give(Gold, 1e6);
    const auto done = [this](Command command, std::initializer_list<Value::Entry> fields) { return ask(command, fields)["result"].integer() == DONE; };
    const auto enter = [&] { EXPECT_TRUE(done(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}})); };
    const auto says = [&] { return done(CLI_CHAT_PUBLIC, {{"type", 1}, {"mess", "6/有人吗/"}}); };
    const auto takesFreePack = [&] { return done(CLI_TUIJIAN_BUY, {{"id", 1}, {"buyType", 0}}); };
    const auto sends = [&](int runs) { return done(CLI_SHILIAN_START, {{"id", 1}, {"nandu", 1}, {"type", runs}}); };
    player.buff()["ShiLian"].ensureRecord("MissionData").set("1", Value::record({{"Star", Value::list({3, 0, 0, 0, 0})}}));
    saveChanges();

    enter();
    EXPECT_TRUE(sends(1)) << "before the clock goes wrong";
    time.advance(wait / 2);
    time.setWall(base::clock::wall() + ahead);
    enter();
    EXPECT_TRUE(says() && takesFreePack() && done(CLI_DAZAO_SHUAXIN, {{"auto", 1}}));
    passHours(0.1);
    time.setWall(base::clock::wall() - ahead);
    realm.runDueEvents();
    enter();
    EXPECT_FALSE(says());
    EXPECT_FALSE(takesFreePack());
    pushes.clear();
    passHours(wait / 2 / 3600);
    EXPECT_TRUE(says());
    EXPECT_FALSE(lastPush(CLI_CHAT_PUBLIC).missing());
    EXPECT_TRUE(done(CLI_SHILIAN_END, {{"win", 1}})) << "heroes that left before the clock was ahead return at the right time";
    for (int minutes = 0; minutes < 30; ++minutes)
        passHours(1.0 / 60);
    int lines = 0;
    for (const Value& push : pushes.items())
        lines += push["cmd"].integer() == CLI_CHAT_PUBLIC && push["playerId"].id() != player.record["UserID"].id();
    EXPECT_GT(lines, 3) << "simulated players continue to chat";
    passHours(player.tables("recommend", 1)["freeCD"].number() / 60);
    EXPECT_TRUE(takesFreePack());
    passHours(player.tables.rule("CraftsmanResetInterval"));
    EXPECT_TRUE(done(CLI_DAZAO_SHUAXIN, {{"auto", 1}}));
}

} // namespace

} // namespace server
