// Icons of old gods for other screens: gushenListIcon shows a god's portrait, and OldGodHeadAndSkill also shows the
// god's skill in battle.
//
//   binding<OldGodHeadAndSkill>(node).setIconById(1, GodAwake);   // `node` includes ui_gushen/n_old_god_and_skill_icon
#pragma once

#include "scene/base/baseui.h"

class skillIcon;

enum GodState { GodLocked = 1, GodCanWake, GodAwake, GodActive };

class gushenListIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "gushenListIcon", *_bindRes = "ui_gushen/n_gushenListIcon";
    void setIcon(std::int64_t godId);
    void refresIcon(GodState state);
    void setIsActivated(bool active) { part("Image_jihuo").setVisible(active); }
    void setIsLock(bool locked);
    void setIsLight(bool light) { part("Image_guanghuan").setVisible(light); }

private:
    Node& part(std::string_view name) const { return childNode(getChildByName("Panel_main"), name); }
};

class OldGodHeadAndSkill : public baseCustomWidget {
public:
    static constexpr const char *_name = "OldGodHeadAndSkill", *_bindRes = "ui_gushen/n_old_god_and_skill_icon";
    void onAttach() override;

    void setIconById(std::int64_t godId, GodState state);
    void setNameIsVisible(bool visible) { getChildByName("Text_name").setVisible(visible); }
    void setStateIsVisible(bool visible) { getChildByName("Text_curr_state").setVisible(visible); }
    void setChosen(bool chosen); // shows a tick and a ring of light
    void setSkillPos() { getChildByName("skill_icon").setX(145); } // moves the skill's icon; for the line-up screen
    Widget& panel_main() const { return getChildByName<Widget>("Panel_main"); } // receives the touches

private:
    gushenListIcon* head_ = nullptr;
    skillIcon* skill_ = nullptr;
};
