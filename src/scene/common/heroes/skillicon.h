// The icon of a skill or of a talent; always with cut corners.
//
//   binding<skillIcon>(layoutNode).initSkillInfo(31001);   a node that includes ui_common/N_SkillIconUI
//   binding<talentIcon>(layoutNode).setInfo(310012);
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class skillIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "skillIcon", *_bindRes = "ui_common/N_SkillIconUI";

    void onAttach() override;
    // Missing or 0 hides the whole icon.
    void initSkillInfo(const Value& skillId);
    void initFriendSkillInfo(const Value& playerId, const Value& roleType); // what a friend's main role brings along
    void initMonsterSkillInfo(const Value& skillId);

    void setIsSelect(bool selected);
    void setGrayEnable(bool grey);
    void setClickEnable(bool enabled);

    const Value& id() const { return id_; }
    Widget& item() const { return *item_; } // takes the touches
    Sprite& frame() const { return *frame_; }

protected:
    bool take(const Value& id); // false hides it
    void show(const Value& id, const Value& picture);

private:
    Value id_;
    Widget* item_ = nullptr;
    Sprite *picture_ = nullptr, *frame_ = nullptr;
};

class talentIcon : public skillIcon {
public:
    static constexpr const char* _bindRes = "ui_common/n_talenticon";
    void setInfo(const Value& talentId);
};

// Which skill a friend's main role brings: by his id and class.
Value leaderSkill(const Value& playerId, const Value& roleType);
