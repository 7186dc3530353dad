// The page of the mall that shows what each VIP level gives: a gift once, another gift every day, and privileges.
#pragma once

#include "scene/mall/mallscene.h"

class Prop_icon_x;
class listViewEx;
class vipInfo;

class fanliUI : public mallPage {
public:
    explicit fanliUI(Node* mall);
    void show() override;
    void onEnter() override; // selects the player's own VIP level again

    // Returns the value of a VIP privilege with its unit, for example "3次", or "" if the privilege has no value. `code`
    // is the privilege's code in the column `special` of the table `VIP`. `row` is the row of a VIP level in that
    // table.
    static std::string amount(std::string_view code, const Value& row);

private:
    static constexpr int maxLevel = 15, places = 6;
    void showLevel(int level);
    void turn(int by);
    void updateTopInfo();
    void fillPrivilege(Node& row, int number);
    void claimDaily();
    void claimGift();
    Node& daily() const { return child(part("topbg"), "vipdayreward"); }
    Node& gift() const { return child(part("vippage"), "viplbbg"); }
    Node& privileges() const { return child(part("vippage"), "viptqbg"); }

    vipInfo* vip_;
    listViewEx* list_;
    std::vector<Prop_icon_x*> icons_;
    int level_ = 0;
    double chestPlace_ = 0; // x position of the chest if a fourth item is beside it; otherwise it is centred
};
