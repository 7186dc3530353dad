/*
 * Sells a pack of three cards for a free draw that returns after a wait, or for diamonds. The
 * week's row names the sure hero and the weights, while the day number alone decides the four
 * bags, so loading and buying work them out separately and agree within a day. `ExtChouKa` keeps
 * the luck and the time of the next free draw between purchases.
 */
#include "server/features/packs.h"

#include "server/commands.h"

#include "rules/commands.h"

#include <algorithm>

// The pack of the week: its hero, and four more things that are others every day.

namespace server {

namespace {

constexpr int cards = 3, shown = 4;

Value week(Player& player) { return player.row("orangePackWeeklyHotSale", packs::hotWeek(player.clock.now())); }

// One of each group, the same for everybody all day.
Value bagsOfToday(Player& player)
{
    // The day is the seed, so nothing needs saving. Another draw from `today` inside the loop
    // would change the bags of the later groups.
    base::Random today(static_cast<std::uint64_t>(player.clock.day()));
    const Value bags = Value::list();
    for (int group = 1; group <= shown; ++group) {
        const Value all = week(player)[base::format("dailyBagGroup%d", group)];
        bags.push(all[today.whole(0, static_cast<std::int64_t>(all.size()) - 1)]);
    }
    return bags;
}

Value cardOf(Player& player, std::int64_t hero)
{
    constexpr int heroCard = 16, aHero = 1;
    for (const Value& row : player.tables("object").items())
        if (row["type"].integer() == heroCard && row["call_type"].integer() == aHero && row["role_id"].id() == hero)
            return Value::record({{"id", row["id"]}, {"count", 1}});
    refuse();
}

// Heroes among the four come as shards.
Value thingIn(Player& player, const Value& bag)
{
    constexpr int shards = 10;
    // `iconID` serves as the item's id, and is also compared with `heroid` to find heroes.
    const Value icon = player.row("bag", bag)["iconID"];
    for (const Value& row : player.tables("newsummonbook").items())
        if (row["heroid"] == icon)
            return Value::record({{"id", row["herofragment"]}, {"count", shards}});
    return Value::record({{"id", icon}, {"count", 1}});
}

// A full measure of luck makes the next pack hold the hero for sure.
Value draw(Player& player, bool sure)
{
    const Value row = week(player), bags = bagsOfToday(player), drawnCards = Value::list();
    std::vector<Value> chances;
    // Place 0 is the hero, and places 1 to 4 are the bags, so place 3 gives `bags[2]`.
    for (int place = 0; place <= shown; ++place)
        chances.push_back(Value::record({{"place", place}, {"weight", row[base::format("weight%d", place)]}}));
    for (int card = 1; card <= cards; ++card) {
        // Only the last card is forced. The first two are still drawn by weight and can be the
        // hero too.
        const auto place = sure && card == cards ? 0 : drawn(player.random, chances, "weight")["place"].integer();
        drawnCards.push(place == 0 ? cardOf(player, row["ensure"].id()) : thingIn(player, bags[place - 1]));
    }
    return drawnCards;
}

void mayEnter(Player& player)
{
    if (player.buff()["Vip"]["Lev"].number() < player.tables.rule("goldenCardPackUnlockVIP"))
        refuse();
}

void buy(Player& player, const Value&, const Value& reply)
{
    constexpr double early = 2; // clocks differ
    constexpr int weekly = 3;   // of `recommend`
    mayEnter(player);
    const Value state = player.buff().needRecord("ExtChouKa");
    // With `LengQueTime` at 1001 and the clock at 1000, the draw is already free. A paid draw
    // leaves the waiting time as it is.
    if (state["LengQueTime"].number() <= player.clock.now() + early)
        state.set("LengQueTime", player.clock.now() + player.tables.rule("orangeCD") * 60);
    else
        player.pay(Diamonds, player.tables.rule("orangePackCost"));

    std::vector<Value> lucks;
    for (const Value& luck : player.tables("orangePackLuck").items())
        lucks.push_back(luck);
    const double full = player.tables.rule("orangePackMaxLuck"), had = state["XingYunCount"].number();
    const Value luck = drawn(player.random, lucks, "weight");
    const Value won = draw(player, had >= full);
    // `draw` used the luck from before this purchase. If full is 100, 95 plus 10 is cut to 100,
    // and the next purchase is sure and restarts from 0 plus its own luck. A hero drawn by chance
    // doesn't reset it.
    state.set("XingYunCount", std::min(full, (had >= full ? 0 : had) + luck["luck"].number()));
    player.give(won);
    player.did(Deed::DrawCards, 1, weekly);
    reply.set("props", won);
    for (const char* field : {"XingYunCount", "LengQueTime"})
        reply.set(field, state[field]);
    if (luck["criticalChance"].integer() > 1)
        reply.set("baoJi", luck["criticalChance"]);
}

} // namespace

const Feature hotPack([] {
    onSelect([](Player& player) { player.clock.bound(player.buff()["ExtChouKa"], "LengQueTime", player.tables.rule("orangeCD") * 60); });
    answer(CLI_EXT_CHOU_KA_LOAD, [](Player& player, const Value&, const Value& reply) {
        mayEnter(player);
        reply.set("Bags", bagsOfToday(player));
    });
    answer(CLI_EXT_CHOU_KA_BUY, buy);
});

} // namespace server
