// Icons of items in a frame, for rewards, results and the bag.
//
//   propIcon& icon = binding<propIcon>(layoutNode);         // the node includes ui_common/n_propicon
//   icon.setPropInfo(48, 5000);                             // without a second value, no count is shown
//   icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
//
// In a list, call icon.clickScaleEnable(true, false), so that the list can still be dragged.
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

#include <optional>

class propIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "propIcon", *_bindRes = "ui_common/n_propicon";
    using Touched = std::function<void(propIcon& icon, TouchPhase phase)>;

    void onAttach() override;
    void myUpdate(double dt) override;

    void setPropInfo(const Value& id, const Value& count = {});
    void setPropInfoTTF(const Value& id, const Value& text = {}); // shows a text instead of the count
    void setPropGray(const Value& id); // shows an item that the player does not have, in grey
    void setGrayEnable(bool grey);
    void reSetPropIcon(std::string_view picture, int quality); // shows a picture that does not belong to an item
    void setCount(const Value& count);
    void setCountVisible(bool visible);

    void setItemCanEnable(bool enabled);
    void clickScaleEnable(bool enabled, std::optional<bool> swallows = {});
    // If `enabled` is false, a touch that drags the list up or down does not count as a tap.
    void setMoveClickEnable(bool enabled) { clicksWhenMoved_ = enabled; }
    void onTap(std::function<void(const Value& id)> tapped);
    // Like onTap(), but the function is also called when a touch begins or is cancelled.
    void addClickCallFun(Touched clicked) { clicked_ = std::move(clicked); }
    // Sets a function for long touches. It is called with Began after half a second, and with Ended when the player
    // lifts the finger. A long touch does not count as a tap.
    void addPressOnCallFun(Touched longTouched) { longTouched_ = std::move(longTouched); }

    const Value& PropId() const { return id_; }
    const Value& Info() const { return row_; } // the row in the table `object`
    Widget& Base() const { return *base_; }

private:
    void showFrame(int quality);
    void showPicture(std::string_view icon);
    void touched(TouchPhase phase);
    bool endLongTouch(); // returns whether it was a long touch

    Value id_, row_;
    Widget* base_ = nullptr;
    Sprite *background_ = nullptr, *picture_ = nullptr;
    Label* count_ = nullptr;
    Weak<Node> glow_;
    Touched clicked_, longTouched_;
    Vec2 positionAtTouch_;
    std::optional<double> touchSeconds_; // seconds since the touch began; empty: no touch
    bool isLongTouch_ = false, clicksWhenMoved_ = true;
};

// An icon without glow, for boxes that show many items.
class newpropIcon : public propIcon {
public:
    static constexpr const char* _bindRes = "ui_common/L_PropIcon";
    void setPropInfo(const Value& id, const Value& count = {});
};

// An icon with the item's name below it.
class propIconName : public baseCustomWidget {
public:
    static constexpr const char *_name = "propIconName", *_bindRes = "ui_common/n_propicon_name";

    void onAttach() override;
    void setPropInfo(const Value& id, const Value& count = {});
    propIcon& PropIcon() const { return *icon_; }

private:
    propIcon* icon_ = nullptr;
};

// An icon for goods in shops and exchanges. A count of 1 is not shown. The icon can also show a tick and a level.
class propClone : public baseCustomWidget {
public:
    static constexpr const char *_name = "propClone", *_bindRes = "ui_common/n_propicon_clone";
    using Touched = std::function<void(propClone& icon, TouchPhase phase)>;

    void onAttach() override;
    void setInfo(const Value& id, const Value& count = {}); // without `count`, the shown count does not change
    void setTouchFun(Touched touched) { touched_ = std::move(touched); }
    void gray(bool grey);
    void showdui(bool ticked = true);
    void setLevel(const Value& level);
    const Value& getId() const { return id_; }

private:
    Value id_;
    Widget* base_ = nullptr;
    Weak<Node> glow_;
    Touched touched_;
};
