// Widgets for buffs and attributes.
//
//   buffIcon& icon = createWidget<buffIcon>(slot);
//   icon.setInfo(buffId);
//   icon.addClickCallFun([](buffIcon& touched, TouchPhase phase) {
//       if (phase == TouchPhase::Began)
//           buffSimpleInfo::at(touched.node(), touched.buffId());
//   });
//   binding<Attr_item>(layoutNode).setAttrInfo(101, 120);   // shows "攻击强度 120"
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class buffIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "buffIcon", *_bindRes = "ui_common/n_bufficon";
    using Clicked = std::function<void(buffIcon& icon, TouchPhase phase)>; // not called for TouchPhase::Moved

    void onAttach() override;
    void setInfo(const Value& buffId);
    void addClickCallFun(Clicked clicked) { clicked_ = std::move(clicked); }
    // Sets whether the icon reacts to touches. If `swallows` is false (the default for an enabled icon), widgets behind
    // the icon receive the same touches.
    void clickScaleEnable(bool enabled) { clickScaleEnable(enabled, !enabled); }
    void clickScaleEnable(bool enabled, bool swallows);
    const Value& buffId() const { return buffId_; }

private:
    void press(double scale);
    Value buffId_;
    Widget* base_ = nullptr;
    Sprite* icon_ = nullptr;
    Clicked clicked_;
};

class buffSimpleInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "buffSimpleInfo", *_bindRes = "ui_common/n_buffsimpleinfo";

    void onAttach() override;
    void setInfo(const Value& buffId);
    // Shows the buff's name and effect beside the touched node, until the player lifts the finger.
    static void at(const Node& touched, const Value& buffId);
};

class Attr_item : public baseCustomWidget {
public:
    static constexpr const char *_name = "Attr_item", *_bindRes = "ui_common/n_attr_item";
    void setAttrInfo(const Value& attribute, const Value& value); // `attribute` is an id, as a number or text
};
