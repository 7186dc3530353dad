/*
 * Runs a batch from the first strike to the finished item, with all progress in the `DaZao`
 * record. Strikes use up the day's stock and add points to `DZExp`; a full batch turns these into
 * a rank, which supplies the weighted item groups and the craftsman points. Those points can then
 * be exchanged for cloaks. The performances in `GongJiang` affect strikes only, so changing the
 * craftsmen leaves points already earned as they are.
 */
#include "server/commands.h"

#include "rules/commands.h"
#include "rules/forge.h"
#include "rules/systems.h"

#include <algorithm>
#include <cmath>

// The forge, where players make jewellery. They strike ten times for each batch, and three craftsmen help them. Each
// strike gives quality points, which decide which jewellery the player gets from the batch.

namespace server {

namespace {

constexpr int minPerformance = 1, maxPerformance = 5; // how well a craftsman works
// The values are row ids in the table `craftsman`, and one more than the craftsman's index in
// `GongJiang`.
enum Craftsman : int { Critical = 1, Steady, Lucky };

Value forge(Player& player)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::PRODUCE);
    return player.buff().ensureRecord("DaZao");
}

// Returns the bonus that a craftsman gives. It depends on how well the craftsman works at the moment.
double craftsmanBonus(Player& player, const Value& state, Craftsman craftsman, const char* column)
{
    // The clamp keeps the column index below within 0 to 4, even if the saved performance is
    // outside the range.
    const auto performance = std::clamp<std::int64_t>(state["GongJiang"][craftsman - 1].integer(), minPerformance,
        maxPerformance);
    return player.row("craftsman", static_cast<int>(craftsman))[column][performance - 1].number();
}

void strike(Player& player, const Value& request, const Value& reply)
{
    const Value state = forge(player), fuel = player.row("BuildConsumption", request["type"]);
    const auto times = player.count(request["num"], forge::maxAtOnce);
    // A request must fit both the day's remaining strikes and the current batch. After 7 of 10
    // strikes, a request for 4 is refused as a whole, not cut down to 3.
    if (state["TotalDZCount"].integer() < times || state["CurrDZCount"].integer() + times > forge::blowsPerPiece)
        refuse();
    player.pay(fuel["type"], fuel["Number"].number() * static_cast<double>(times));
    const double chance = craftsmanBonus(player, state, Critical, "Crit") + fuel["IncreasedCritical"].number();
    const double luck = craftsmanBonus(player, state, Lucky, "lucky");
    int criticalCount = 0, foundItems = 0;
    for (std::int64_t strike = 0; strike < times; ++strike) {
        double points = fuel["Quality"].number() * craftsmanBonus(player, state, Steady, "ExpQuality");
        // Both chances are percentages and are drawn separately for each strike, so one strike can
        // be critical and also find an item.
        if (player.random.between(0, 100) < chance) {
            points *= static_cast<double>(player.random.integer(fuel["LowCraftsmanQuality"].integer(),
                fuel["highCraftsmanQuality"].integer()));
            ++criticalCount;
        }
        // Rounds down after the critical factor and for each strike, so two strikes worth 12.5
        // points add 24, not 25.
        state.add("DZExp", std::floor(points));
        foundItems += player.random.between(0, 100) < luck;
    }
    state.add("CurrDZCount", static_cast<double>(times));
    state.add("TotalDZCount", -static_cast<double>(times));
    const Value props = Value::list();
    if (foundItems > 0)
        props.push(Value::record({{"id", player.tables.rule("MakeProp")}, {"count", foundItems}}));
    player.give(props);
    player.reportDeed(Deed::Forge, static_cast<double>(times));
    reply.set("DaZao", state);
    reply.set("BaoJi", criticalCount);
    if (foundItems > 0)
        reply.set("props", props);
}

// Returns the highest rank whose `Exp` the points reach. The search stops at the first rank that
// is out of reach, so `Exp` must rise with the rank. Rank 1 is the fallback and its own `Exp`
// isn't checked.
Value rankOf(Player& player, double points)
{
    Value rank = player.row("RankAttribute", 1);
    for (int next = 2; next <= forge::highestRank && player.row("RankAttribute", next)["Exp"].number() <= points; ++next)
        rank = player.row("RankAttribute", next);
    return rank;
}

