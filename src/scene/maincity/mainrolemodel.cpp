/*
 * Shows a figure for a role id and keeps a task mark and a speech bubble with it. onAttach() must
 * run first, because the bubble methods use the pointer it stores. The figure comes later from
 * setRoleId(), so box() and myUpdate() allow for its absence.
 */
#include "scene/maincity/mainrolemodel.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "progress/task.h"
#include "refresh/refreshnode.h"
#include "scene/battle/role/rolebase.h"
#include "scene/common/bubblingdialogue.h"

void mainRoleModel::onAttach()
{
    Node& bubble = getChildByName("Bubbling");
    // The height in the layout becomes the bubble's distance above the bone that myUpdate()
    // follows.
    bubbleHeight_ = bubble.y();
    bubble_ = &binding<bubblingDialogue>(bubble);
    bubble.setVisible(false);
}

void mainRoleModel::setRoleId(std::int64_t rolelistId)
{
    Node& place = getChildByName("Node_RoleModel");
    place.removeChildren();
    // Only the player's own role receives the player's data; other ids get an empty value.
    const bool own = rolelistId == gPLAYER.getRoleID();
    roleBase& figure = place.add(roleBase::create(rolelistId, own ? gROLEDATA["RoleData"] : Value()));
    figure.playHomeIdle();
    figure_ = &figure;
}

// Mirrors the holder instead of the figure, so the direction survives another setRoleId().
void mainRoleModel::setIsFlip(bool flipped) { getChildByName("Node_RoleModel").setMirrored(flipped); }

void mainRoleModel::updateTaskInfo()
{
    if (!isNPC_)
        return;
    RefreshNodeTab(MOD_TASK).dirty();
    const bool canClaim = refreshRedPoint(MOD_TASK);
    // Keeps a mark that already fits, so its animation does not restart. The first call passes
    // because no mark exists yet.
    if (marker_ && canClaim == isMarkerMoving_)
        return;
    if (marker_)
        marker_->remove();
    isMarkerMoving_ = canClaim;
    Node& place = getChildByName("NodeTopHeadEffect");
    if (canClaim) {
        SP& mark = place.add(SP::create("ui_0326"), 10);
        mark.setAnimation(0, "1_9", true);
        marker_ = &mark;
    } else
        marker_ = &place.create<Sprite>("images/ui/mainUI/15.png");
}

void mainRoleModel::updateBubbling()
{
    const std::string text = gTask.getCurTaskString();
    if (text.empty())
        return bubble_->scaleOutAction();
    constexpr double fontSize = 22, maxBubbleWidth = 222; // enough for ten characters in a line
    bubble_->setText(text, fontSize, maxBubbleWidth);
    bubble_->scaleInAction();
}

void mainRoleModel::setBubblingDirection(int direction) { bubble_->setDirection(direction); }

Rect mainRoleModel::box() const
{
    // The node's position is the middle of the lower edge. A figure 200 wide at scale 0.875 gives
    // a box 175 wide that starts 87.5 left of it. Without a figure the box is empty.
    const Rect box = figure_ ? figure_->getBoundBox() : Rect();
    const double scale = node().scale();
    return {node().x() - box.width * scale / 2, node().y(), box.width * scale, box.height * scale};
}

void mainRoleModel::myUpdate(double)
{
    if (figure_)
        bubble_->node().setY(figure_->getWorldPosOfBone("tou").y + bubbleHeight_);
}
