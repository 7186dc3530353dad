/*
 * Runs the activities of the fair against a test server: a player's visits, deeds and payments are
 * set up, rewards are claimed by request, and result codes, balances and letters are checked. The
 * fixture prepares the player once, and `later` moves the clock and prepares him again, so each
 * call stands for one visit. Where a test changes the record directly, `keep` follows before the
 * requests that depend on the change. Most rewards are checked twice, once when the claim is due
 * and once when it is too early, repeated or over.
 */
#include "tests/server/playing.h"

#include "rules/activities.h"
#include "rules/commands.h"
#include "server/features/activities.h"

using namespace server;

// The activities of the fair. It is the first day, a Monday, 18:40.
struct Fair : Playing {
    // `reach` comes first, so that `prepare` works on the role as it stands afterwards. The tests
    // below rely on this 20: insurance goal 20 pays at once, while goal 25 is refused.
    Fair()
    {
        reach(20);
        prepare(player);
        keep();
    }
    // Makes one visit, however many days pass: `later(3)` skips two days without a login. A
    // fraction works too, since 0.5 is 43200 seconds and leads from 18:40 to 06:40 of the next
    // day. With 0 the clock stands still and only the visit is repeated. The clock must move
    // before `prepare`, which would otherwise still see the old day.
    void later(double days)
    {
        time.advance(days * 86400);
        prepare(player);
        keep();
    }
    // Reduces a reply to its result code, for tests that need only DONE or REFUSED. Use `ask`
    // where other fields of the reply matter.
    std::int64_t result(Command command, std::initializer_list<Value::Entry> fields = {}) { return ask(command, fields)["result"].integer(); }
    // Does the booking by hand instead of sending an order. The amount goes into the list of daily
    // payments under the present time, and the deed is reported with the same amount. `danbiMax`
    // holds the largest single payment, not the sum: 300 followed by 980 gives 980, and a smaller
    // payment after that leaves it alone.
    void paid(double amount) // as a payment books it
    {
        const Value buff = player.buff();
        bookToday(buff.needList("dayschongzhi"), amount, realm.clock.now());
        buff.set("danbiMax", std::max(buff["danbiMax"].number(), amount));
        player.did(Deed::Pay, amount);
        keep();
    }
    std::size_t letters() { return ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"].size(); }
};

// The clock starts on day 1 of set 0. `later(3)` leads to day 4 but is only the second visit, so
// the goal for two logins is paid and the next is not. `later(5)` leads to day 9, in the second
// week, where set 0 is closed and set 1 pays its first goal.
TEST_F(Fair, EachGoalPaysOnceAndOnlyWhileItsSetRuns)
{
    const auto login = [&](int set, int goal) { return result(CLI_LEIJI_DENGLU_LINGQU, {{"type", set}, {"id", std::to_string(goal)}}); };
    const double gold = player.has(Gold);
    EXPECT_EQ(login(0, 17002), REFUSED) << "tomorrow";
    EXPECT_EQ(login(1, 18001), REFUSED) << "next week";
    EXPECT_EQ(login(0, 17001), DONE);
    EXPECT_EQ(login(0, 17001), REFUSED);
    // The gold is compared after the repeated claim, so a second payment would show up here. The
    // expected gain is `renum1` if the row's `renum2` is above 0, and otherwise nothing.
    EXPECT_EQ(player.has(Gold) - gold, player.tables("activity17", 17001)["renum2"].number() > 0 ? player.tables("activity17", 17001)["renum1"].number() : 0);
    later(3); // two days away do not count
    EXPECT_EQ(login(0, 17002), DONE);
    EXPECT_EQ(login(0, 17003), REFUSED);
    later(5);
    EXPECT_EQ(login(0, 17001), REFUSED);
    EXPECT_EQ(login(1, 18001), DONE);
    EXPECT_EQ(login(2, 25001), REFUSED) << "no holiday";
    EXPECT_EQ(result(CLI_LEIJI_DENGLU_LINGQU, {{"id", "17001"}}), REFUSED) << "which set?";
}

TEST_F(Fair, GoalsThatWereReachedOnTheLastDayComeByLetter)
{
    const Value last = player.tables("activity17", 17005);
    // The fixture has already made the first visit, so the loop adds one fewer than the goal's
    // condition. A condition of 7 would need six more.
    for (int day = 2; day <= last["condition"].integer(); ++day)
        later(1);
    EXPECT_EQ(result(CLI_LEIJI_DENGLU_LINGQU, {{"type", 0}, {"id", "17004"}}), DONE);
    // Goal 17005 is reached but left unclaimed. The first visit after the last day brings it by
    // letter, with exactly the amount of its row; goal 17004, claimed above, must not be added.
    later(1);
    EXPECT_EQ(letter("活动奖励补发")[last["reid1"].id()], last["renum1"].number()) << "what he has taken comes no more";
}

TEST_F(Fair, OnlyThePlayersOwnVisitsCountAsLogins)
{
    // Logins are counted in two places of the record, which have to agree. Both are read anew at
    // each call.
    const auto logins = [&] { return std::pair{player.buff()["LeiJiDengLu"][0]["Count"].integer(), player.buff()["loginDays"].integer()}; };
    EXPECT_EQ(logins(), std::pair(1L, 1L));
    time.advance(86400);
    realm.find(player.record["UserID"].id()); // as for another player who looks at the role
    EXPECT_EQ(logins(), std::pair(1L, 1L));
    // Only now does the player himself visit on the second day, so both counts rise to 2. The
    // second call happens at the same moment and must not raise them again.
    later(0);
    later(0);
    EXPECT_EQ(logins(), std::pair(2L, 2L)) << "two visits on one day";

    player.record.set("version", 10); // the server of that version has already counted today
    // This removes the note of the day that was counted last. The counts must stay at 2 all the
    // same, because of the record's version.
    player.buff().remove("loginDay");
    later(0);
    EXPECT_EQ(logins(), std::pair(2L, 2L));
}

// On day 2 the plan counts cleared stages: ten are enough for goal 3001 but not for 3002. Day 3
// has another plan, so the stage goal is refused there. On day 6 the plan is number 3, because the
// role's level is too low for digging.
TEST_F(Fair, ThePlanOfADayCountsItsDeeds)
{
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), REFUSED) << "from the second day on";
    later(1);
    player.did(Deed::ClearStage, 10);
    keep();
    EXPECT_EQ(told(CLI_MEIRI_JIHUA_LOAD)["MeiRiJiHua"]["List"]["3"].integer(), 10);
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3002"}}), REFUSED);
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), DONE);
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), REFUSED);
    later(1);
    EXPECT_EQ(ask(CLI_MEIRI_JIHUA_LOAD)["MeiRiJiHua"]["LastId"].integer(), 1) << "the arena's turn";
    EXPECT_EQ(result(CLI_MEIRI_JIHUA_LINGQU, {{"id", "3001"}}), REFUSED);
    later(3);
    EXPECT_EQ(ask(CLI_MEIRI_JIHUA_LOAD)["MeiRiJiHua"]["LastId"].integer(), 3) << "nobody digs below level 22";
}

