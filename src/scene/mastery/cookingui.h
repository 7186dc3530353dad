// This screen is not in use: no code opens it.
// The cooking screen. It shows the recipes that the player knows, what a dish needs, and how many dishes the player can
// cook with the material in the bag.
#pragma once

#include "scene/base/baseui.h"

#include <optional>

inline Value CookingData = Value::record(); // learnt recipes by their id in `cooking`: {type, IsNew, skill_exp}

struct Recipe {
    Value row;
    bool locked = true, isNew = false;
    double exp = 0; // experience at the recipe's current level
};
// Returns the recipe of each dish, at the level that the player has learnt. For dishes that the player has not learnt,
// it is the recipe of the lowest level.
std::vector<Recipe> processData();
int CookingSum(const Value& recipe); // number of dishes for which the bag has material

class cookingUI : public baseUI {
public:
    explicit cookingUI(Node* scene);
    void onEnter() override;
    void selectItem(std::size_t at);

private:
    void setListView();
    void initInfoPanel(const Recipe& recipe);
    void setIsSelected(std::size_t at, bool selected);
    Node& part(std::string_view panel, std::string_view name) const
    {
        return child(child(getChildByName("Panel_main"), panel), name);
    }

    std::vector<Recipe> recipes_;
    std::vector<Widget*> rows_;
    std::optional<std::size_t> chosen_;
};