void finishBatch(Player& player, const Value&, const Value& reply)
{
    const Value state = forge(player);
    if (state["CurrDZCount"].integer() < forge::blowsPerPiece)
        refuse();
    const Value rank = rankOf(player, state["DZExp"].number());
    std::vector<Value> groups;
    // The numbered columns must have no gaps: the first `Items` column that isn't a list ends the
    // loop, whereas an empty list is only skipped.
    for (int kind = 1; rank[base::format("Items%d", kind)].isList(); ++kind)
        if (const Value items = rank[base::format("Items%d", kind)]; !items.empty())
            groups.push_back(Value::record({{"items", items}, {"weight", rank[base::format("weight%d", kind)]},
                {"least", rank[base::format("minNum%d", kind)]}, {"most", rank[base::format("maxNum%d", kind)]}}));
    const Value group = drawRow(player.random, groups, "weight"), items = group["items"];
    const Value item = randomElement(player.random, items);
    const auto count = player.random.integer(group["least"].integer(1), group["most"].integer(1));
    // Both counters restart together; leftover points would otherwise raise the rank of the next
    // batch.
    state.set("CurrDZCount", 0);
    state.set("DZExp", 0);
    player.give(item, static_cast<double>(count));
    player.give(CraftsmanPoints, rank["craftsmanPoint"].number());
    reply.set("DaZao", state);
    reply.set("itemid", item);
    reply.set("count", count);
    reply.set("XinDe", rank["craftsmanPoint"]);
}

// Chooses at random how well each craftsman works from now on. This is free after some hours; before that, it costs
// diamonds.
void changeCraftsmen(Player& player, const Value& request, const Value& reply)
{
    constexpr double tolerance = 2; // seconds by which the client's clock may differ from the server's
    const Value state = forge(player);
    const double interval = player.tables.rule("CraftsmanResetInterval") * 3600;
    const double price = player.tables.rule("CraftsmanRefresh");
    const bool isFree = request["auto"].integer() == 1;
    // Only the free change depends on the waiting time. A paid one is possible at any moment, and
    // it also restarts the wait, because `GJTime` is set in both cases.
    if (isFree && player.clock.now() - state["GJTime"].number() < interval - tolerance)
        refuse();
    if (!isFree)
        player.pay(Diamonds, price);
    // The chances must add up to 100, the highest number drawn below.
    constexpr int chances[] = {35, 25, 20, 13, 7}; // in percent, for each performance from the lowest to the highest
    const Value performances = Value::list();
    for (int craftsman = 0; craftsman < 3; ++craftsman) {
        // Subtracts each chance in turn until the rest fits into the next one. A draw of 70 leaves
        // 35 after the first and 10 after the second, which is within 20, so the performance is 3.
        auto random = player.random.integer(1, 100);
        int performance = minPerformance;
        while (performance < maxPerformance && random > chances[performance - 1])
            random -= chances[performance++ - 1];
        performances.push(performance);
    }
    state.set("GongJiang", performances);
    state.set("GJTime", player.clock.now());
    reply.set("GongJiang", performances);
    reply.set("GJTime", state["GJTime"]);
    reply.set("KeJin", isFree ? 0 : price);
}

void exchange(Player& player, const Value& request, const Value& reply)
{
    // Called only for its check that the forge is open to this player; the record isn't needed
    // here.
    forge(player);
    const Value row = player.row("CloakExchange", request["id"]);
    const auto count = static_cast<double>(player.count(request["count"]));
    player.pay(CraftsmanPoints, row["craftsmanPoint"].number() * count);
    player.give(row["CloakID"], count);
    reply.set("XinDe", player.amountOf(CraftsmanPoints));
    reply.set("id", row["ID"]);
}

} // namespace

const Feature jewellery([] {
    // With a time in the future, the elapsed time would be negative and the free change would stay
    // refused for longer than the interval.
    onRoleSelected([](Player& player) { player.clock.correctFutureTime(player.buff()["DaZao"], "GJTime"); });
    onCommand(CLI_DAZAO_FUNCTION, strike);
    onCommand(CLI_DAZAO_ZHIZUO, finishBatch);
    onCommand(CLI_DAZAO_SHUAXIN, changeCraftsmen);
    onCommand(CLI_DAZAO_PIFENG, exchange);
    onNewDay([](Player& player) {
        // Sets the stock instead of adding to it, so unused strikes don't carry over. An
        // unfinished batch keeps its strikes and points.
        player.buff().ensureRecord("DaZao").set("TotalDZCount", player.tables.rule("makeFrequency"));
    });
});

} // namespace server
