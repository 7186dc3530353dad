/*
 * Sends the requests for hero and role advancement, skills, skill points and potions, and checks
 * both the reply and the player's record afterwards. A test first prepares the player, either
 * directly or with give(), then calls ask() and compares the result with DONE or REFUSED. Changes
 * made directly to the role must be saved before a request that may be refused, because a refusal
 * discards unsaved ones. To show which condition causes a refusal, the tests usually supply the
 * missing requirements one at a time.
 */
#include "rules/commands.h"
#include "server/features/growth.h"
#include "tests/server/servertest.h"

namespace server {

using Growth = ServerTest;

TEST_F(Growth, AnAdvanceNeedsAndUsesItsMaterials)
{
    // An empty mercenaryUID selects the main role, whose Stage is checked below. The new role
    // still lacks the level, gold and items that the next lines provide.
    EXPECT_EQ(ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", ""}})["result"].integer(), REFUSED);
    player.addExp(player.tables("roleLevel", 20)["exp"].number());
    player.give(Gold, 1'000'000);
    player.give(player.tables("propsSet", gradeRow(player, player.role())["propSet_white1"])["props"]);
    const double gold = player.amountOf(Gold);
    const Value reply = ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", ""}});
    EXPECT_EQ(reply["result"].integer(), DONE);
    EXPECT_EQ(reply["QualityLv"].integer(), 2);
    EXPECT_EQ(player.role()["Stage"].integer(), 1);
    EXPECT_LT(player.amountOf(Gold), gold);
    EXPECT_EQ(player.amountOf(101), 0);
    EXPECT_EQ(ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", ""}})["result"].integer(), REFUSED); // no stones are left
    EXPECT_EQ(ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", "nobody"}})["result"].integer(), REFUSED);
}

// Each quality stage needs a level, items and gold. The request is refused if one of them is missing.
TEST_F(Growth, EveryQualityStageCanBeReached)
{
    player.addExp(1e12);
    const std::string uid = player.addHero(31001)["uid"].text();
    player.addHeroExp(uid, 1e12);
    // After a refused request, the server loads the saved role again. The role then has a new record of the hero, and
    // the old one is no longer used. Therefore, this looks up the record each time.
    const auto heroRecord = [&] { return player.hero(uid); };
    // Items, gold and levels are changed directly on the player here. Without saving first, the
    // reload after a refused request would drop them, and the next step would fail for the wrong
    // reason.
    const auto advance = [&] {
        saveChanges();
        return ask(CLI_MERCENARY_UPSTAGE, {{"mercenaryUID", uid}})["result"].integer();
    };
    const Value profile = player.tables("roleattribute", player.tables("rolelist", 31001)["attribute"]);
    const Value growth = player.tables("newstagegrow", profile["newStageGrowId" + heroRecord()["Rarity"].toText()]);
    const Value level = heroRecord()["Lev"];
    constexpr const char* colours[] = {"white", "green", "blue", "purple", "golden"};
    int steps = 0;
    for (; heroRecord()["QualityLv"].integer() < 5 || heroRecord()["Stage"].integer() < 5; ++steps) {
        // QualityLv starts at 1 but the array at 0. For example, quality 3 and stage 1 give
        // "blue1", which selects the columns propSet_blue1, resourceNum_blue1 and level_blue1.
        const std::string stageName = colours[heroRecord()["QualityLv"].integer() - 1] + heroRecord()["Stage"].toText();
        EXPECT_EQ(advance(), REFUSED) << stageName;
        player.give(player.tables("propsSet", growth["propSet_" + stageName])["props"]);
        // Takes all gold, including any left over from the previous step, so that gold is the one
        // requirement still missing.
        player.pay(Gold, player.amountOf(Gold));
        EXPECT_EQ(advance(), REFUSED) << stageName << " without gold";
        player.give(Gold, growth["resourceNum_" + stageName].number());
        // Items and gold are now complete, so this refusal can come only from the level. The real
        // level is put back before the request that must succeed.
        heroRecord().set("Lev", player.tables("newstagegrow", 1)["level_" + stageName].integer() - 1);
        EXPECT_EQ(advance(), REFUSED) << stageName << " one level too early";
        heroRecord().set("Lev", level);
        ASSERT_EQ(advance(), DONE) << stageName;
    }
    EXPECT_EQ(steps, 11) << "the hero starts with blue quality";
    // Plenty of gold rules out its absence as the reason for the refusal at quality 5, stage 5.
    player.give(Gold, 1e9);
    EXPECT_EQ(advance(), REFUSED);
}

TEST_F(Growth, ARoleRaisesOnlyItsOwnSkillsUpToItsLevel)
{
    // Level 6 is enough for the second level of the skill but not for the third.
    player.addExp(player.tables("roleLevel", 6)["exp"].number());
    player.give(Gold, 1'000'000);
    player.give(Essence, 1000);
    const double gold = player.amountOf(Gold);
    const Value own = player.tables("rolelist", 400)["skill1"];
    const Value reply = ask(CLI_MAINROLE_UPLEVEL_SKILL, {{"mercenaryUID", ""}, {"skillId", own}});
    EXPECT_EQ(reply["StudiedSkill"][own.toText()].integer(), 2);
    EXPECT_LT(player.amountOf(Gold), gold);
    // The third level of a skill needs a role of level 10.
    EXPECT_EQ(ask(CLI_MAINROLE_UPLEVEL_SKILL, {{"mercenaryUID", ""}, {"skillId", own}})["result"].integer(), REFUSED);
    EXPECT_EQ(ask(CLI_MAINROLE_UPLEVEL_SKILL, {{"mercenaryUID", ""}, {"skillId", 20001}})["result"].integer(), REFUSED);
}

TEST_F(Growth, EverySkillOfAHeroCanBeRaisedToItsLastLevel)
{
    raiseToLevel(60);
    const Value uid = player.addHero(31001)["uid"], row = player.tables("rolelist", 31001);
    // Heroes use the column exp2, while the main role uses exp. The hero must reach level 60 too,
    // since the last check compares the skills with that level.
    player.addHeroExp(uid.view(), player.tables("roleLevel", 60)["exp2"].number());
    saveChanges();
    const auto raise = [&](const Value& skill) {
        // The fallback -1 keeps a reply without a result from being taken for a valid result code.
        return ask(CLI_MERCENARY_UPLEVEL_SKILL, {{"mercenaryUID", uid}, {"skillId", skill}})["result"].integer(-1);
    };
    EXPECT_EQ(raise(row["skill1"]), REFUSED) << "the player has no essence";
    give(Essence, 1'000'000);
    // A negative amount takes away exactly what the player has. Essence was given before, so gold
    // alone is missing.
    give(Gold, -player.amountOf(Gold));
    EXPECT_EQ(raise(row["skill1"]), REFUSED) << "the player has no gold";
    give(Gold, 100'000'000);
    EXPECT_EQ(raise(row["skill4"]), REFUSED) << "skill 4 needs purple quality";
    player.hero(uid).set("QualityLv", 4);
    saveChanges();
    EXPECT_EQ(raise(row["skill5"]), REFUSED) << "skill 5 needs a golden hero";
    player.hero(uid).set("Rarity", 3);
    saveChanges();
    for (const char* slot : {"coreskill", "skill1", "skill2", "skill3", "skill4", "skill5"}) {
        int steps = 0;
        // The limit of 100 ends the loop even if the server never refuses.
        while (steps < 100 && raise(row[slot]) == DONE)
            ++steps;
        const auto level = player.hero(uid)["StudiedSkill"][row[slot].toText()].integer();
        // Skills start at level 1, so 5 successful raises, for example, must end at level 6.
        EXPECT_EQ(level, steps + 1) << slot;
        EXPECT_EQ(player.tables("skillLevel", level)["needlevel"].integer(), 60) << slot;
    }
}

TEST_F(Growth, SkillPointsHaveADailyPurchaseLimit)
{
    // Sets the balance to exactly 1000, whatever the player had at the start.
    give(Diamonds, 1000 - player.amountOf(Diamonds));
    const double before = player.role()["SkillPoints"].number();
    const Value reply = ask(CLI_BUY_SKILLPOINTS);
    EXPECT_EQ(reply["SkillPointBuyCount"].integer(), 1);
    EXPECT_GT(reply["SkillPoints"].number(), before);
    EXPECT_EQ(player.amountOf(Diamonds), 1000 - player.tables.rule("skillPointCost"));
    EXPECT_EQ(ask(CLI_BUY_SKILLPOINTS)["result"].integer(), REFUSED);
}

TEST_F(Growth, PotionsRaiseAHeroUpToTheMainRolesLevel)
{
    player.addExp(player.tables("roleLevel", 10)["exp"].number());
    const Value hero = player.addHero(31001);
    player.give(1311003, 100);
    Value potion;
    // The request names an item by the uid of its entry, which differs from the id in the tables,
    // so it is looked up first.
    for (const Value& entry : player.role()["PropData"].items())
        if (entry["id"].id() == 1311003)
            potion = entry["uid"];
    const auto usePotions = [&](int count, const Value& heroUid) {
        return ask(CLI_USE_ITEM, {{"uid", potion}, {"count", count}, {"mercenaryUID", heroUid}})["result"].integer();
    };
    EXPECT_EQ(usePotions(50, hero["uid"]), DONE);
    // The main role is at level 10, so the hero stops there. This reads the hero's record before
    // any refused request can replace it.
    EXPECT_EQ(hero["Lev"].integer(), 10);
    EXPECT_EQ(player.amountOf(1311003), 50);
    // After the first use 50 potions are left, one fewer than requested.
    EXPECT_EQ(usePotions(51, hero["uid"]), REFUSED);
    EXPECT_EQ(usePotions(1, ""), REFUSED);
}

} // namespace server
