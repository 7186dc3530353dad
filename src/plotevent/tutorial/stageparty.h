// Who comes along to a stage that a guide leads to. Some are there already; one who is new waits to be chosen by the
// player. Gear can be left at home: it is back as soon as the way there is given up, or the fight is over.
#pragma once

#include "house.h"

#include <vector>

class StageParty {
public:
    using Heroes = std::vector<std::int64_t>; // as the table of roles numbers them

    // The strongest of those who are named, then whoever came along before, as far as there is room. The last of them
    // who `joins` is left out for the player to choose.
    void gather(const Heroes& named, const Heroes& joins);
    std::int64_t waits() const { return waits_; } // who is to be chosen; 0 for nobody
    void leaveGear(const Heroes& ofHeroes);       // the main role's, too, by his class

    void giveUp(); // all as it was
    void setOff() { former_ = {}; }

private:
    Value former_;
    std::int64_t waits_ = 0;
};
