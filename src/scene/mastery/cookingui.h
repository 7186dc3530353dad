// Not in use: nothing opens it.
// Cooking by one's own recipes: what is known, what the bag is full enough for, and what a dish needs.
#pragma once

#include "scene/base/baseui.h"

#include <optional>

inline Value CookingData = Value::record(); // learnt recipes by their row of `cooking`: {type, IsNew, skill_exp}

struct Recipe {
    Value row;
    bool locked = true, fresh = false;
    double exp = 0; // gathered at its level
};
std::vector<Recipe> processData(); // one of each kind: the one that is known, or how it begins
int CookingSum(const Value& recipe); // for so many dishes the bag holds enough

class cookingUI : public baseUI {
public:
    explicit cookingUI(Node* scene);
    void onEnter() override;
    void selectItem(std::size_t at);

private:
    void setListView();
    void initInfoPanel(const Recipe& recipe);
    void setIsSelected(std::size_t at, bool selected);
    Node& part(std::string_view panel, std::string_view name) const { return child(child(getChildByName("Panel_main"), panel), name); }

    std::vector<Recipe> recipes_;
    std::vector<Widget*> rows_;
    std::optional<std::size_t> chosen_;
};
