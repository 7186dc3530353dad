// Shows rewards that include a hero. The hero appears on a large card, with the other rewards in a row below. A hero
// whom the player already has is turned into shards. Rewards without a hero are shown in the usual box (NewGetPropsUI).
//
//   showGetRewardBox(reply["props"]); // declared in tools/scenetools.h
//
// The panel "get_reward_effect" can also be opened by its name, with {"list": [[id, count], ...], "RoleNum": the number
// of heroes that the player had before}. Without "RoleNum", the hero counts as new.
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
