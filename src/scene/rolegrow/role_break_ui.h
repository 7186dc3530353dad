// The box in which a role of silver rarity breaks through to golden rarity. It shows the price, and the attributes
// before and after. A second box then shows the role's new golden card.
#pragma once

#include "scene/base/baseui.h"
#include "scene/rolegrow/growpage.h"

#include <array>

class Role_break_UI : public baseUI {
public:
    Role_break_UI(Node* scene, const GrowRole& role);

private:
    void updateUI();
    void showProp(int place, const struct BreakThrough& requirements);
    void showAttributes(const char* panel, const char* force, std::int64_t rarity);
    void onClickBreakButton();
    void onReceiveTuPo();
    Widget& main() const { return getChildByName<Widget>("Panel_main"); }
    template <class T = Node> T& part(std::string_view name) const
    {
        return child<T>(childNode(main(), "Panel_break"), name);
    }

    GrowRole role_;
    bool done_ = false; // the role has broken through
};

class role_break_success_UI : public baseUI {
public:
    role_break_success_UI(Node* scene, const GrowRole& role);

private:
    void reveal(const GrowRole& role);
    Widget& main() const { return getChildByName<Widget>("panel_main"); }
};
