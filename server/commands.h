// The functions with which features register their code: answers to commands, daily resets, migrations and others.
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
//   const Feature meals([] { answer(CLI_EAT, eat); });
struct Feature {
    explicit Feature(void (*begin)()) { begin(); }
};

// The function that handles a command. It fills `reply`, and returns the command's result (0 for success).
using CommandHandler = std::function<int(Player&, const Value& request, const Value& reply)>;
void setHandler(Command command, CommandHandler answer);
const CommandHandler* findHandler(int command);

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
// is used next.
void onNewDay(std::function<void(Player&)> function);
void resetDaily(std::string path, Value fresh); // sets a field to `fresh` every day; for `path`, see resolveField() in player.h
// Registers a function that runs once a day for each role whose player logs in. It does not run for a role that only
// other players look at.
void onDailyLogin(std::function<void(Player&)> function);
// Registers a function that prepares a role before its client receives it. For example, the function can update
// counters that have regenerated meanwhile, or add the fields of a feature that is newer than the role.
void onRoleSelected(std::function<void(Player&)> function);

// Registers a migration. A role needs one when the form of its saved data has changed. Each migration runs once for
// each older role, before any other code uses the role, in the order of the versions. Take the next free version: the
// server does not start if two migrations have the same one, or if one is missing. New roles need no migration.
//
//   const Feature guides([] { addRoleMigration(2, [](Player& player) { ... }); });
void addRoleMigration(int version, std::function<void(Player&)> mend);
int newestRoleVersion(); // the version of new roles

// Registers a function that is called each time Player::did() reports what a player has done (see Deed in player.h).
// Features use this to count progress.
void onDeed(std::function<void(Player&, Deed deed, double times, const Value& what)> function);

// For tests: the destructor removes all answers and onDeed() functions that were registered while the object existed.
class TemporaryAnswers {
public:
    TemporaryAnswers();
    ~TemporaryAnswers();
    TemporaryAnswers(const TemporaryAnswers&) = delete;
    TemporaryAnswers& operator=(const TemporaryAnswers&) = delete;

private:
    std::map<int, CommandHandler> earlierHandlers_;
    std::size_t deedFunctionCount_;
};

// True if the player has logged in today, and no migration is missing.
bool isUpToDate(const Player& player);
void bringUpToDate(Player& player); // brings the role up to date
void prepareForClient(Player& player);  // brings the role up to date, and then runs the functions of onDailyLogin() and onRoleSelected()

} // namespace server
