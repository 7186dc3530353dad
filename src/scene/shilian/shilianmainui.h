// The trials: places on the left, the three that wait there, and how hard it shall be. What has been won can be
// harvested: that takes hours, and nothing else goes on here meanwhile.
//   shilianmainui.cpp  what is shown and chosen         shilianharvest.cpp  the fight, the harvest, stamina
#pragma once

#include "scene/base/baseui.h"

#include "rules/trials.h"

#include <array>

class shiLianMainUI : public baseUI {
public:
    explicit shiLianMainUI(Node* scene);
    void onEnter() override;
    void OnShiLianBuy(); // more stamina

private:
    // --- shilianmainui.cpp ---
    struct Place {
        trials::Trial trial;
        bool open;
        Node* item;
    };
    static Value record();
    static bool harvesting() { return record()["Type"].integer() != 0; }
    Place& chosen();
    static int chosenDifficulty();
    trials::Trial trial(); // the chosen one, as the role is now
    int stars();           // at the chosen difficulty
    Node& level(int difficulty) const { return getChildByName(format("Level%d", difficulty)); }
    Node& monster(int place) const { return child(getChildByName("bj"), format("Role_%d", place)); }
    void addPlaces();
    void chooseFirst();
    void choosePlace(std::size_t place);
    void chooseDifficulty(int difficulty);
    void change();
    void moveOut(double seconds);
    void moveIn();
    void UpdateListView();
    void showMap();
    void showStamina();
    void showDifficulties();
    void showMonsters();
    void showDrops();
    void UpdateBottom();
    void JieSuo(int difficulty);
    void showModel(int place);

    // --- shilianharvest.cpp ---
    void bindActions();
    void Start();
    void GouMai();
    void ShouGe();
    void Lingqu();
    void JiaSu();
    void hurry();
    void showHarvest();
    void OnShiLianEnd(const Value& reply);
    void ShowRoleCallback();

    std::vector<Place> places_;
    std::array<double, 3> power_{};
    struct Fought {
        int difficulty = 0, stars = 0; // before the fight
    } fought_;
    bool busy_ = false;
};

// The things that a harvest may bring, six to a page: a page begins where its first place is filled.
std::vector<std::array<Value, 6>> harvestPages(const Value& row);

class shougeUI : public baseUI { // how often people shall go
public:
    shougeUI(Node* scene, const Value& trial, double stamina, std::function<void(int runs)> go);

private:
    void write();
    Node& dialog() const { return getChildByName("dlg"); }
    Value trial_;
    double stamina_;
    int runs_;
};

class xiaohaoUI : public baseUI { // whether time is worth its price
public:
    xiaohaoUI(Node* scene, double price, std::function<void()> sure);
};
