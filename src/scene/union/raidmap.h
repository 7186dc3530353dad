// A raid's map, and what it leads to: a boss, who has hurt them most, and what the last blow brings.
#pragma once

#include "scene/union/unionraid.h"

class union_raid_map : public baseUI {
public:
    union_raid_map(unionraid& page, const Value& map); // a row of `guilddungeonsmap`
    void refresh(); // all bosses as they stand now
    void update(double dt) override;

private:
    void showRanking();
    Node& bg() const { return getChildByName("Sprite_bg"); }
    unionraid& page_;
    Value map_;
    double shown_ = 0; // the second of the server's time that is seen
};

class map_item : public baseCustomWidget { // a boss on it
public:
    static constexpr const char *_name = "map_item", *_bindRes = "ui_union/n_map_item";
    explicit map_item(const Value& mission) : mission_(mission) {}
    void onAttach() override;
    void show(const RaidState& state, double now);
    void onTap(std::function<void()> tapped);

private:
    Node& base() const { return getChildByName("PanelBase"); }
    Value mission_;
    int grey_ = -1; // not yet shown
};

class paihangbang : public baseUI {
public:
    paihangbang(Node* scene, const Value& ranking);
};

class tongguan_reward : public baseUI {
public:
    tongguan_reward(Node* scene, const Value& map, bool cleared);
};

class fuben_info : public baseUI { // rules on paper
public:
    fuben_info(std::string_view layout, Node* scene);
};
