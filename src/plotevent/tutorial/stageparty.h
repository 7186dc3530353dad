// The team for a stage to which a tutorial leads. Its heroes are already selected, except for a new one whom the player
// has to select. Heroes can also fight without their equipment. They get it back after the battle, or if the tutorial
// ends before it.
#pragma once

#include "enginenames.h"

#include <vector>

class StageParty {
public:
    using Heroes = std::vector<std::int64_t>; // ids in the table `rolelist`

    // Fills the line-up with the heroes in `preferred` (the strongest first), then with the previous team, and then
    // with the player's other heroes, until it is full. Then removes one hero who is in `candidates`, because the
    // tutorial asks the player to select this hero. If the line-up has several candidates, the one who was added last
    // is removed.
    void selectTeam(const Heroes& preferred, const Heroes& candidates);
    std::int64_t heroToSelect() const { return heroToSelect_; } // the hero whom the player has to select; 0: none
    // Takes off the equipment of these heroes; for the main role, use the id of its class.
    void takeOffEquipment(const Heroes& heroes);

    void restorePrevious(); // restores the previous line-up and the equipment, unless keepChanges() has been called
    void keepChanges() { previousLineUp_ = {}; }

private:
    Value previousLineUp_;
    std::int64_t heroToSelect_ = 0;
};
