// Items in frames: the icon of rewards, results and the bag, and its relatives.
//
//   propIcon& icon = binding<propIcon>(layoutNode);         a node that includes ui_common/n_propicon
//   icon.setPropInfo(48, 5000);                             without a count it shows none
//   icon.onTap([](const Value& id) { Prop_tips_UI::open(id); });
//
// In a list: icon.clickScaleEnable(true, false) leaves the list its drags.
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
    void setPropInfoTTF(const Value& id, const Value& text = {}); // any text in place of the count
    void setPropGray(const Value& id);                             // what one has not got
    void setGrayEnable(bool grey);
    void reSetPropIcon(std::string_view picture, int quality); // something that is no item
    void setCount(const Value& count);
    void setCountVisible(bool visible);

    void setItemCanEnable(bool enabled);
    void clickScaleEnable(bool enabled, std::optional<bool> swallows = {});
    void setMoveClickEnable(bool enabled) { clicksWhenMoved_ = enabled; } // false: a list that was dragged up or down is no tap
    void onTap(std::function<void(const Value& id)> tapped);
    void addClickCallFun(Touched clicked) { clicked_ = std::move(clicked); } // the same, but also for touches that begin or are cancelled
    // After half a second: Began, and Ended when the finger leaves. Such a touch is no click then.
    void addPressOnCallFun(Touched held) { held_ = std::move(held); }

    const Value& PropId() const { return id_; }
    const Value& Info() const { return row_; } // of `object`
    Widget& Base() const { return *base_; }

private:
    void showFrame(int quality);
    void showPicture(std::string_view icon);
    void touched(TouchPhase phase);
    bool endHold(); // whether it was one

    Value id_, row_;
    Widget* base_ = nullptr;
    Sprite *ground_ = nullptr, *picture_ = nullptr;
    Label* count_ = nullptr;
    Weak<Node> glow_;
    Touched clicked_, held_;
    Vec2 began_;
    std::optional<double> holding_; // for how long
    bool holds_ = false, clicksWhenMoved_ = true;
};

// A quieter one, for boxes that show many: nothing glows.
class newpropIcon : public propIcon {
public:
    static constexpr const char* _bindRes = "ui_common/L_PropIcon";
    void setPropInfo(const Value& id, const Value& count = {});
};

// The same with its name below.
class propIconName : public baseCustomWidget {
public:
    static constexpr const char *_name = "propIconName", *_bindRes = "ui_common/n_propicon_name";

    void onAttach() override;
    void setPropInfo(const Value& id, const Value& count = {});
    propIcon& PropIcon() const { return *icon_; }

private:
    propIcon* icon_ = nullptr;
};

// Goods in shops and exchanges: a single one shows no count, and a tick or a level can stand on it.
class propClone : public baseCustomWidget {
public:
    static constexpr const char *_name = "propClone", *_bindRes = "ui_common/n_propicon_clone";
    using Touched = std::function<void(propClone& icon, TouchPhase phase)>;

    void onAttach() override;
    void setInfo(const Value& id, const Value& count = {}); // without a count the last one stays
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
