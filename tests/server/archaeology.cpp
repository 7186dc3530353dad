/*
 * Follows a player through archaeology: digging with spades, opening the chest for steps,
 * shopping, and handling the encounters that digs can bring. The data lies under KaoGu in the
 * player's record, and the tests change it through state() to reach rare situations quickly.
 * Encounters depend on chance and plans, so giveEncounter() places a wanted one directly, under
 * the key 9 that the requests then name.
 */
#include "tests/server/servertest.h"

#include "rules/commands.h"
#include "rules/digging.h"

#include <algorithm>
#include <cmath>

namespace server {

struct Archaeology : ServerTest {
    Archaeology() { raiseToLevel(60); }
    // Returns a view of the player's own data and not a copy, so state().set() changes the player.
    // A saveChanges() should follow such changes before the next request.
    Value state() { return player.buff()["KaoGu"]; }
    Value dig(int site = 1) { return ask(CLI_KAOGU_ENTER, {{"id", site}}); }
    // Gives the player an encounter of this kind: the first one in the table archaeologyEvent whose id is at least
    // `from`.
    void giveEncounter(int kind, std::int64_t from = 0)
    {
        // Takes the first matching row and stops. The encounter starts at the present moment, with
        // nobody beaten and nothing bought, and replaces one that is already under the key 9. If
        // no row matches, nothing changes.
        for (const Value& row : realm.tables("archaeologyEvent").items())
            if (row["eventClass"].integer() == kind && row["id"].id() >= from) {
                state().set("QiYu",
                    Value::record({{"9",
                        Value::record({{"id", row["id"]}, {"time", player.clock.now()}, {"Die", 0},
                            {"ChongZhiCount", 0}, {"BuyCount", Value::list({0, 0, 0})}})}}));
                return saveChanges();
            }
    }
    bool hasEncounter() { return state()["QiYu"].has("9"); }
};

TEST_F(Archaeology, EachDigUsesASpadeThatRegenerates)
{
    const auto spades = state()["Count"].integer();
    const double gold = player.amountOf(Gold);
    const Value dug = dig();
    EXPECT_EQ(dug["KaoGu"]["Count"].integer(), spades - 1);
    // At least the reported gold, because a dig may bring more gold in other ways.
    EXPECT_GE(player.amountOf(Gold) - gold, dug["gold"].number());
    EXPECT_GT(dug["gold"].number(), 0);
    EXPECT_NE(dig(2)["result"].integer(), DONE) << "site 2 is still locked";
    // One spade is already used, so this takes the remaining ones. It asserts, because the checks
    // after it mean nothing unless all spades are gone.
    for (auto left = spades - 1; left > 0; --left)
        ASSERT_EQ(dig()["result"].integer(), DONE);
    EXPECT_NE(dig()["result"].integer(), DONE);
    time.advance(40 * 60 + 1);
    // Two spades have returned after 40 minutes and one second: this dig uses one of them, and the
    // reply shows the one that is left.
    EXPECT_EQ(dig()["KaoGu"]["Count"].integer(), 1);
}

TEST_F(Archaeology, DigsGiveWholeNumbersAtOddLevels)
{
    state().set("Count", 100);
    for (int digs = 0; digs < 10; ++digs) {
        // Set again before each dig, since the experience from digging could raise the level, and
        // the odd level is the point of the test.
        player.role().set("Lev", 59);
        saveChanges();
        const Value dug = dig();
        for (const char* gain : {"exp", "gold", "suiPian"})
            EXPECT_EQ(dug[gain].number(), std::floor(dug[gain].number())) << gain;
    }
}

TEST_F(Archaeology, TheStepChestOpensOnceAfterTenDigs)
{
    state().set("Count", 100);
    saveChanges();
    for (int at = 0; at < 9; ++at)
        dig();
    EXPECT_NE(ask(CLI_KAOGU_BAOXIANG, {{"id", 1}})["result"].integer(), DONE) << "the chest is not full yet";
    // Three more digs make twelve, but the counter stops at 10, so digs beyond a full chest are
    // not saved up for the next one.
    for (int at = 0; at < 3; ++at)
        dig();
    EXPECT_EQ(state()["SurpriseCount"].integer(), 10);
    EXPECT_EQ(ask(CLI_KAOGU_BAOXIANG, {{"id", 1}})["id"].integer(), 1);
    EXPECT_EQ(state()["SurpriseCount"].integer(), 0) << "the next chest needs new digs";
    EXPECT_NE(ask(CLI_KAOGU_BAOXIANG, {{"id", 1}})["result"].integer(), DONE);
    // Calls the rule directly with a made-up state, which saves opening all ten chests first.
    state().set("LastSurpriseId", 10);
    EXPECT_EQ(digging::nextChest(realm.tables("archaeologySurprise"), state())["id"].integer(), 10)
        << "after the last chest, the same one follows again";
}

TEST_F(Archaeology, TheShopKeepsItsGoodsUntilTheyAreRefreshed)
{
    // The clone is needed because the list is compared later, after the shop may have changed its
    // own data.
    const auto goods = [this] { return ask(CLI_GET_KAOGU_LIST)["WuQiShop"]["propGroup"].clone(); };
    const Value before = goods();
    time.advance(3 * 86400);
    EXPECT_EQ(goods(), before);
    ask(CLI_KAOGU_SHUAXIN);
    EXPECT_NE(goods(), before);
}

TEST_F(Archaeology, TheFirstDigsBringThePlannedEncounters)
{
    state().set("Count", 100);
    saveChanges();
    std::vector<std::int64_t> encounters;
    for (int at = 0; at < 9; ++at)
        if (const auto id = dig()["eventId"].id(); id != 0)
            encounters.push_back(id);
    // Only the presence of both encounters within nine digs is checked, not the digs on which they
    // come.
    EXPECT_NE(std::ranges::find(encounters, 11), encounters.end());
    EXPECT_NE(std::ranges::find(encounters, 11001), encounters.end());
}

TEST_F(Archaeology, AChestOpensAfterTwoHoursAndEachOfThreeCostsMore)
{
    const auto open = [this](Command command, int idx = 1) { return ask(command, {{"key", "9"}, {"idx", idx}}); };
    giveEncounter(digging::Chest);
    EXPECT_NE(open(CLI_QIYU_BAOXIANG1)["result"].integer(), DONE);
    time.advance(2 * 3600);
    // The reply lists the three things found. The encounter ends with this, so it disappears from
    // the record.
    EXPECT_EQ(open(CLI_QIYU_BAOXIANG1)["props"].size(), 3u);
    EXPECT_FALSE(hasEncounter());

    give(Diamonds, 100);
    const double diamonds = player.amountOf(Diamonds);
    giveEncounter(digging::ThreeChests);
    // The first chest opened is free, whichever it is; here it is the third. The price depends on
    // how many were opened before, so the next one costs cost2.
    EXPECT_FALSE(open(CLI_QIYU_BAOXIANG2, 3)["props"].empty());
    EXPECT_EQ(player.amountOf(Diamonds), diamonds);
    EXPECT_NE(open(CLI_QIYU_BAOXIANG2, 3)["result"].integer(), DONE);
    double found = 0; // the chest costs diamonds, but can also contain some
    for (const Value& item : open(CLI_QIYU_BAOXIANG2, 1)["props"].items())
        found += item["id"].id() == Diamonds ? item["count"].number() : 0;
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - priceIn("archaeologyChest3Event", 1, "cost2") + found);
    // With the last of the three chests opened, the encounter is over.
    open(CLI_QIYU_BAOXIANG2, 2);
    EXPECT_FALSE(hasEncounter());
    giveEncounter(digging::ThreeChests);
    // One second past twelve hours is too late. The check request afterwards also removes the
    // encounter from the player's data.
    time.advance(12 * 3600 + 1);
    EXPECT_NE(open(CLI_QIYU_BAOXIANG2)["result"].integer(), DONE) << "the chests disappear after twelve hours";
    EXPECT_FALSE(ask(CLI_QIYU_CHECK)["KaoGu"]["QiYu"].has("9"));
}

