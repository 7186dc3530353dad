/*
 * Checks how letters to players are sent, kept, sent again and dropped. Letters go in directly
 * through sendMail or sendEventLetter, or arise when time passes, and the results are read from
 * replies to requests, from pushes or from the player's record. A test that sends letters itself
 * calls saveChanges before it looks at a push or asks for the list. The clock moves only by
 * time.advance, so the tests can jump over days and years, and the order of these jumps matters.
 */
#include "server/features/mail.h"
#include "tests/server/servertest.h"

#include "base/json.h"
#include "rules/commands.h"
#include "rules/timeutil.h"

namespace server {

using Mail = ServerTest;

TEST_F(Mail, ALetterStaysUntilItsGiftIsTaken)
{
    // Gifts can be given as records with id and count, as here, or as pairs of id and count, as in
    // the next test.
    sendMail(player, "你好", "一点心意", Value::list({Value::record({{"id", Gold}, {"count", 500}})}));
    sendMail(player, "只是问好", "路上小心");
    saveChanges();
    EXPECT_EQ(ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"].size(), 2u);
    // One second more than two days. The letter without a gift is then past its time, while the
    // one with 500 gold is still listed.
    time.advance(2 * 86400 + 1);
    EXPECT_EQ(ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"].size(), 1u)
        << "the letter without a gift must not come again, because devices have deleted it and would show it as new";
    const Value mail = ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"][0];
    const double gold = player.amountOf(Gold);
    // The attach text goes back just as the list delivered it, so the request names both the
    // letter and its gift.
    EXPECT_EQ(ask(CLI_PICK_UP_FUJIAN, {{"id", mail["id"]}, {"attach", mail["attach"]}})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold + 500);
    EXPECT_EQ(ask(CLI_PICK_UP_FUJIAN, {{"id", mail["id"]}, {"attach", mail["attach"]}})["result"].integer(), 2)
        << "with this result, the device deletes the letter";
    EXPECT_TRUE(ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"].empty());
}

TEST_F(Mail, ManyGiftsAreSplitIntoLettersOfFive)
{
    Value gifts = Value::list();
    // The counts 1 to 7 make the order visible: the first letter takes the counts 1 to 5, and the
    // second is left with 6 and 7.
    for (int count = 1; count <= 7; ++count)
        gifts.push(Value::list({Gold, count}));
    sendMail(player, "拍卖成功", "", gifts);
    saveChanges();
    const Value letters = lastPush(CLI_LOAD_MAIL_LIST)["data"];
    ASSERT_EQ(letters.size(), 2u);
    EXPECT_EQ(base::readJson(letters[0]["attach"].text()).value.size(), 5u);
    EXPECT_EQ(letters[1]["attach"].text(), R"([{"id":48,"count":6},{"id":48,"count":7}])");
    sendMail(player, "又一封", "");
    saveChanges();
    EXPECT_EQ(lastPush(CLI_LOAD_MAIL_LIST)["data"].size(), 3u)
        << "all letters are sent again until the device has confirmed them";
    // The request confirms the three letters so far, two with gifts and one without. The next push
    // therefore holds just the fourth.
    ask(CLI_LOAD_MAIL_LIST, {{"begin", 3}});
    sendMail(player, "再一封", "");
    saveChanges();
    EXPECT_EQ(lastPush(CLI_LOAD_MAIL_LIST)["data"].size(), 1u);
}

TEST_F(Mail, TextsOfLettersFitTheOccasion)
{
    const auto letter = [this](const char* event, std::initializer_list<Value::Entry> fields) {
        sendEventLetter(player, event, Value::record(fields));
        saveChanges();
        // "begin" is the number of the last letter the device knows, and the list starts after it.
        // With last - 1, data[0] is the letter that was just sent, not an older one.
        return ask(CLI_LOAD_MAIL_LIST, {{"begin", player.record["Mails"]["last"].number() - 1}})["data"][0]["content"].text();
    };
    EXPECT_TRUE(letter("bossRank", {{"boss", 2}, {"rank", 7}}).starts_with("测试勇者：\n第7名。"));
    EXPECT_NE(letter("bossRank", {{"boss", 2}, {"rank", 1}}), letter("bossRank", {{"boss", 2}, {"rank", 2}}));
    EXPECT_NE(letter("bossRank", {{"boss", 2}, {"rank", 5000}}).find("5000"), std::string::npos)
        << "there is a text for every rank, however low";
    EXPECT_EQ(letter("season", {{"tier", 0}, {"rank", 0}}).find("第0名"), std::string::npos)
        << "legends below the first hundred have no rank";
}

TEST_F(Mail, NewAndReturningPlayersGetALetter)
{
    // Selecting the role is what counts as a visit. The titles are joined in the order of the
    // list, so one comparison checks their number, order and text.
    const auto titles = [this] {
        ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
        std::string all;
        for (const Value& mail : player.record["Mails"]["list"].items())
            all += mail["title"].text() + " ";
        return all;
    };
    EXPECT_EQ(titles(), "灯灵的第一封信 ");
    time.advance(86400);
    EXPECT_EQ(titles(), "灯灵的第一封信 ");
    // For seven days the role is looked up but not selected. The letter to returning players must
    // still come, so a lookup must not count as a visit.
    for (int day = 0; day < 7; ++day) {
        time.advance(86400);
        realm.find(player.record["UserID"].id()); // the server also uses the roles of players who are away
    }
    EXPECT_EQ(titles(), "灯灵的第一封信 活动奖励补发 灯还亮着 ");
    // 1 + 7 + 22 days make 30 days since the first letter, so the letter for the full month is due
    // together with those for another absence.
    time.advance(22 * 86400);
    EXPECT_EQ(titles(), "灯灵的第一封信 活动奖励补发 灯还亮着 活动奖励补发 满月快乐 灯还亮着 ");
}

TEST_F(Mail, AnniversariesAreOnTheDateOfTheFirstDay)
{
    constexpr auto date = TimeUtil::startOfDate;
    // The calendar date decides, not a number of days. Someone who began on 29 February has the
    // anniversary on 1 March in 2029 and on 29 February in the leap year 2032. The last case also
    // jumps over the anniversaries of 2030 and 2031 and still expects one letter, so missed ones
    // are not made up for.
    const struct {
        double firstDay, today;
        int letters;
    } cases[] = {
        {date(2025, 12, 22), date(2026, 12, 22), 1},
        {date(2025, 12, 22), date(2028, 12, 21), 0}, // 3 * 365 days, because 2028 has a leap day
        {date(2025, 12, 22), date(2028, 12, 22), 1},
        {date(2028, 2, 29), date(2029, 2, 28), 0},
        {date(2028, 2, 29), date(2029, 3, 1), 1},
        {date(2028, 2, 29), date(2032, 2, 29), 1},
    };
    bringUpToDate(player);
    for (const auto& [firstDay, today, letters] : cases) {
        player.record["Mails"].set("since", Clock::dayOf(firstDay));
        // Without this, birthday letters of the cases before would be counted again.
        player.record["Mails"].set("list", Value::record());
        // The clock moves by the difference, so the cases must stay sorted by "today". An earlier
        // date would need a step back in time.
        time.advance(today - player.clock.now());
        bringUpToDate(player);
        int found = 0;
        for (const Value& letter : player.record["Mails"]["list"].items())
            found += letter["title"].view() == "生日快乐";
        EXPECT_EQ(found, letters) << TimeUtil::fmtTime(firstDay, 2) << " " << TimeUtil::fmtTime(today, 2);
    }
}

TEST_F(Mail, SimulatedPlayersGetNoMail)
{
    const auto simulatedPlayer = [this] { return realm.find(realm.population.all()[3]); };
    // Simulates a record of an older version, which had saved letters for simulated players.
    simulatedPlayer()->record.set("Mails", Value::record({{"last", 500}}));
    simulatedPlayer()->record.set("version", 9);
    saveChanges();
    time.advance(86400);
    sendMail(*simulatedPlayer(), "你好", "一点心意", Value::list({Value::list({Gold, 500})}));
    saveChanges();
    // This covers two things: the letters that the old record held are gone, and the letter sent
    // above has not created a new list.
    EXPECT_TRUE(simulatedPlayer()->record["Mails"].missing());
}

} // namespace server
