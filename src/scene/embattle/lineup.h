// LineUp is who goes into a fight beside the main role, and whether somebody may.
#pragma once

#include "house.h"

#include <functional>
#include <vector>

class LineUp {
public:
    // `saved` are hero uids; `task` the row of a task that limits who may come, or missing.
    LineUp(const Value& saved, const Value& task);

    static int places(); // open ones, the main role's included

    // "" when he may come.
    std::string whyNot(const Value& hero) const;
    bool isListed(const Value& hero) const; // the task lets him be chosen at all
    void add(const Value& uid) { heroes_.push_back(uid); }
    void remove(const Value& uid);
    bool has(const Value& uid) const;
    const std::vector<Value>& heroes() const { return heroes_; } // in the order in which they were added
    int count() const { return static_cast<int>(heroes_.size()) + 1; }

    // Who stands where, the front first; the main role has the uid of his user.
    std::vector<Value> stand() const;
    Value standingHeroes() const; // uids of heroes alone
    double force() const;

private:
    std::vector<Value> heroes_;
    Value task_;
};

int heroClass(const Value& roleId); // 1 defends, 2 strikes, 3 heals, 0 none
bool isHired(const Value& uid);     // a mercenary of the world boss, not a hero of one's own
Value strongestHero(const std::function<bool(const Value& hero)>& mayCome); // the uid of one's own, null for nobody
// Who goes to the world boss after the last line-up there. Whoever was hired since then takes his double's place, else, if
// there is no other, that of the weakest who can be spared; strikers go when nobody else can. Where a hired one has gone, the
// strongest who was left out comes.
Value bossParty(const Value& last, const Value& hired, bool hiredSince);
