#include "tests/server/playing.h"

namespace server {

using Growth = Playing;

TEST_F(Growth, TakesWhatAnAdvanceCostsAndRefusesWithoutIt)
{
    EXPECT_EQ(ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", ""}})["result"].integer(), REFUSED);
    player.addExp(player.tables("roleLevel", 20)["exp"].number());
    player.give(Gold, 1'000'000);
    player.give(101, 5);
    const double gold = player.has(Gold);
    const Value reply = ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", ""}});
    EXPECT_EQ(reply["result"].integer(), DONE);
    EXPECT_EQ(reply["QualityLv"].integer(), 2);
    EXPECT_EQ(player.role()["Stage"].integer(), 1);
    EXPECT_LT(player.has(Gold), gold);
    EXPECT_EQ(player.has(101), 0);
    EXPECT_EQ(ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", ""}})["result"].integer(), REFUSED); // no stones are left
    EXPECT_EQ(ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", "nobody"}})["result"].integer(), REFUSED);
}

TEST_F(Growth, RaisesASkillOnlyOfItsOwnerAndOnlyAsFarAsHisLevelGoes)
{
    player.addExp(player.tables("roleLevel", 6)["exp"].number());
    player.give(Gold, 1'000'000);
    player.give(Essence, 1000);
    const Value own = player.tables("rolelist", 400)["skill1"];
    EXPECT_EQ(ask(CLI_MAINROLE_UPLEVEL_SKILL, {{"mercenaryUID", ""}, {"skillId", own}})["StudiedSkill"][own.shown()].integer(), 2);
    EXPECT_EQ(ask(CLI_MAINROLE_UPLEVEL_SKILL, {{"mercenaryUID", ""}, {"skillId", own}})["result"].integer(), REFUSED); // needs level 10
    EXPECT_EQ(ask(CLI_MAINROLE_UPLEVEL_SKILL, {{"mercenaryUID", ""}, {"skillId", 20001}})["result"].integer(), REFUSED);
}

TEST_F(Growth, SkillPointsAreSoldAsOftenAsTheDayAllows)
{
    give(Diamonds, 1000 - player.has(Diamonds));
    const double before = player.role()["SkillPoints"].number();
    const Value reply = ask(CLI_BUY_SKILLPOINTS);
    EXPECT_EQ(reply["SkillPointBuyCount"].integer(), 1);
    EXPECT_GT(reply["SkillPoints"].number(), before);
    EXPECT_EQ(player.has(Diamonds), 1000 - player.tables.rule("skillPointCost"));
    EXPECT_EQ(ask(CLI_BUY_SKILLPOINTS)["result"].integer(), REFUSED);
}

TEST_F(Growth, PotionsRaiseAHeroUpToTheMainRole)
{
    player.addExp(player.tables("roleLevel", 10)["exp"].number());
    const Value hero = player.addHero(31001);
    player.give(1311003, 100);
    Value potion;
    for (const Value& entry : player.role()["PropData"].items())
        if (entry["id"].id() == 1311003)
            potion = entry["uid"];
    EXPECT_EQ(ask(CLI_USE_ITEM, {{"uid", potion}, {"count", 50}, {"mercenaryUID", hero["uid"]}})["result"].integer(), DONE);
    EXPECT_EQ(hero["Lev"].integer(), 10);
    EXPECT_EQ(player.has(1311003), 50);
    EXPECT_EQ(ask(CLI_USE_ITEM, {{"uid", potion}, {"count", 51}, {"mercenaryUID", hero["uid"]}})["result"].integer(), REFUSED);
    EXPECT_EQ(ask(CLI_USE_ITEM, {{"uid", potion}, {"count", 1}, {"mercenaryUID", ""}})["result"].integer(), REFUSED);
}

} // namespace server
