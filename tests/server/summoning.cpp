/*
 * Tests how shards become a hero, how cards in the bag become dust, and how dust buys creatures
 * that strengthen the main role. Requests go through ask, and the reply, the pushed messages or
 * the player's record then show what changed. The steps of a test share one player, so later
 * expectations build on the balances and activations that earlier steps left.
 */
#include "rules/commands.h"
#include "rules/creatures.h"
#include "rules/gameconfigdata.h"
#include "rules/temporaryrole.h"
#include "rules/roleattribute.h"
#include "tests/server/servertest.h"

#include "server/features/players.h"
#include "server/strength.h"

namespace server {

// The two constants are initialised before the constructor body runs, so the book row is read
// before the player is raised to level 30.
struct Summoning : ServerTest {
    Summoning() { raiseToLevel(30); }
    const Value book = player.tables("newsummonbook", 5);
    const double needed = book["herofragmentnum"].number();
    std::int64_t recruit() { return ask(CLI_TUJIAN_CALL_ROLE, {{"id", book["heroid"]}})["result"].integer(-1); }
};

TEST_F(Summoning, ShardsSummonAHeroOnce)
{
    give(book["herofragment"], needed - 1);
    EXPECT_EQ(recruit(), REFUSED);
    // The two gifts add up to (needed - 1) + (needed + 1) = 2 * needed. One summon leaves exactly
    // needed, so the later refusal cannot come from a lack of shards.
    give(book["herofragment"], needed + 1);
    EXPECT_EQ(recruit(), DONE);
    EXPECT_EQ(player.amountOf(book["herofragment"]), needed);
    const Value hero = lastPush(CLI_ADD_ROLE)["data"];
    EXPECT_EQ(hero["id"], book["heroid"]);
    EXPECT_EQ(recruit(), REFUSED) << "the player already has this hero";
    EXPECT_EQ(player.amountOf(book["herofragment"]), needed);
    EXPECT_EQ(ask(CLI_TUJIAN_CALL_ROLE, {{"id", 400}})["result"].integer(), REFUSED) << "this role is not in the book";

    EXPECT_EQ(ask(CLI_TUJIAN_CANCEL_NEW_FLAG, {{"type", 0}, {"uid", hero["uid"]}})["result"].integer(), DONE);
    EXPECT_EQ(player.hero(hero["uid"])["IsNew"].integer(), 0);
}

TEST_F(Summoning, CardsInTheBagBecomeDustOnce)
{
    constexpr int mothCard = 1317002;
    player.role().ensureRecord("PropData").set("7", Value::record({{"uid", "7"}, {"id", mothCard}, {"count", 2}}));
    saveChanges();
    const auto makeDust = [this] { return ask(CLI_TUJIAN_RESOLVE, {{"ralityTab", Value::list({3, 0, 0})}}); };
    EXPECT_EQ(makeDust()["result"].integer(), DONE);
    // The one stack holds 2 cards, so 20 dust means 10 for each card. The stack must be used up,
    // or the second request would succeed again.
    EXPECT_EQ(player.amountOf(Dust), 20);
    EXPECT_EQ(makeDust()["result"].integer(), REFUSED);
}

TEST_F(Summoning, ActiveCreaturesUseInsightAndStrengthenTheMainRole)
{
    const auto result = [](const Value& reply) { return reply["result"].integer(-1); };
    const auto summon = [&](int id) { return ask(CLI_TUJIAN_CALL_LIFE, {{"id", id}}); };
    // The dragon stands last, so its uid becomes uids[2], and summoning it again after the loop
    // tests a duplicate.
    constexpr int dragon = 10109, moth = 10010, goldenCreatures[] = {10029, 10039, dragon};
    EXPECT_EQ(result(summon(dragon)), REFUSED) << "the player has no dust";
    give(Dust, 1e5);
    std::vector<Value> uids;
    for (const int id : goldenCreatures)
        uids.push_back(summon(id)["uid"]);
    EXPECT_EQ(result(summon(dragon)), REFUSED) << "the player already has this creature";

    const double before = strengthOf(player, "");
    const auto activate = [&](const Value& uid) { return result(ask(CLI_TUJIAN_ACTIVE_LIFE, {{"uid", uid}})); };
    EXPECT_EQ(activate(uids[0]), DONE);
    EXPECT_EQ(activate(uids[0]), REFUSED);
    EXPECT_EQ(activate(uids[1]), DONE);
    EXPECT_EQ(activate(uids[2]), REFUSED) << "two active creatures use all insight of level 30";
    EXPECT_GT(strengthOf(player, ""), before);
    // Deactivating the first creature returns its insight, so the third one, refused a moment ago,
    // now fits.
    EXPECT_EQ(result(ask(CLI_TUJIAN_CANCLE_ACTIVE_LIFE, {{"uid", uids[0]}})), DONE);
    EXPECT_EQ(activate(uids[2]), DONE);
    for (const Value& uid : {uids[1], uids[2]})
        ask(CLI_TUJIAN_CANCLE_ACTIVE_LIFE, {{"uid", uid}});
    // With no creature active, the strength must return to exactly the old value. A bonus that
    // stayed behind would show here.
    EXPECT_EQ(strengthOf(player, ""), before);

    // The bonus of two creatures must be noticeable at level 30 and also at level 60.
    for (const Value& uid : {uids[0], uids[2]})
        activate(uid);
    for (const int level : {30, 60}) {
        raiseToLevel(level);
        // RoleAttribute receives no player as an argument; it works on the role that temporaryRole
        // provides, so this object must stay alive during the calculation. It is built inside the
        // loop because the level has just changed.
        const TemporaryRole temporaryRole(player.record,
            [this](std::string_view table) { return player.tables(table); });
        const RoleAttributeCalc withActive = RoleAttribute({}, gCon.role_attributeCalculate_mainRole);
        const RoleAttributeCalc withoutActive = withoutCreatures(withActive);
        // The bonus must exceed 3 percent: if life is 1000 without creatures, it must be above
        // 1030 with them.
        EXPECT_GT(withActive.life.value, 1.03 * withoutActive.life.value) << level;
        EXPECT_GT(withActive.attack.value, 1.03 * withoutActive.attack.value) << level;
    }

    const Value weakest = player.addCreature(moth)["uid"];
    saveChanges();
    // The two golden creatures are still active here. Activating the moth as a third one therefore
    // also shows that level 60 gives more insight than level 30.
    const double without = strengthOf(player, "");
    EXPECT_EQ(activate(weakest), DONE);
    const double strengthWithWeakest = strengthOf(player, "");
    EXPECT_GT(strengthWithWeakest, without) << "even the weakest creature makes the main role stronger";
    {
        // The role is built from the public record alone. If that record left out something that
        // counts towards strength, such as the active creatures, the two values would differ.
        const TemporaryRole temporaryRole(Value::record({{"RoleData", publicRecord(player)}}),
            [this](std::string_view table) { return player.tables(table); });
        EXPECT_EQ(RoleAttribute({}, gCon.role_attributeCalculate_mainRole).getForceValue(), strengthWithWeakest)
            << "the role that others fight against has the same strength";
    }
    const double dust = player.amountOf(Dust);
    // The list already contains the first moth, so an unchanged size means that the second card
    // added no entry.
    const auto creatures = player.role()["LifeList"].size();
    player.addCreature(moth); // a second card of the same creature gives dust
    EXPECT_GT(player.amountOf(Dust), dust);
    EXPECT_EQ(player.role()["LifeList"].size(), creatures);
}

} // namespace server
