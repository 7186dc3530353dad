// All accounts and the roles that are played, and what their requests do to them. It knows nothing of
// connections: the game server brings the requests, and tests may.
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

// A client may not have heard everything, until it has sent so many requests: what it is told is only sure to have
// come when the request after the next reply is there. `mustLoad` is for one that has to load its role anew.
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
    std::map<std::int64_t, std::shared_ptr<Duels>> duels; // being fought now (features/warmatches.cpp)

    // Does what a request asks for, keeps it, tells the players whom it concerns, and gives the reply. A refused
    // request changes nothing. One that is sent again, since its reply was lost, counts once.
    Value answer(Player& player, const Value& request);
    // The same for what happened without a request. False when the disk does not take it: then it did not happen.
    bool settle();

    // Somebody's role, whether it is being played or not; null for none. It has today's day, and what has grown back.
    // Valid for the request in hand. Whoever lists many reads accounts.roles().
    Player* find(std::int64_t userId);
    void everybody(const std::function<void(Player&)>& function); // each role that a player has made
    void tellAll(Command command, const Value& fields, const Player* except = nullptr);
    void tellThose(Command command, const Value& fields, const std::function<bool(const Player&)>& who);
    bool anybodyThere() const;
    // What belongs to nobody alone, such as the guilds: a record of this name.
    Value shared(std::string_view name) { return accounts.store.change("shared/" + std::string(name)); }

    void rest(); // once in a while: whoever has not played or been visited lately leaves the memory

    // --- what happens at its time (moments.h) ---
    void later(double time, std::string_view kind, const Value& data);
    void after(double seconds, std::string_view kind, const Value& data); // so long from now, also when the clock is set back
    void passTime(); // what is due happens now

private:
    friend class Player;
    struct Push {
        Player* to;
        Value packet;
    };
    bool run(Player& player, const Value& request, const Value& reply);
    void undo();
    bool keepAndTell(const Player* asking);

    std::vector<Player*> there_;
    std::vector<std::unique_ptr<Player>> visited_; // roles that nobody plays now
    std::vector<Push> pushes_;
    double nextMoment_ = 0, passed_ = 0;
};

} // namespace server
