/*
 * Checks how deeds move a player's achievements forward and how their rewards are claimed. Deeds
 * reach the player through reportDeed(), addExp(), addHero() or new gold, and change the entries
 * under ChengJiu, which state() reads. Saving sends the changes to the client as pushes, and
 * claim() asks for a reward as a client would. Most conditions come from the achievement table.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Achievements : ServerTest {
    Achievements()
    {
        prepareForClient(player);
        ask(CLI_CHENGJIU_LOAD); // a successful request saves what prepareForClient() has changed
    }
    Value state(int id) { return player.buff()["ChengJiu"][id]; }
    int claim(int id) { return static_cast<int>(ask(CLI_CHENGJIU_LINGQU, {{"id", id}})["result"].integer()); }
};

TEST_F(Achievements, CountDeedsAndGiveTheirRewardOnce)
{
    enum { reachLevel5 = 1101001, defeatTenEnemies = 2204001, defeatTheOverseer = 2201001, overseerId = 10019 };
    // Condition counts down: it starts at 10, and the two kills below leave 8. The overseer counts
    // here as an enemy as well as for his own achievement.
    EXPECT_EQ(state(defeatTenEnemies)["Condition"].number(), 10);
    EXPECT_EQ(claim(reachLevel5), REFUSED);
    player.addExp(player.tables("roleLevel", 5)["exp"].number());
    player.reportDeed(Deed::KillMonster, 1, 10011);
    player.reportDeed(Deed::KillMonster, 1, overseerId);
    // Both kills are reported before this one save, which is why a single update is expected for
    // them.
    realm.saveChanges();
    EXPECT_EQ(state(defeatTenEnemies)["Condition"].number(), 8);
    // The last push may concern any of the changed achievements, so its own id selects the state
    // to compare with.
    EXPECT_EQ(lastPush(CLI_CHENGJIU_UPDATE)["data"]["Finish"].integer(),
        state(static_cast<int>(lastPush(CLI_CHENGJIU_UPDATE)["id"].id()))["Finish"].integer());
    int updates = 0;
    for (const Value& push : pushes.items())
        updates += push["cmd"].integer() == CLI_CHENGJIU_UPDATE && push["id"].id() == defeatTenEnemies;
    EXPECT_EQ(updates, 1) << "all enemies of a battle are reported in one update";
    EXPECT_EQ(state(defeatTheOverseer)["Finish"].integer(), 1);
    EXPECT_EQ(state(defeatTheOverseer)["time"].number(), player.clock.now());

    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(claim(reachLevel5), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds + 15);
    EXPECT_EQ(claim(reachLevel5), REFUSED);
}

TEST_F(Achievements, CountGoldFromAllSources)
{
    constexpr int firstThousands = 1102001;
    // Brings the gold to one below the condition. With a condition of 1000 and 200 gold in hand,
    // for example, this gives 799, and the next single coin finishes the achievement.
    give(Gold, player.tables("achievement", firstThousands)["condition"].number() - player.amountOf(Gold) - 1);
    EXPECT_EQ(state(firstThousands)["Finish"].integer(), 0);
    give(Gold, 1);
    EXPECT_EQ(state(firstThousands)["Finish"].integer(), 1);
}

TEST_F(Achievements, CanBeFinishedByOtherAchievements)
{
    enum { companions = 5101001 };
    for (int hero = 31001; hero <= 31006; ++hero) {
        // Checked before each of the six heroes joins, so that five heroes are shown to be too
        // few.
        EXPECT_EQ(state(companions)["Finish"].integer(), 0);
        player.addHero(hero);
    }
    EXPECT_EQ(state(companions)["Finish"].integer(), 1);
}

TEST_F(Achievements, TheLastBossAlsoFinishesTheAchievementForAllBosses)
{
    constexpr int sixBosses = 5101002;
    // Each pair of the condition begins with the id of another achievement, and the condition of
    // that one begins with the monster to defeat. The loop follows both steps, so the monster ids
    // need not be repeated here.
    for (const Value& pair : player.tables("achievement", sixBosses)["condition"].items()) {
        EXPECT_EQ(state(sixBosses)["Finish"].integer(), 0);
        player.reportDeed(Deed::KillMonster, 1, player.tables("achievement", pair[0])["condition"][0][0]);
    }
    EXPECT_EQ(state(sixBosses)["Finish"].integer(), 1);
}

} // namespace server
