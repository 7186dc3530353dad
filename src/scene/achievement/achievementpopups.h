// An achievement is announced when it has been reached, and shows its reward when that is taken.
#pragma once

#include "scene/base/baseui.h"

class ach_get_ach_layer : public baseUI {
public:
    ach_get_ach_layer(Node* scene, const Value& achievements); // one, or a list that is told as one
    void setOpenEndFun(std::function<void()> function) { openEndFun_ = std::move(function); } // once it has unfolded

private:
    void appear(const Value& row);
    void closeEarly();
    Value chengjiuId_;
    std::function<void()> openEndFun_;
};

class ach_get_reward_layer : public baseUI {
public:
    ach_get_reward_layer(Node* scene, const Value& achievementId);
    static void open(const Value& achievementId);
};
