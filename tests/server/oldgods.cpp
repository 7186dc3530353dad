/*
 * Sends the requests that wake a god, add its runes, raise its star and upgrade its gems, and
 * compares each reply with the player's amounts and the stored record. Every test starts rich and
 * at level 50, so a refusal comes from the one thing the test leaves out. Where a test edits the
 * record directly, it calls saveChanges before the next request. One test logs in instead, to
 * convert feathers from an older version.
 */
#include "tests/server/servertest.h"

#include "rules/commands.h"
#include "rules/oldgods.h"

namespace server {

struct OldGods : ServerTest {
    OldGods()
    {
        raiseToLevel(50);
        give(Gold, 1e9);
    }
    std::int64_t result(Command command, std::initializer_list<Value::Entry> fields)
    {
        return ask(command, fields)["result"].integer();
    }
    // The returned value refers to the stored record and is no copy, so setting a field on it
    // changes the player.
    Value god(int id) { return player.role()["GuShen"][id]; }
};

TEST_F(OldGods, AreWokenForGoldAndReachTheirFirstStar)
{
    EXPECT_NE(result(CLI_GUSHEN_JINJIE, {{"id", 1}}), DONE) << "this god has not been woken";
    const double gold = player.amountOf(Gold);
    ASSERT_EQ(result(CLI_GUSHEN_WAKEUP, {{"id", 1}}), DONE);
    EXPECT_EQ(player.amountOf(Gold), gold - priceIn("godmain", 1, "Itemnumber"));
    EXPECT_EQ(player.role()["activedGuShen"].integer(), 1);
    EXPECT_NE(result(CLI_GUSHEN_WAKEUP, {{"id", 1}}), DONE);
    // The second id is slightly more than 1, but its text is "1". The server must not accept it: it could find the god
    // by the text, but no price by the number, and the player would get the rune for nothing.
    for (const double id : {1.0, 1.0000000000000004})
        EXPECT_NE(result(CLI_GUSHEN_JINJIE, {{"id", id}}), DONE) << "runes cost dust, and the player has none";
    // Both materials are given before a star is requested, so the refusal below can only come from
    // the missing runes.
    give(160, 1e6);
    give(173, 1e6);
    EXPECT_NE(result(CLI_GUSHEN_SHENGXING, {{"id", 1}}), DONE) << "a star needs ten runes";
    // Each request adds one rune and reports the new count as the stage. Ten is the maximum, so
    // the eleventh request is refused.
    for (int rune = 1; rune <= 10; ++rune)
        ASSERT_EQ(ask(CLI_GUSHEN_JINJIE, {{"id", 1}})["stage"].integer(), rune);
    EXPECT_NE(result(CLI_GUSHEN_JINJIE, {{"id", 1}}), DONE);
    const double starMaterial = player.amountOf(173), goldBeforeStar = player.amountOf(Gold);
    EXPECT_EQ(ask(CLI_GUSHEN_SHENGXING, {{"id", 1}})["star"].integer(), 1);
    EXPECT_LT(player.amountOf(173), starMaterial);
    EXPECT_LT(player.amountOf(Gold), goldBeforeStar);
    // A new star uses up the runes, and counting starts again at zero.
    EXPECT_EQ(god(1)["stage"].integer(), 0);
}

// In older versions, the fourth god was woken with 12 feathers instead of 20, and each drop in an elite stage gave only
// one of them.
TEST_F(OldGods, FeathersOfOlderVersionsAreWorthAsMuchAsBefore)
{
    constexpr int feather = 174, lastVersionWithFewFeathers = 11;
    give(feather, 12);
    const Value offer = Value::record({{"id", feather}, {"count", 5}});
    // Five offered feathers become 5 * 20 / 12 = 8.33, which must be rounded up to 9. The 12 owned
    // feathers become exactly 20.
    player.buff().ensureRecord("heiShi").set("propGroup", Value::list({offer}));
    player.record.set("version", lastVersionWithFewFeathers);
    saveChanges();
    // The second login must find nothing left to convert. Converting twice would turn the 20
    // feathers into more than 33.
    for (int logins = 0; logins < 2; ++logins)
        ask(CLI_SELECT_USER, {{"playerId", player.record["UserID"]}});
    EXPECT_EQ(player.amountOf(feather), 20);
    EXPECT_EQ(player.buff()["heiShi"]["propGroup"][0]["count"].number(), 9) << "goods in the black market";
}

TEST_F(OldGods, MissingGemsAreMadeOfLowerOnes)
{
    ASSERT_EQ(result(CLI_GUSHEN_WAKEUP, {{"id", 1}}), DONE);
    EXPECT_NE(result(CLI_GUSHEN_JEWEL_UPGRADE, {{"id", 1}, {"pos", 1}}), DONE)
        << "the gem's place opens with the first star";
    god(1).set("star", 1);
    // The list counts from 0 but the request's pos counts from 1, so this is the gem at pos 1. It
    // has level 2, and the upgrade to level 3 is paid by the row for level 3.
    god(1)["jewel"].set(0, 2);
    saveChanges();
    const auto tables = [this](std::string_view name) { return player.tables(name); };
    const Value first = oldgods::gemRow(tables, 1, 1, 1)["eachgemid"];
    const Value second = oldgods::gemRow(tables, 1, 1, 2)["eachgemid"];
    const Value price = oldgods::gemRow(tables, 1, 1, 3);
    const double missing = price["consumption2"].number() - 1;
    give(second, 1);
    // One gem of the second level is there already, and the others must be made of first-level
    // gems. If the rows asked for 4 and 3 gems, 3 would be missing and 9 lower ones needed: 8 are
    // given here, and 2 more below leave 1 over.
    give(first, missing * oldgods::gemRow(tables, 1, 1, 2)["consumption2"].number() - 1);
    EXPECT_NE(result(CLI_GUSHEN_JEWEL_UPGRADE, {{"id", 1}, {"pos", 1}}), DONE)
        << "the lower gems make one too few of those that are missing";
    give(first, 2);
    const double before = player.amountOf(price["type1"]);
    ASSERT_EQ(result(CLI_GUSHEN_JEWEL_UPGRADE, {{"id", 1}, {"pos", 1}}), DONE);
    EXPECT_EQ(player.amountOf(price["type1"]), before - price["consumption1"].number());
    EXPECT_EQ(god(1)["jewel"][0].integer(), 3);
    EXPECT_EQ(player.amountOf(second), 0);
    EXPECT_EQ(player.amountOf(first), 1);
}

} // namespace server
