// Realm is the game world: all accounts and roles, and the code that carries out the requests of clients. It has no
// network connections. GameServer (server.h) passes the requests on, and tests call it directly.
#pragma once

#include "server/accounts.h"
#include "server/clock.h"
#include "server/population.h"
#include "server/tables.h"

#include <functional>
#include <map>
#include <memory>
#include <set>

enum Command : int; // rules/commands.h

namespace server {

class Player;
class Duels;

// Notes that a client may not have received everything that was sent to it. If its connection breaks now, the client has
// to load its role again. The note is removed after `requests` further requests. By then, the client has received
// everything, because it sends a request only when it has the reply to the last one. With `mustLoad`, the note stays until
// the client has loaded its role.
constexpr int mustLoad = 1000;
void mayBeLost(const Value& account, int requests);

class Realm {
public:
    Realm(std::string folder, std::string tables); // both end with "/"
    ~Realm();

    Clock clock;
    Tables tables;
    Accounts accounts;
    Population people{*this};
    std::map<std::int64_t, std::shared_ptr<Duels>> duels; // fights that are being computed (features/warmatches.cpp)

    // Carries out a request, saves all changes, sends the pushes to all players concerned, and returns the reply. A
    // refused request changes nothing. A client repeats a request if the reply was lost: it then gets the same reply, and
    // the request is not carried out again.
    Value answer(Player& player, const Value& request);
    // Saves the changes that were made without a request, and sends their pushes. Returns false if the changes could not
    // be saved; they have been undone then.
    bool settle();

    // Returns a role, or null if there is no such role. Its player can be offline. Migrations, daily resets and regeneration
    // are applied first. The pointer is valid until the request ends or settle() is called. To list many roles, use
    // accounts.roles(), which does not load them.
    Player* find(std::int64_t userId);
    void everybody(const std::function<void(Player&)>& function); // calls `function` for the role of each real player
    // tellAll() sends a push to all players who are online, and tellThose() only to those for whom `who` returns true.
    void tellAll(Command command, const Value& fields, const Player* except = nullptr);
    void tellThose(Command command, const Value& fields, const std::function<bool(const Player&)>& who);
    bool anybodyThere() const;
    // Returns a record that all players share, such as "guilds". It is created if needed.
    Value shared(std::string_view name) { return accounts.store.change("shared/" + std::string(name)); }

    void rest(); // unloads accounts that have not been used lately; call it regularly

    // --- events at certain times (moments.h) ---
    void later(double time, std::string_view kind, const Value& data);
    // Like later(), but the event never comes later than `seconds` from now, even if the computer's clock is set back.
    void after(double seconds, std::string_view kind, const Value& data);
    void passTime(); // runs all events that are due

private:
    friend class Player;
    struct Push {
        Player* to;
        Value packet;
    };
    bool run(Player& player, const Value& request, const Value& reply);
    void undo();
    bool keepAndTell(const Player* asking);

    std::vector<Player*> there_; // all Player objects: those of connected clients, and those in `visited_`
    std::vector<std::unique_ptr<Player>> visited_; // roles of offline players that find() has loaded for this request
    std::vector<Push> pushes_;
    double nextMoment_ = 0, passed_ = 0;
};

} // namespace server
