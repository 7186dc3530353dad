/*
 * Checks that an encounter pays its reward only if a request has begun the fight, and that a
 * beaten one cannot be begun again.
 */
#include "tests/server/playing.h"

namespace server {

struct SideFights : Playing {
    SideFights() { reach(60); }
};

TEST_F(SideFights, ABeatenEncounterPaysOnce)
{
    const Value events = realm.tables("archaeologyEvent");
    std::int64_t event = 0;
    for (const Value& row : events.items())
        if (row["eventClass"].integer() == 1)
            event = row["id"].id();
    player.buff()["KaoGu"].set("QiYu", Value::record({{"9", Value::record({{"id", event}, {"Die", 0}})}}));
    EXPECT_NE(ask(CLI_QIYU_ZHANDOU, {{"key", "9"}, {"die", 1}})["result"].integer(), DONE) << "never begun";
    // Put in place again, because it was set directly and not saved, and a refused request undoes
    // such changes.
    player.buff()["KaoGu"].set("QiYu", Value::record({{"9", Value::record({{"id", event}, {"Die", 0}})}}));
    EXPECT_EQ(ask(CLI_QIYU_ZHANDOU_START, {{"key", "9"}})["result"].integer(), DONE);
    EXPECT_FALSE(ask(CLI_QIYU_ZHANDOU, {{"key", "9"}, {"die", 1}})["props"].empty());
    EXPECT_NE(ask(CLI_QIYU_ZHANDOU_START, {{"key", "9"}})["result"].integer(), DONE);
}

} // namespace server
