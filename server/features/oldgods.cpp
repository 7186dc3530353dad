/*
 * Handles the client commands that wake gods, raise their stages, stars and gems, and choose the
 * one that fights. The role's record GuShen maps the id of a god to its star, stage and gem
 * levels. Handlers that cost something check the request first, then take the price and change the
 * god last, so that a refused request leaves the god as it was.
 */
#include "server/commands.h"
#include "server/features/news.h"

#include "rules/commands.h"
#include "rules/oldgods.h"
#include "rules/systems.h"

#include <cmath>

// Old gods help the player in fights. A player has to wake each god once, and can then make it stronger. Only one god
// at a time takes part in fights.

namespace server {

namespace {

// The returned function keeps a reference to `player`, so it must not outlive the player.
oldgods::Tables tablesOf(Player& player)
{
    return [&player](std::string_view name) { return player.tables(name); };
}

// The result is the stored record itself, not a copy: callers save progress just by changing it.
Value requireWokenGod(Player& player, const Value& god)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::OLD_GOD);
    const Value record = player.role().ensureRecord("GuShen")[god.toText()];
    return record.isRecord() ? record : (refuse(), Value());
}

void payAll(Player& player, const std::vector<oldgods::Price>& prices)
{
    for (const auto& [item, amount] : prices)
        player.pay(item, amount);
}

void wake(Player& player, const Value& request, const Value& reply)
{
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::OLD_GOD);
    const Value row = player.row("godmain", request["id"]), gods = player.role().ensureRecord("GuShen");
    // Waking a god again would replace its record and so reset its progress.
    if (gods.has(request["id"].toText())
        || !oldgods::canWakeGod(row, static_cast<double>(player.level()), player.buff()["loginDays"].number()))
        refuse();
    player.pay(row["propsid"], row["Itemnumber"].number());
    // makeGem() finds a gem at index slot - 1, so this list needs an entry for each slot.
    const Value god = Value::record({{"star", 0}, {"stage", 0}, {"jewel", Value::list({1, 1, 1, 1, 1, 1})}});
    gods.set(request["id"].toText(), god);
    player.role().set("activedGuShen", request["id"].id());
    // "god" is not among the news kinds with a standard text, so sendNews() would only log a
    // warning. sendNewsLine() doesn't add the name itself.
    sendNewsLine(player.realm, "god", Value::record({{"god", row["godname"]}, {"name", player.role()["RoleName"]}}));
    reply.set("data", god);
    reply.set("actived", request["id"].id());
}

void advance(Player& player, const Value& request, const Value& reply)
{
    const Value god = requireWokenGod(player, request["id"]);
    if (god["stage"].integer() >= oldgods::maxLevel)
        refuse();
    // The price depends on both values: a god with star 1 and stage 3 pays the row for star 1,
    // stage 4.
    const auto star = god["star"].integer(), nextStage = god["stage"].integer() + 1;
    payAll(player, oldgods::priceOf(oldgods::runeRow(tablesOf(player), request["id"], star, nextStage)));
    reply.set("stage", god.add("stage", 1));
}

// A star needs a full set of stages, which then start again at 0. With star 2 and the highest
// stage, the god pays for star 3 and continues at star 3, stage 0.
void riseStar(Player& player, const Value& request, const Value& reply)
{
    const Value god = requireWokenGod(player, request["id"]);
    if (god["stage"].integer() < oldgods::maxLevel || god["star"].integer() >= oldgods::maxLevel)
        refuse();
    payAll(player, oldgods::priceOf(oldgods::starRow(tablesOf(player), request["id"], god["star"].integer() + 1)));
    god.set("stage", 0);
    reply.set("star", god.add("star", 1));
}

void makeGem(Player& player, const Value& request, const Value& reply)
{
    const Value god = requireWokenGod(player, request["id"]), row = player.row("godmain", request["id"]);
    // Slots count from 1, but the list from 0: slot 3 is unlocked by gemunlock3 and has its level
    // in jewel[2].
    const auto slot = static_cast<int>(player.count(request["pos"], oldgods::gemSlots));
    const auto level = god["jewel"][slot - 1].integer();
    const auto tables = tablesOf(player);
    if (row[base::format("gemunlock%d", slot)].integer() > god["star"].integer() || level >= oldgods::maxLevel)
        refuse();
    const auto gems = oldgods::gemsUsedUp(tables, request["id"], slot, level,
        [&player](const Value& item) { return player.amountOf(item); });
    if (gems.empty())
        refuse();
    payAll(player, gems);
    // The next level has a second price, besides the gems used up.
    const Value nextRow = oldgods::gemRow(tables, request["id"], slot, level + 1);
    player.pay(nextRow["type1"], nextRow["consumption1"].number());
    god["jewel"].set(static_cast<std::size_t>(slot) - 1, level + 1);
    reply.set("id", request["id"]);
    reply.set("pos", slot);
}

void activate(Player& player, const Value& request, const Value& reply)
{
    const auto god = request["id"].id();
    if (!player.role()["GuShen"][god].isRecord())
        refuse();
    player.role().set("activedGuShen", god);
    reply.set("nID", god);
}

// Migration: waking the last three gods now takes more items, and players find more of them at once. Multiplies the
// items that the player already has, and those that the black market already offers, so that these gods are not further
// away than before.
void multiplyWakingItems(Player& player)
{
    constexpr struct {
        int item;
        double earlierPrice, price;
    } changes[] = {{174, 12, 20}, {175, 11, 20}, {176, 7, 50}};
    for (const auto& change : changes) {
        // Rounds up, so that no fraction is lost: 7 of item 174 become 7 * 20 / 12 = 11.67, thus
        // 12, and the player gets 5 more. A second run would multiply them again.
        const auto multiplied = [factor = change.price / change.earlierPrice](double count) {
            return std::ceil(count * factor);
        };
        const double count = player.amountOf(change.item);
        player.give(change.item, multiplied(count) - count);
        for (const Value& offer : player.buff()["heiShi"]["propGroup"].items())
            if (offer["id"].id() == change.item)
                offer.set("count", multiplied(offer["count"].number()));
    }
}

const Feature oldGods([] {
    addRoleMigration(12, multiplyWakingItems);
    onCommand(CLI_GUSHEN_WAKEUP, wake);
    onCommand(CLI_GUSHEN_JINJIE, advance);
    onCommand(CLI_GUSHEN_SHENGXING, riseStar);
    onCommand(CLI_GUSHEN_JEWEL_UPGRADE, makeGem);
    onCommand(CLI_GUSHEN_ACTIVE, activate);
});

} // namespace

} // namespace server
