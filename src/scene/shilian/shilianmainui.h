// The page of the trials. The player chooses a trial and a difficulty, and fights against three monsters. A trial that
// has been won can then be harvested: a harvest gives rewards without a fight, but takes hours, and no other trial can
// be chosen until the harvest has ended.
//   shilianmainui.cpp   choosing and showing a trial
//   shilianharvest.cpp  fights, harvests and stamina
#pragma once

#include "scene/base/baseui.h"

#include "rules/trials.h"

#include <array>

class shiLianMainUI : public baseUI {
public:
    explicit shiLianMainUI(Node* scene);
    void onEnter() override;
    void OnShiLianBuy(); // called when the player has bought stamina

private:
    // --- shilianmainui.cpp ---
    struct ListedTrial {
        trials::Trial trial;
        bool open;
        Node* item;
    };
    static Value trialRecord();
    static bool isHarvesting() { return trialRecord()["Type"].integer() != 0; }
    ListedTrial& selectedTrial();
    static int chosenDifficulty();
    trials::Trial trial(); // the selected trial, with the stars that the role has won in it
    int stars();           // the number of stars that the role has won in the selected trial at the chosen difficulty
    Node& difficultyPanel(int difficulty) const { return getChildByName(format("Level%d", difficulty)); }
    Node& monsterNode(int monster) const { return child(getChildByName("bj"), format("Role_%d", monster)); }
    void addTrials();
    void chooseInitialTrial();
    void chooseTrial(std::size_t index);
    void chooseDifficulty(int difficulty);
    void switchTrial();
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
    void showModel(int monster);

    // --- shilianharvest.cpp ---
    void bindActions();
    void Start();
    void GouMai();
    void ShouGe();
    void Lingqu();
    void JiaSu();
    void skipHarvest();
    void showHarvest();
    void OnShiLianEnd(const Value& reply);
    void ShowRoleCallback();

    std::vector<ListedTrial> listedTrials_;
    std::array<double, 3> monsterPower_{};
    struct LastFight {
        // The difficulty of the last fight, and the number of stars that the role had at this difficulty before the
        // fight.
        int difficulty = 0, stars = 0;
    } lastFight_;
    Value shownHarvest_; // id of the row in the table `saodang` whose items are shown
    bool isSliding_ = false;
};

// Returns the ids of the items that the player may get from a harvest (the rewards of a trial without a fight), in
// pages of six. `row` is a row of the table `saodang`. If the last page has fewer than six items, its other entries are
// missing or 0.
std::vector<std::array<Value, 6>> harvestPages(const Value& row);

// Box that asks how often to harvest a trial, that is, to take its rewards without a fight.
class shougeUI : public baseUI {
public:
    shougeUI(Node* scene, const Value& trial, double stamina, std::function<void(int runs)> start);

private:
    void updateTexts();
    Node& dialog() const { return getChildByName("dlg"); }
    Value trial_;
    double stamina_;
    int harvestCount_;
};

class xiaohaoUI : public baseUI { // box in which the player pays to get the rewards of a harvest at once
public:
    xiaohaoUI(Node* scene, double price, std::function<void()> onConfirm);
};
