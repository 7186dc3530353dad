// Tooltips of items, with the name, the number owned, the attributes and a description.
//
//   Prop_tips_UI::open(itemId);         // after a tap; a tap outside closes it
//   propSimpleInfo::at(icon, itemId);   // while the player holds a finger on the icon
#pragma once

#include "scene/base/baseui.h"

class Prop_icon_x;

class Prop_tips_info_box : public baseCustomWidget {
public:
    static constexpr const char *_name = "Prop_tips_info_box", *_bindRes = "ui_common/n_prop_tips_info_box";

    void onAttach() override;
    void setInfoByPropId(const Value& id);
    static bool isShowNum(std::int64_t type); // true: the number owned is NOT shown for this type
    Widget& panel() const { return *panel_; } // its height fits the texts

private:
    Widget* panel_ = nullptr;
    Prop_icon_x* icon_ = nullptr;
    Size line_; // the size of one line of the attributes
};

class Prop_tips_UI : public baseUI {
public:
    explicit Prop_tips_UI(Node* scene = nullptr);
    static Prop_tips_UI& open(const Value& itemId); // opens the tooltip on the current screen

    void setInfoById(const Value& id);
    void setOtherTisp(std::string_view text); // adds a line of text below the tooltip
    Widget& panel_main() const { return getChildByName<Widget>("Panel_main"); }

private:
    Prop_tips_info_box* box_ = nullptr;
};

class propSimpleInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "propSimpleInfo", *_bindRes = "ui_common/n_propsimpleinfo";

    void setInfo(const Value& id);
    // Shows the tooltip on the current screen, above the touched node, or below the node if there is no room above. It
    // closes when the player lifts the finger.
    static Ref<Node> at(const Node& touched, const Value& itemId);
};
