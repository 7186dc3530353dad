// The arena's main screen: how the player stands, the gate to the next fight, and the ways to what can be won.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class arena_head;
class catapult;

class pvpUI : public baseUI {
public:
    pvpUI(const Ref<Widget>& root, pvpScene& arena);

    void onEnter() override;
    void comeIn();
    void update(double dt) override;
    void updateUI();
    void setEndData();
    void updateRank(); // the places around his own, in the legend stage
    void showRewardPanel();
    void buyTimesListener(const Value& reply);

private:
    Node& part(std::string_view name) const { return child(getChildByName("Panel_main"), name); }
    void addFigures();
    void addButtons();
    void checkStageShop();
    void tellPrice(Node& counter, const Value& item);
    void EnterPvp();
    void buyFights();
    void enterFunction();

    pvpScene& arena_;
    arena_head* head_;
    catapult* notices_;
    Weak<Node> counting_; // says that a season is being settled
};
