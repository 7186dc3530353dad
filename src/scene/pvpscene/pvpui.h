// The arena's main screen: the player's arena tier and stars, the gate to the next fight, and buttons for rewards,
// shops, ranking and rules.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class arena_head;
class catapult;

class pvpUI : public baseUI {
public:
    pvpUI(const Ref<Widget>& root, pvpScene& arena);

    void slidePartsIn();
    void update(double dt) override;
    void updateUI();
    void setEndData();
    void updateRank(); // updates the excerpt of the ranking, which players in the highest arena tier see
    void showRewardPanel();
    void buyTimesListener(const Value& reply);

private:
    Node& part(std::string_view name) const { return child(getChildByName("Panel_main"), name); }
    void addFigures();
    void addButtons();
    void checkStageShop();
    void describeOnTap(Node& counter, const Value& item);
    void EnterPvp();
    void buyFights();
    void enterFunction();

    pvpScene& arena_;
    arena_head* head_;
    catapult* notices_;
    Value shownSeason_;      // number of the season whose end the screen shows
    Weak<Node> seasonPanel_; // the open panel that is only valid in this season, such as the rewards or the ranking
};
