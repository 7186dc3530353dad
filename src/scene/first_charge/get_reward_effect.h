// Rewards among which somebody may be: he wakes on a large card, and the rest lies in a row below him. Who is there
// already crumbles into shards. Without a hero it is the common box of rewards.
//
//   showGetRewardBox(reply["props"]);   tools/scenetools.h
//
// By its name it takes {"list": [[id, count], ...], "RoleNum": how many heroes there were before}. Without the number
// everybody is new.
#pragma once

#include "scene/base/baseui.h"

class Tujian_role_card;

class getRewardEffect : public baseUI {
public:
    getRewardEffect(Node* scene, const Value& with);
    void onEnter() override;

private:
    void showHero(const Value& card);
    void onClickCloseButton();
    Node& part(std::string_view name) const { return child(getChildByName("Panel_main"), name); }

    Value pairs_, heroesBefore_;
    Tujian_role_card* hero_ = nullptr;
    bool entered_ = false;
};
