/*
 * Buys and opens packs of cards, by request or by calling drawCards directly, and checks prices,
 * limits, guarantees and the choice of cards. The tests through requests look at the reply, the
 * push and the player's amounts together. Those that draw directly need many packs, because they
 * judge random results by how often a card appears. Heroes and shards are recognised by looking
 * the card's id up in the object table.
 */
#include "rules/commands.h"
#include "tests/server/servertest.h"

#include "server/features/packs.h"

#include <map>
#include <set>

namespace server {

struct Packs : ServerTest {
    Packs() { raiseToLevel(30); }
    static std::int64_t result(const Value& reply) { return reply["result"].integer(-1); }
    // Type 1 pays for the pack and type 0 asks for a free one. For the ticket offer, type 0 means
    // ten packs at once instead.
    Value buy(int id, int type = 1) { return ask(CLI_TUIJIAN_BUY, {{"id", id}, {"buyType", type}}); }
    bool isHero(const Value& card) { return player.tables("object", card["id"])["call_type"].integer() == 1; }
    int heroesIn(const Value& cards)
    {
        int heroes = 0;
        for (const Value& card : cards.items())
            heroes += isHero(card);
        return heroes;
    }
};

TEST_F(Packs, AreFreeAfterAPauseAndOtherwiseCostTheShownPrice)
{
    // Brings the balance to exactly 1000, whatever a new player starts with.
    give(Diamonds, 1000 - player.amountOf(Diamonds));
    const Value first = buy(2, 0);
    ASSERT_EQ(result(first), DONE);
    EXPECT_EQ(player.amountOf(Diamonds), 1000);
    // The next free pack comes after 1320 minutes, which is 22 hours. The refused request right
    // after this one falls within that pause.
    EXPECT_EQ(first["LengQueTime"].number(), player.clock.now() + 1320 * 60);
    EXPECT_EQ(first["props"].size(), 3u);
    EXPECT_EQ(lastPush(CLI_ZHAOHUANSHU_CHOUQU)["id"].integer(), packs::Violet);
    EXPECT_EQ(lastPush(CLI_ZHAOHUANSHU_CHOUQU)["props"], first["props"]);
    EXPECT_EQ(result(buy(2, 0)), REFUSED);
    EXPECT_EQ(result(buy(2)), DONE);
    // Only one price is missing: neither the free pack nor the refused second request for one took
    // diamonds.
    EXPECT_EQ(player.amountOf(Diamonds), 1000 - priceIn("recommend", 2));
    for (const int id : {3, 6})
        EXPECT_EQ(result(buy(id)), REFUSED) << "these packs are not sold here";
    EXPECT_EQ(result(buy(5)), REFUSED) << "the player has too few diamonds";
    EXPECT_EQ(result(buy(4)), REFUSED) << "the player has no ticket";

    give(Gold, 1e7);
    const int limit = static_cast<int>(player.vip("BuyMaxCount"));
    const double gold = player.amountOf(Gold);
    // One request opens ten packs of three cards. With a limit of 50, for example, the loop sends
    // five requests, and the gold must fall by five prices.
    for (int bought = 10; bought <= limit; bought += 10)
        EXPECT_EQ(buy(7)["props"].size(), 30u);
    EXPECT_EQ(player.amountOf(Gold), gold - limit / 10 * priceIn("recommend", 7));
    EXPECT_EQ(result(buy(1)), REFUSED) << "the day's limit is reached";
    EXPECT_EQ(result(buy(1, 0)), DONE) << "a free pack does not count for the limit";
    time.advance(24 * 3600);
    // The day's count starts anew once the player is brought up to date after the clock has moved.
    bringUpToDate(player);
    EXPECT_EQ(result(buy(1)), DONE);
}

TEST_F(Packs, TenTicketsCanBeExchangedAtOnce)
{
    // The second constant is no amount but the buyType that asks for ten packs.
    constexpr int ticket = 1332001, tenTickets = 0;
    const double price = priceIn("recommend", packs::ticketPackOffer);
    // One ticket too few for ten packs. The refusal must not take any: with a price of 1, the
    // player has 9 tickets, then 12, then 2 after ten packs and 1 after a single one.
    give(ticket, 10 * price - 1);
    EXPECT_EQ(result(buy(packs::ticketPackOffer, tenTickets)), REFUSED);
    give(ticket, price + 2);
    EXPECT_EQ(buy(packs::ticketPackOffer, tenTickets)["props"].size(), 30u);
    EXPECT_EQ(lastPush(CLI_ZHAOHUANSHU_CHOUQU)["id"].integer(), packs::TenBlue);
    EXPECT_EQ(buy(packs::ticketPackOffer)["props"].size(), 3u);
    EXPECT_EQ(player.amountOf(ticket), 1);
}

TEST_F(Packs, TheFirstAndEveryTenthPackContainsANewHero)
{
    give(Diamonds, 1e6);
    const auto heroes = [&] { return player.role()["MercenaryData"].size(); };
    // Packs 0, 10, 20 and 30 must each bring a hero the player does not have yet. The packs
    // between them may contain heroes too, so nothing is checked there.
    for (int pack = 0; pack <= 30; ++pack) {
        const auto before = heroes();
        const Value cards = buy(2)["props"];
        if (pack % 10 == 0) {
            EXPECT_GT(heroes(), before) << pack;
            EXPECT_TRUE(isHero(cards[2])) << "the hero is the last card";
        }
    }
    const auto before = heroes();
    EXPECT_EQ(buy(5)["props"].size(), 30u);
    EXPECT_GT(heroes(), before) << "ten packs at once always contain a new hero";

    // Owning every hero of this table leaves no new one to draw. The guarantee must then still
    // show a hero card, but the number of heroes stays the same and dust is given instead.
    for (const Value& row : player.tables("newsummonbook").items())
        player.addHero(row["heroid"].id());
    saveChanges();
    // Read after the heroes were added, so that only the packs below can raise it.
    const double dust = player.amountOf(Dust);
    const auto all = heroes();
    for (int times = 0; times < 10; ++times)
        EXPECT_GT(heroesIn(buy(5)["props"]), 0) << "the guarantee also holds for players who have all heroes";
    EXPECT_EQ(heroes(), all);
    EXPECT_GT(player.amountOf(Dust), dust);
}

// On average, one pack in ten contains a whole hero.
TEST_F(Packs, ContainHeroesAsOftenAsTheirWeightsSay)
{
    raiseToLevel(50);
    constexpr int packs = 4000;
    int heroes = 0;
    for (int pack = 0; pack < packs; ++pack)
        heroes += heroesIn(drawCards(player, VioletBag));
    // Expects 400 heroes, give or take 100. If the packs were independent, the standard deviation
    // would be about 19, so chance alone hardly ever leaves this range.
    EXPECT_NEAR(heroes, packs * 0.1, packs * 0.025);
}

TEST_F(Packs, SummoningBooksAndTheFirstEveningsGiftOpenOnce)
{
    const auto open = [&](int id) { return ask(CLI_ZHAOHUANSHU_CHOUQU, {{"id", id}}); };
    EXPECT_EQ(result(open(4)), REFUSED);
    // Ids count from 1 and the list from 0, so entry 3 belongs to id 4. Its first number makes the
    // book available, and opening the book sets it back to 0.
    player.buff()["ZhaoHuanShu"][3].set(0, 1);
    saveChanges();
    const Value book = open(4);
    EXPECT_EQ(book["props"].size(), 3u);
    EXPECT_EQ(book["ZhaoHuanShu"][3], Value::list({0, 0}));
    EXPECT_EQ(result(open(4)), REFUSED);

    EXPECT_EQ(result(open(5)), REFUSED) << "the task for this gift is not finished";
    player.role().ensureRecord("TrunkTaskFinished").set("130", 1);
    saveChanges();
    const auto before = player.role()["MercenaryData"].size();
    EXPECT_EQ(open(5)["props"].size(), 3u);
    EXPECT_GT(player.role()["MercenaryData"].size(), before);
    EXPECT_EQ(result(open(5)), REFUSED);
}

TEST_F(Packs, LeaveOutHeroesThatJoinByATaskOrALaterGift)
{
    // Draws up to 400 packs and stops at the first hit. A false result therefore means that the
    // card did not turn up in 400 packs, which is strong evidence but no proof.
    const auto isInPacks = [&](std::int64_t companion) {
        for (int pack = 0; pack < 400; ++pack)
            for (const Value& card : drawCards(player, VioletBag, true).items())
                if (card["id"].id() == companion)
                    return true;
        return false;
    };
    constexpr int guard = 1316001, secondFriend = 1316003, giftOfSecondDay = 1316056;
    EXPECT_FALSE(isInPacks(guard));
    EXPECT_FALSE(isInPacks(secondFriend));
    EXPECT_FALSE(isInPacks(giftOfSecondDay));
    // Marks the gift of the second day as received. From now on, packs can contain the hero of this gift.
    player.buff().set("tianjianghaoli", 1);
    EXPECT_TRUE(isInPacks(giftOfSecondDay));
    // The value is 0 here and 1 in the test above: the presence of the task's key is enough to
    // count it as finished.
    for (const int task : {7, 44, 77})
        player.role().ensureRecord("TrunkTaskFinished").set(std::to_string(task), 0);
    EXPECT_TRUE(isInPacks(guard));
    EXPECT_TRUE(isInPacks(secondFriend));
}

TEST_F(Packs, ContainOnlyShardsFromPlacesOpenToThePlayer)
{
    constexpr int ticketBag = 19, shards = 30;
    // Collects whatever the stages of open maps can drop. The missions of a map are numbered from
    // 1 without gaps, so the first missing number ends the loop, and a closed map is skipped by
    // the same condition.
    std::set<std::int64_t> droppedNearby;
    for (const Value& map : player.tables("chapterMap").items()) {
        const bool isOpen = map["unLockLevel"].integer() <= player.level();
        for (int at = 1; isOpen && map.has(base::format("MissionId%d", at)); ++at) {
            const Value stage = player.tables("mission", map[base::format("MissionId%d", at)]);
            for (int drop = 1; drop <= 18; ++drop)
                droppedNearby.insert(stage[base::format("dropPropsId%d", drop)].id());
        }
    }
    std::set<std::int64_t> found;
    for (int packs = 0; packs < 300; ++packs)
        for (const Value& card : drawCards(player, ticketBag, false).items())
            if (player.tables("object", card["id"])["type"].integer() == shards)
                found.insert(card["id"].id());
    // Without enough different shards, the loop below would check little or nothing and still
    // succeed.
    EXPECT_GT(found.size(), 5u);
    for (const std::int64_t id : found)
        EXPECT_TRUE(droppedNearby.contains(id))
            << "all stages that drop " << player.tables("object", id)["name"].text() << " are still closed";
}

} // namespace server
