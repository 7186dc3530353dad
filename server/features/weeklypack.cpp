#include "server/features/packs.h"

#include "server/commands.h"

#include "rules/commands.h"

#include <algorithm>
#include <set>

// The card pack of the week. It has the week's hero, and four other cards that change every day.

namespace server {

namespace {

constexpr int cards = 3, shown = 4;

Value weeklyRow(Player& player) { return player.row("orangePackWeeklyHotSale", packs::weeklyPackRow(player.clock.now())); }

// Returns today's four bags, one of each group. They are the same for all players. A bag with a hero is not used if the
// hero is also the week's hero, or can't be recruited with shards. A bag with gear is only used if the gear has one of
// the two best qualities.
Value bagsOfToday(Player& player)
{
    constexpr int good = 4;
    // A hero who needs this many shards can't be recruited with them. Such heroes are exchanged for trophies of world
    // bosses.
    constexpr double never = 999;
    base::Random today(static_cast<std::uint64_t>(player.clock.day()));
    const Value bags = Value::list();
    std::set<std::int64_t> known{weeklyRow(player)["ensure"].id()};
    for (const Value& book : player.tables("newsummonbook").items())
        if (book["herofragmentnum"].number() >= never)
            known.insert(book["heroid"].id());
    for (int group = 1; group <= shown; ++group) {
        std::vector<Value> fit;
        for (const Value& bag : weeklyRow(player)[base::format("dailyBagGroup%d", group)].items())
            if (const Value what = player.row("bag", bag)["iconID"], thing = player.tables("object", what); thing.isRecord() ? thing["quality"].integer() >= good : !known.contains(what.id()))
                fit.push_back(bag);
        if (fit.empty())
            refuse();
        bags.push(fit[static_cast<std::size_t>(today.integer(0, std::ssize(fit) - 1))]);
        known.insert(player.row("bag", bags[group - 1])["iconID"].id());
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

// Draws the cards of a pack. If `sure` is true, because the player's luck is full, one of them is the week's hero.
Value draw(Player& player, bool sure)
{
    const Value row = weeklyRow(player), bags = bagsOfToday(player), drawnCards = Value::list();
    std::vector<Value> chances;
    for (int place = 0; place <= shown; ++place)
        chances.push_back(Value::record({{"place", place}, {"weight", row[base::format("weight%d", place)]}}));
    for (int card = 1; card <= cards; ++card) {
        const auto place = sure && card == cards ? 0 : drawRow(player.random, chances, "weight")["place"].integer();
        drawnCards.push(place == 0 ? cardOf(player, row["ensure"].id()) : packs::weeklyPackItem(player.row("bag", bags[place - 1]), player.tables("newsummonbook")));
    }
    return drawnCards;
}

void requireVipLevel(Player& player)
{
    if (player.buff()["Vip"]["Lev"].number() < player.tables.rule("goldenCardPackUnlockVIP"))
        refuse();
}

void buy(Player& player, const Value& request, const Value& reply)
{
    constexpr double early = 2; // seconds of tolerance, because the client's clock may differ
    requireVipLevel(player);
    if (request.has("Bags") && request["Bags"] != bagsOfToday(player))
        refuse(); // the client still shows yesterday's cards
    const Value state = player.buff().ensureRecord("ExtChouKa");
    if (state["LengQueTime"].number() <= player.clock.now() + early)
        state.set("LengQueTime", player.clock.now() + player.tables.rule("orangeCD") * 60);
    else
        player.pay(Diamonds, player.tables.rule("orangePackCost"));

    std::vector<Value> lucks;
    for (const Value& luck : player.tables("orangePackLuck").items())
        lucks.push_back(luck);
    const double full = player.tables.rule("orangePackMaxLuck"), had = state["XingYunCount"].number();
    const Value luck = drawRow(player.random, lucks, "weight");
    const Value won = draw(player, had >= full);
    state.set("XingYunCount", std::min(full, (had >= full ? 0 : had) + luck["luck"].number()));
    player.give(won);
    const Value offer = player.tables("recommend", packs::weeklyPackOffer);
    player.give(offer["buyExpID"], offer["buyExpNum"].number());
    player.reportDeed(Deed::DrawCards, 1, packs::weeklyPackOffer);
    reply.set("props", won);
    for (const char* field : {"XingYunCount", "LengQueTime"})
        reply.set(field, state[field]);
    if (luck["criticalChance"].integer() > 1)
        reply.set("baoJi", luck["criticalChance"]);
}

} // namespace

const Feature weeklyPack([] {
    onRoleSelected([](Player& player) { player.clock.correctFutureTime(player.buff()["ExtChouKa"], "LengQueTime", player.tables.rule("orangeCD") * 60); });
    onCommand(CLI_EXT_CHOU_KA_LOAD, [](Player& player, const Value&, const Value& reply) {
        requireVipLevel(player);
        reply.set("Bags", bagsOfToday(player));
    });
    onCommand(CLI_EXT_CHOU_KA_BUY, buy);
});

} // namespace server
