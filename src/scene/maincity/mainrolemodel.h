// mainRoleModel is somebody who stands in the main city: the player's main role, or the one who has
// tasks for him, with a mark above his head and what he says.
//
//   mainRoleModel& npc = createWidget<mainRoleModel>(*map->layout);
//   npc.setRoleId(2000);
//   npc.setIsNPC(true);
//   npc.updateTaskInfo();
#pragma once

#include "scene/base/baseui.h"

class bubblingDialogue;
class roleBase;

class mainRoleModel : public baseCustomWidget {
public:
    static constexpr const char *_name = "mainRoleModel", *_bindRes = "ui_main/n_mainrolemodel";

    void onAttach() override;
    void setRoleId(std::int64_t rolelistId);
    void setIsFlip(bool flipped);
    void setIsNPC(bool npc) { isNPC_ = npc; }
    void updateTaskInfo(); // lively while a task waits to be handed in
    void updateBubbling(); // what the player is told to do next
    void setBubblingDirection(int direction);

    roleBase* figure() const { return figure_.get(); }
    Rect box() const; // in its parent's space, for taps

    void myUpdate(double dt) override;

private:
    bubblingDialogue* bubble_ = nullptr;
    double bubbleHeight_ = 0;
    Weak<roleBase> figure_;
    Weak<Node> marker_;
    bool isNPC_ = false, lively_ = false;
};
