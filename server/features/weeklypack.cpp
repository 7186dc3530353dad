#include "server/features/packs.h"

#include "server/commands.h"
#include "server/features/news.h"

#include "rules/commands.h"

#include <algorithm>
#include <set>

// The card pack of the week. Its three cards are drawn from five: the week's hero, and four others that change every
// day.

namespace server {

namespace {

constexpr int cardsPerPack = 3, otherCardsPerDay = 4;

Value weeklyRow(Player& player) { return player.row("orangePackWeeklyHotSale", packs::weeklyPackRow(player.clock.now())); }

// Returns the four cards that a pack can contain today besides the week's hero, as ids of the table `bag`. They are the
// same for all players. Cards with the week's hero, or with a hero that can't be recruited with shards, are not used.
// Cards with an item are only used if the item has one of the two best qualities.
Value bagsOfToday(Player& player)
{
    constexpr int minQuality = 4;
    // The table `newsummonbook` has this number of shards for heroes that can't be recruited with shards. Players get
    // these heroes by paying with trophies of world bosses.
    constexpr double notRecruitable = 999;
    base::Random random(static_cast<std::uint64_t>(player.clock.day()));
    const Value bags = Value::list();
    std::set<std::int64_t> usedHeroes{weeklyRow(player)["ensure"].id()};
    for (const Value& book : player.tables("newsummonbook").items())
        if (book["herofragmentnum"].number() >= notRecruitable)
            usedHeroes.insert(book["heroid"].id());
    for (int group = 1; group <= otherCardsPerDay; ++group) {
        std::vector<Value> candidates;
        for (const Value& bag : weeklyRow(player)[base::format("dailyBagGroup%d", group)].items())
            if (const Value iconId = player.row("bag", bag)["iconID"], item = player.tables("object", iconId);
                item.isRecord() ? item["quality"].integer() >= minQuality : !usedHeroes.contains(iconId.id()))
                candidates.push_back(bag);
        if (candidates.empty())
            refuse();
        bags.push(candidates[static_cast<std::size_t>(random.integer(0, std::ssize(candidates) - 1))]);
        usedHeroes.insert(player.row("bag", bags[group - 1])["iconID"].id());
    }
    return bags;
}

// Returns the card of a hero, as {id, count}.
Value cardOf(Player& player, std::int64_t hero)
{
    constexpr int cardType = 16, heroCallType = 1;
    for (const Value& row : player.tables("object").items())
        if (row["type"].integer() == cardType && row["call_type"].integer() == heroCallType
            && row["role_id"].id() == hero)
            return Value::record({{"id", row["id"]}, {"count", 1}});
    refuse();
}

// Draws the cards of a pack. If `withWeeklyHero` is true, one of them is the week's hero. This is the case when the
// player's luck counter has reached its maximum.
Value draw(Player& player, bool withWeeklyHero)
{
    const Value row = weeklyRow(player), bags = bagsOfToday(player), drawnCards = Value::list();
    std::vector<Value> chances;
    for (int place = 0; place <= otherCardsPerDay; ++place)
        chances.push_back(Value::record({{"place", place}, {"weight", row[base::format("weight%d", place)]}}));
    for (int card = 1; card <= cardsPerPack; ++card) {
        const auto place = withWeeklyHero && card == cardsPerPack
            ? 0
            : drawRow(player.random, chances, "weight")["place"].integer();
        drawnCards.push(place == 0
                ? cardOf(player, row["ensure"].id())
                : packs::weeklyPackItem(player.row("bag", bags[place - 1]), player.tables("newsummonbook")));
    }
    return drawnCards;
}

// Reports in the news that the player is about to get the week's hero. Called before the player gets the cards, because
// a new hero is otherwise reported without the pack.
void reportWeeklyHero(Player& player, const Value& cards)
{
    const Value hero = player.tables("rolelist", weeklyRow(player)["ensure"]);
    const bool isDrawn = cards.indexOf(cardOf(player, hero["id"].id())) >= 0;
    if (isDrawn && player.findHero(hero["id"].id()).missing() && markAsReported(player, "hero " + hero["id"].toText()))
        sendNews(player, "hero.hot", Value::record({{"hero", hero["name"]}}));
}

void requireVipLevel(Player& player)
{
    if (player.buff()["Vip"]["Lev"].number() < player.tables.rule("goldenCardPackUnlockVIP"))
        refuse();
}

void buy(Player& player, const Value& request, const Value& reply)
{
    constexpr double tolerance = 2; // seconds by which the client's clock may differ from the server's
    requireVipLevel(player);
    if (request.has("Bags") && request["Bags"] != bagsOfToday(player))
        refuse(); // the client still shows yesterday's cards
    const Value state = player.buff().ensureRecord("ExtChouKa");
    if (state["LengQueTime"].number() <= player.clock.now() + tolerance)
        state.set("LengQueTime", player.clock.now() + player.tables.rule("orangeCD") * 60);
    else
        player.pay(Diamonds, player.tables.rule("orangePackCost"));

    std::vector<Value> luckRows;
    for (const Value& luck : player.tables("orangePackLuck").items())
        luckRows.push_back(luck);
    const double maxLuck = player.tables.rule("orangePackMaxLuck"), oldLuck = state["XingYunCount"].number();
    const Value luck = drawRow(player.random, luckRows, "weight");
    const Value cards = draw(player, oldLuck >= maxLuck);
    state.set("XingYunCount", std::min(maxLuck, (oldLuck >= maxLuck ? 0 : oldLuck) + luck["luck"].number()));
    reportWeeklyHero(player, cards);
    player.give(cards);
    const Value offer = player.tables("recommend", packs::weeklyPackOffer);
    player.give(offer["buyExpID"], offer["buyExpNum"].number());
    player.reportDeed(Deed::DrawCards, 1, packs::weeklyPackOffer);
    reply.set("props", cards);
    for (const char* field : {"XingYunCount", "LengQueTime"})
        reply.set(field, state[field]);
    if (luck["criticalChance"].integer() > 1)
        reply.set("baoJi", luck["criticalChance"]);
}

} // namespace

const Feature weeklyPack([] {
    onRoleSelected([](Player& player) {
        player.clock.correctFutureTime(player.buff()["ExtChouKa"], "LengQueTime", player.tables.rule("orangeCD") * 60);
    });
    onCommand(CLI_EXT_CHOU_KA_LOAD, [](Player& player, const Value&, const Value& reply) {
        requireVipLevel(player);
        reply.set("Bags", bagsOfToday(player));
    });
    onCommand(CLI_EXT_CHOU_KA_BUY, buy);
});

} // namespace server
