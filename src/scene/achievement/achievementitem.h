// One achievement in the list. Its arrow unfolds what it asks for, and how far the player has come.
#pragma once

#include "scene/base/baseui.h"

class Prop_icon_x;

class AchievementItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "AchievementItem", *_bindRes = "ui_achievement/n_achievementitem";
    static constexpr double width = 874, height = 122;

    // `resized` is called when it has another height, `claimed` when the player wants its reward.
    AchievementItem(std::function<void(double)> resized, std::function<void(const Value& id)> claimed) : resized_(std::move(resized)), claimed_(std::move(claimed)) {}
    void onAttach() override;
    void setKey(const Value& key);
    void showExpandLayer();
    void hideExpandLayer();

private:
    Node& info() const { return getChildByName("Panel_info"); }
    Value state() const;
    void setItem();
    void onClickButtonReward();

    Value key_, row_;
    Prop_icon_x *icon_ = nullptr, *reward_ = nullptr;
    std::function<void(double)> resized_;
    std::function<void(const Value&)> claimed_;
};

std::string fomattime(double time); // "2016/10/01"
