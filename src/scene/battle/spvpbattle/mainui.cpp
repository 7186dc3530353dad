/*
 * Adds a row of conditional skill buttons to the inherited battle controls and keeps it in step
 * with the main role. The constructor builds the buttons from the role's `qteSkill` list and
 * stores them in `conditionalSkills_`, which the other methods walk, usually after the base class
 * has handled the same call. checkQTE() decides which buttons are lit, and skillCoodDown() and
 * skillCutTime() adjust their cooldown displays.
 */
#include "scene/battle/spvpbattle/mainui.h"

namespace {

constexpr std::size_t places = 4;
constexpr double extraSkillWidth = 92, flashTime = 0.6, rowDistance = 500;
constexpr Colour blocked{100, 100, 180}, white{255, 255, 255};

} // namespace

MainUI::MainUI(const Ref<Widget>& root, BattleBase& scene) : sdtMainUI(root, scene)
{
    part("drop").setVisible(false);
    // A duration of 0 applies the offset at once. showUI() later slides the row by the opposite
    // offset and hideUI() by this one again, so the three distances must stay equal.
    slide({"qtebg"}, {0, rowDistance}, 0);
    if (!mainRole())
        return;
    for (const SlotRef& slot : mainRole()->qteSkill) {
        if (conditionalSkills_.size() == places)
            break;
        // The size is read before the new button is added, so the first skill gets the node `qte1`
        // and the fourth gets `qte4`.
        Node& place = childNode(part("qtebg"), format("qte%d", static_cast<int>(conditionalSkills_.size()) + 1));
        place.setVisible(true);
        Widget& skill = child<Widget>(place, "skill");
        conditionalSkills_.push_back(std::make_unique<SkillButton>(makeButton(skill, *slot->value, extraSkillWidth)));
        // Both callbacks below keep this reference. It stays valid while the vector grows, because
        // the vector moves the pointers and not the buttons.
        SkillButton& button = *conditionalSkills_.back();
        button.slot = slot;
        button.picture->setPicture("images/skill/" + slot->value->row["icon"].text());
        button.picture->setTint(blocked);
        skill.onTouch([this, &button](Widget&, TouchPhase phase) { skillTouched(button, phase); });
        button.cooldown->onReady([this, &button] {
            if (button.highlight->visible())
                mark(button);
        });
    }
}

void MainUI::showUI()
{
    // A repeated call while the controls are shown must not shift the row a second time.
    if (!isShow())
        slide({"qtebg"}, {0, -rowDistance}, moveTime);
    sdtMainUI::showUI();
}

void MainUI::hideUI()
{
    if (isShow())
        slide({"qtebg"}, {0, rowDistance}, moveTime);
    sdtMainUI::hideUI();
}

// Offers each extra skill while the main role's health and buffs meet the conditions of the skill.
void MainUI::checkQTE()
{
    const roleBase& role = *mainRole();
    for (const auto& button : conditionalSkills_) {
        button->cooldown->update();
        const SkillRow& row = *button->slot->value;
        // A `buffIdLimit` of 0 means that the skill needs no buff, so the health check alone
        // decides.
        const bool available = role.useSkillHPCheck(row)
            && (!row.buffIdLimit || role.checkBuffIdExist(row.buffIdLimit, row.bufflayerlimit));
        setAvailable(*button, available);
    }
}

void MainUI::setAvailable(SkillButton& button, bool available)
{
    button.picture->setTint(available ? white : blocked);
    // The highlight's visibility serves as the stored state of the button. The steps below run
    // only when that state changes, so frequent calls from checkQTE() do not restart the
    // highlight.
    if (available == button.highlight->visible())
        return;
    if (available)
        showHighlight(button);
    button.highlight->setVisible(available);
    mark(button);
    if (!available)
        button.frame->setPicture("battle/skill-frame.png");
}

void MainUI::hideMainRoleUI()
{
    sdtMainUI::hideMainRoleUI();
    for (const auto& one : conditionalSkills_)
        setAvailable(*one, false);
}

void MainUI::skillCoodDown(roleBase& role, const SlotRef& given)
{
    sdtMainUI::skillCoodDown(role, given);
    const SlotRef slot = given ? given : role.curSkill;
    if (&role != mainRole() || !slot || !slot->value)
        return;
    const std::map<int, double> groups = startedCooldowns(role, *slot->value);
    for (const auto& one : conditionalSkills_) {
        // A button reacts when its cooldown group has started, even if another skill was cast. It
        // shows the longer time: a group time of 1.5 and an own cooldown of 8 give 8.
        const auto group = groups.find(one->slot->value->gcdg);
        if (group == groups.end())
            continue;
        const bool used = one->id == slot->id;
        showCooldown(*one, std::max(group->second, one->slot->curCD), used);
        if (used)
            one->skill->after(flashTime, [picture = one->picture] { picture->setTint(blocked); });
    }
}

void MainUI::skillCutTime(roleBase& role, double seconds)
{
    sdtMainUI::skillCutTime(role, seconds);
    if (&role != mainRole())
        return;
    for (const auto& one : conditionalSkills_) {
        const auto group = role.GCD.find(one->slot->value->gcdg);
        // While the group's cooldown is at least as long as the skill's own, the display is left
        // alone. With 3 seconds of its own and 5 in the group, nothing is cut.
        if (group == role.GCD.end() || one->slot->curCD > group->second)
            one->cooldown->cut(one->slot->curCD);
    }
}

// Covers the portrait of a dead hero. After a revival, it stays covered until the hero casts the next ultimate.
void MainUI::disableHeroSkill(roleBase& role)
{
    sdtMainUI::disableHeroSkill(role);
    if (Portrait* one = portrait(role))
        one->cooldown->fill();
}

void MainUI::hideAllYellow()
{
    sdtMainUI::hideAllYellow();
    for (const auto& one : conditionalSkills_)
        one->queued->setVisible(false);
}

void MainUI::pauseMainRoleUI()
{
    sdtMainUI::pauseMainRoleUI();
    for (const auto& one : conditionalSkills_)
        one->cooldown->setPaused(true);
}

void MainUI::resumeMainRoleUI()
{
    sdtMainUI::resumeMainRoleUI();
    for (const auto& one : conditionalSkills_)
        one->cooldown->setPaused(false);
}
