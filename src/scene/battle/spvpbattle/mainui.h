// MainUI contains the controls of an arena fight: the usual controls of a battle, and a row of up to four extra skills.
// Each extra skill can be cast only while its conditions are met.
#pragma once

#include "scene/battle/sdtbattle/sdtmainui.h"

class MainUI : public sdtMainUI {
public:
    MainUI(const Ref<Widget>& root, BattleBase& scene);

    void showUI() override;
    void hideUI() override;
    void hideMainRoleUI() override; // called when the main role has died
    void checkQTE() override;
    void skillCoodDown(roleBase& role, const SlotRef& slot = {}) override;
    void skillCutTime(roleBase& role, double seconds) override;
    void disableHeroSkill(roleBase& role) override;
    void pauseMainRoleUI() override;
    void resumeMainRoleUI() override;

private:
    void hideAllYellow() override;
    void setAvailable(SkillButton& button, bool available);

    std::vector<std::unique_ptr<SkillButton>> conditionalSkills_;
};
