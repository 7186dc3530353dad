// Makes an item from what the bag holds. A material with a recipe of its own opens that; one without tells where it
// is got. The icons above show the way down, and lead back.
//
//   Composition& craft = binding<Composition>(layoutNode);   a node that includes ui_common/n_composition
//   craft.setCallFunc([](const Value& id) { ... it is made ... });
//   craft.resetList(itemId);
//   craft.compositonListener(reply["id"]);                   a good reply to CLI_COMPOSITION_ITEM
#pragma once

#include "scene/base/baseui.h"

#include <vector>

class propGetWay;
class Prop_icon_x;

class ArrowIcon : public baseCustomWidget { // a step of the way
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
    void updateCurrPanel(); // the bag has changed
    void compositonListener(const Value& id);
    bool playing() const { return playing_; } // something is being made

private:
    struct Step {
        Value id;
        double count; // wanted of it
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
    void showWay();
    void setPanel();
    void setComPanel(const Value& id);
    void setPathPanel(const Step& wanted);
    void onClickPropItem(std::size_t step);
    void onClickComButton();
    void play(Node& place, std::string_view animation, std::function<void()> done = {}, double z = 10);
    void setSpine(const Value& id);
    void finish();
    Node& main() const { return getChildByName("Panel_main"); }
    Node& crafting() const { return child(main(), "Panel_com"); }

    std::vector<Step> way_;
    Recipe recipe_; // of what is shown
    propGetWay* ways_ = nullptr;
    std::function<void(const Value&)> compositSuccessCallFunc_;
    Value made_;
    int makings_ = 0;
    bool playing_ = false;
};
