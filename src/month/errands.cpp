// The simulated player's activities without battles: expeditions, the forge and the old gods.
#include "month/activities.h"

#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/oldgods.h"
#include "rules/systems.h"

// --- expeditions ---

namespace {

void collectExpeditionRewards(SimulatedPlayer& player)
{
    for (const Value& id : player.buff()["RiChang"]["CurrRun"].clone().keysById())
        if (isSuccess(player.send(CLI_RICHANG_LINGQU, {{"id", id}}))) {
            const auto stars = player.buff()["RiChang"]["CurrRun"][id.view()]["Star"].integer();
            player.count(base::format("expeditions with %d stars", std::max<std::int64_t>(0, stars)));
        }
}

// Returns whether the player has nothing to wait for: no expedition is running, and none of the available ones has a
// high rarity. `board` is the player's record of expeditions.
bool hasOnlyPoorExpeditions(const Value& board)
{
    constexpr int highRarity = 4;
    for (const Value& run : board["CurrRun"].items())
        if (run["finish"].integer() != 1)
            return false;
    for (const Value& id : board["WaitList"].items())
        if (cfg("dailytask", id)["rarity"].integer() >= highRarity)
            return false;
    return true;
}

// Returns the ids of all available expeditions, the most valuable ones first.
Value availableExpeditions(SimulatedPlayer& player)
{
    Value board = player.send(CLI_GET_RICHANG_LIST)["RiChang"].clone();
    // Buys at most two new lists of expeditions a day, because further lists are expensive.
    while (player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::DAILY_TASK) && hasOnlyPoorExpeditions(board)
        && board["Count"].integer() < 2 && player.buy("expedition lists bought", CLI_SHUAXIN_RICHANG))
        board = player.buff()["RiChang"].clone();
    const Value expeditions = board["WaitList"];
    expeditions.sort([](const Value& one, const Value& other) {
        const auto worth = [](const Value& id) {
            return std::pair(cfg("dailytask", id)["rarity"].integer(), cfg("dailytask", id)["lvl"].integer());
        };
        return worth(one) > worth(other);
    });
    return expeditions;
}

} // namespace

void sendExpeditions(SimulatedPlayer& player)
{
    collectExpeditionRewards(player);
    const Value expeditions = availableExpeditions(player);
    Value idle = player.lineUp();
    for (const Value& id : expeditions.items()) {
        const Value row = cfg("dailytask", id), team = Value::list(), remaining = Value::list();
        for (const Value& uid : idle.items())
            static_cast<std::int64_t>(team.size()) < row["heroNum"].integer() ? team.push(Value::record({{"uid", uid}}))
                                                                              : remaining.push(uid);
        const Value forecast = player.send(CLI_COMPUTER_RICHANG, {{"id", id}, {"list", team}}).clone();
        if (!isSuccess(player.send(CLI_RICHANG_EXEC, {{"id", id}, {"list", team}})))
            continue;
        idle = remaining;
        if (player.options.fights)
            std::printf("    expedition of rarity %lld, level %lld: %lld %% chance of success, "
                        "%.2f times the required power\n",
                static_cast<long long>(row["rarity"].integer()), static_cast<long long>(row["lvl"].integer()),
                static_cast<long long>(forecast["chengGongLv"].integer()),
                forecast["zhanDouLi"].number() / cfg("enemyset", row["enemySet"])["ability"].number());
    }
}

// --- forge and old gods ---

void forge(SimulatedPlayer& player, const HeroGrowth& growth)
{
    const Activity activity(player, "forge");
    constexpr int plainFire = 1, maxBlows = 5;
    if (!player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::PRODUCE))
        return;
    while (player.sendAndCount("items forged", CLI_DAZAO_FUNCTION, {{"type", plainFire}, {"num", maxBlows}}))
        player.sendAndCount("jewels", CLI_DAZAO_ZHIZUO);
    for (const bool needed : {true, false}) // needed jewels first; others are used to improve the worn ones
        for (const Value& row : cfg("CloakExchange").items())
            if ((needed ? growth.needsItem(row["CloakID"]) : row["ID"].integer() > 1)
                && player.sendAndCount("jewels for craftsman points", CLI_DAZAO_PIFENG,
                    {{"id", row["ID"]}, {"count", 1}}))
                return;
}

void improveOldGods(SimulatedPlayer& player, const HeroGrowth& growth)
{
    const Activity activity(player, "gods");
    if (!player.isUnlocked(OPEN_SYSTEM_LEVEL_TYPE::OLD_GOD))
        return;
    const double goldToKeep = 0.7 * player.amountOf(ItemId::Gold); // gold that is kept for heroes
    for (const Value& god : cfg("godmain").keysById()) {
        player.sendAndCount("woken gods", CLI_GUSHEN_WAKEUP, {{"id", god}});
        while (player.amountOf(ItemId::Gold) > goldToKeep && growth.canSpare(0)
            && (player.sendAndCount("gods' runes", CLI_GUSHEN_JINJIE, {{"id", god}})
                || player.sendAndCount("gods' stars", CLI_GUSHEN_SHENGXING, {{"id", god}})))
            continue;
        for (int slot = 1; slot <= oldgods::gemSlots; ++slot)
            while (player.sendAndCount("gods' gems", CLI_GUSHEN_JEWEL_UPGRADE, {{"id", god}, {"pos", slot}}))
                continue;
    }
}
