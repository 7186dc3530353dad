#include "tests/server/playing.h"

#include "server/features/news.h"
#include "server/realm.h"

namespace server {

struct News : Playing {
    Value last() const { return told(CLI_SYSTEM_GUANGBO); }
    void pass(double seconds)
    {
        time.advance(seconds);
        realm.passTime();
        realm.settle();
    }
};

TEST_F(News, ComeFromTheTownWhenNothingElseHappens)
{
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    pass(4 * 60);
    const Value line = last();
    EXPECT_EQ(line["type"].integer(), 1);
    EXPECT_FALSE(line["mess"].view().empty());
    EXPECT_EQ(line["mess"].view().find('{'), std::string_view::npos);
}

} // namespace server
