// Features use these functions to register their code: handlers of commands, daily resets, migrations and others.
// player.h has an example of a feature.
#pragma once

#include "server/schedule.h"
#include "server/player.h"
#include "server/realm.h"

#include "base/format.h"
#include "base/log.h"

#include <map>
#include <type_traits>

namespace server {

// Each feature's file has a global object of this type. Its function runs when the program starts, and registers the
// feature's code.
//
//   const Feature meals([] { onCommand(CLI_EAT, eat); });
struct Feature {
    explicit Feature(void (*register_)()) { register_(); }
};

// The function that handles a command. It fills `reply`, and returns the command's result (0 for success).
using CommandHandler = std::function<int(Player&, const Value& request, const Value& reply)>;
// Sets the function that handles a command. Throws a std::logic_error if another feature already handles it. Only tests
// can replace a handler, while a TemporaryHandlers object exists.
void setHandler(Command command, CommandHandler handler);
const CommandHandler* findHandler(int command);

// Registers the function that handles a command. It may return nothing, which means success.
template <class F> void onCommand(Command command, F function)
{
    if constexpr (std::is_void_v<std::invoke_result_t<F, Player&, const Value&, const Value&>>)
        setHandler(command, [function](Player& player, const Value& request, const Value& reply) {
            function(player, request, reply);
            return DONE;
        });
    else
        setHandler(command, function);
}

// Registers a function that runs once a day for each role: at midnight if its player is online, otherwise when the role
// is next used.
void onNewDay(std::function<void(Player&)> function);
// Registers a field that is set to `initialValue` every day. For `path`, see resolveField() in player.h.
void resetDaily(std::string path, Value initialValue);
// Registers a function that runs once a day for each role whose player logs in. It does not run for a role that only
// other players look at.
void onDailyLogin(std::function<void(Player&)> function);
// Registers a function that prepares a role before it is sent to its client. For example, the function can update
// counters that have regenerated meanwhile, or add the fields of a feature that is newer than the role.
void onRoleSelected(std::function<void(Player&)> function);

// Registers a migration. A role needs one when the form of its saved data has changed. Each migration runs once for
// each older role, before any other code uses the role, in the order of the versions. Take the next free version: the
// server does not start if two migrations have the same one, or if one is missing. New roles need no migration.
//
//   const Feature stories([] { addRoleMigration(2, [](Player& player) { ... }); });
void addRoleMigration(int version, std::function<void(Player&)> migrate);
int newestRoleVersion(); // the version of new roles

// Registers a function that is called each time Player::reportDeed() reports what a player has done (see Deed in
// player.h). Features use this to count progress.
void onDeed(std::function<void(Player&, Deed deed, double times, const Value& details)> function);

// For tests: the destructor removes all handlers and onDeed() functions that were registered while the object existed.
class TemporaryHandlers {
public:
    TemporaryHandlers();
    ~TemporaryHandlers();
    TemporaryHandlers(const TemporaryHandlers&) = delete;
    TemporaryHandlers& operator=(const TemporaryHandlers&) = delete;

private:
    std::map<int, CommandHandler> earlierHandlers_;
    std::size_t deedFunctionCount_;
};

// Returns whether the player has logged in today, and all migrations have run for the role.
bool isPreparedForClient(const Player& player);
void bringUpToDate(Player& player); // runs the migrations that the role still needs, and the functions of onNewDay()
// Calls bringUpToDate(), and then the functions of onDailyLogin() and onRoleSelected().
void prepareForClient(Player& player);

} // namespace server
