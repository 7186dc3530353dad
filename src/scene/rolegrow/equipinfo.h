// An item in full, and what can be done about it: it is put on, made, or its places are told. The last two open
// beside it. There is one on a screen; whoever opens it again fills it anew.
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
    // Things are only looked at; enchanted gear is never made here.
    enum Kind { Material, Thing, Worn, SetPiece, Enchanted };
    struct Asked {
        Value id;
        Kind kind = Material;
        std::function<void()> equip;  // puts a piece of a set on
        std::function<void()> closed;
        bool tellsWays = false; // at once, beside it
    };
    static equipInfoUI& open(Asked asked);
    static void openFrom(NeedIcon& icon, std::function<void()> closed); // with a tap on it

    explicit equipInfoUI(Node* scene);
    void setInfo(Asked asked);
    void close() override;
    void onEnter() override;
    void update(double dt) override;

private:
    void updateButtonStuts();
    void showGetWay(bool shown);
    void touchEventAssembly(); // puts it on
    void made(const Value& id);
    bool hasRecipe() const;
    Widget& second() const { return getChildByName<Widget>("PanelBaseGetWay", &PanelBase()); }

    Asked asked_;
    Composition* craft_ = nullptr;
    propGetWay* ways_ = nullptr;
    Vec2 getWayPos_; // in the layout
    bool isGetWayShow_ = false;
};

} // namespace rolegrow
