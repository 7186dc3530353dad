#include "server/commands.h"
#include "server/features/stages.h"
#include "server/features/tasks.h"

#include "rules/commands.h"

#include <cmath>
#include <map>

// Rewards of the campaign that don't come from fights: chests on the maps, a reward for all stars of a map, and sweeps
// of stages that the player has already won.

namespace server {

namespace {

constexpr int chestReadyState = 2, eliteType = 3;

void openMapChest(Player& player, const Value& request, const Value& reply)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    const Value stage = player.row("mission", request["id"]);
    if (dungeon::getMissionChestState(stage["id"].id()) != chestReadyState)
        refuse();
    player.giveSet(player.row("propsSet", stage["mapchest"])["id"]);
    player.role()["MissionData"][stage["id"].toText()].set("baoXiang", 1);
    reply.set("id", stage["id"]);
}

void rewardStars(Player& player, const Value& request, const Value& reply)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    const Value map = player.row("chapterMap", request["missionMapId"]);
    const Value progress = player.role()["MissionMapData"][map["id"].toText()];
    if (!progress.isRecord() || progress["isGetRewards"].integer() == 1
        || dungeon::getMissionMapStarNum(map["id"].id()) < dungeon::getMissionMapStarMax(map["id"].id()))
        refuse();
    player.giveSet(map["awardProps"]);
    progress.set("isGetRewards", 1);
    reply.set("missionMapId", map["id"]);
}

// --- sweeps: they give the rewards of several victories with the player's best number of stars ---

void sweep(Player& player, const Value& request, const Value& reply)
{
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    const Value stage = player.row("mission", request["id"]);
    const Value progress = player.role()["MissionData"][stage["id"].toText()];
    const auto times = player.count(request["count"]), stars = progress["getStarNum"].integer();
    if (stars < 1 || times > stage["performNumMax"].number() - progress["count"].number()
        || dungeon::getTypeByMissionId(stage["id"].id()) == eliteType
        || player.amountOf(DungeonRuns) < static_cast<double>(times))
        refuse();
    progress.add("count", static_cast<double>(times));

    const Value enemies = Value::list();
    std::map<std::int64_t, double> totals;
    const auto add = [&totals](const Value& item) { totals[item["id"].id()] += item["count"].number(); };
    for (std::int64_t time = 0; time < times; ++time) {
        totals[RoleExperience] += stage["mainroleExp"].number();
        totals[Gold] += stage["battlegold"].number();
        totals[Essence] += stage["essence"].number();
        for (const Value& enemy : drawStageDrops(player, stage).items()) {
            for (const Value& item : enemy["dropList"].items())
                add(item);
            player.reportDeed(Deed::KillMonster, 1, enemy["monsterId"]);
            enemies.push(Value::record({{"monsterId", enemy["monsterId"]}}));
        }
        const Value chests = drawVictoryChests(player, stage, stars);
        for (int at = 0; at < stars; ++at)
            add(chests[at]);
    }
    const Value items = Value::list();
    for (const auto& [id, count] : totals)
        if (count > 0)
            items.push(Value::record({{"id", id}, {"count", count}}));
    player.give(items);
    // Doesn't send the new number of dungeon runs, because the client subtracts the runs of this sweep by itself. This
    // must come after give(): if the player rises to a new level, give() sends a new number of runs, from which the
    // client then subtracts.
    player.withoutPushes([&] { player.pay(DungeonRuns, static_cast<double>(times)); });
    player.reportDeed(Deed::ClearStage, static_cast<double>(times), stage["id"]);
    countSweep(player, stage["id"], enemies);
    reply.set("foes", enemies);
    reply.set("id", stage["id"]);
    reply.set("count", times);
    reply.set("props", items);
}

// Ends the waiting time after a sweep (several victories without fights). If the request has `buy`, the player pays one
// diamond for each remaining minute.
void endSweep(Player& player, const Value& request, const Value& reply)
{
    const Value state = player.buff().ensureRecord("ShuaBen");
    const double left = state["ShuaXinTime"].number() - player.clock.now();
    if (request["buy"].integer() == 1 && left > 0) {
        if (player.vip("missionAcceleration") == 0)
            refuse();
        if (player.vip("missionAccelerationFree") == 0)
            player.pay(Diamonds, std::ceil(left / 60));
    }
    state.set("ShuaXinTime", 0);
    reply.set("ServerTime", player.clock.now());
}

const Feature campaign([] {
    onCommand(CLI_FUBEN_BAOXIANG_LINGQU, openMapChest);
    onCommand(CLI_PVEDUNGEON_GETREWARD, rewardStars);
    onCommand(CLI_SHUA_BEN_START, sweep);
    onCommand(CLI_SHUA_BEN_END, endSweep);
});

} // namespace

} // namespace server
