// A panel with everything about an item: icon, name, number owned, required level, attributes and description.
//
//   propInfoUI& info = binding<propInfoUI>(layoutNode);   // the node includes ui_common/n_propinfo
//   info.showInfoFunc(itemId);
//   equipInfoUI::open(itemId);                            // the same in a box with a button
#pragma once

#include "scene/base/baseui.h"

class propIcon;

class propInfoUI : public baseCustomWidget {
public:
    static constexpr const char *_name = "propInfoUI", *_bindRes = "ui_common/n_propinfo";

    void onAttach() override;
    void showInfoFunc(const Value& id); // if the panel is hidden, it slides in
    void HideLevel();                   // hides the level that equipment requires
    // Sets the attributes that a jewel shows. Call this before showInfoFunc().
    void setPropertiesID(const Value& attributeSet) { shuxingID_ = attributeSet; }

    const Value& showPropId() const { return id_; }
    const Value& propData() const { return bagEntry_; } // the item's entry in the bag, if the player has any
    propIcon& prop_icon() const { return *icon_; }

private:
    void slideIn();
    void showLevel(const Value& row);
    void showOwned();
    void showTexts(const Value& row);
    Node& part(std::string_view name) const { return child(*bg_, name); }

    Value id_, bagEntry_, shuxingID_;
    Node* bg_ = nullptr;
    propIcon* icon_ = nullptr;
    Size line_; // the size of one line of the attributes
    double textTop_ = 0; // the y position at which the texts start
    bool hideLevel_ = false;
};

class equipInfoUI : public baseUI {
public:
    explicit equipInfoUI(Node* scene = nullptr, std::string_view layout = "ui_common/l_propinfoui");
    static equipInfoUI& open(const Value& itemId); // opens the box on the current screen

    void setInfo(const Value& id);
    // For boxes that can show another panel beside this one, such as the places where the item can be got.
    // showGetWayUI() moves this panel aside to make room, and hideGetWayUI() moves it back.
    void showGetWayUI() { slideTo(layoutPosition_); }
    void hideGetWayUI() { slideTo(middle()); }

    Widget& PanelBase() const { return getChildByName<Widget>("PanelBase"); }
    Widget& PanelBaseInfo() const { return getChildByName<Widget>("PanelBaseInfo", &PanelBase()); }

protected:
    propInfoUI& info() const { return *info_; }
    Vec2 middle() const;

private:
    void slideTo(Vec2 place);
    propInfoUI* info_ = nullptr;
    Vec2 layoutPosition_; // the panel's position in the layout
};
