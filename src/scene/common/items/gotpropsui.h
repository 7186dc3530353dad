// A box that shows the contents of a chest, with a button that claims them. The player can also open the box before the
// chest can be claimed, to see what is in it. The caller can replace the button ButtonSure with a button of its own.
//
//   const auto box = make<gotPropsUI>(this, rewards, true);   // rewards: a list of {id, count}
//   box->setOtherButton(claim);
//   add(box);
#pragma once

#include "scene/common/items/new_get_reward_box.h"

class gotPropsUI : public RewardBand {
public:
    // If `playAction` is true, a tap on the button first fades out everything except the items, then lets the items
    // sparkle, and then closes the box.
    gotPropsUI(Node* scene, const Value& rewards, bool playAction = false);

    void setCloseCallBack(std::function<void()> closed) { closed_ = std::move(closed); }
    void setOtherButton(Widget& button) { otherButton_ = &button; } // this button fades out, too, when the box closes
    void touchEvent(TouchPhase phase); // acts like a touch on ButtonSure
    void closeUI();
    void gotAction();

private:
    void playCloseUI();
    void removeAndNotify();
    std::function<void()> closed_;
    Weak<Widget> otherButton_;
    bool playsAction_, isClosing_ = false;
};

enum ChestState { Closed, Taken, Claimable }; // returned by dungeon::getMissionChestState()
Value chestItems(const Value& propsSet);   // a list of {id, count}

// Shows the contents of a chest. If `state` is Claimable, the button calls `claim`, which must close the box.
// Otherwise, the button only closes the box.
gotPropsUI& showChest(std::string_view title, const Value& items, int state,
    std::function<void(gotPropsUI& box)> claim);
