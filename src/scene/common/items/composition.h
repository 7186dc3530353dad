// A panel in which the player crafts an item from materials of the bag. A tap on a material opens the material's own
// recipe or, if it has none, the places where it can be got. The icons at the top show the path from the item for which
// the panel was opened to the current material. A tap on such an icon returns to its item.
//
//   Composition& craft = binding<Composition>(layoutNode);   // the node includes ui_common/n_composition
//   craft.setCallFunc([](const Value& id) { ... the item has been crafted ... });
//   craft.resetList(itemId);
//   craft.compositonListener(reply["id"]);                   // after a successful reply to CLI_COMPOSITION_ITEM
#pragma once

#include "scene/base/baseui.h"

#include <vector>

class propGetWay;
class Prop_icon_x;

// An icon in the row at the top of the crafting panel. The row starts with the item for which the player has opened the
// panel, and ends with the material whose recipe is shown now.
class ArrowIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "ArrowIcon", *_bindRes = "ui_common/n_arrow_icon";

    void onAttach() override;
    void setIcon(const Value& id);
    void setSelect(bool selected);

private:
    Prop_icon_x* prop_ = nullptr;
};

class Composition : public baseCustomWidget {
public:
    static constexpr const char *_name = "Composition", *_bindRes = "ui_common/n_composition";

    void onAttach() override;
    void setCallFunc(std::function<void(const Value& id)> made) { compositSuccessCallFunc_ = std::move(made); }
    void resetList(const Value& id, double count = 1);
    void updateCurrPanel(); // call this when the bag has changed
    void compositonListener(const Value& id);
    bool playing() const { return playing_; } // true while the crafting animation plays
    void finish(); // ends the crafting animation, if it plays, and calls the function from setCallFunc()

private:
    struct Step { // an item in the row of icons at the top of the panel (see ArrowIcon)
        Value id;
        double count; // number of pieces that the player needs
    };
    struct Material {
        Value id;
        double need;
    };
    struct Recipe {
        std::vector<Material> materials;
        double cost = 0;
    };
    static Recipe recipeOf(const Value& id);

    void setList(const Value& id, double count);
    void showPath();
    void setPanel();
    void setComPanel(const Value& id);
    void setPathPanel(const Step& step);
    void onClickPropItem(std::size_t step);
    void onClickComButton();
    void play(Node& place, std::string_view animation, std::function<void()> done = {}, double z = 10);
    void setSpine(const Value& id);
    Node& main() const { return getChildByName("Panel_main"); }
    Node& craftingPanel() const { return child(main(), "Panel_com"); }

    std::vector<Step> path_;
    Recipe recipe_; // the current item's recipe
    propGetWay* sources_ = nullptr;
    std::function<void(const Value&)> compositSuccessCallFunc_;
    Value craftedItem_;
    int craftNumber_ = 0;
    bool playing_ = false;
};
