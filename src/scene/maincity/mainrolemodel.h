// mainRoleModel is a figure in the main city: the player's main role, or the NPC that gives tasks. It can have a task
// mark above its head and a speech bubble.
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
    // Shows an animated mark if a task's reward can be claimed, otherwise a mark that does not move.
    void updateTaskInfo();
    void updateBubbling(); // shows in the speech bubble what the player should do next
    void setBubblingDirection(int direction);

    roleBase* figure() const { return figure_.get(); }
    Rect box() const; // the figure's bounds in its parent's coordinates; a tap inside them hits the figure

    void myUpdate(double dt) override;

private:
    bubblingDialogue* bubble_ = nullptr;
    double bubbleHeight_ = 0;
    Weak<roleBase> figure_;
    Weak<Node> marker_;
    bool isNPC_ = false, isMarkerMoving_ = false;
};
