// A box about an item, with buttons to put the item on, to craft it or to see where it is found. The last two buttons
// open a second panel beside the box. A screen has only one such box: opening it again replaces its contents.
//
//   rolegrow::equipInfoUI::open({.id = 111011});
#pragma once

#include "scene/common/items/propinfoui.h"

class Composition;
class NeedIcon;
class propGetWay;

namespace rolegrow {

class equipInfoUI : public ::equipInfoUI {
public:
    // The kind decides which button the box has. The button to craft the item or to see where it is found opens a
    // second panel beside the box.
    enum Kind {
        Material, // a button to craft the item or to see where it is found; an OK button while the second panel is open
        Item, // the same as Material, but no OK button
        Worn, // equipment that the role wears: only an OK button
        SetPiece, // equipment for the role's next star: a button to put it on, or to craft or find it
        Enchanted, // enchanted gear: only a button to see where it is found
    };
    struct Options {
        Value id;
        Kind kind = Material;
        std::function<void()> equip; // called when the player taps the button that puts a SetPiece on
        std::function<void()> closed;
        bool showsSources = false; // also opens the second panel, which shows where the item is found
    };
    static equipInfoUI& open(Options options);
    static void openFrom(NeedIcon& icon, std::function<void()> closed); // opens the box when the icon is tapped

    explicit equipInfoUI(Node* scene);
    void setInfo(Options options);
    void close() override;
    void update(double dt) override;

private:
    void showAmounts();
    void updateButtonStuts();
    void showGetWay(bool shown);
    void touchEventAssembly(); // puts the equipment on
    void handleCrafted(const Value& id);
    bool hasRecipe() const;
    Widget& secondPanel() const { return getChildByName<Widget>("PanelBaseGetWay", &PanelBase()); }

    Options options_;
    Composition* craft_ = nullptr;
    propGetWay* sources_ = nullptr;
    Vec2 getWayPos_; // position of the second panel (for crafting or finding the item) while it is open
    bool isGetWayShow_ = false;
};

} // namespace rolegrow
