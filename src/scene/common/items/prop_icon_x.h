// The icon of an item, for lists, cells and materials. A count of 1 is not shown. A tap can open the item's tooltip or,
// if the item is a card that recruits a hero, show this hero.
//
//   Prop_icon_x& icon = binding<Prop_icon_x>(layoutNode);   // the node includes ui_common/n_prop_icon_x
//   icon.setIcon(1311002, 12);
//   icon.setShowPropInfoBox(true);
//
// In a list, call icon.setSwallowEnabled(false), so that the list can still be dragged. A drag does not count as a tap.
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
    // Like setIcon(), but only for items and buffs. If the count was hidden before, it stays hidden.
    void setIconAsync(const Value& id, const Value& count = 1, Kind kind = Item);
    void setQuality(int quality);

    void setShowPropInfoBox(bool opens) { opensTips_ = opens; }
    bool isShowPropInfoBox() const { return static_cast<bool>(tips_); }
    void showPropInfoUI(const Value& id);
    void HidePropInfoUI();
    void onClickProp(); // shows the hero if the item is a card that recruits one, otherwise opens the tooltip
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
    const Value& info() const { return row_; } // the row in the table `object`, `achievement` or `huanhua`
    const Value& num() const { return count_; }
    Widget& panel_main() const { return *panel_; }

private:
    void showItem(const Value& id, const Value& count);
    void showPicture(const std::string& file, double size);
    void touched(TouchPhase phase);
    void showCount(const Value& count);
    bool wasDragged() const;
    bool isHero() const; // whether the item is a card that recruits a hero
    Node& part(std::string_view name) const { return child(*panel_, name); }

    Value id_, row_, count_;
    Widget* panel_ = nullptr;
    Sprite* picture_ = nullptr;
    Weak<Node> glow_;
    Weak<Prop_tips_UI> tips_; // the open tooltip, or null
    Touched touched_;
    Vec2 positionAtTouch_; // the icon's position when the touch began
    bool opensTips_ = false;
};

// Shows an item in a cell of a list, and can be called again for the same cell. A tap opens the tooltip, and the list
// can still be dragged.
Prop_icon_x& showItemInCell(Node& cell, const Value& id, const Value& count);

// The icon of a material, with the number that the player has and the number that is needed.
class NeedIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "NeedIcon", *_bindRes = "ui_common/n_need_icon";

    void onAttach() override;
    void setIcon(const Value& id, const Value& have, const Value& need, bool small = false);
    void setShowPropInfoBox(bool opens) { prop_->setShowPropInfoBox(opens); }
    void setSwallowEnabled(bool swallows) { prop_->setSwallowEnabled(swallows); }
    void setPanelTextPos(double y);
    void refreshCanCom(); // shows a mark if the material can be crafted

    const Value& PropId() const { return id_; }
    Prop_icon_x& prop() const { return *prop_; }

private:
    Value id_;
    Prop_icon_x* prop_ = nullptr;
};
