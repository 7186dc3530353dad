// The row of entries above the main city: who the player is, what is on today, what he owns.
#pragma once

#include "scene/base/baseui.h"

class SP;
class baseNode;
class cityRolehead;
class goldAndToken;
class mainScene;

class mainUI : public baseCustomWidget {
public:
    static constexpr const char* _name = "mainUI";

    explicit mainUI(mainScene& scene) : scene_(scene) {}
    void onAttach() override;

    void onEnterCity();
    void updateHeadInfo();
    void updateAiRenXunBao();
    void showHongbao(const Value& notice); // a red packet that can be grabbed for some seconds
    void hideHongbao(const Value& flag);   // of that one; another stays
    void holdMoney(bool held); // until what is on its way has arrived
    goldAndToken& money() const { return *money_; }
    cityRolehead& header() const { return *head_; }

    void myUpdate(double dt) override;

    static std::vector<int> bossReminders(double now, double& checked); // minutes, at this moment of the server's clock

private:
    Widget& top(std::string_view name) const { return child<Widget>(getChildByName("top_node"), name); }
    void updateRankList();
    void closeRow();
    void updateCards();
    void updateDownGift();
    void updateOnlineReward();
    void updateHongbao();
    SP& showPacket(std::string_view skeleton);
    void remindOfBoss();
    void updateBoss();
    void openHongbao();

    mainScene& scene_;
    goldAndToken* money_ = nullptr;
    cityRolehead* head_ = nullptr;
    baseNode* vip_ = nullptr;
    SP *treasure_ = nullptr, *ranks_ = nullptr; // their symbols
    Weak<SP> glow_, packet_;                     // around the gift that can be taken; what can be grabbed
    Value hongbao_;
    double bossChecked_ = 0;
};
