// Two boxes: one announces an achievement that has been reached, the other shows its reward when the player takes it.
#pragma once

#include "scene/base/baseui.h"

class ach_get_ach_layer : public baseUI {
public:
    ach_get_ach_layer(Node* scene, const Value& achievements); // an id, or a list of ids that are announced together
    // Sets a function that is called when the opening animation has ended.
    void setOpenEndFun(std::function<void()> function) { openEndFun_ = std::move(function); }

private:
    void showAchievement(const Value& row);
    void closeEarly();
    Value chengjiuId_;
    std::function<void()> openEndFun_;
};

class ach_get_reward_layer : public baseUI {
public:
    ach_get_reward_layer(Node* scene, const Value& achievementId);
    static void open(const Value& achievementId);
};
