// LineUp contains the heroes who fight beside the main role, and checks who can join.
#pragma once

#include "enginenames.h"

#include <functional>
#include <vector>

class LineUp {
public:
    // `saved` is a list of hero uids. `task` is the row of the task for which the player fights, because a task can
    // restrict the line-up. It is a missing value if there is no task.
    LineUp(const Value& saved, const Value& task);

    static int unlockedPlaces(); // number of unlocked slots in the line-up, including the main role's

    // Returns the reason why the hero can't join, as a text for the player. "" means that the hero can join.
    std::string whyCannotJoin(const Value& hero) const;
    bool isListed(const Value& hero) const; // false if the task does not allow this hero at all
    void add(const Value& uid) { heroes_.push_back(uid); }
    void remove(const Value& uid);
    bool has(const Value& uid) const;
    const std::vector<Value>& heroes() const { return heroes_; } // in the order in which they were added
    int count() const { return static_cast<int>(heroes_.size()) + 1; } // includes the main role

    // Returns the uids of all members, from the front to the back. The uid of the main role is the player's id.
    std::vector<Value> membersInOrder() const;
    Value heroesInOrder() const; // uids of the heroes without the main role, from the front to the back
    double force() const;

private:
    std::vector<Value> heroes_;
    Value task_;
};

int heroClass(const Value& roleId); // 1: tank, 2: damage dealer, 3: healer, 0: none
bool isHired(const Value& uid);     // true for a mercenary who is hired for the world boss
// Returns the uid of the player's strongest hero for whom `canJoin` returns true, or null.
Value strongestHero(const std::function<bool(const Value& hero)>& canJoin);
// Returns the line-up for the next fight against the world boss. `last` is the line-up of the last fight, and `hired`
// is the role id of the mercenary who is hired now (0: none). The line-up changes in three steps:
// 1. Mercenaries who are no longer hired leave.
// 2. The hired mercenary takes a free slot. If `newlyHired` is true, the mercenary can also replace one of the player's
//    heroes:
//    - the player's own copy of the same hero, because a line-up can't have the same hero twice
//    - if no slot is free, the weakest hero whom the team can spare, preferably no damage dealer
// 3. If a mercenary has left and a slot is still free, the player's strongest other hero joins.
Value worldBossLineUp(const Value& last, const Value& hired, bool newlyHired);
