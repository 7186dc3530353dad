// The page with all attributes of the selected role, and with the bonuses that its quality stages unlock.
#pragma once

#include "scene/rolegrow/growpage.h"

class attriInfo : public GrowPage {
public:
    explicit attriInfo(roleGrowMainUI& screen);
    void updateUI() override;

private:
    void showBonuses();
    void showMarkers(); // shows arrows if the list continues above or below
    Node& listNode() const { return part("ListView"); }
    void fillRow(std::string_view name, std::string_view label, std::string_view value, std::string_view growth,
        Colour colour);
};
