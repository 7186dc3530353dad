// Made-up players, so that the world is alive for somebody who plays alone: the people of the table `people`, with roles
// like those of real players. They are of all levels from the first day on and grow slowly, some hardly ever, so that
// there is always somebody of anyone's strength.
//
// realm.find(id) gives them like anybody else; what a feature keeps in their records stays there. `all()` lists them
// without making their roles. Whoever fights, writes or bids asks `isThere`, and draws what they do by himself.
#pragma once

#include "base/value.h"

#include <unordered_map>
#include <vector>

namespace server {

using base::Value;
class Player;
class Realm;

class Population {
public:
    explicit Population(Realm& realm) : realm_(realm) {}

    static bool has(std::int64_t userId); // whether this is one of them, or could be
    const std::vector<std::int64_t>& all();
    Value person(std::int64_t userId); // his row: name, temper, hours
    bool hasName(std::string_view name);
    std::int64_t levelOf(std::int64_t userId);
    double strengthOf(std::int64_t userId); // of the main role and his line-up, as of today
    bool isThere(std::int64_t userId);      // at this hour
    bool isThere(std::int64_t userId, double time);
    double lastSeen(std::int64_t userId);
    double hoursOn(std::int64_t userId, int day);               // how long he plays; 0 when he doesn't come
    double timeOn(std::int64_t userId, int day, double share);  // when he has played that share of them

private:
    friend class Realm;
    Value account(std::int64_t userId); // with his role; missing for nobody. Made when it is first asked for
    void growUp(Player& player);        // to today
    std::int64_t stepsOf(std::int64_t userId); // how far he has grown when hardly a level is left
    double age();                       // days since these people are here

    Realm& realm_;
    std::vector<std::int64_t> all_;
    struct Strength {
        int day = 0;
        double force = 0;
    };
    std::unordered_map<std::int64_t, Strength> strengths_;
};

} // namespace server
