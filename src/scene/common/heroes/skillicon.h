// Icons of skills and talents, with cut corners.
//
//   binding<skillIcon>(layoutNode).initSkillInfo(31001);   // the node includes ui_common/N_SkillIconUI
//   binding<talentIcon>(layoutNode).setInfo(310012);
#pragma once

#include "scene/base/baseui.h"

#include "engine/sprite.h"

class skillIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "skillIcon", *_bindRes = "ui_common/N_SkillIconUI";

    void onAttach() override;
    // A missing id or 0 hides the whole icon.
    void initSkillInfo(const Value& skillId);
    // Shows the skill that a friend's main role has on expeditions.
    void initFriendSkillInfo(const Value& playerId, const Value& roleType);
    void initMonsterSkillInfo(const Value& skillId);

    void setIsSelect(bool selected);
    void setGrayEnable(bool grey);
    void setClickEnable(bool enabled);

    const Value& id() const { return id_; }
    Widget& item() const { return *item_; } // receives the touches
    Sprite& frame() const { return *frame_; }

protected:
    bool setIdOrHide(const Value& id); // returns false and hides the icon if there is no id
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

// Returns the skill that a friend's main role has on expeditions. It depends on the player's id and the role's type.
Value leaderSkill(const Value& playerId, const Value& roleType);
