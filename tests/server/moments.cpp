/*
 * Checks events that happen at set hours or at a given time, including those that fall due while a
 * player or the whole server is away. The events are registered once for the whole test program
 * and write what they did into a shared list. The fixture empties this list and switches the daily
 * events on, then the tests move the clock and compare the list's content and order.
 */
#include "server/features/mail.h"
#include "tests/server/playing.h"

#include "rules/commands.h"
#include "rules/timeutil.h"

namespace server {

namespace {

std::vector<std::string> happened;
bool watching = false; // all other tests have nights without this

std::string told(std::string_view what, double time) { return std::string(what) + " " + TimeUtil::fmtTime(time); }

const Feature trials([] {
    // The number 3 limits how many missed days are made up for, as the last test shows.
    atHour("test.daily", {.hour = 21}, 3, [](Realm& realm, double time) {
        if (!watching)
            return;
        happened.push_back(told("daily", time));
        realm.everybody([](Player& player) { player.buff().add("testDaily", 1); });
    });
    atHour("test.sunday", {.hour = 21, .weekday = 7}, 1, [](Realm&, double time) { happened.push_back(told("sunday", time)); });
    // Fails on purpose after changing each player. The change must be undone: otherwise the daily
    // event an hour later would raise 1000 to 1001, and the first test would not find 1.
    atHour("test.broken", {.hour = 20}, 1, [](Realm& realm, double) {
        if (!watching)
            return;
        realm.everybody([](Player& player) { player.buff().set("testDaily", 1000); });
        refuse();
    });
    onDue("test.lot", [](Realm& realm, const Value& lot) {
        happened.push_back("lot " + lot["name"].text());
        sendMail(*realm.find(lot["to"].id()), "拍卖", lot["name"].text());
    });
});

class Moments : public Playing {
protected:
    Moments()
    {
        happened.clear();
        watching = true;
    }
    ~Moments() override { watching = false; }
    void pass(double hours)
    {
        time.advance(hours * 3600);
        realm.passTime();
    }
};

TEST_F(Moments, happenOnceInTheirOrderAlsoToWhoIsAway)
{
    realm.passTime(); // it is Monday, 18:40
    const auto id = player.record["UserID"].id();
    // Due at 21:10, ten minutes after the daily event, so both fall into the same step of the
    // clock and must still happen in order of time.
    realm.later(realm.clock.now() + 2.5 * 3600, "test.lot", Value::record({{"name", "铜灯"}, {"to", id}}));
    keep();
    player.select(0); // he leaves
    pass(2);
    EXPECT_TRUE(happened.empty());
    // The steps end at 20:40, 21:40 and 22:40. The second brings both events, and the third must
    // not repeat them.
    pass(1);
    pass(1);
    EXPECT_EQ(happened, (std::vector<std::string>{"daily 2025-12-22 21:00:00", "lot 铜灯"}));
    player.select(id);
    EXPECT_EQ(player.buff()["testDaily"].integer(), 1);
    int letters = 0;
    for (const Value& letter : player.record["Mails"]["list"].items())
        letters += letter["content"].view() == "铜灯";
    EXPECT_EQ(letters, 1);
}

TEST_F(Moments, areMadeUpForAfterAPauseOfTheServer)
{
    realm.passTime();
    // The clock now stands at 18:40 on 11 January, before that day's events. The latest Sunday
    // event is thus that of 4 January, and of the missed days just the last three are made up for.
    time.advance(20 * 86400); // to a Sunday, 18:40
    ask(CLI_SERVERTIME_UPDATE); // whoever comes first finds everything done
    EXPECT_EQ(happened, (std::vector<std::string>{"sunday 2026-01-04 21:00:00", "daily 2026-01-08 21:00:00", "daily 2026-01-09 21:00:00", "daily 2026-01-10 21:00:00"}));
}

} // namespace

} // namespace server
