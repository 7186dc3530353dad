/*
 * Tests how gear is worn, raised and taken apart, and how weapons of old saves are converted at
 * login. The player starts just below the level for a second ring, with gold and relics to spend.
 * Wearing sends the complete set of places at once, so pieces are put on, exchanged and taken off
 * by the same command. The bag and the worn set are checked against each other, because a piece
 * must be in exactly one of them.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Enchanting : ServerTest {
    Enchanting()
    {
        raiseToLevel(secondRingLevel - 1);
        give(Gold, 1'000'000);
        give(Relics, 1000);
    }
    // The list has one entry for each of the eight places, and 0 leaves a place empty. What was
    // worn there goes back to the bag.
    Value wear(std::initializer_list<Value> pieces)
    {
        return ask(CLI_FUMO_INSTALL, {{"uid", ""}, {"pos", Value::list(pieces)}});
    }
    // Places are counted from 1 here, but from 0 in the list for wear(). So raise(1) and worn(1)
    // mean the first entry of that list.
    Value raise(int slot) { return ask(CLI_FUMO_FUNCITON, {{"uid", ""}, {"pos", slot}}); }
    Value worn(int slot) const { return player.role()["FuMo"][slot - 1]; }
    // Read from the tables before the constructor's body runs, which needs it. Entry 2 belongs to
    // the second ring's place, counted from 0.
    const int secondRingLevel = static_cast<int>(player.tables("commondata", "EnchantlocaLevel")["value"][2].integer());
    static constexpr int necklace = 15100101, betterNecklace = 15110101;
};

TEST_F(Enchanting, FittingGearIsPutOnAndTheOldPieceReturned)
{
    EXPECT_EQ(wear({necklace, 0, 0, 0, 0, 0, 0, 0})["result"].integer(), REFUSED)
        << "the player does not have this piece";
    give(necklace, 1);
    give(betterNecklace, 1);
    EXPECT_EQ(wear({0, necklace, 0, 0, 0, 0, 0, 0})["result"].integer(), REFUSED)
        << "a necklace does not fit into the place of a ring";
    // A list that doesn't cover all eight places is refused, although the piece itself would fit.
    EXPECT_EQ(wear({necklace})["result"].integer(), REFUSED);
    EXPECT_EQ(wear({necklace, 0, 0, 0, 0, 0, 0, 0})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(necklace), 0);
    EXPECT_EQ(wear({betterNecklace, 0, 0, 0, 0, 0, 0, 0})["pos"][0].integer(), betterNecklace);
    EXPECT_EQ(player.amountOf(necklace), 1);
    EXPECT_EQ(wear({0, 0, 0, 0, 0, 0, 0, 0})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(betterNecklace), 1);

    // Searches the tables for a ring and a staff. The loop doesn't stop at a match, so the last
    // fitting item is used.
    Value ring, staff;
    for (const Value& item : player.tables("object").items()) {
        if (item["porp_place"].integer() == 2 && item["quality"].integer() == 1)
            ring = item["id"];
        if (item["porp_place"].integer() == 3 && item["Screening"].integer() == 3)
            staff = item["id"];
    }
    // The player owns enough of both, so the refusals below can't come from missing pieces.
    give(ring, 2);
    give(staff, 1);
    EXPECT_EQ(wear({0, ring, ring, 0, 0, 0, 0, 0})["result"].integer(), REFUSED)
        << "the player's level is too low for a second ring";
    raiseToLevel(secondRingLevel);
    EXPECT_EQ(wear({0, ring, ring, 0, 0, 0, 0, 0})["result"].integer(), DONE);
    EXPECT_EQ(wear({0, ring, ring, staff, 0, 0, 0, 0})["result"].integer(), REFUSED) << "a warrior can't use a staff";
}

TEST_F(Enchanting, APieceCanBeRaisedToItsLastLevelAndTakenApart)
{
    give(necklace, 20);
    wear({necklace, 0, 0, 0, 0, 0, 0, 0});
    EXPECT_EQ(raise(2)["result"].integer(), REFUSED) << "this place is empty";
    const double gold = player.amountOf(Gold), relics = player.amountOf(Relics);
    const Value price = player.tables("EnchantMaterial", necklace);
    EXPECT_EQ(raise(1)["outid"].integer(), necklace + 1);
    EXPECT_EQ(gold - player.amountOf(Gold), price["Gold"].number());
    EXPECT_EQ(relics - player.amountOf(Relics), price["EnchantMaterial2"][1].number());
    // Of 20 pieces, one is worn and one was used up as material, which leaves 18.
    EXPECT_EQ(player.amountOf(necklace), 18);

    EXPECT_EQ(raise(1)["outid"].integer(), necklace + 2);
    // The piece has to be in the bag before it can be taken apart here.
    wear({0, 0, 0, 0, 0, 0, 0, 0});
    EXPECT_EQ(ask(CLI_FUMO_CHONGSHENG, {{"itemid", necklace + 2}})["result"].integer(), DONE);
    // Taking apart a piece of the third level returns the original and both pieces used as
    // material, and the relics as well.
    EXPECT_EQ(player.amountOf(necklace), 20);
    EXPECT_EQ(player.amountOf(Relics), relics);
    EXPECT_EQ(ask(CLI_FUMO_CHONGSHENG, {{"itemid", necklace + 2}})["result"].integer(), REFUSED);

    give(Gold, 10'000'000);
    give(Relics, 10'000);
    wear({necklace, 0, 0, 0, 0, 0, 0, 0});
    int level = 1;
    // The bound of 30 only keeps the loop finite. It should end by a refusal at level 20, after 19
    // successful raises.
    while (level < 30 && raise(1)["result"].integer() == DONE)
        ++level;
    EXPECT_EQ(level, 20);
    // An output of 0 marks a piece that can't be raised further.
    EXPECT_EQ(player.tables("object", worn(1))["EnchantOutputId"].id(), 0);
}

// In older versions, some heroes who cast spells could wear only daggers and bows.
TEST_F(Enchanting, DaggersThatCastersWoreInOlderVersionsBecomeStaffs)
{
    constexpr int monk = 31008, archer = 31003, bowOfLevel5 = 15320205, staffOfLevel5 = 15320305, monksStaff = 15341201;
    constexpr int lastVersionWithDaggers = 12;
    const auto heroWith = [this](int hero, int weapon) {
        const Value uid = player.addHero(hero)["uid"];
        // Writes the weapon straight into the hero's record, without the checks of wear().
        player.hero(uid)["FuMo"].set(3, weapon);
        return uid;
    };
    const Value caster = heroWith(monk, bowOfLevel5), shooter = heroWith(archer, bowOfLevel5);
    // The old version number makes the login below convert the save. Both heroes wear the same
    // bow, so only the kind of hero can make the difference.
    player.record.set("version", lastVersionWithDaggers);
    saveChanges();
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_EQ(player.hero(caster)["FuMo"][3].id(), staffOfLevel5);
    EXPECT_EQ(player.hero(shooter)["FuMo"][3].id(), bowOfLevel5);

    player.hero(caster)["FuMo"].set(3, monksStaff);
    // Set again so that the second login starts from an old save too.
    player.record.set("version", lastVersionWithDaggers);
    saveChanges();
    ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_EQ(player.hero(caster)["FuMo"][3].id(), monksStaff) << "the hero's own weapon stays";
}

} // namespace server
