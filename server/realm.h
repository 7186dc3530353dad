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

// Marks an account whose client may not have received everything that was sent to it. If the connection breaks while
// the account is marked, the client has to load its role again. The mark is removed after the client has sent
// `requests` further requests. By then, it has received everything, because it sends a request only after it has
// received the reply to the previous one. If `requests` is `untilLoaded`, the mark is only removed after the client has
// loaded its role.
constexpr int untilLoaded = 1000;
void noteUnconfirmed(const Value& account, int requests);

class Realm {
public:
    Realm(std::string folder, std::string tables); // both end with "/"
    ~Realm();

    Clock clock;
    Tables tables;
    Accounts accounts;
    Population population{*this};
    // The fights of guild wars that are being computed, with one entry for each match. See updateMatch() in
    // features/warmatches.cpp.
    std::map<std::int64_t, std::shared_ptr<Duels>> duels;

    // Carries out a request, saves all changes, sends the pushes to all affected players, and returns the reply. A
    // refused request changes nothing. A client repeats a request if the reply was lost: it then gets the same reply,
    // and the request is not carried out again.
    Value handleRequest(Player& player, const Value& request);
    // Saves the changes that were made without a request, and sends their pushes. Returns false if the changes could
    // not be saved; they have been undone then.
    bool saveChanges();

    // Returns a role, or null if there is no such role. Its player can be offline. Migrations, daily resets and
    // regeneration are applied first. The pointer is valid until the request ends or saveChanges() is called. To list
    // many roles, use accounts.roles(), which does not load them.
    Player* find(std::int64_t userId);
    // Calls `function` for the role of each real player.
    void forEachRealPlayer(const std::function<void(Player&)>& function);
    // pushToAll() sends a push to all players who are online, and pushToSome() only to those for whom `isReceiver`
    // returns true.
    void pushToAll(Command command, const Value& fields, const Player* except = nullptr);
    void pushToSome(Command command, const Value& fields, const std::function<bool(const Player&)>& isReceiver);
    bool anybodyOnline() const;
    // Returns a record that all players share, such as "guilds". It is created if needed.
    Value sharedRecord(std::string_view name) { return accounts.store.change("shared/" + std::string(name)); }

    void unloadIdle(); // unloads accounts that have not been used lately; call it regularly

    // --- events at certain times (schedule.h) ---
    void scheduleAt(double time, std::string_view kind, const Value& data);
    // Like scheduleAt(), but the event never comes later than `seconds` from now, even if the computer's clock is set
    // back.
    void scheduleAfter(double seconds, std::string_view kind, const Value& data);
    void runDueEvents();

private:
    friend class Player;
    struct Push {
        Player* to;
        Value packet;
    };
    bool run(Player& player, const Value& request, const Value& reply);
    void undo();
    bool saveAndSend(const Player* requester);

    std::vector<Player*> players_; // all Player objects: those of connected clients, and those in `loadedOffline_`
    // Roles of offline players that find() has loaded for this request.
    std::vector<std::unique_ptr<Player>> loadedOffline_;
    std::vector<Push> pushes_;
    double nextEventTime_ = 0, eventsRunAt_ = 0;
};

} // namespace server