// The payment of 300 reaches goal 7001, which is claimed at once, and leaves something unclaimed
// that arrives as one letter on the next day. The number of letters stays the same on the day
// after, so it is sent once.
TEST_F(Fair, WhatWasPaidForComesByLetterWhenNobodyClaimedIt)
{
    const std::size_t before = letters();
    paid(300);
    EXPECT_EQ(result(CLI_LEIJI_CHONGZHI_LINGQU, {{"type", 1}, {"id", "7001"}}), DONE);
    later(1);
    EXPECT_EQ(letters(), before + 1) << "for 300";
    EXPECT_EQ(result(CLI_LEIJI_CHONGZHI_LINGQU, {{"type", 1}, {"id", "7001"}}), REFUSED) << "today is another day";
    later(1);
    EXPECT_EQ(letters(), before + 1);
}

TEST_F(Fair, RoundsCountWhatFallsIntoThem)
{
    later(2); // the third day: the first ones begin
    const Value rounds = ask(CLI_LOAD_LOOP_ACTIVE_MAIN)["data"];
    ASSERT_EQ(rounds.size(), 3U);
    // `pick` is the id of the chosen item, for goals that let the player choose. Its default of 0
    // means that nothing was chosen.
    const auto claim = [&](int round, int goal, int pick = 0) { return result(CLI_LOOP_ACTIVE_GET, {{"activityId", std::to_string(round)}, {"itemId", std::to_string(goal)}, {"objId", pick}}); };
    EXPECT_EQ(claim(10030, 1000101), REFUSED);
    give(Diamonds, 5000);
    // Three thousand of the 5000 diamonds are spent, and the claim that was refused a moment ago
    // is paid.
    player.pay(Diamonds, 3000);
    keep();
    EXPECT_EQ(claim(10030, 1000101), DONE);
    EXPECT_EQ(claim(10030, 1000101), REFUSED);
    EXPECT_EQ(claim(10060, 1000201), REFUSED) << "it runs later";
    EXPECT_EQ(claim(10030, 1000201), REFUSED) << "another round's goal";
    const Value choice = player.tables("autoactivitytype1", 1000104);
    EXPECT_EQ(claim(10030, 1000104), REFUSED) << "nothing picked";
    EXPECT_EQ(claim(10030, 1000104, 48), REFUSED);
    // Both items of the choice are measured, to show that the picked one arrives in the amount of
    // its row and the other does not arrive at all.
    const double had = player.has(choice["reid2"]), other = player.has(choice["reid1"]);
    EXPECT_EQ(claim(10030, 1000104, static_cast<int>(choice["reid2"].id())), DONE);
    EXPECT_EQ(player.has(choice["reid2"]) - had, choice["renum2"].number());
    EXPECT_EQ(player.has(choice["reid1"]), other);

    // One large payment counts for one round, also for who is away when the next one begins.
    paid(980);
    EXPECT_EQ(claim(30030, 3000102), DONE);
    // Counted after the claim of 3000102, so that only letters of the coming change of rounds are
    // included.
    const std::size_t before = letters();
    later(4);
    // Four days later, on day 7, the next rounds have begun and the largest payment starts from 0
    // again. Without that, the 980 would also reach goal 3000201 of round 30060, which is refused
    // below.
    EXPECT_EQ(player.buff()["danbiMax"].number(), 0);
    EXPECT_EQ(letters(), before + 3 + 1) << "one of each kind, and the day's payments";
    EXPECT_EQ(claim(30060, 3000201), REFUSED);
}

