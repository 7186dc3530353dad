// Chests of the campaign: those beside the road, and the one that all stars of a place open.
#pragma once

#include "scene/common/items/gotpropsui.h"

class Map_chest : public baseCustomWidget {
public:
    static constexpr const char *_name = "Map_chest", *_bindRes = "ui_common/n_map_chest";

    void onAttach() override;
    void setChest(const Value& missionId); // whose victory opens it
    const Value& getid() const { return missionId_; }

private:
    void tapped();
    Value missionId_;
    class SP* chest_ = nullptr;
};

// The one for a place, a row of `chapterMap`. `taken` is told to whoever shows it, if he is still there.
ChestState stateOfStars(const Value& map);
void showStarChest(const Value& map, Node& who, std::function<void()> taken);
