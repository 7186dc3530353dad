// What a chest on the map holds, before and when it is taken. Whoever shows it may put a button of
// his own where ButtonSure stands.
//
//   const auto box = make<gotPropsUI>(this, rewards, true);   {id, count} each
//   box->setOtherButton(claim);
//   add(box);
#pragma once

#include "scene/common/items/new_get_reward_box.h"

class gotPropsUI : public RewardBand {
public:
    // With `playAction` the button lets the frame fade and the things sparkle before it closes.
    gotPropsUI(Node* scene, const Value& rewards, bool playAction = false);

    void setCloseCallBack(std::function<void()> closed) { closed_ = std::move(closed); }
    void setOtherButton(Widget& button) { otherButton_ = &button; } // fades with the rest
    void touchEvent(TouchPhase phase); // as if the button had been touched
    void closeUI();
    void gotAction();

private:
    void playCloseUI();
    void end();
    std::function<void()> closed_;
    Weak<Widget> otherButton_;
    bool playsAction_, taken_ = false;
};

enum ChestState { Closed, Taken, Waiting }; // as the rules count them
Value chestThings(const Value& propsSet);   // {id, count} each

// Shows what a chest holds. While it waits, the button claims it; whoever claims closes the box.
gotPropsUI& showChest(std::string_view title, const Value& things, int state, std::function<void(gotPropsUI& box)> claim);
