// A row in the list of achievements. Its arrow opens details about the conditions and the player's progress.
#pragma once

#include "scene/base/baseui.h"

class Prop_icon_x;

class AchievementItem : public baseCustomWidget {
public:
    static constexpr const char *_name = "AchievementItem", *_bindRes = "ui_achievement/n_achievementitem";
    static constexpr double width = 874, height = 122;

    // `resized` is called with the row's new height, `claimed` when the player wants to take the reward.
    AchievementItem(std::function<void(double)> resized, std::function<void(const Value& id)> claimed)
        : resized_(std::move(resized)), claimed_(std::move(claimed))
    {
    }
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

std::string fomattime(double time); // returns a date such as "2016/10/01", or "" if `time` is 0
