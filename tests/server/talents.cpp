/*
 * Tests learning and forgetting talents, activating the bonds of a hero, and buying and wearing
 * outfits. A test prepares the player directly, saves that with a request that succeeds, and then
 * sends the requests under test. Balances are often set to an exact amount, so that a refusal has
 * one clear cause and a payment can be read from what is left.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

namespace server {

struct Talents : ServerTest {
    void reach(int level) { player.addExp(player.tables("roleLevel", level)["exp"].number()); }
    // Saves the test's direct changes with a request that succeeds. Otherwise, the next refused request would undo
    // them.
    void saveByRequest() { ASSERT_EQ(result(ask(CLI_HUANHUA_SELECT, {{"Rarity", 1}})), DONE); }
    // An empty uid selects the command for the main role, any other uid the one for a hero. Rows
    // count from 1.
    Value study(const Value& uid, int row, const Value& talent)
    {
        return ask(uid == "" ? CLI_MAINROLE_STUDY_TALENT : CLI_MERCENARY_STUDY_TALENT,
            {{"mercenaryUID", uid}, {"idx", row}, {"skillId", talent}});
    }
    // The fallback -1 keeps a reply without a result from being read as an ordinary 0.
    static std::int64_t result(const Value& reply) { return reply["result"].integer(-1); }
};

TEST_F(Talents, OneTalentOfEachOpenRowCanBeLearnt)
{
    const Value row = player.tables("rolelist", 400);
    EXPECT_EQ(result(study("", 1, row["talent1"][0])), REFUSED); // the player's level is too low
    reach(60);
    saveByRequest();
    EXPECT_EQ(result(study("", 1, row["talent2"][0])), REFUSED); // this talent belongs to the second row
    EXPECT_EQ(result(study("", 9, row["talent1"][0])), REFUSED);
    EXPECT_EQ(result(study("", 1, 0)), REFUSED);
    // Rows count from 1 but the learnt talents from 0: row 3 reads the column talent3 and must
    // fill index 2. The second choice of each row is taken, so the refusal after the loop concerns
    // a different talent of a filled row.
    for (int at = 1; at <= 6; ++at)
        EXPECT_EQ(study("", at, row[base::format("talent%d", at)][1])["StudiedTalent"][at - 1],
            row[base::format("talent%d", at)][1]);
    EXPECT_GE(player.role()["StudiedTalent"].indexOf(0), 0) << "without a 0, mages would lose their opening skill";
    EXPECT_EQ(result(study("", 1, row["talent1"][0])), REFUSED); // the first talent slot is already filled
}

TEST_F(Talents, ForgettingATalentIsFreeOnceAndThenCostsDiamonds)
{
    reach(30);
    const Value uid = player.addHero(31001)["uid"], talent = player.tables("rolelist", 31001)["talent1"][0];
    // Heroes have their own experience column, exp2, while reach uses exp for the player.
    player.addHeroExp(uid.view(), player.tables("roleLevel", 30)["exp2"].number());
    saveByRequest();
    const auto forget = [&] { return ask(CLI_RESET_TALENT, {{"uid", uid}, {"idx", 1}}); };
    // ASSERT_EQ leaves only this lambda when it fails; the test itself goes on.
    const auto learn = [&] { ASSERT_EQ(result(study(uid, 1, talent)), DONE); };
    EXPECT_EQ(result(forget()), REFUSED); // no talent is learnt
    learn();
    const double diamonds = player.amountOf(Diamonds), price = player.tables.rule("resetTalentCost");
    const Value free = forget();
    EXPECT_EQ(free["FreeBuyCount"].integer(), 1);
    EXPECT_EQ(free["KeJin"].number(), diamonds);
    learn();
    // Brings the balance to exactly 3 * price. With a price of 50 and 20 diamonds, 130 are added
    // to make 150, and the paid reset leaves 100. That would pay for another reset, so the next
    // refusal can only come from the limit.
    player.give(Diamonds, 3 * price - diamonds);
    const Value paid = forget();
    EXPECT_EQ(paid["BuyCount"].integer(), 1);
    EXPECT_EQ(paid["KeJin"].number(), 2 * price);
    learn();
    EXPECT_EQ(result(forget()), REFUSED); // the day's limit is reached
    EXPECT_EQ(player.amountOf(Diamonds), 2 * price);
    time.advance(86400);
    // Moving the clock is followed by bringing the player up to date, so that the new day's limits
    // apply. The talent learnt before the refusal is still there to forget.
    bringUpToDate(player);
    EXPECT_EQ(result(forget()), DONE);
}

TEST_F(Talents, BondsNeedTheirHeroesAndGold)
{
    const Value uid = player.addHero(31001)["uid"], bond = player.tables("rolelist", 31001)["passiveSkills"][0];
    const Value row = player.tables("talent", bond);
    const auto activate = [&](const Value& id) {
        return result(ask(CLI_JIHUO_STUDIEDPASSIVESKILL, {{"uid", uid}, {"id", id}}));
    };
    // Sets the gold to exactly the price of the bond, so a balance of 0 afterwards proves that it
    // was paid once and that the refusals took nothing.
    player.give(Gold, row["gold"].number() - player.amountOf(Gold));
    reach(30);
    saveByRequest();
    EXPECT_EQ(activate(bond), REFUSED);
    // The first activation failed with enough gold but without this hero. Adding the hero is what
    // makes the bond possible.
    player.addHero(row["studyHero"][0].integer());
    saveByRequest();
    // This bond (a bonus for having certain heroes together) belongs to another hero.
    EXPECT_EQ(activate(31002901), REFUSED);
    EXPECT_EQ(activate(bond), DONE);
    EXPECT_EQ(player.amountOf(Gold), 0);
    EXPECT_EQ(player.hero(uid)["StudiedPassiveSkill"][bond.toText()].integer(), 1);
    player.give(Gold, row["gold"].number());
    EXPECT_EQ(activate(bond), REFUSED); // the bonus of this bond is already active
}

TEST_F(Talents, OutfitsAreSoldAndCanBeWornUntilTheyExpire)
{
    const auto buy = [&](int number) { return ask(CLI_HUANHUA_BUY, {{"Rarity", number}}); };
    const auto wear = [&](int number) { return result(ask(CLI_HUANHUA_SELECT, {{"Rarity", number}})); };
    reach(30);
    saveByRequest();
    EXPECT_EQ(result(buy(2)), REFUSED); // the player has too little gold
    EXPECT_EQ(wear(2), REFUSED);
    player.give(Gold, 1'000'000);
    // The honour is exactly the price of outfit 4, so buying it must leave 0.
    player.give(Honour, priceIn("huanhua", 4));
    saveByRequest();
    for (const int unsold : {1, 3, 5, 6})
        EXPECT_EQ(result(buy(unsold)), REFUSED) << unsold;
    // An outfit lasts 7 * 86400 = 604800 seconds from the purchase.
    EXPECT_EQ(buy(2)["time"].number(), player.clock.now() + 7 * 86400);
    EXPECT_EQ(result(buy(4)), DONE);
    EXPECT_EQ(player.amountOf(Honour), 0);
    // Buying an outfit also puts it on; no request to wear it was sent.
    EXPECT_EQ(player.role()["HuanHua"]["Select"].integer(), 4);
    EXPECT_EQ(wear(2), DONE);
    time.advance(7 * 86400 + 1);
    EXPECT_EQ(wear(2), REFUSED);
    // Outfit 2 was worn when it expired, so the selection falls back to 1. This change must last
    // although the request itself was refused, and the client is told by a push.
    EXPECT_EQ(player.role()["HuanHua"]["Select"].integer(), 1);
    EXPECT_EQ(lastPush(CLI_HUANHUA_CHANGE)["pos"].integer(), 1);
}

} // namespace server
