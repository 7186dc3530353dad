#include "tests/server/playing.h"

namespace server {

struct Summoning : Playing {
    const Value book = player.tables("newsummonbook", 5);
    const double needed = book["herofragmentnum"].number();
    std::int64_t call() { return ask(CLI_TUJIAN_CALL_ROLE, {{"id", book["heroid"]}})["result"].integer(-1); }
};

TEST_F(Summoning, CallsAHeroOnceForHisShards)
{
    give(book["herofragment"], needed - 1);
    EXPECT_EQ(call(), REFUSED);
    give(book["herofragment"], needed + 1);
    EXPECT_EQ(call(), DONE);
    EXPECT_EQ(player.has(book["herofragment"]), needed);
    const Value hero = told(CLI_ADD_ROLE)["data"];
    EXPECT_EQ(hero["id"], book["heroid"]);
    EXPECT_EQ(call(), REFUSED) << "he is there";
    EXPECT_EQ(player.has(book["herofragment"]), needed);
    EXPECT_EQ(ask(CLI_TUJIAN_CALL_ROLE, {{"id", 400}})["result"].integer(), REFUSED) << "not in the book";

    EXPECT_EQ(ask(CLI_TUJIAN_CANCEL_NEW_FLAG, {{"type", 0}, {"uid", hero["uid"]}})["result"].integer(), DONE);
    EXPECT_EQ(player.hero(hero["uid"])["IsNew"].integer(), 0);
}

} // namespace server
