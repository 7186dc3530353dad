/*
 * Checks the news that is broadcast to players: which successes and events are reported, with
 * which text, and that a success is not announced twice. Tests cause an event by a request, by a
 * direct call or by letting time pass, and then collect the broadcasts from the fixture's list of
 * pushes. Collecting empties the list, so each look covers what came since the one before. What is
 * expected comes largely from the news table, whose texts contain placeholders in braces.
 */
#include "rules/commands.h"
#include "rules/packs.h"
#include "rules/timeutil.h"
#include "tests/server/servertest.h"

#include "server/features/growth.h"
#include "server/features/guild.h"
#include "server/features/news.h"
#include "server/features/payment.h"
#include "server/features/raids.h"
#include "server/realm.h"

#include <algorithm>
#include <map>
#include <regex>
#include <set>

namespace server {

struct News : ServerTest {
    // The due events run first and the changes are saved after them. Large steps would skip
    // moments in between, so tests that watch for certain hours call this with a few minutes at a
    // time.
    void passSeconds(double seconds)
    {
        time.advance(seconds);
        realm.runDueEvents();
        realm.saveChanges();
    }
    // Returns the texts of all news since the last call. News for which clients have a standard text return the number
    // of this text instead, such as "102".
    std::vector<std::string> takeNews()
    {
        std::vector<std::string> news;
        for (const Value& push : pushes.items())
            if (push["cmd"].integer() == CLI_SYSTEM_GUANGBO)
                news.push_back(push[push["type"].integer() == 1 ? "mess" : "type"].toText());
        // This drops the other pushes too, so lastPush has to be used before the news is taken.
        pushes.clear();
        return news;
    }
    void becomeRich()
    {
        raiseToLevel(60);
        for (const int currency : {Gold, Diamonds, Honour})
            player.give(currency, 1e8);
    }
    void expectDone(Command command, std::initializer_list<Value::Entry> fields)
    {
        // Tests change the player directly before they call this, so the changes are saved ahead
        // of the request.
        saveChanges();
        EXPECT_EQ(ask(command, fields)["result"].integer(), DONE) << command;
    }
    // Sets the quality and stage of a hero, or of the main role (""), and then raises it to the next stage.
    void advance(const std::string& uid, Grade from)
    {
        const Value hero = player.hero(uid);
        hero.set("QualityLv", from.quality);
        hero.set("Stage", from.stage);
        // The player's row names a set of props for the grade he starts from, and exactly this set
        // is given to pay for the step.
        player.give(player.tables("propsSet", gradeRow(player, hero)["propSet_" + gradeName(from)])["props"]);
        expectDone(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", uid}});
    }
    void breakThrough(const std::string& uid)
    {
        // The fragments differ for each role and are looked up in its row. The amounts are far
        // more than one step needs.
        player.give(player.tables("tupo", roleRowOf(player, player.hero(uid))["id"])["tuposuipianid"], 900);
        player.give(70, 9000); // the stones for the step to gold
        expectDone(CLI_TU_PO, {{"uid", uid}});
    }
};

TEST_F(News, TheTownSendsNewsWhenNothingElseHappens)
{
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    std::vector<std::string> lines;
    for (int times = 0; times < 60; ++times) {
        // 60 steps of 4 minutes cover four hours in which the player does nothing.
        passSeconds(4 * 60);
        for (const Value& push : pushes.items())
            if (push["cmd"].integer() == CLI_SYSTEM_GUANGBO && push["type"].integer() == 1)
                lines.push_back(push["mess"].text());
        pushes.clear();
    }
    EXPECT_GT(lines.size(), 5u);
    // Compares neighbours only. A line may return once another has been sent in between.
    EXPECT_EQ(std::ranges::adjacent_find(lines), lines.end()) << "the town must not repeat its last news";
    // A brace that is left over means that a placeholder was not filled in.
    for (const std::string& line : lines)
        EXPECT_TRUE(!line.empty() && line.find('{') == line.npos) << line;
}

TEST_F(News, MealsAreReportedWhenTheyBegin)
{
    // Dinner is moved to an hour within the test's two, so the news can come at the right time
    // only if the hour is read from the table.
    realm.tables("food")["3"].set("starttime", Value::list({19, 30})); // dinner, which usually begins at 18:00
    std::set<std::string> mealLines;
    for (const Value& row : realm.tables("news").items())
        if (row["on"].view() == "town.meal")
            mealLines.insert(row["text"].text());
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    std::set<std::string> times;
    for (int minutes = 0; minutes < 120; minutes += 5) { // from 18:40 on
        realm.sharedRecord("news").set("last", 0); // news about the town needs a time without other news
        passSeconds(300);
        for (const std::string& text : takeNews())
            if (mealLines.contains(text))
                times.insert(TimeUtil::fmtTime(realm.clock.now(), 4));
    }
    ASSERT_FALSE(times.empty());
    EXPECT_GE(*times.begin(), "19:30");
    EXPECT_LT(*times.rbegin(), "19:45");
}

TEST_F(News, EachEventOfTheTableIsReported)
{
    std::set<std::string> news;
    // Adds the latest news to the set for the whole test and also returns it, as a set cannot show
    // whether a text came twice.
    const auto collectNews = [&] {
        const std::vector<std::string> newest = takeNews();
        for (const std::string& text : newest)
            EXPECT_EQ(text.find('{'), text.npos) << text;
        news.insert(newest.begin(), newest.end());
        return newest;
    };
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    becomeRich(); // also finishes achievements
    creditAsPaid(player, player.tables("shangpin", 102004)); // raises the VIP level
    player.addHero(31018);
    for (const int lastStage : {10115, 510112, 5000010}) // of a map by day, by night and in the depths
        player.reportDeed(Deed::ClearStage, 1, lastStage);
    const std::string hero = player.addHero(31001)["uid"].text();
    player.addHeroExp(hero, 1e9);
    // Clears away what the preparations caused, so the counts in the loop belong to its own two
    // steps.
    collectNews();
    // The empty uid stands for the main role. It must cause the same two texts as a hero, but with
    // the flag ZhuJue set.
    for (const std::string& uid : {hero, std::string()}) {
        advance(uid, {3, 3});
        EXPECT_EQ(lastPush(CLI_SYSTEM_GUANGBO)["ZhuJue"].integer(), uid.empty() ? 1 : 0);
        breakThrough(uid);
        EXPECT_EQ(lastPush(CLI_SYSTEM_GUANGBO)["ZhuJue"].integer(), uid.empty() ? 1 : 0);
        const std::vector<std::string> newest = collectNews();
        for (const char* const number : {"115", "116"})
            EXPECT_EQ(std::ranges::count(newest, number), 1) << "hero " << uid << ", text " << number;
    }
    player.buff().ensureRecord("ExtChouKa").set("XingYunCount", 100); // guarantees the hero of the week
    expectDone(CLI_EXT_CHOU_KA_BUY, {});
    expectDone(CLI_HUANHUA_BUY, {{"Rarity", 4}});
    expectDone(CLI_GUSHEN_WAKEUP, {{"id", 1}});
    // One floor below the top, so a single victory completes the temple.
    player.buff()["LongMianShenDian"].set("CurrLayer", player.tables.rule("dragonTempleMaxFloor") - 1);
    const Value climb = ask(CLI_LMSD_START, {{"money", 0}, {"SkillBuff", Value::list()}});
    // The flag from the start has to be returned, as it ties the result to this climb.
    expectDone(CLI_LMSD_END, {{"win", 1}, {"flag", climb["flag"]}});
    expectDone(CLI_GONGHUI_CREATE, {{"name", "夜航"}});
    // Enough activity to raise the guild's level, which is an event of its own.
    ownGuild(player).addActivity(300);
    constexpr int lastRaidBoss = 1100110;
    RaidBoss(ownGuild(player), lastRaidBoss, realm.clock.now()).applyDamage(1, 1e12, realm.clock.now());
    player.give(410, 1);
    expectDone(CLI_HONG_BAO_CREATE, {{"id", 410}});

    collectNews();
    // From here on, the news is also about simulated players, and must not hide that the player's is missing.
    const std::set<std::string> playersNews = news;
    const auto passMinutes = [&](int minutes) {
        for (int passed = 0; passed < minutes; passed += 5) {
            passSeconds(300);
            collectNews();
        }
    };
    // The test starts at 18:40, and 150 minutes later it is 21:10.
    passMinutes(150); // until 21:10, when a world boss is there
    realm.sharedRecord("worldBoss")["1"].set("Hp", 1e15); // so that it leaves undefeated
    // A whole week, so that events bound to a day of the week get their turn as well.
    passMinutes(7 * 24 * 60);
    // For these events clients know a text by its number, so the table's own text is not sent and
    // the number is looked for instead. Both kinds of breakthrough share 116.
    const std::map<std::string, std::string> standardTexts{{"vip", "100"}, {"hero.hot", "101"}, {"hero", "102"},
        {"achievement", "103"}, {"place", "104"}, {"place.night", "105"}, {"place.deep", "106"}, {"outfit", "107"},
        {"boss.fell", "108"}, {"temple", "109"}, {"guild.level", "110"}, {"advance.hero", "115"},
        {"breakthrough", "116"}, {"breakthrough.hero", "116"}};
    const auto isStandardTextSent = [&](const std::string& event) {
        // The defeat of a world boss may be found in the news of the following week. The other
        // numbers must come from the player's own actions, since simulated players could cause the
        // same ones later.
        return (event == "boss.fell" ? news : playersNews).contains(standardTexts.at(event));
    };
    std::map<std::string, bool> isReported;
    for (const Value& row : realm.tables("news").items()) {
        const std::string event = row["on"].text();
        // Turns a text of the table into a pattern in which each placeholder matches one or more
        // characters: "{name} wins" becomes ".+ wins". The whole line has to match.
        const std::regex line(std::regex_replace(row["text"].text(), std::regex("\\{\\w+\\}"), ".+"));
        // An event can have several rows with different texts. It counts as reported as soon as
        // one of them was seen.
        isReported[event] |= standardTexts.contains(event)
            ? isStandardTextSent(event)
            : std::ranges::any_of(news, [&](const std::string& text) { return std::regex_match(text, line); });
    }
    for (const auto& [event, wasReported] : isReported)
        EXPECT_TRUE(wasReported) << event;
}

TEST_F(News, TheSameSuccessIsReportedOnlyOnce)
{
    becomeRich();
    const auto countNews = [this](const char* number) { return std::ranges::count(takeNews(), number); };
    // The second round buys the same outfit again after it has expired. The purchase succeeds, but
    // it is no longer news.
    for (const int expected : {1, 0}) {
        expectDone(CLI_HUANHUA_BUY, {{"Rarity", 2}});
        EXPECT_EQ(countNews("107"), expected);
        expectDone(CLI_HUANHUA_SELECT, {{"Rarity", 1}});
        expectDone(CLI_HUANHUA_SELECT, {{"Rarity", 2}});
        EXPECT_NE(ask(CLI_HUANHUA_BUY, {{"Rarity", 2}})["result"].integer(), DONE);
        EXPECT_EQ(countNews("107"), 0);
        time.advance(8 * 86400); // the outfit has expired then
    }
    const std::string hero = player.addHero(31001)["uid"].text();
    player.addHeroExp(hero, 1e9);
    // Advancing from 3,3 and from 4,4 is news, while 2,2 and 4,1 bring none. The last pair puts
    // the hero back to 3,3 and repeats a step that was already reported, so it must stay silent.
    for (const auto& [from, expected] :
        {std::pair<Grade, int>{{2, 2}, 0}, {{3, 3}, 1}, {{4, 1}, 0}, {{4, 4}, 1}, {{3, 3}, 0}}) {
        advance(hero, from);
        EXPECT_EQ(countNews("115"), expected) << gradeName(from);
    }
}

TEST_F(News, TheHeroOfTheWeekIsReportedWithItsPack)
{
    becomeRich();
    // Asks the clock anew each time, because the loop below moves it on by weeks until the hero is
    // rare enough.
    const auto heroOfTheWeek = [this] {
        return player.tables("orangePackWeeklyHotSale", packs::weeklyPackRow(realm.clock.now()))["ensure"];
    };
    while (player.tables("rolelist", heroOfTheWeek())["rarity"].integer() < 3) // others are only reported with the pack
        time.advance(7 * 86400);
    player.buff()["Vip"].set("Lev", 3);
    for (const int expected : {1, 0}) {
        player.buff().ensureRecord("ExtChouKa").set("XingYunCount", 100); // guarantees the hero of the week
        // The result is thrown away. It removes news from the preparations and from the round
        // before, so the counts cover this purchase alone.
        takeNews();
        expectDone(CLI_EXT_CHOU_KA_BUY, {});
        const auto news = takeNews();
        // 101 is the text for the hero together with the pack, and 102 the one for a hero alone.
        // The second purchase brings the same hero and must cause neither.
        EXPECT_EQ(std::ranges::count(news, "101"), expected);
        EXPECT_EQ(std::ranges::count(news, "102"), 0) << "the hero must not be reported a second time without the pack";
    }
}

} // namespace server
