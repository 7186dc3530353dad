/*
 * Tests the glyphs of a player and of a hero: strengthening for gold, carving with ink, and
 * advancing to the next stage. Each owner has six glyphs and two masters, whose levels follow from
 * the six. The helpers send one request each, and the tests then read the glyphs from the record
 * and compare what was paid or returned.
 */
#include "tests/server/servertest.h"

#include "rules/commands.h"
#include "rules/glyphs.h"

namespace server {

struct Glyphs : ServerTest {
    Glyphs()
    {
        hero = player.addHero(31004)["uid"];
        saveChanges();
    }
    // Slots count from 1 as in the requests, while the list starts at 0. Slots 7 and 8 are the
    // masters for strengthening and carving.
    Value glyph(int slot) const { return player.hero(hero)["glyphsGroup"][slot - 1]; }
    // `up` names the level that each of the six glyphs shall reach, not the number of steps. A 0
    // leaves the glyph as it is, and asking for the level that it already has is refused.
    Value strengthen(std::initializer_list<Value> up, const Value& uid)
    {
        return ask(CLI_DIAO_WEN_UP, {{"uid", uid}, {"up", Value::list(up)}});
    }
    Value carve(int ink, int count, int slot)
    {
        return ask(CLI_JING_DIAO_UP, {{"uid", hero}, {"id", ink}, {"num", count}, {"pos", slot}});
    }
    Value advance(int slot) { return ask(CLI_DIAOWEN_JINJIE, {{"uid", hero}, {"pos", slot}}); }
    Value hero;
};

TEST_F(Glyphs, NewHeroesHaveTheGlyphsOfTheirTable)
{
    for (const Value& owner : {player.role(), player.hero(hero)})
        EXPECT_TRUE(glyphs::isComplete(owner["glyphsGroup"]));
    const Value set = player.tables("glyphsGroup", player.tables("rolelist", 31004)["glyphsGroup"]);
    EXPECT_EQ(glyph(3)["id"], set["glyphsPos3"]);
    EXPECT_EQ(glyph(7)["id"], set["StrengthenMasterId"]);
    EXPECT_EQ(glyph(8)["id"], set["CarvedMasterId"]);

    EXPECT_TRUE(glyphs::isComplete(lastPush(CLI_ADD_ROLE)["data"]["glyphsGroup"]))
        << "the client receives the glyphs with the new hero";
}

TEST_F(Glyphs, AreStrengthenedForGoldUpToTwiceTheirOwnersLevel)
{
    give(Gold, 1'000'000);
    EXPECT_EQ(strengthen({1, 0, 0, 0, 0, 0}, "")["result"].integer(), REFUSED)
        << "the player's level is too low for strengthening";
    raiseToLevel(unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::R0LE_GLYPHS));
    const double gold = player.amountOf(Gold);
    EXPECT_EQ(strengthen({1, 0, 0, 0, 0, 0}, "")["result"].integer(), DONE);
    EXPECT_EQ(player.role()["glyphsGroup"][0]["Attributelevel"].integer(), 1);
    EXPECT_EQ(gold - player.amountOf(Gold), player.tables("StrengthenConsume", 0)["ConsumptionGold0"].number());
    EXPECT_EQ(strengthen({2, 1, 0, 0, 0, 0}, "")["result"].integer(), REFUSED)
        << "the player's level is too low to strengthen several glyphs at once";
    EXPECT_EQ(strengthen({0, 0, 0, 0, 0, 0}, "")["result"].integer(), REFUSED);
    EXPECT_EQ(strengthen({1, 0, 0, 0, 0, 0}, "")["result"].integer(), REFUSED) << "the glyph already has this level";

    raiseToLevel(40);
    // The limit is twice the level of the glyph's owner, here the hero and not the player. At
    // level 1 the hero's glyphs end at level 2.
    EXPECT_EQ(strengthen({0, 3, 0, 0, 0, 0}, hero)["result"].integer(), REFUSED)
        << "a hero of level 1 can't have a glyph of level 3";
    const Value all = strengthen({10, 10, 10, 10, 10, 10}, "");
    // The master reaches level 1 when all six glyphs have level 10.
    EXPECT_EQ(all["StrengthenMaster"].integer(), 1);
    EXPECT_EQ(player.role()["glyphsGroup"][6]["Lev"].integer(), 1);
    // A negative gift of the whole amount empties the purse.
    give(Gold, -player.amountOf(Gold));
    EXPECT_EQ(strengthen({11, 0, 0, 0, 0, 0}, "")["result"].integer(), REFUSED) << "the player has no gold";
    EXPECT_EQ(player.role()["glyphsGroup"][0]["Attributelevel"].integer(), 10);
}

