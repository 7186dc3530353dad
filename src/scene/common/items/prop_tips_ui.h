// What an item is: its name, how many one has, what it gives and what it is for.
//
//   Prop_tips_UI::open(itemId);                     a tap: closed by a touch beside it
//   const auto tip = propSimpleInfo::at(icon, itemId); ... tip->remove();   for as long as a finger rests there
#pragma once

#include "scene/base/baseui.h"

class Prop_icon_x;

class Prop_tips_info_box : public baseCustomWidget {
public:
    static constexpr const char *_name = "Prop_tips_info_box", *_bindRes = "ui_common/n_prop_tips_info_box";

    void onAttach() override;
    void setInfoByPropId(const Value& id);
    static bool isShowNum(std::int64_t type); // kinds of which no amount is told, though the name says otherwise
    Widget& panel() const { return *panel_; } // as high as its texts

private:
    Widget* panel_ = nullptr;
    Prop_icon_x* icon_ = nullptr;
    Size line_; // one line of the attributes
};

class Prop_tips_UI : public baseUI {
public:
    explicit Prop_tips_UI(Node* scene = nullptr);
    static Prop_tips_UI& open(const Value& itemId); // above the current screen

    void setInfoById(const Value& id);
    void setOtherTisp(std::string_view text); // one more line below
    Widget& panel_main() const { return getChildByName<Widget>("Panel_main"); }

private:
    Prop_tips_info_box* box_ = nullptr;
};

class propSimpleInfo : public baseCustomWidget {
public:
    static constexpr const char *_name = "propSimpleInfo", *_bindRes = "ui_common/n_propsimpleinfo";

    void setInfo(const Value& id);
    // Above a node that is touched, or below it where there is no room; on the current screen.
    static Ref<Node> at(const Node& touched, const Value& itemId);
};
