// MainUI is what the player holds in his hands during an arena fight: the controls of every battle, and
// a row of up to four more skills, each of which waits for its moment.
#pragma once

#include "scene/battle/sdtbattle/sdtmainui.h"

class MainUI : public sdtMainUI {
public:
    MainUI(const Ref<Widget>& root, BattleBase& scene);

    void showUI() override;
    void hideUI() override;
    void hideMainRoleUI() override; // he has fallen
    void checkQTE() override;
    void skillCoodDown(roleBase& role, const SlotRef& slot = {}) override;
    void skillCutTime(roleBase& role, double skillId) override;
    void disableHeroSkill(roleBase& role) override;
    void enableHeroSkill(roleBase& role) override;
    void pauseMainRoleUI() override;
    void resumeMainRoleUI() override;

private:
    void hideAllYellow() override;
    void offer(SkillButton& chance, bool there);

    std::vector<std::unique_ptr<SkillButton>> chances_;
};
