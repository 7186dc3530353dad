// The upper edge of the main city: the player's portrait, the buttons for current events and offers, and the player's
// money.
#pragma once

#include "scene/base/baseui.h"

class SP;
class baseNode;
class cityRolehead;
class goldAndToken;

class mainUI : public baseCustomWidget {
public:
    static constexpr const char* _name = "mainUI";

    void onAttach() override;

    void updateHeadInfo();
    void updateAiRenXunBao();
    void showHongbao(const Value& notice); // shows a red packet, which can be grabbed for some seconds
    void hideHongbao(const Value& flag);   // hides the red packet with this id; does nothing if another one is shown
    // If `frozen` is true, the displayed money stays as it is until the rewards have flown to it.
    void freezeMoneyDisplay(bool frozen);
    goldAndToken& money() const { return *money_; }
    cityRolehead& header() const { return *head_; }

    void myUpdate(double dt) override;

    // Returns which reminders of the world boss have become due since the last call, each as the number of minutes
    // until the boss comes. `now` is the server time. `lastCall` is the time of the last call, and is set to `now`.
    static std::vector<int> bossReminders(double now, double& lastCall);

private:
    Widget& top(std::string_view name) const { return child<Widget>(getChildByName("top_node"), name); }
    void updateRankList();
    void placeEntries();
    void updateCards();
    void updateDownGift();
    void updateOnlineReward();
    void updateHongbao();
    SP& showPacket(std::string_view skeleton);
    void remindOfBoss();
    void updateBoss();
    void openHongbao();

    goldAndToken* money_ = nullptr;
    cityRolehead* head_ = nullptr;
    baseNode* vip_ = nullptr;
    SP *treasure_ = nullptr, *ranks_ = nullptr; // the animated icons of the treasure hunt and the rankings
    // The glow around the gift for online time while it can be claimed, and the animated red packet.
    Weak<SP> glow_, packet_;
    Value hongbao_;
    double bossChecked_ = 0;
};
