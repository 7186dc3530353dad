// A raid's map with its bosses, and the boxes that it opens: the ranking by damage, the rewards for clearing the map,
// and the rules.
#pragma once

#include "scene/union/unionraid.h"

class union_raid_map : public baseUI {
public:
    union_raid_map(unionraid& page, const Value& map); // `map`: a row of the table `guilddungeonsmap`
    void refresh(); // updates the state of all bosses
    void update(double dt) override;

private:
    void showRanking();
    Node& bg() const { return getChildByName("Sprite_bg"); }
    unionraid& page_;
    Value map_;
    double refreshedAt_ = 0; // server time of the last refresh, in whole seconds
};

class map_item : public baseCustomWidget { // a boss on the map
public:
    static constexpr const char *_name = "map_item", *_bindRes = "ui_union/n_map_item";
    explicit map_item(const Value& mission) : mission_(mission) {}
    void onAttach() override;
    void showState(const RaidState& state, double now);
    void onTap(std::function<void()> tapped);

private:
    Node& base() const { return getChildByName("PanelBase"); }
    Value mission_;
    int greyState_ = -1; // 1: the boss's figure is grey; 0: it has its colours; -1: it has not been shown yet
};

class paihangbang : public baseUI {
public:
    paihangbang(Node* scene, const Value& ranking);
};

class tongguan_reward : public baseUI {
public:
    tongguan_reward(Node* scene, const Value& map, bool cleared);
};

class fuben_info : public baseUI { // a box with rules, painted as a sheet of paper
public:
    fuben_info(std::string_view layout, Node* scene);
};
