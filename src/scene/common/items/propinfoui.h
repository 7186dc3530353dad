// What an item is, in full: its icon and name, how many one has, the level it asks for, what it
// gives and what it is for.
//
//   propInfoUI& info = binding<propInfoUI>(layoutNode);   a node that includes ui_common/n_propinfo
//   info.showInfoFunc(itemId);
//   equipInfoUI::open(itemId);                            the same as a box with a button
#pragma once

#include "scene/base/baseui.h"

class propIcon;

class propInfoUI : public baseCustomWidget {
public:
    static constexpr const char *_name = "propInfoUI", *_bindRes = "ui_common/n_propinfo";

    void onAttach() override;
    void showInfoFunc(const Value& id); // a hidden panel slides in
    void HideLevel();                   // never tells the level that equipment asks for
    void setPropertiesID(const Value& attributeSet) { shuxingID_ = attributeSet; } // before showing a jewel

    const Value& showPropId() const { return id_; }
    const Value& propData() const { return held_; } // its entry in the bag
    propIcon& prop_icon() const { return *icon_; }

private:
    void slideIn();
    void showLevel(const Value& row);
    void showOwned();
    void showTexts(const Value& row);
    Node& part(std::string_view name) const { return child(*bg_, name); }

    Value id_, held_, shuxingID_;
    Node* bg_ = nullptr;
    propIcon* icon_ = nullptr;
    Size line_; // of the attributes
    double top_ = 0; // of the texts
    bool hideLevel_ = false;
};

class equipInfoUI : public baseUI {
public:
    explicit equipInfoUI(Node* scene = nullptr, std::string_view layout = "ui_common/l_propinfoui");
    static equipInfoUI& open(const Value& itemId); // above the current screen

    void setInfo(const Value& id);
    // For boxes with something beside the panel: it makes room, and comes back.
    void showGetWayUI() { slideTo(place_); }
    void hideGetWayUI() { slideTo(middle()); }

    Widget& PanelBase() const { return getChildByName<Widget>("PanelBase"); }
    Widget& PanelBaseInfo() const { return getChildByName<Widget>("PanelBaseInfo", &PanelBase()); }

protected:
    Vec2 middle() const;

private:
    void slideTo(Vec2 place);
    propInfoUI* info_ = nullptr;
    Vec2 place_; // in the layout
};
