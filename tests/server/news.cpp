#include "rules/commands.h"
#include "tests/server/servertest.h"

#include "server/features/news.h"
#include "server/realm.h"

#include <algorithm>

namespace server {

struct News : ServerTest {
    void passSeconds(double seconds)
    {
        time.advance(seconds);
        realm.runDueEvents();
        realm.saveChanges();
    }
};

TEST_F(News, TheTownSendsNewsWhenNothingElseHappens)
{
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    std::vector<std::string> lines;
    for (int times = 0; times < 60; ++times) {
        passSeconds(4 * 60);
        for (const Value& push : pushes.items())
            if (push["cmd"].integer() == CLI_SYSTEM_GUANGBO && push["type"].integer() == 1)
                lines.push_back(push["mess"].text());
        pushes.clear();
    }
    EXPECT_GT(lines.size(), 5u);
    EXPECT_EQ(std::ranges::adjacent_find(lines), lines.end()) << "the town must not repeat its last news";
    for (const std::string& line : lines)
        EXPECT_TRUE(!line.empty() && line.find('{') == line.npos) << line;
}

} // namespace server
