/*
 * Checks the requests that improve a hero: putting on sets of equipment, rising through the stars,
 * becoming golden, and making a piece from a lower one. The fixture prepares a role with the
 * experience of level 60 and one hero with plenty of experience. The tests change items and fields
 * directly, and result() saves them before it sends the request, because a refused request undoes
 * whatever is not saved. equipmentSet() depends on the hero's present star and stage, so it must
 * be called again after each step.
 */
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "tests/server/servertest.h"

namespace server {

class Stars : public ServerTest {
protected:
    Stars()
    {
        player.addExp(player.tables("roleLevel", 60)["exp"].number());
        hero = player.addHero(31001)["uid"].text();
        player.addHeroExp(hero, 1e9);
    }
    // `uid` is the name of the request's field for the hero, which differs between commands:
    // "mercenaryUID" or "uid". Fields in `more` are sent as well.
    std::int64_t result(Command command, const char* uid, std::initializer_list<Value::Entry> more = {})
    {
        saveChanges();
        const Value request = Value::record(more);
        request.set("cmd", command);
        request.set("serialNum", ++serial);
        request.set(uid, hero);
        return realm.handleRequest(player, request)["result"].integer();
    }
    Value heroRecord() { return player.hero(hero); }
    // Goes from the hero's row to its row of stars, then to the sets of the present star, and then
    // to the set of the present stage. For example, star 3 and stage 2 lead through "star3IdSet"
    // and "equip_2".
    Value equipmentSet()
    {
        const Value stars = player.tables("newstargrow", player.tables("roleattribute", 31001)["newStarGrowId"]);
        const Value steps = player.tables("newstargrowset", stars["star" + heroRecord()["Star"].toText() + "IdSet"]);
        return player.tables("suitEquip", steps["equip_" + heroRecord()["StarStage"].toText()]);
    }
    std::string hero;
};

TEST_F(Stars, AreReachedOneByOneUntilTheLast)
{
    EXPECT_EQ(result(CLI_MERCENARY_ADD_EQUIPSET, "mercenaryUID", {{"equipType", 0}}), REFUSED); // the bag is empty
    EXPECT_EQ(result(CLI_MERCENARY_UPSTAR, "mercenaryUID"), REFUSED);
    for (int slot = 1; slot <= 8; ++slot)
        player.give(equipmentSet()["equip" + std::to_string(slot)], 1);
    // Type 3 puts on a single piece, while type 0 puts on all that are still missing.
    EXPECT_EQ(result(CLI_MERCENARY_ADD_EQUIPSET, "mercenaryUID", {{"equipType", 3}}), DONE);
    // The hero already wears this piece of equipment.
    EXPECT_EQ(result(CLI_MERCENARY_ADD_EQUIPSET, "mercenaryUID", {{"equipType", 3}}), REFUSED);
    EXPECT_EQ(result(CLI_MERCENARY_ADD_EQUIPSET, "mercenaryUID", {{"equipType", 0}}), DONE);
    EXPECT_EQ(result(CLI_MERCENARY_UPSTAR, "mercenaryUID"), REFUSED); // the player has no stones
    player.give(EvolveStones, 1e9);
    EXPECT_EQ(result(CLI_MERCENARY_UPSTAR, "mercenaryUID"), REFUSED); // the player has no gold
    player.give(Gold, 1e12);
    int steps = 0;
    double stones = player.amountOf(EvolveStones), gold = player.amountOf(Gold);
    while (result(CLI_MERCENARY_UPSTAR, "mercenaryUID") == DONE) {
        ++steps;
        // std::exchange() returns the amount before this step and keeps the new one for the next
        // round. If a step lowers 100 stones to 90, this compares 90 with 100 and then stores 90.
        EXPECT_LT(player.amountOf(EvolveStones), std::exchange(stones, player.amountOf(EvolveStones)));
        EXPECT_LT(player.amountOf(Gold), std::exchange(gold, player.amountOf(Gold)));
        EXPECT_EQ(heroRecord()["UpStageEquip"][0].integer(), 0);
        ASSERT_EQ(result(CLI_MERCENARY_UPSTAR, "mercenaryUID"), REFUSED) << "each star needs new equipment";
        // The hero has already risen, so these are the pieces for the next step.
        for (int slot = 1; slot <= 8; ++slot)
            player.give(equipmentSet()["equip" + std::to_string(slot)], 1);
        ASSERT_EQ(result(CLI_MERCENARY_ADD_EQUIPSET, "mercenaryUID", {{"equipType", 0}}), DONE);
    }
    // The number fits ten stages, 0 to 9, in each star: 6 * 10 + 9 = 69 steps from star 0, stage
    // 0. The last refusal is not for want of equipment, as a full set was put on just before it.
    EXPECT_EQ(steps, 69);
    EXPECT_EQ(heroRecord()["Star"].integer(), 6);
    EXPECT_EQ(heroRecord()["StarStage"].integer(), 9);
}

TEST_F(Stars, PiecesAboveTheHerosLevelCannotBeWorn)
{
    heroRecord().set("Lev", 1);
    for (int slot = 1; slot <= 8; ++slot)
        player.give(equipmentSet()["equip" + std::to_string(slot)], 1);
    heroRecord().set("Star", 3);
    // Now gives the pieces for star 3, so that the refusal cannot come from an empty bag.
    for (int slot = 1; slot <= 8; ++slot)
        player.give(equipmentSet()["equip" + std::to_string(slot)], 1);
    EXPECT_EQ(result(CLI_MERCENARY_ADD_EQUIPSET, "mercenaryUID", {{"equipType", 0}}), REFUSED);
}

TEST_F(Stars, ASilverHeroBecomesGoldenOnce)
{
    heroRecord().set("QualityLv", 4);
    EXPECT_EQ(result(CLI_TU_PO, "uid"), REFUSED);
    const double gold = player.amountOf(Gold);
    const Value price = player.tables("tupocailiao", gCon.qualityStageOfLevel(4, 1));
    // Gives exactly the price, so that afterwards nothing of the two items may be left and the
    // gold must be back at the amount noted above.
    player.give(Gold, price["jinbixiaohao"].number());
    player.give(70, price["tuposhixiaohao"].number());
    EXPECT_EQ(result(CLI_TU_PO, "uid"), REFUSED); // the player does not have the shards of this hero that are needed
    player.give(1210401, price["suipianxiaohao"].number());
    const int level = static_cast<int>(heroRecord()["Lev"].integer());
    // One level too low. Everything else is already in the bag, so only the level can be the
    // reason for the refusal.
    heroRecord().set("Lev", player.tables("tupo", 31001)["tupolevel"].integer() - 1);
    EXPECT_EQ(result(CLI_TU_PO, "uid"), REFUSED);
    heroRecord().set("Lev", level);
    EXPECT_EQ(result(CLI_TU_PO, "uid"), DONE);
    EXPECT_EQ(lastPush(CLI_SYSTEM_GUANGBO)["HeroName"], player.tables("rolelist", 31001)["name"])
        << "all players must be notified";
    EXPECT_EQ(heroRecord()["Rarity"].integer(), 3);
    EXPECT_EQ(player.amountOf(70), 0);
    EXPECT_EQ(player.amountOf(1210401), 0);
    EXPECT_EQ(player.amountOf(Gold), gold);
    EXPECT_EQ(result(CLI_TU_PO, "uid"), REFUSED);
}

TEST_F(Stars, APieceIsMadeFromTheOneBelowIt)
{
    player.give(111001, 1);
    player.give(59, 900);
    player.give(Gold, 10'000);
    player.give(121001, 1);
    // The player does not have the ore for this piece of equipment.
    EXPECT_EQ(result(CLI_COMPOSITION_ITEM, "uid", {{"id", 111101}}), REFUSED);
    // However far the refused request got, the lower piece must still be there.
    EXPECT_EQ(player.amountOf(111001), 1);
    player.give(121002, 1);
    const double gold = player.amountOf(Gold);
    EXPECT_EQ(result(CLI_COMPOSITION_ITEM, "uid", {{"id", 111101}}), DONE);
    EXPECT_EQ(player.amountOf(111101), 1);
    EXPECT_EQ(player.amountOf(111001), 0);
    EXPECT_EQ(player.amountOf(Gold), gold - recipeOf(111011)["cost"].number() - recipeOf(111101)["cost"].number())
        << "the piece between them was made, too";
}

} // namespace server