TEST_F(Archaeology, ABossGivesItsRewardOnceAndReturnsForDiamonds)
{
    giveEncounter(digging::Boss);
    EXPECT_NE(ask(CLI_QIYU_ZHANDOU, {{"key", "9"}, {"die", 1}})["result"].integer(), DONE)
        << "the fight was never started";
    const double runs = player.amountOf(DungeonRuns);
    // Starting the fight costs one dungeon run. The result is accepted only after such a start.
    EXPECT_EQ(ask(CLI_QIYU_ZHANDOU_START, {{"key", "9"}})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(DungeonRuns), runs - 1);
    EXPECT_FALSE(ask(CLI_QIYU_ZHANDOU, {{"key", "9"}, {"die", 1}})["props"].empty());
    // A beaten boss cannot be fought again until the player pays for its return, and only then
    // does the start succeed.
    EXPECT_NE(ask(CLI_QIYU_ZHANDOU_START, {{"key", "9"}})["result"].integer(), DONE);
    give(Diamonds, 100);
    const double diamonds = player.amountOf(Diamonds);
    EXPECT_EQ(ask(CLI_QIYU_ZHANDOU_CHONGZHI, {{"key", "9"}})["result"].integer(), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), diamonds - priceIn("archaeologyBattleEvent", 10004, "refreshCost1"));
    EXPECT_EQ(ask(CLI_QIYU_ZHANDOU_START, {{"key", "9"}})["result"].integer(), DONE);
}

