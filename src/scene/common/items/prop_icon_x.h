// The icon of an item in lists, cells and slots of material. A single item shows no count, and a
// tap can open the item's tooltip, or the hero whose card it is.
//
//   Prop_icon_x& icon = binding<Prop_icon_x>(layoutNode);   a node that includes ui_common/n_prop_icon_x
//   icon.setIcon(1311002, 12);
//   icon.setShowPropInfoBox(true);
//
// In a list: icon.setSwallowEnabled(false) leaves the list its drags. A drag is never a tap.
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class Prop_tips_UI;

class Prop_icon_x : public baseCustomWidget {
public:
    static constexpr const char *_name = "Prop_icon_x", *_bindRes = "ui_common/n_prop_icon_x";
    using Touched = std::function<void(Prop_icon_x& icon, TouchPhase phase)>;
    enum Kind { Item, Achievement, Outfit, Buff };

    void onAttach() override;

    void setIcon(const Value& id, const Value& count = 1, Kind kind = Item);
    // For items and buffs. A count that was hidden stays so.
    void setIconAsync(const Value& id, const Value& count = 1, Kind kind = Item);
    void setQuality(int quality);

    void setShowPropInfoBox(bool opens) { opensTips_ = opens; }
    bool isShowPropInfoBox() const { return static_cast<bool>(tips_); }
    void showPropInfoUI(const Value& id);
    void HidePropInfoUI();
    void onClickProp(); // a hero's card opens the hero, everything else its tooltip
    void setCallBackFun(Touched touched) { touched_ = std::move(touched); }
    void onTap(std::function<void(const Value& id)> tapped);

    void setGouIsVisible(bool ticked);
    void showSelectFrame(bool selected);
    void setCountIsVisible(bool visible);
    void setNumIsVisible(bool visible) { setCountIsVisible(visible); }
    void setTouchEnabled(bool enabled);
    void setSwallowEnabled(bool swallows);
    void setGray(bool grey);
    void setDark(bool dark);
    void setlayoutOpacity(double opacity);
    void FadeIn(double seconds);

    const Value& id() const { return id_; }
    const Value& info() const { return row_; } // of `object`, `achievement` or `huanhua`
    const Value& num() const { return count_; }
    Widget& panel_main() const { return *panel_; }

private:
    void showItem(const Value& id, const Value& count);
    void showPicture(const std::string& file, double size);
    void touched(TouchPhase phase);
    void showCount(const Value& count);
    bool wasDragged() const;
    bool isHero() const; // a card that calls one
    Node& part(std::string_view name) const { return child(*panel_, name); }

    Value id_, row_, count_;
    Widget* panel_ = nullptr;
    Sprite* picture_ = nullptr;
    Weak<Node> glow_;
    Weak<Prop_tips_UI> tips_; // while it is open
    Touched touched_;
    Vec2 began_; // where the icon stood
    bool opensTips_ = false;
};

// In a row of a list, which is filled again and again: a tap tells what it is, and the list keeps its drags.
Prop_icon_x& showThing(Node& cell, const Value& id, const Value& count);

// A material: how much of it is there, and how much is needed.
class NeedIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "NeedIcon", *_bindRes = "ui_common/n_need_icon";

    void onAttach() override;
    void setIcon(const Value& id, const Value& have, const Value& need, bool small = false);
    void setShowPropInfoBox(bool opens) { prop_->setShowPropInfoBox(opens); }
    void setSwallowEnabled(bool swallows) { prop_->setSwallowEnabled(swallows); }
    void setPanelTextPos(double y);
    void refreshCanCom(); // marks what can be made

    const Value& PropId() const { return id_; }
    Prop_icon_x& prop() const { return *prop_; }

private:
    Value id_;
    Prop_icon_x* prop_ = nullptr;
};
