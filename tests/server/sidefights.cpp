#include "tests/server/playing.h"

namespace server {

struct SideFights : Playing {
    SideFights() { reach(60); }
};

TEST_F(SideFights, TheTempleIsClimbedUntilTheDaysAttemptsAreLost)
{
    beginDay(player);
    const Value state = player.buff()["LongMianShenDian"];
    const auto attempts = state["TiaoZhanCount"].integer();
    ASSERT_GT(attempts, 0);
    const double coins = player.has(DragonCoins);
    Value flag = ask(CLI_LMSD_START, {{"money", 0}, {"SkillBuff", Value::list()}})["flag"];
    EXPECT_NE(ask(CLI_LMSD_END, {{"win", 1}, {"flag", "made up"}})["result"].integer(), DONE);
    EXPECT_EQ(ask(CLI_LMSD_END, {{"win", 1}, {"flag", flag}})["LMSD"]["CurrLayer"].integer(), 1);
    EXPECT_GT(player.has(DragonCoins), coins);
    for (auto left = attempts; left > 0; --left) {
        flag = ask(CLI_LMSD_START, {{"money", 0}})["flag"];
        EXPECT_EQ(ask(CLI_LMSD_END, {{"win", 0}, {"flag", flag}})["LMSD"]["TiaoZhanCount"].integer(), left - 1);
    }
    EXPECT_NE(ask(CLI_LMSD_START, {{"money", 0}})["result"].integer(), DONE);
    EXPECT_NE(ask(CLI_LMSD_START, {{"money", 0}, {"SkillBuff", Value::list({7})}})["result"].integer(), DONE) << "a blessing that no floor offers";
}

TEST_F(SideFights, ABeatenEncounterPaysOnce)
{
    const Value events = realm.tables("archaeologyEvent");
    std::int64_t event = 0;
    for (const Value& row : events.items())
        if (row["eventClass"].integer() == 1)
            event = row["id"].id();
    player.buff()["KaoGu"].set("QiYu", Value::record({{"9", Value::record({{"id", event}, {"Die", 0}})}}));
    EXPECT_NE(ask(CLI_QIYU_ZHANDOU, {{"key", "9"}, {"die", 1}})["result"].integer(), DONE) << "never begun";
    player.buff()["KaoGu"].set("QiYu", Value::record({{"9", Value::record({{"id", event}, {"Die", 0}})}}));
    EXPECT_EQ(ask(CLI_QIYU_ZHANDOU_START, {{"key", "9"}})["result"].integer(), DONE);
    EXPECT_FALSE(ask(CLI_QIYU_ZHANDOU, {{"key", "9"}, {"die", 1}})["props"].empty());
    EXPECT_NE(ask(CLI_QIYU_ZHANDOU_START, {{"key", "9"}})["result"].integer(), DONE);
}

} // namespace server
