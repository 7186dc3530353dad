#include "server/features/guild.h"
#include "server/features/players.h"
#include "tests/server/playing.h"

#include <set>

namespace server {

struct Guilds : Playing {};

TEST_F(Guilds, AreThereFromTheFirstDayOnAndLiveOnByThemselves)
{
    std::set<std::int64_t> inOne;
    for (const Guild& guild : allGuilds(realm)) {
        EXPECT_TRUE(guild.member(guild.leader()).isRecord()) << guild.name();
        for (const std::int64_t id : guild.members()) {
            EXPECT_GE(realm.people.levelOf(id), 17);
            EXPECT_TRUE(inOne.insert(id).second) << "in two guilds";
        }
    }
    const Guild guild = allGuilds(realm)[0];
    const auto level = guild.level();
    const double dkp = guild.member(guild.leader())["DKP"].number();
    Player& leader = *realm.find(guild.leader());
    EXPECT_EQ(publicRecord(leader)["GongHuiName"].text(), guild.name());
    EXPECT_EQ(briefRecord(leader)["GongHuiId"].id(), guild.id());

    time.advance(14 * 86400);
    findGuild(realm, guild.id());
    EXPECT_GT(guild.level(), level);
    EXPECT_GT(guild.member(guild.leader())["DKP"].number(), dkp);

    reach(20);
    const Value board = ask(CLI_LOAD_PAIHANG, {{"type", 2}})["data"];
    EXPECT_EQ(board.size(), 40u);
    EXPECT_EQ(board[0]["gonghui_id"].id(), allGuilds(realm)[0].id());
}

// Whoever asks every few seconds sees the same as somebody who comes back after a day.
TEST_F(Guilds, LiveTheSameHoweverOftenTheyAreLookedAt)
{
    const Guild guild = allGuilds(realm)[0];
    const Value before = guild.record.clone();
    const auto dayLater = [&](int steps) {
        for (int step = 0; step < steps; ++step) {
            time.advance(86400.0 / steps);
            findGuild(realm, guild.id());
        }
        const Value after = guild.record.clone();
        guild.record.clear();
        for (const auto& [field, value] : before.fields())
            guild.record.set(field, value.clone());
        time.advance(-86400);
        return after;
    };
    EXPECT_EQ(dayLater(1), dayLater(100));
}

} // namespace server
