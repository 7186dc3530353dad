// The page with the skills of the selected role: what each skill does with the role's current strength, and what its
// next level costs.
#pragma once

#include "scene/rolegrow/growpage.h"

struct SkillEntry {
    Value id;
    int colourTag;
    bool isCore;
};
std::vector<SkillEntry> skillsOf(const GrowRole& role);

struct SkillState {
    int level = 0; // 0: not learnt
    double essence = 0, gold = 0, neededLevel = 0; // the next level's price, and the role level that it needs
    bool isMaxLevel = false;
};
SkillState skillState(const GrowRole& role, const Value& skillId);
// Returns whether the skill can be raised now, and the player can pay for it.
bool canUpgrade(const GrowRole& role, const Value& skillId);

class catapult;

class skillNode : public GrowPage {
public:
    explicit skillNode(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;
    void update(double dt) override;

private:
    void select(std::size_t index);
    void showItem(std::size_t index);
    void showDescription();
    void showPrices();
    void requestUpgrade();
    void showGain(const Value& skill);

    std::vector<SkillEntry> skills_;
    std::size_t selected_ = 0;
    std::string shownRole_;
    catapult* gainNotices_ = nullptr; // shows what an upgrade has changed, above the selected skill
};
