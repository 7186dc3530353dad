#include "server/commands.h"
#include "server/features/news.h"
#include "server/features/refreshshop.h"
#include "server/fights.h"

#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/prices.h"
#include "rules/systems.h"
#include "rules/timeutil.h"

#include <algorithm>

// The dragon temple has many floors, in sections of five. A lost fight costs one of the day's attempts. Players can
// sweep the floors that they have cleared before. This takes some time, but needs no fights.

namespace server {

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

Value temple(Player& player) { return player.buff().ensureRecord("LongMianShenDian"); }
Value floorOf(Player& player, std::int64_t floor) { return player.tables("dragonTemple", floor); }
bool isFighting(const Value& state) { return !state["ZhanDouFlag"].isNull() && state["ZhanDouFlag"] != ""; }
bool isSweeping(const Value& state) { return state["SaoDangTime"].number() > 0; }

// Returns whether the player can choose these buffs. Each floor that the player has cleared in the current section
// offers some buffs, and the player can choose one of them.
bool canChooseBuffs(Player& player, const Value& buffs)
{
    const auto clearedFloor = temple(player)["CurrLayer"].integer();
    const auto firstFloor = floorOf(player, clearedFloor + 1)["baseFloor"].integer();
    const auto wasOffered = [&](const Value& buff) {
        for (auto floor = firstFloor; floor <= clearedFloor; ++floor)
            for (const char* column : {"buff1", "buff2", "buff3"})
                if (buff.id() != 0 && floorOf(player, floor)[column].id() == buff.id())
                    return true;
        return false;
    };
    return static_cast<std::int64_t>(buffs.size()) <= clearedFloor - firstFloor + 1
        && !anyOf(buffs, [&](const Value& buff) { return !wasOffered(buff); });
}

// Adds the rewards of a floor to `total`: the items of its row in the table, and a random item. The random item is
// better on the last floor of a section. Returns the random item. `total` has the sums for all floors, so that the
// client is notified only once for each item after a sweep of many floors.
Value drawFloorRewards(Player& player, std::int64_t floor, const Value& total)
{
    constexpr int normalPoolOffset = 10000; // plus the section's highest floor: the id of the section's normal pool
    const auto addItem = [&](const Value& id, const Value& count) {
        if (id.id() != 0)
            total.add(base::format("%d", id.id()), count.number());
    };
    const Value row = floorOf(player, floor);
    for (int at = 1; at <= 4; ++at)
        addItem(row[base::format("propID%d", at)], row[base::format("propNum%d", at)]);
    const Value pool = player.row("dragonTemplePropGroup",
        row["specialPropID"].id() ? row["specialPropID"] : Value(normalPoolOffset + row["highestFloor"].integer()));
    std::vector<Value> items;
    for (int at = 1; at <= 10; ++at)
        if (const Value id = pool[base::format("prop%d", at)]; id.id() != 0)
            items.push_back(Value::record({{"id", id}, {"count", pool[base::format("num%d", at)]},
                {"weight", pool[base::format("weight%d", at)]}}));
    const Value item = drawRow(player.random, items, "weight");
    addItem(item["id"], item["count"]);
    return Value::record({{"id", item["id"]}, {"count", item["count"]}});
}

void giveItems(Player& player, const Value& items)
{
    for (const auto& [id, count] : items.fields())
        player.give(id, count.number());
}

void setClearedFloor(Player& player, std::int64_t floor)
{
    const Value state = temple(player);
    state.set("CurrLayer", floor);
    if (floorOf(player, floor)["highestFloor"].integer() == floor)
        state.set("SkillBuff", Value::list());
    if (floor <= state["MaxLayer"].integer())
        return;
    state.set("MaxLayer", floor);
    if (static_cast<double>(floor) == player.tables.rule("dragonTempleMaxFloor"))
        sendNews(player, "temple", Value::record());
}

// Ends a fight that was lost. This costs one of the day's attempts, unless the fight began on an earlier day.
void loseFight(Player& player)
{
    const Value state = temple(player);
    state.set("ZhanDouFlag", "");
    if (TimeUtil::isSameDay(state["ZhanDouTime"].number(), player.clock.now()))
        state.set("TiaoZhanCount", std::max<std::int64_t>(0, state["TiaoZhanCount"].integer() - 1));
}

void beginTempleFight(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(System::DRAGON_TOWER);
    const Value state = temple(player);
    player.row("dragonTemple", state["CurrLayer"].integer() + 1);
    if (isFighting(state)) // the player has left the last fight without ending it
        loseFight(player);
    if (isSweeping(state) || !canChooseBuffs(player, request["SkillBuff"]))
        refuse();
    // Buys an attempt only if the player has none left. The player may have new free attempts, because a new day may
    // have begun since the client showed the price.
    if (request["money"].integer() == 1 && state["TiaoZhanCount"].integer() < 1) {
        const Value price = prices::nextRow(player.tables("dragonTempleBuyChance"), state["TiaoZhanBuyCount"].number());
        player.pay(price["type"], price["cost"].number());
        state.add("TiaoZhanBuyCount", 1);
        state.add("TiaoZhanCount", 1);
    }
    if (state["TiaoZhanCount"].integer() < 1)
        refuse();
    state.set("SkillBuff", request["SkillBuff"].isList() ? request["SkillBuff"] : Value::list());
    state.set("ZhanDouFlag", beginFight(player, "temple", Value::record()));
    state.set("ZhanDouTime", player.clock.now());
    reply.set("flag", state["ZhanDouFlag"]);
    for (const char* counter : {"TiaoZhanCount", "TiaoZhanBuyCount"})
        reply.set(counter, state[counter]);
}

void endTempleFight(Player& player, const Value& request, const Value& reply)
{
    const Value state = temple(player);
    // If the player has begun a fight outside the temple meanwhile, the server no longer has the data of the fight in
    // the temple, and endFight() would refuse. In that case, the fight in the temple only counts as lost.
    if (request["win"].integer() == 1 || player.account["fights"][player.record["UserID"]]["token"] == request["flag"])
        endFight(player, "temple", request["flag"]);
    else if (!isFighting(state) || state["ZhanDouFlag"] != request["flag"])
        refuse();
    if (request["win"].integer() == 1) {
        state.set("ZhanDouFlag", "");
        const auto floor = state["CurrLayer"].integer() + 1;
        setClearedFloor(player, floor);
        const Value total = Value::record();
        reply.set("items", drawFloorRewards(player, floor, total));
        giveItems(player, total);
    } else {
        loseFight(player);
    }
    reply.set("LMSD", state);
}

// Sends the player back to the first floor. This is free once a day, and costs diamonds after that.
void reset(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(System::DRAGON_TOWER);
    const Value state = temple(player);
    if (isSweeping(state) || state["CurrLayer"].integer() < 1)
        refuse();
    if (state["ChongZhiCount"].integer() > 0) {
        state.add("ChongZhiCount", -1);
    } else {
        const double price = prices::nextPrice(player.tables("dragonTempleFloorRefresh"),
            state["ChongZhiBuyCount"].number());
        player.useUp("DataBuff.LongMianShenDian.ChongZhiBuyCount", player.vip("dragonTempleRefreshCount"));
        player.pay(Diamonds, price);
    }
    state.set("CurrLayer", 0);
    state.set("SkillBuff", Value::list());
    reply.set("LMSD", state);
}

void beginSweep(Player& player, const Value&, const Value& reply)
{
    player.requireSystem(System::DRAGON_TOWER);
    const Value state = temple(player);
    const auto currentFloor = state["CurrLayer"].integer();
    const auto lastFloor = floorOf(player, state["MaxLayer"].integer())["swapFloor"].integer();
    if (isSweeping(state) || currentFloor >= lastFloor)
        refuse();
    state.set("SaoDangTime",
        player.clock.now()
            + player.tables.rule("dragonTempleSwapTime") * static_cast<double>(lastFloor - currentFloor));
    reply.set("time", state["SaoDangTime"]);
}

void endSweep(Player& player, const Value&, const Value& reply)
{
    const Value state = temple(player), items = Value::list(), total = Value::record();
    if (!isSweeping(state) || player.clock.now() < state["SaoDangTime"].number())
        refuse();
    state.set("SaoDangTime", 0);
    const auto lastFloor = floorOf(player, state["MaxLayer"].integer())["swapFloor"].integer();
    for (auto floor = state["CurrLayer"].integer() + 1; floor <= lastFloor; ++floor)
        items.push(drawFloorRewards(player, floor, total));
    giveItems(player, total);
    setClearedFloor(player, lastFloor);
    reply.set("items", items); // the random items, in the order of the floors
    reply.set("LMSD", state);
}

const Feature theTemple([] {
    onRoleSelected([](Player& player) {
        const Value state = temple(player);
        player.clock.correctFutureTime(state, "SaoDangTime",
            player.tables.rule("dragonTempleSwapTime")
                * floorOf(player, state["MaxLayer"].integer())["swapFloor"].number());
    });
    onCommand(CLI_LMSD_START, beginTempleFight);
    onCommand(CLI_LMSD_END, endTempleFight);
    onCommand(CLI_LMSD_CHONG_ZHI, reset);
    onCommand(CLI_LMSD_SAODANG_START, beginSweep);
    onCommand(CLI_LMSD_SAODANG_END, endSweep);
    registerShop({.record = "LMSDShop", .pages = "dragonMarket", .goods = "dragonMarketGroup",
        .prices = "dragonMarketRefresh", .list = CLI_GET_LMSDSHOP_LIST, .buy = CLI_LMSDSHOP_BUY,
        .refresh = CLI_LMSDSHOP_SHUAXIN, .currency = DragonCoins, .system = System::DRAGON_TOWER, .hasPages = true,
        .isPageOpen = [](Player& player, const Value& page) {
            return temple(player)["MaxLayer"].integer() >= page["floor"].integer();
        }});
    onNewDay([](Player& player) {
        const Value state = temple(player);
        state.set("TiaoZhanCount", player.tables.rule("dragonTempleChallenge"));
        state.set("ChongZhiCount", player.tables.rule("dragonTempleRefresh"));
        state.set("TiaoZhanBuyCount", 0);
        state.set("ChongZhiBuyCount", 0);
    });
});

} // namespace

} // namespace server