TEST_F(Fair, OffersChangeWithTheDay)
{
    give(Diamonds, 20000);
    // The copy preserves the first day's list for the comparison further down, whatever purchases
    // and the next drawing do to the data behind the reply.
    const Value offers = ask(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"].clone();
    ASSERT_EQ(offers.size(), 6U);
    // An offer has its own key, used for buying, and an `id` that leads to its row in the table.
    // The row holds the price in `present` and the permitted number of purchases in `quota`: at 50
    // diamonds and a quota of 3, three purchases cost 150 and the fourth is refused.
    const Value key = offers.keysById()[0], row = player.tables("library", offers[key]["id"]);
    const auto buy = [&] { return result(CLI_MEIRI_XIANSHI_BUY, {{"id", key}}); };
    const double had = player.has(Diamonds), held = player.has(row["item1id"]);
    for (int times = 0; times < row["quota"].integer(); ++times)
        EXPECT_EQ(buy(), DONE);
    EXPECT_EQ(buy(), REFUSED);
    EXPECT_EQ(had - player.has(Diamonds), row["present"].number() * row["quota"].number());
    EXPECT_EQ(player.has(row["item1id"]) - held, row["item1num"].number() * row["quota"].number());
    EXPECT_EQ(ask(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"].size(), 6U) << "drawn once";
    later(0.5);
    EXPECT_EQ(buy(), REFUSED) << "it was yesterday's";
    EXPECT_NE(ask(CLI_MEIRI_XIANSHI_LOAD)["MeiRiXianShi"]["List"], offers);

    const Value chest = ask(CLI_MEIRI_ZHEKOU_BUY, {{"id", "1"}});
    EXPECT_EQ(chest["KeJin"].number(), 38);
    // The amount is a lower bound, because the player may have had some of this item before.
    EXPECT_GE(player.has(chest["itemId"]), chest["count"].number());
    EXPECT_TRUE(ask(CLI_MEIRI_XIANSHI_LOAD_GUOQING)["GuoQingXianShi"]["List"].empty()) << "no holiday";
}

TEST_F(Fair, TheHolidayPaysPointsAndSellsForThem)
{
    // The clock is set to a fixed second, which in UTC is still 16:40 on the 29th; the time in the
    // comment is eight hours ahead. Since `later` is not used here, the visit has to be made by
    // hand.
    time.setWall(1'790'700'000); // 30 September 2026, 00:40
    prepare(player);
    give(Diamonds, 5000);
    player.pay(Diamonds, 4000);
    keep();
    // Each diamond spent during the holiday gives one point.
    EXPECT_EQ(player.has(FestivalPoints), 4000);
    const Value offers = ask(CLI_MEIRI_XIANSHI_LOAD_GUOQING)["GuoQingXianShi"]["List"];
    ASSERT_EQ(offers.size(), 10U);
    const Value key = offers.keysById()[3], row = player.tables("library_gq", offers[key]["id"]);
    EXPECT_EQ(result(CLI_MEIRI_XIANSHI_BUY_GUOQING, {{"id", key}}), REFUSED) << "one of three is to be chosen";
    EXPECT_EQ(result(CLI_MEIRI_XIANSHI_BUY_GUOQING, {{"id", key}, {"itemId", row["item2id"]}}), DONE);
    // The balance falls by one price only, so the refused attempt without a chosen item cost
    // nothing.
    EXPECT_EQ(player.has(FestivalPoints), 4000 - row["present"].number());
    EXPECT_EQ(result(CLI_LEIJI_DENGLU_LINGQU, {{"type", 2}, {"id", "25001"}}), DONE);
}

// Insurance needs a VIP level and can be bought once. It then pays for levels that the role has
// reached, and for tiers that were reached and lost again.
TEST_F(Fair, InsuranceReturnsItsPriceWithTheLevels)
{
    give(Diamonds, 3000);
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "15"}}), REFUSED) << "not insured";
    EXPECT_EQ(result(CLI_BAOXIAN_BUY), REFUSED) << "not with this VIP level";
    player.buff()["Vip"].set("Lev", 3);
    keep();
    // The number is compared with its value before the purchase, as it need not start at 0.
    const double others = ask(CLI_QUAN_MING_KUANG_HUAN)["num"].number();
    EXPECT_EQ(result(CLI_BAOXIAN_BUY), DONE);
    EXPECT_EQ(result(CLI_BAOXIAN_BUY), REFUSED);
    EXPECT_EQ(ask(CLI_QUAN_MING_KUANG_HUAN)["num"].number(), others + 1);
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "20"}}), DONE);
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "20"}}), REFUSED);
    EXPECT_EQ(result(CLI_BAOXIAN_FANLI, {{"id", "25"}}), REFUSED);
    // Who stands on his best tier has lost nothing.
    player.buff()["BaoXian"].set("LastJieWei", 16);
    player.role().set("JieWei", 16);
    keep();
    EXPECT_EQ(result(CLI_BAOXIAN_BAOZHANG, {{"id", "1"}}), REFUSED);
    // The tier falls from 16 to 12 while `LastJieWei` stays at 16. This difference is the loss
    // that the insurance covers, so goal 2 is now paid.
    player.role().set("JieWei", 12);
    keep();
    EXPECT_EQ(result(CLI_BAOXIAN_BAOZHANG, {{"id", "2"}}), DONE);
    EXPECT_EQ(result(CLI_BAOXIAN_BAOZHANG, {{"id", "3"}}), REFUSED) << "he was never there";
    later(45);
    // Counted after the visit on day 46, so letters from that visit do not matter. The levels up
    // to 50 are gained after the end and must not bring another one.
    const std::size_t before = letters();
    reach(50);
    later(1);
    EXPECT_EQ(letters(), before) << "it has ended";
}

