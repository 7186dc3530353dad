/*
 * Watches the simulated players of the realm while the clock moves forward by days or months, and
 * compares their levels and strength over time. It also asks for them as a client would, to see
 * that their public data matches what the population reports. The last tests cover changes saved
 * to such a player and the line-up that a real player's public record shows.
 */
#include "server/features/players.h"
#include "server/strength.h"
#include "tests/server/servertest.h"

#include "rules/commands.h"

#include <map>
#include <set>

namespace server {

struct SimulatedPopulation : ServerTest {};

TEST_F(SimulatedPopulation, HasSimulatedPlayersOfAllLevelsWhoGrowSlowly)
{
    const auto levelRanges = [this] {
        std::set<std::int64_t> ranges;
        for (const auto id : realm.population.all())
            ranges.insert((realm.population.levelOf(id) - 1) / 10);
        return ranges;
    };
    EXPECT_EQ(levelRanges().size(), 6u);
    const auto sumOfLevels = [this] {
        std::int64_t all = 0;
        for (const auto id : realm.population.all())
            all += realm.population.levelOf(id);
        return all;
    };
    const auto before = sumOfLevels();
    time.advance(300 * 86400);
    EXPECT_EQ(levelRanges().size(), 6u) << "there are still simulated players in each range of ten levels";
    EXPECT_GT(sumOfLevels(), before);
    // Limits the average level to 60. The cast keeps the product signed, like the sum.
    EXPECT_LE(sumOfLevels(), 60 * static_cast<std::int64_t>(realm.population.all().size()));
}

TEST_F(SimulatedPopulation, ItsStrongestPlayersKeepGettingStronger)
{
    const auto strongest = [this] {
        double maximum = 0;
        for (const auto id : realm.population.all())
            maximum = std::max(maximum, realm.population.strengthOf(id));
        saveChanges();
        return maximum;
    };
    const double before = strongest();
    time.advance(31 * 86400);
    EXPECT_GT(strongest(), 1.4 * before);
}

TEST_F(SimulatedPopulation, PlayersNeverBecomeWeakerOrMuchStrongerInADay)
{
    std::vector<std::int64_t> strong;
    // The group is chosen once, on the first day, so the same players are followed even as their
    // levels change.
    for (const auto id : realm.population.all())
        if (realm.population.levelOf(id) >= 50)
            strong.push_back(id);
    std::map<std::int64_t, double> before;
    // The clock moves after each pass, so every pass sees the next day. The stored strength is
    // replaced each time, and the limits apply to one day's growth, not to the sum of all days.
    for (int day = 0; day < 90; ++day, time.advance(86400)) {
        for (const auto id : strong) {
            const double strength = realm.population.strengthOf(id);
            // The first pass only fills the map, as there is no earlier day to compare with.
            if (day > 0) {
                EXPECT_GE(strength, before[id]) << id << " on day " << day;
                EXPECT_LT(strength, 1.3 * before[id]) << id << " on day " << day;
            }
            before[id] = strength;
        }
        saveChanges();
    }
}

TEST_F(SimulatedPopulation, ShowsSimulatedPlayersLikeRealOnes)
{
    double last = 0;
    // The levels must rise, because each player has to be stronger than the one before.
    for (const std::int64_t wanted : {10, 30, 55}) {
        std::int64_t id = 0;
        // Takes the last player within one level of the wanted one, since an exact match may not
        // exist.
        for (const auto candidate : realm.population.all())
            if (std::abs(realm.population.levelOf(candidate) - wanted) <= 1)
                id = candidate;
        const Value info = ask(CLI_GET_PLAYER_INFO, {{"dstId", id}});
        ASSERT_EQ(info["result"].integer(), DONE);
        EXPECT_EQ(info["playerId"].id(), id);
        EXPECT_GE(info["PVPEmabattleData"].size(), 3u);
        EXPECT_EQ(info["PVPEmabattleData"][0]["RoleType"], info["PVPEmabattleData"][0]["id"])
            << "otherwise the hero would not join the battle";
        EXPECT_GT(info["LastMissionId"].integer(), 10100);
        EXPECT_GT(info["ZhanDouLi"].number(), last) << "players of a higher level are stronger";
        EXPECT_EQ(info["ZhanDouLi"].number(), realm.population.strengthOf(id));
        last = info["ZhanDouLi"].number();
    }
    EXPECT_NE(ask(CLI_GET_PLAYER_INFO, {{"dstId", 900'000'999}})["result"].integer(), DONE);
}

TEST_F(SimulatedPopulation, SavesChangesToSimulatedPlayers)
{
    const auto id = realm.population.all()[3];
    // The player is looked up anew for each access, so the value read three days later comes from
    // what the realm kept.
    realm.find(id)->role().set("RongYu", 77);
    saveChanges();
    time.advance(3 * 86400);
    EXPECT_EQ(realm.find(id)->role()["RongYu"].integer(), 77);
    EXPECT_EQ(realm.accounts.roles().size(), 1u) << "simulated players are no accounts that could log in";
}

TEST_F(SimulatedPopulation, RemembersTheLineUpThatAPlayerUsesInStages)
{
    // The request names heroes by their uid, which belongs to this one copy. The public record
    // below shows the id of the hero instead.
    const Value hero = player.addHero(31004)["uid"];
    saveChanges();
    const Value start = ask(CLI_MISSION_START, {{"missionId", 10101}, {"mercenaryList", Value::list({hero})}});
    ASSERT_EQ(start["result"].integer(), DONE);
    const Value info = publicRecord(player);
    ASSERT_EQ(info["PVEEmabattleData"].size(), 1u);
    EXPECT_EQ(info["PVPEmabattleData"][0]["id"].integer(), 31004)
        << "the line-up for the arena begins with the same heroes";
}

} // namespace server
