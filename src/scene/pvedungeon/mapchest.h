// The campaign's chests. A chest beside the road belongs to a stage. Another chest rewards the player for winning all
// stars of a map.
#pragma once

#include "scene/common/items/gotpropsui.h"

class Map_chest : public baseCustomWidget {
public:
    static constexpr const char *_name = "Map_chest", *_bindRes = "ui_common/n_map_chest";

    void onAttach() override;
    void setChest(const Value& missionId); // a victory in this stage unlocks the chest
    const Value& getid() const { return missionId_; }

private:
    void handleTap();
    Value missionId_;
    class SP* chest_ = nullptr;
};

// Returns the state of the chest for winning all stars of a map. `map` is a row of the table `chapterMap`.
ChestState starChestState(const Value& map);
// Opens a box with the reward in this chest. After the player has claimed the reward, `onClaimed` is called, unless
// `owner` has been removed by then.
void showStarChest(const Value& map, Node& owner, std::function<void()> onClaimed);