// Goals open day by day, and day 7 is the last one for claims. The visits fall on days 1, 2, 7 and
// 8; on the eighth a claim is refused, and what was reached but not claimed comes by letter.
TEST_F(Fair, TheGrowthBookPaysForSevenDays)
{
    const auto claim = [&](int goal) { return result(CLI_CHENG_ZHANG_BAO_DIAN_LINGQU, {{"id", std::to_string(goal)}}); };
    EXPECT_EQ(claim(1), DONE) << "level 8";
    EXPECT_EQ(claim(1), REFUSED);
    EXPECT_EQ(claim(2), REFUSED) << "nobody is with him";
    EXPECT_EQ(claim(16), REFUSED) << "level 19, but that is tomorrow's";
    EXPECT_EQ(claim(15), REFUSED) << "it costs 200";
    give(Diamonds, 1000);
    const double had = player.has(Diamonds);
    // Goal 14 is a purchase that can be repeated: three times 60 diamonds make 180, and the
    // refused fourth costs nothing.
    for (int times = 0; times < 3; ++times)
        EXPECT_EQ(claim(14), DONE);
    EXPECT_EQ(claim(14), REFUSED) << "three of them";
    EXPECT_EQ(had - player.has(Diamonds), 180);
    later(1);
    EXPECT_EQ(claim(16), DONE);
    // The ten packs are drawn on day 2 but paid for on day 7 by goal 92, so deeds count before
    // their goal opens.
    player.did(Deed::DrawCards, 10, 4);
    player.buff()["JingJiChang"].set("ZhanDouCount", 5);
    keep();
    EXPECT_EQ(claim(18), DONE) << "five fights";
    later(5);
    EXPECT_EQ(claim(92), DONE) << "ten packs";
    later(1);
    EXPECT_EQ(claim(6), REFUSED) << "it is over";
    const auto sent = letter("成长宝典奖励");
    EXPECT_FALSE(sent.empty()) << "what he had reached besides";
    later(1);
    EXPECT_EQ(letter("成长宝典奖励"), sent);
}

TEST_F(Fair, ClientsFetchWhatHasChanged)
{
    const Value hashes = ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}})["ActivityHash"];
    EXPECT_TRUE(hashes.has("0") && hashes.has("2") && !hashes.has("25"));
    // Drops earlier pushes, so that the two counted below come from this request.
    pushes.clear();
    // The reply itself answers the first id, 2. The others follow as pushes in the order of the
    // request, first 0 and then 9.
    const Value first = ask(CLI_ACTIVITY_UPDATE, {{"id", Value::list({2, 0, 9})}});
    keep();
    EXPECT_EQ(first["hash"], hashes["2"]);
    EXPECT_EQ(first["value"], player.tables("activity2"));
    ASSERT_EQ(pushes.size(), 2U);
    EXPECT_EQ(pushes[0]["hash"], hashes["0"]);
    EXPECT_EQ(pushes[1]["hash"].view(), "") << "there is none";
}
