// What features tell the server: the answers to commands, and what happens at certain times. player.h shows how
// a command is written.
#pragma once

#include "server/moments.h"
#include "server/player.h"
#include "server/realm.h"

#include "base/format.h"
#include "base/log.h"

#include <map>
#include <type_traits>

namespace server {

// A feature's file holds one of these: it is called when the program starts.
//
//   const Feature meals([] { answer(CLI_EAT, eat); });
struct Feature {
    explicit Feature(void (*begin)()) { begin(); }
};

using Answer = std::function<int(Player&, const Value& request, const Value& reply)>; // gives the result
void setAnswer(Command command, Answer answer);
const Answer* answerTo(int command);

template <class F> void answer(Command command, F function)
{
    if constexpr (std::is_void_v<std::invoke_result_t<F, Player&, const Value&, const Value&>>)
        setAnswer(command, [function](Player& player, const Value& request, const Value& reply) {
            function(player, request, reply);
            return DONE;
        });
    else
        setAnswer(command, function);
}

// What begins anew at the server's midnight, for those who are there and those who come later.
void onNewDay(std::function<void(Player&)> function);
void eachDay(std::string path, Value fresh); // a field of the record
// Registers a function that runs once a day for each role whose player logs in. It does not run for a role that only other
// players look at.
void onDailyLogin(std::function<void(Player&)> function);
// What a role must have before it is sent to its client: counters that have filled up, fields of
// features that are younger than the role.
void onSelect(std::function<void(Player&)> function);

// Saved roles whose form has changed since. Each mend runs once for a role, before anything else sees it, in the order
// of their numbers; take the next free one (with a gap or two of the same, the server does not start). Roles made now need
// none.
//
//   const Feature guides([] { mendRole(2, [](Player& player) { ... }); });
void mendRole(int version, std::function<void(Player&)> mend);
int newestRole(); // the version of roles that are made now

// What has been done, for all that counts it.
void onDeed(std::function<void(Player&, Deed deed, double times, const Value& what)> function);

// Answers and listeners that are added while it lives end with it, as those of tests do.
class OwnAnswers {
public:
    OwnAnswers();
    ~OwnAnswers();
    OwnAnswers(const OwnAnswers&) = delete;
    OwnAnswers& operator=(const OwnAnswers&) = delete;

private:
    std::map<int, Answer> answers_;
    std::size_t listeners_;
};

// True if the player has logged in today, and no migration is missing.
bool isOfToday(const Player& player);
void beginDay(Player& player);
void prepare(Player& player);

} // namespace server
