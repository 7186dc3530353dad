/*
 * Builds the views of one player that other players get, from the saved record, the guild, the
 * arena and the player's presence. publicRecord is the full view and briefRecord the short one.
 * Both take the presence from lastSeen, which treats simulated and real players differently. The
 * total strength and the arena heroes in the full view rest on the arena line-up with its
 * fallback. Role data is cloned, so a reply can be changed without changing the player.
 */
#include "server/features/players.h"

#include "server/commands.h"
#include "server/features/arena.h"
#include "server/features/guild.h"
#include "server/strength.h"

#include "rules/commands.h"

#include <algorithm>
#include <functional>

namespace server {

namespace {

// Returns the last ordinary stage that the player has won in the campaign by day (there is also one by night), or 0.
std::int64_t lastWonStage(Player& player)
{
    // The first id of the night campaign. Elite stages have ids up to 10000.
    constexpr std::int64_t firstNightStage = 500000;
    // The stages are in no assumed order, so this looks for the greatest id. With stars for 10003
    // and 500002 and none for 10004, the result is 10003.
    std::int64_t last = 0;
    for (const Value& stage : player.role()["MissionData"].items())
        if (const auto id = stage["id"].integer();
            stage["getStarNum"].integer() > 0 && id > 10000 && id < firstNightStage)
            last = std::max(last, id);
    return last;
}

Value finishedAchievements(const Player& player) // newest first
{
    std::vector<std::pair<double, std::int64_t>> finished;
    for (const auto& [id, state] : player.buff()["ChengJiu"].fields())
        if (state["Finish"].integer() == 1)
            finished.emplace_back(state["time"].number(), id.id());
    // Sorts pairs of time and id in descending order, so of two achievements with the same time,
    // the one with the greater id comes first.
    std::ranges::sort(finished, std::greater());
    const Value ids = Value::list();
    for (const auto& [time, id] : finished)
        ids.push(id);
    return ids;
}

void sendPublicRecord(Player& player, const Value& request, const Value& reply)
{
    Player* const other = player.realm.find(request["dstId"].id());
    if (!other)
        refuse();
    // Only the value 1 in `noHero` leaves out the line-ups.
    for (const auto& [field, value] : publicRecord(*other, request["noHero"].integer() != 1).fields())
        reply.set(field, value);
}

} // namespace

// In a hero's saved record, the field `id` has the id of its row in `rolelist`. Battles read this id from the field
// `RoleType`, so it is copied to that field.
Value fighters(const Player& player, const Value& uids)
{
    const Value heroes = Value::list();
    // Uids without a saved hero are skipped, so the result can be shorter than `uids`. The others
    // keep their order.
    for (const Value& uid : uids.items())
        if (const Value hero = player.role()["MercenaryData"][uid.toText()]; hero.isRecord()) {
            // The clone keeps the added `RoleType` out of the saved hero.
            heroes.push(hero.clone());
            heroes[heroes.size() - 1].set("RoleType", hero["id"]);
        }
    return heroes;
}

Value arenaLineUp(const Player& player)
{
    const Value lineUp = player.role()["PVPEmabattleData"];
    return lineUp.empty() ? player.record["PVEEmabattleData"] : lineUp;
}

double strengthOfLineUp(const Player& player, const Value& uids)
{
    // The main role counts even if `uids` is empty. Uids that aren't among the player's heroes add
    // nothing.
    double force = strengthOf(player, "");
    for (const Value& uid : uids.items())
        if (player.role()["MercenaryData"].has(uid.toText()))
            force += strengthOf(player, uid);
    return force;
}

bool isOnline(const Player& player)
{
    const auto id = player.record["UserID"].id();
    // A simulated player has no connection, so `send` says nothing about one.
    return Population::isSimulated(id) ? player.realm.population.isOnline(id) : player.send != nullptr;
}

double lastSeen(const Player& player)
{
    const auto id = player.record["UserID"].id();
    if (Population::isSimulated(id))
        return player.realm.population.lastSeen(id);
    return isOnline(player) ? player.clock.now() : player.account["last"]["time"].number();
}

Value briefRecord(Player& other)
{
    const Value result = Value::record({{"playerId", other.record["UserID"]}, {"VipLev", other.buff()["Vip"]["Lev"]},
        {"GongHuiId", guildIdOf(other)}, {"LastTime", lastSeen(other)}});
    for (const char* field : {"RoleName", "RoleType", "Lev", "QualityLv", "Stage", "HuanHua"})
        result.set(field, other.role()[field].clone());
    return result;
}

Value publicRecord(Player& other, bool withHeroes)
{
    const Value role = other.role();
    const Value result = Value::record({{"playerId", other.record["UserID"]}, {"VipLev", other.buff()["Vip"]["Lev"]},
        {"mainRoleForce", strengthOf(other, "")}, {"ZhanDouLi", strengthOfLineUp(other, arenaLineUp(other))},
        {"GongHuiName", guildNameOf(other)}, {"PaiMing", 0}, {"LastMissionId", lastWonStage(other)},
        {"ChengJiuRecode", finishedAchievements(other)}, {"LastTime", lastSeen(other)}});
    for (const char* field : {"RoleName", "RoleType", "Lev", "QualityLv", "Stage", "Rarity", "HuanHua",
             "SelectSpecializationIndex", "Star", "StarStage", "StudiedSkill", "StudiedTalent", "StudiedPassiveSkill",
             "UpStageEquip", "FuMo", "glyphsGroup", "LifeList", "GuShen", "activedGuShen"})
        result.set(field, role[field].clone());
    // These fields are set after the fixed ones, so they replace any with the same name. The 0 for
    // `PaiMing` stays only if the arena standing has no such field.
    for (const auto& [field, value] : arenaStanding(other.realm, other.record["UserID"].id()).fields())
        result.set(field, value);
    if (withHeroes) {
        result.set("PVPEmabattleData", fighters(other, arenaLineUp(other)));
        result.set("PVEEmabattleData", fighters(other, other.record["PVEEmabattleData"]));
    }
    return result;
}

const Feature players([] { onCommand(CLI_GET_PLAYER_INFO, sendPublicRecord); });

} // namespace server
