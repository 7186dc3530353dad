// The tab for the rebirth of heroes, which resets a hero and returns what was spent on it. It shows a list of the
// heroes who have been improved, the selected hero, and the items that the rebirth returns.
#pragma once

#include "scene/rolegrow/rebrith/rebrith_main_ui.h"

#include <map>

class listViewEx;

class role_rebrith_ui : public RebirthTab {
public:
    role_rebrith_ui();
    void refresh() override; // also requests again what a rebirth of the selected hero returns

private:
    void fillHero(Node& row, int number);
    void fillProps(Node& row, int number);
    void select(std::size_t place);
    void showCard(const Value& hero); // a missing value if no hero is selected
    void showHeroes();
    // Lists the items that a rebirth returns, or shows `textIfEmpty` if there are none.
    void showProps(const Value& props, std::string_view textIfEmpty = "选择英雄后显示");
    void requestRebirth();
    void onReceiveChongSheng(const Value& reply);
    Value hero(std::size_t place) const;

    listViewEx *heroList_ = nullptr, *refundList_ = nullptr;
    std::vector<Value> uids_;
    std::optional<std::size_t> selected_;
    Value props_ = Value::list();
};
