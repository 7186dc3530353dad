/*
 * Lets listed accounts change their own role's items, level, purchases, stages and main tasks. A
 * command arrives either directly or wrapped in the `data` of `CLI_GM_PROXY`. Both ways pass
 * `requireMaster` first, and then `runMasterCommand` picks the handler by the field `cmd`.
 */
#include "server/accounts.h"
#include "server/commands.h"
#include "server/features/payment.h"
#include "server/features/stages.h"
#include "server/features/tasks.h"

#include "base/file.h"
#include "base/json.h"
#include "rules/commands.h"

#include <algorithm>

// Commands with which game masters change their own role. The server's operator lists their accounts in the file
// masters.json in the server's folder: ["name", ...].

namespace server {

namespace {

void requireMaster(Player& player)
{
    // Read again for each command, so changes to the list apply without a restart.
    const Value masters
        = base::readJson(base::readFile(player.accounts.store.folder() + "masters.json").value_or("")).value;
    for (const Value& name : masters.items())
        if (name == player.account["name"])
            return;
    refuse();
}

void changeItem(Player& player, const Value& request)
{
    enum Type { Add = 1, Set, Take };
    constexpr double maxCount = 99999;
    const Value id = player.row("object", request["id"])["id"];
    const double count = request["count"].number(), owned = player.amountOf(id);
    if (count < 0 || count > maxCount)
        refuse();
    switch (request["type"].integer()) {
    case Add: return player.give(id, count);
    // Only the difference is given or paid: with 30 owned, setting 100 gives 70 and setting 10
    // takes 20. `Take` is capped at the owned amount, so taking 50 of 30 removes 30.
    case Set: return count >= owned ? player.give(id, count - owned) : player.pay(id, owned - count);
    case Take: return player.pay(id, std::min(owned, count));
    default: refuse();
    }
}

void setLevel(Player& player, const Value& request)
{
    const Value row = player.row("roleLevel", request["lev"]);
    if (static_cast<double>(request["lev"].integer()) > player.tables.rule("MaxLevel"))
        refuse();
    const double exp = row["exp"].number(), currentExp = player.role()["Exp"].number();
    // Raising goes through `addExp`: from 200 to a level that starts at 500, it adds 300. Lowering
    // writes both fields directly and has to notify the client itself.
    if (exp >= currentExp)
        return player.addExp(exp - currentExp);
    player.role().set("Exp", exp);
    player.role().set("Lev", request["lev"]);
    player.push(CLI_ADD_EXP, Value::record({{"num", exp}, {"lev", request["lev"]}}));
}

// Completes every stage that the role can reach, with all stars. The client only shows the result after the next
// sign-in.
void winEverything(Player& player)
{
    constexpr int stars = 3;
    // The dungeon functions below take no player. They work on the progress set here, so this
    // object must live until the end of the function.
    const dungeon::TemporaryProgress temporaryProgress(dungeonProgress(player));
    dungeon::tryOpenFirstDungeon();
    for (bool hasChanged = true; hasChanged;) {
        hasChanged = false;
        for (const Value& id : player.role()["MissionData"].keysById())
            if (!dungeon::isMissionComplete(id.id())) {
                dungeon::setPveDungeonBattleReturn(id.id(), stars);
                // Completed stages can open others, so passes repeat until one completes nothing.
                // Counting only stages that really became complete keeps the loop from running
                // forever.
                hasChanged = hasChanged || dungeon::isMissionComplete(id.id());
            }
        dungeon::tryOpenDungeons();
    }
}

// Marks all main tasks before the requested one as finished, without giving their rewards.
void goToTask(Player& player, const Value& request)
{
    const Value finished = player.role().ensureRecord("TrunkTaskFinished");
    // Follows `previousId` back until it is 0. If task 30 follows 20 and 20 follows 10, a request
    // for 30 marks 20 and 10 but not 30 itself.
    for (Value earlier = player.row("zhuxiantask", request["num"])["previousId"]; earlier.id() != 0;
        earlier = player.tables("zhuxiantask", earlier)["previousId"])
        finished.set(earlier.toText(), 0);
}

void runMasterCommand(Player& player, const Value& request, const Value& reply)
{
    if (request.missing())
        return;
    switch (request["cmd"].integer()) {
    case CLI_GM_CHANGEITEM: return changeItem(player, request);
    case CLI_GM_SET_LEVEL: return setLevel(player, request);
    case CLI_GM_RECHARGE_SIMULATOR:
        return creditAsPaid(player, player.row("shangpin", player.row("charge", request["id"])["cid"]));
    case CLI_GM_COMPLETE_ALL_MISSION: winEverything(player); break;
    case CLI_GM_GOTO_TASK: goToTask(player, request); break;
    default: refuse();
    }
    // Reached only by the stage and task commands, whose result shows after the next sign-in. The
    // others have returned above.
    reply.set("mess", "重新登录后生效");
}

} // namespace

const Feature gameMasters([] {
    onCommand(CLI_GM_PROXY, [](Player& player, const Value& request, const Value& reply) {
        requireMaster(player);
        runMasterCommand(player, request["data"], reply);
    });
    for (const Command command :
        {CLI_GM_CHANGEITEM, CLI_GM_SET_LEVEL, CLI_GM_COMPLETE_ALL_MISSION, CLI_GM_RECHARGE_SIMULATOR, CLI_GM_GOTO_TASK})
        onCommand(command, [](Player& player, const Value& request, const Value& reply) {
            requireMaster(player);
            runMasterCommand(player, request, reply);
        });
});

} // namespace server
