#include "server/features/players.h"
#include "server/strength.h"
#include "tests/server/servertest.h"

#include "rules/commands.h"

#include <set>

namespace server {

struct TheWorld : ServerTest {};

TEST_F(TheWorld, HasSimulatedPlayersOfAllLevelsWhoGrowSlowly)
{
    const auto tenth = [this] {
        std::set<std::int64_t> tenths;
        for (const auto id : realm.population.all())
            tenths.insert((realm.population.levelOf(id) - 1) / 10);
        return tenths;
    };
    EXPECT_EQ(tenth().size(), 6u);
    const auto sum = [this] {
        std::int64_t all = 0;
        for (const auto id : realm.population.all())
            all += realm.population.levelOf(id);
        return all;
    };
    const auto before = sum();
    time.advance(300 * 86400);
    EXPECT_EQ(tenth().size(), 6u) << "there are still simulated players in each range of ten levels";
    EXPECT_GT(sum(), before);
    EXPECT_LE(sum(), 60 * static_cast<std::int64_t>(realm.population.all().size()));
}

TEST_F(TheWorld, ItsStrongestPlayersKeepGettingStronger)
{
    const auto strongest = [this] {
        double most = 0;
        for (const auto id : realm.population.all())
            most = std::max(most, realm.population.strengthOf(id));
        saveChanges();
        return most;
    };
    const double before = strongest();
    time.advance(31 * 86400);
    EXPECT_GT(strongest(), 1.4 * before);
}

TEST_F(TheWorld, ShowsSimulatedPlayersLikeRealOnes)
{
    double last = 0;
    for (const std::int64_t wanted : {10, 30, 55}) {
        std::int64_t id = 0;
        for (const auto one : realm.population.all())
            if (std::abs(realm.population.levelOf(one) - wanted) <= 1)
                id = one;
        const Value card = ask(CLI_GET_PLAYER_INFO, {{"dstId", id}});
        ASSERT_EQ(card["result"].integer(), DONE);
        EXPECT_EQ(card["playerId"].id(), id);
        EXPECT_GE(card["PVPEmabattleData"].size(), 3u);
        EXPECT_EQ(card["PVPEmabattleData"][0]["RoleType"], card["PVPEmabattleData"][0]["id"]) << "otherwise the hero would not join the battle";
        EXPECT_GT(card["LastMissionId"].integer(), 10100);
        EXPECT_GT(card["ZhanDouLi"].number(), last) << "players of a higher level are stronger";
        EXPECT_EQ(card["ZhanDouLi"].number(), realm.population.strengthOf(id));
        last = card["ZhanDouLi"].number();
    }
    EXPECT_NE(ask(CLI_GET_PLAYER_INFO, {{"dstId", 900'000'999}})["result"].integer(), DONE);
}

TEST_F(TheWorld, SavesChangesToSimulatedPlayers)
{
    const auto id = realm.population.all()[3];
    realm.find(id)->role().set("RongYu", 77);
    saveChanges();
    time.advance(3 * 86400);
    EXPECT_EQ(realm.find(id)->role()["RongYu"].integer(), 77);
    EXPECT_EQ(realm.accounts.roles().size(), 1u) << "simulated players are no accounts that could log in";
}

TEST_F(TheWorld, RemembersTheLineUpThatAPlayerUsesInStages)
{
    const Value hero = player.addHero(31004)["uid"];
    saveChanges();
    ASSERT_EQ(ask(CLI_MISSION_START, {{"missionId", 10101}, {"mercenaryList", Value::list({hero})}})["result"].integer(), DONE);
    const Value card = publicRecord(player);
    ASSERT_EQ(card["PVEEmabattleData"].size(), 1u);
    EXPECT_EQ(card["PVPEmabattleData"][0]["id"].integer(), 31004) << "the line-up for the arena begins with the same heroes";
}

} // namespace server
