/*
 * Keeps the handlers and functions that features register, and runs them on a player's role. A
 * role goes through repairs, migrations, the daily functions, the login functions and last the
 * functions for a selected role. The fields `version`, `day` and `loginDay` record how far it has
 * come, so that finished migrations and daily steps don't repeat.
 */
#include "server/commands.h"

#include "server/features/role.h"

#include "base/migrations.h"
#include "rules/commands.h"

#include <stdexcept>

namespace server {

namespace {

// Features register their code before main() runs, when global variables of this file may not exist yet. So the
// registered code is in static local variables, which the following functions return.
auto& handlers()
{
    static std::map<int, CommandHandler> all;
    return all;
}
int temporaryHandlers = 0; // number of TemporaryHandlers objects
using PlayerFunctions = std::vector<std::function<void(Player&)>>;
PlayerFunctions& dailyFunctions()
{
    static PlayerFunctions all;
    return all;
}
PlayerFunctions& dailyLoginFunctions()
{
    static PlayerFunctions all;
    return all;
}
PlayerFunctions& roleSelectedFunctions()
{
    static PlayerFunctions all;
    return all;
}
auto& roleMigrations()
{
    static base::Migrations<Player&> all;
    return all;
}
using DeedFunction = std::function<void(Player&, Deed, double, const Value&)>;
std::vector<DeedFunction>& deedFunctions()
{
    static std::vector<DeedFunction> all;
    return all;
}

} // namespace

void setHandler(Command command, CommandHandler function)
{
    if (temporaryHandlers == 0 && handlers().contains(command))
        throw std::logic_error("two features handle the command " + commandName(command));
    handlers()[command] = std::move(function);
}

// Uses find(), because operator[] would add an empty handler for an unknown number. The returned
// pointer survives the registration of other commands, but not the destructor of
// TemporaryHandlers, which replaces the map's content.
const CommandHandler* findHandler(int command)
{
    const auto found = handlers().find(command);
    return found == handlers().end() ? nullptr : &found->second;
}

void onNewDay(std::function<void(Player&)> function) { dailyFunctions().push_back(std::move(function)); }
void resetDaily(std::string path, Value initialValue)
{
    onNewDay([path = std::move(path), initialValue = std::move(initialValue)](Player& player) {
        const auto [parent, name] = resolveField(player.record, path);
        // Each role gets its own copy, because a shared record or list would carry a change in one
        // role over to the others.
        parent.set(name, initialValue.clone());
    });
}
void onDailyLogin(std::function<void(Player&)> function) { dailyLoginFunctions().push_back(std::move(function)); }
void onRoleSelected(std::function<void(Player&)> function) { roleSelectedFunctions().push_back(std::move(function)); }

void addRoleMigration(int version, std::function<void(Player&)> migrate)
{
    roleMigrations().add(version, std::move(migrate));
}
int newestRoleVersion() { return roleMigrations().newestVersion(); }

void onDeed(DeedFunction function) { deedFunctions().push_back(std::move(function)); }

TemporaryHandlers::TemporaryHandlers() : earlierHandlers_(handlers()), deedFunctionCount_(deedFunctions().size())
{
    ++temporaryHandlers;
}
TemporaryHandlers::~TemporaryHandlers()
{
    --temporaryHandlers;
    handlers() = std::move(earlierHandlers_);
    // New functions are added only at the end, so cutting the list to its earlier length drops
    // just the later ones.
    deedFunctions().resize(deedFunctionCount_);
}

void Player::reportDeed(Deed deed, double times, const Value& details)
{
    for (const DeedFunction& count : deedFunctions())
        count(*this, deed, times, details);
}

bool isPreparedForClient(const Player& player)
{
    return player.record["version"].integer() >= newestRoleVersion()
        && player.buff()["loginDay"].integer(-1) == player.clock.day();
}

void bringUpToDate(Player& player)
{
    repairRoles(player);
    if (const auto version = player.record["version"].integer(); version < newestRoleVersion()) {
        player.withoutPushes([&] { roleMigrations().run(static_cast<int>(version), player); });
        // Set only after run() has returned, so a migration that throws leaves the old version in
        // place.
        player.record.set("version", newestRoleVersion());
    }
    const int today = player.clock.day();
    if (player.buff()["day"].integer(-1) == today)
        return;
    // Missed days are not made up: a role last used on day 100 and then on day 103 gets one run,
    // not three. The day is set last, so if a function throws, the next call runs all of them
    // again.
    for (const auto& function : dailyFunctions())
        function(player);
    player.buff().set("day", today);
}

void prepareForClient(Player& player)
{
    bringUpToDate(player);
    if (const int today = player.clock.day(); player.buff()["loginDay"].integer(-1) != today) {
        for (const auto& function : dailyLoginFunctions())
            function(player);
        player.buff().set("loginDay", today);
    }
    // No day is checked here, so these functions run at each call and must tolerate repetition.
    for (const auto& function : roleSelectedFunctions())
        function(player);
}

} // namespace server
