// The team for a stage to which a guide leads. Its heroes are already selected, except for a new one whom the player
// has to select. Heroes can also leave their equipment behind. They get it back after the battle, or if the guide ends
// before it.
#pragma once

#include "enginenames.h"

#include <vector>

class StageParty {
public:
    using Heroes = std::vector<std::int64_t>; // ids in the table `rolelist`

    // Fills the line-up: first with the heroes in `named`, the strongest first, then with the previous team, then with
    // all others. The last selected hero who is also in `joins` is left out, so that the player can select this hero.
    void selectTeam(const Heroes& named, const Heroes& joins);
    std::int64_t heroToSelect() const { return heroToSelect_; } // the hero whom the player has to select; 0: none
    void takeOffEquipment(const Heroes& ofHeroes);       // takes off the equipment of these heroes; for the main role, use the id of its class

    void restorePrevious(); // restores the previous line-up and the equipment, unless keepChanges() has been called
    void keepChanges() { previousLineUp_ = {}; }

private:
    Value previousLineUp_;
    std::int64_t heroToSelect_ = 0;
};