TEST_F(Glyphs, AreCarvedWithInkUpToTheLastLevel)
{
    constexpr int green = 1416136, orange = 1416139;
    give(green, 10);
    EXPECT_EQ(carve(green, 1, 2)["result"].integer(), REFUSED) << "the player's level is too low for carving";
    raiseToLevel(40);
    give(101, 5);
    EXPECT_EQ(carve(101, 1, 2)["result"].integer(), REFUSED) << "item 101 is no ink";
    EXPECT_EQ(carve(green, 11, 2)["result"].integer(), REFUSED);
    // Slot 7 is a master, and masters cannot be carved.
    EXPECT_EQ(carve(green, 1, 7)["result"].integer(), REFUSED);
    // The default of -1 tells a missing field from a level that is really 0.
    EXPECT_EQ(carve(green, 0, 2)["Carvedlevel"].integer(-1), 0) << "a request without ink changes nothing";
    EXPECT_EQ(carve(green, 2, 2)["Carvedlevel"].integer(), 2);
    EXPECT_EQ(player.amountOf(green), 8);

    // One stack of 999 for each of the six glyphs, enough to carry each to the last level. The
    // second master then stands at 10.
    give(orange, 6 * 999);
    for (int slot = 1; slot <= glyphs::slotCount; ++slot)
        EXPECT_EQ(carve(orange, 999, slot)["Carvedlevel"].integer(), glyphs::maxCarved);
    EXPECT_EQ(glyph(8)["Lev"].integer(), 10);
    EXPECT_EQ(carve(green, 1, 2)["result"].integer(), REFUSED) << "the glyph has reached the last level";
}

TEST_F(Glyphs, AdvanceThroughAllStagesAndReturnTheirCosts)
{
    raiseToLevel(40);
    // The hero needs levels of his own: at level 1 his glyphs could not be strengthened to 10.
    player.addHeroExp(hero.view(), player.tables("roleLevel", 40)["exp2"].number());
    saveChanges();
    give(Gold, 1'000'000);
    give(1416137, 7); // seven pots of ink, each of which gives 300 experience points for carving
    EXPECT_EQ(advance(1)["result"].integer(), REFUSED) << "the player has no stones";
    const double gold = player.amountOf(Gold);
    strengthen({10, 10, 10, 10, 10, 10}, hero);
    carve(1416137, 7, 1);
    // Measured before advancing, so that the refund can be compared with what was spent.
    const double spent = gold - player.amountOf(Gold);
    give(1417003, 10);
    const Value reply = advance(1);
    EXPECT_EQ(glyph(1)["Stage"].integer(), 1);
    EXPECT_EQ(glyph(1)["Attributelevel"].integer() + glyph(1)["Carvedlevel"].integer() + glyph(1)["CarvedExp"].integer(), 0);
    EXPECT_EQ(reply["StrengthenMaster"].integer(-1), 0) << "the master's level follows the weakest glyph";
    // Only the advanced glyph returns its gold. It is one of six that were strengthened alike, so
    // a sixth comes back and five sixths remain spent.
    EXPECT_NEAR(gold - player.amountOf(Gold), spent * 5 / 6, 1e-6);
    // The 7 * 300 = 2100 points of carving come back as ink, the larger pots first: one of 2000
    // and one of 100.
    EXPECT_EQ(player.amountOf(1416139) * 2000 + player.amountOf(1416136) * 100, 2100);
    EXPECT_EQ(reply["props"].size(), 3U);

    // Each stage needs its own stone. These eight lead from stage 1 to stage 9.
    for (int stone = 1417004; stone <= 1417011; ++stone) {
        give(stone, 999);
        EXPECT_EQ(advance(1)["result"].integer(), DONE);
    }
    EXPECT_EQ(glyph(1)["Stage"].integer(), 9);
    EXPECT_EQ(advance(1)["result"].integer(), REFUSED) << "stage 9 is the last one";
}

} // namespace server