TEST_F(Archaeology, AMerchantSellsAHeroOnce)
{
    // Starts the search at id 3001 to get the merchant who sells hero 31001.
    giveEncounter(digging::Merchant, 3001);
    EXPECT_NE(ask(CLI_QIYU_BUY_ITEM, {{"key", "9"}})["result"].integer(), DONE) << "the player has too few diamonds";
    give(Diamonds, 5000);
    EXPECT_EQ(ask(CLI_QIYU_BUY_ITEM, {{"key", "9"}})["props"].size(), 1u);
    EXPECT_TRUE(player.findHero(31001).isRecord());
    EXPECT_NE(ask(CLI_QIYU_BUY_ITEM, {{"key", "9"}})["result"].integer(), DONE);
}

TEST_F(Archaeology, HeroesThatHaveJoinedAreNotFoundAgain)
{
    give(Diamonds, 5000);
    giveEncounter(digging::Merchant, 3005);
    // The hero joins after the merchant has appeared, so the sale must be checked at the time of
    // purchase and not only when the encounter is chosen.
    player.addHero(31005);
    saveChanges();
    EXPECT_NE(ask(CLI_QIYU_BUY_ITEM, {{"key", "9"}})["result"].integer(), DONE) << "the player already has this hero";
    EXPECT_FALSE(ask(CLI_QIYU_CHECK)["KaoGu"]["QiYu"].has("9"));

    // The fourth planned encounter is a merchant who sells hero 31005, whom the player already has. Another encounter
    // must replace it.
    const Value planned = realm.tables("archaeologyFakeRandomEvent", 4);
    const auto first = planned["minCount"].integer(), last = planned["maxCount"].integer();
    ASSERT_EQ(planned["eventType"][0].integer(), 3005);
    for (int times = 0; times < 20; ++times) {
        state().set("Count", 1);
        // The planned dig lies between minCount and maxCount and differs by player. With 10 to 14
        // and user id 7, for example, (7 + 4) % 5 is 1, so it is dig 11. One is subtracted because
        // the dig below raises the count itself.
        state().set("TotalCount", first + (player.record["UserID"].id() + 4) % (last - first + 1) - 1);
        saveChanges();
        const Value encounter = dig()["eventId"];
        // There must be an encounter, and it must not be one of these two. Twenty repetitions make
        // it unlikely that a wrong replacement goes unnoticed.
        EXPECT_TRUE(encounter.id() != 0 && encounter.id() != 3005 && encounter.id() != 3026) << encounter.toText();
    }
}

} // namespace server
