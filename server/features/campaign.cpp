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

constexpr int chestReadyState = 2, elite = 3;

void openMapChest(Player& player, const Value& request, const Value& reply)
{
    const dungeon::TemporaryProgress about(dungeonProgress(player));
    const Value stage = player.row("mission", request["id"]);
    if (dungeon::getMissionChestState(stage["id"].id()) != chestReadyState)
        refuse();
    player.giveSet(player.row("propsSet", stage["mapchest"])["id"]);
    player.role()["MissionData"][stage["id"].toText()].set("baoXiang", 1);
    reply.set("id", stage["id"]);
}

void rewardStars(Player& player, const Value& request, const Value& reply)
{
    const dungeon::TemporaryProgress about(dungeonProgress(player));
    const Value map = player.row("chapterMap", request["missionMapId"]), known = player.role()["MissionMapData"][map["id"].toText()];
    if (!known.isRecord() || known["isGetRewards"].integer() == 1 || dungeon::getMissionMapStarNum(map["id"].id()) < dungeon::getMissionMapStarMax(map["id"].id()))
        refuse();
    player.giveSet(map["awardProps"]);
    known.set("isGetRewards", 1);
    reply.set("missionMapId", map["id"]);
}

// --- sweeps: they give the rewards of several victories with the player's best number of stars ---

void sweep(Player& player, const Value& request, const Value& reply)
{
    const dungeon::TemporaryProgress about(dungeonProgress(player));
    const Value stage = player.row("mission", request["id"]), known = player.role()["MissionData"][stage["id"].toText()];
    const auto times = player.count(request["count"]), stars = known["getStarNum"].integer();
    if (stars < 1 || times > stage["performNumMax"].number() - known["count"].number() || dungeon::getTypeByMissionId(stage["id"].id()) == elite
        || player.amountOf(DungeonRuns) < static_cast<double>(times))
        refuse();
    known.add("count", static_cast<double>(times));

    const Value foes = Value::list();
    std::map<std::int64_t, double> won;
    const auto add = [&won](const Value& thing) { won[thing["id"].id()] += thing["count"].number(); };
    for (std::int64_t time = 0; time < times; ++time) {
        won[RoleExperience] += stage["mainroleExp"].number();
        won[Gold] += stage["battlegold"].number();
        won[Essence] += stage["essence"].number();
        for (const Value& enemy : drawStageDrops(player, stage).items()) {
            for (const Value& thing : enemy["dropList"].items())
                add(thing);
            player.reportDeed(Deed::KillMonster, 1, enemy["monsterId"]);
            foes.push(Value::record({{"monsterId", enemy["monsterId"]}}));
        }
        const Value chests = drawVictoryChests(player, stage, stars);
        for (int at = 0; at < stars; ++at)
            add(chests[at]);
    }
    const Value things = Value::list();
    for (const auto& [id, count] : won)
        if (count > 0)
            things.push(Value::record({{"id", id}, {"count", count}}));
    player.give(things);
    // No push, because the client subtracts the runs itself. This must come after give(): if the player rises to a new
    // level, give() sends the current number of runs, and the client then subtracts the runs of this sweep.
    player.withoutPushes([&] { player.pay(DungeonRuns, static_cast<double>(times)); });
    player.reportDeed(Deed::ClearStage, static_cast<double>(times), stage["id"]);
    countSweep(player, stage["id"], foes);
    reply.set("foes", foes);
    reply.set("id", stage["id"]);
    reply.set("count", times);
    reply.set("props", things);
}

// Ends the waiting time after a sweep. This costs one diamond for each minute that is left.
void endSweep(Player& player, const Value& request, const Value& reply)
{
    const Value runs = player.buff().ensureRecord("ShuaBen");
    const double left = runs["ShuaXinTime"].number() - player.clock.now();
    if (request["buy"].integer() == 1 && left > 0) {
        if (player.vip("missionAcceleration") == 0)
            refuse();
        if (player.vip("missionAccelerationFree") == 0)
            player.pay(Diamonds, std::ceil(left / 60));
    }
    runs.set("ShuaXinTime", 0);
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
