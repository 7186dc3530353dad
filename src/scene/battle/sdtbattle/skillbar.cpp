// The buttons of the main role's skills. A tap casts the skill. If the skill is almost ready, the tap is remembered.
#include "scene/battle/sdtbattle/sdtmainui.h"

#include "tools/soundtools.h"

namespace {

constexpr double buttonWidth = 150, overlap = 15, skillWidth = 122, godWidth = 128;
constexpr Colour blocked{100, 100, 180}, white{255, 255, 255};
// pipCount: number of small lights that show the main role's skill points. glowRole: id of the main role whose fourth
// and later skills glow while the player has enough skill points for them.
constexpr int pipCount = 5, glowRole = 500;

// A missing key counts as 0, which the callers read as no cooldown. find() leaves the map
// unchanged, where operator[] would insert the key.
template <class T, class K> double valueAt(const std::map<K, T>& map, K key)
{
    const auto found = map.find(key);
    return found == map.end() ? 0 : found->second;
}

} // namespace

// Adds the overlays of one skill to its widget and scales them to `width`. It does not set `slot`:
// the caller must do that before mark() or a cooldown method reads it.
sdtMainUI::SkillButton sdtMainUI::makeButton(Widget& skill, const SkillRow& row, double width)
{
    SkillButton button;
    button.skill = &skill;
    button.id = row.id;
    button.picture = &child<Sprite>(skill, "img");
    button.frame = &child<Sprite>(skill, "frame");
    const Vec2 middle{skill.width() / 2, skill.height() / 2};
    const auto sign = [&](const char* picture, int z) {
        Sprite& sprite = skill.add(make<Sprite>(picture), z);
        sprite.setPosition(middle);
        // A picture without a width would lead to a division by zero.
        if (sprite.width() > 0)
            sprite.setScale(width / sprite.width());
        sprite.setVisible(false);
        return &sprite;
    };
    button.queued = sign("images/ui/battle/battle_yellow.png", 22);
    button.pressed = sign("images/ui/battle/battle_blue.png", 23);
    button.cooldown = std::make_unique<CooldownOverlay>(skill, width);
    button.highlight = &skill.add(SP::create("jinengtubiaotexia"), 100);
    button.highlight->setPosition(middle);
    // The effect fits a button of `skillWidth`. For the old god's button it grows to 128 / 122,
    // about 1.05.
    button.highlight->setScale(width / skillWidth);
    button.highlight->setAnimation(0, "jinengtubiaotexia1", true);
    // Turns the single flash into the loop when it ends. The loop reports its own completions
    // under another name, so they are ignored. The handler captures the effect and not `button`,
    // because `button` is a local that is returned by value.
    button.highlight->registerSpineEventHandler([shown = button.highlight](const Skeleton::EventInfo& event) {
        if (event.animation == "jinengtubiaotexia")
            shown->setAnimation(0, "jinengtubiaotexia1", true);
    }, SP::Event::Complete);
    button.highlight->setVisible(false);
    return button;
}

void sdtMainUI::updateSkillUI(std::size_t count)
{
    ListView& list = part<ListView>("skillList");
    list.removeItems();
    // The buttons hold pointers to nodes of the list items, so they are dropped together with the
    // items.
    skills_.clear();
    const roleBase* role = mainRole();
    if (!role)
        return;
    // Runs from the last slot to the first, so the last entry of `skillInfo` becomes button 1, and
    // stops after `count` buttons.
    for (auto slot = role->skillInfo.rbegin(); slot != role->skillInfo.rend() && skills_.size() < count; ++slot) {
        const Ref<Node> item = skillModel_->clone();
        item->setName(format("skill_%d", (*slot)->id));
        list.push(item);
        Widget& skill = child<Widget>(*item, "skill");
        // Held by pointer, so that the reference which the callbacks below capture stays valid
        // when the vector grows.
        skills_.push_back(std::make_unique<SkillButton>(makeButton(skill, *(*slot)->value, skillWidth)));
        SkillButton& button = *skills_.back();
        button.slot = *slot;
        button.picture->setPicture("images/skill/" + (*slot)->value->row["icon"].text());
        skill.onTouch([this, &button](Widget&, TouchPhase phase) { skillTouched(button, phase); });
        button.cooldown->onReady([this, &button] { mark(button); });
        // A skill that is still cooling down when the bar is rebuilt goes on with the time it has
        // left.
        if ((*slot)->curCD > 0)
            button.cooldown->start((*slot)->curCD);
    }
    // Makes the list only as wide as its skills, so that it always ends beside the button for the skill of the old god
    // (a god that supports the team).
    const double n = static_cast<double>(skills_.size());
    // Neighbours overlap by 15: three skills need 150 * 3 - 15 * 2 = 420. Without the check, an
    // empty list would get a width of 15.
    list.setSize(n > 0 ? buttonWidth * n - overlap * (n - 1) : 0, list.height());
}

void sdtMainUI::updateGushenSkillUI()
{
    const roleBase* role = mainRole();
    const bool hasSkill = role && role->gushenSkill->id != 0;
    part("gushen").setVisible(hasSkill);
    // Dropped before the early return, so that the other methods can test the pointer alone to
    // know whether there is such a skill.
    oldGodButton_.reset();
    if (!hasSkill)
        return;
    Widget& skill = child<Widget>(part("gushen"), "skill");
    oldGodButton_ = std::make_unique<SkillButton>(makeButton(skill, *role->gushenSkill->value, godWidth));
    oldGodButton_->slot = role->gushenSkill;
    Sprite& picture = skill.add(make<Sprite>("images/skill/" + role->gushenSkill->value->row["icon"].text()), 5);
    picture.setPosition(skill.width() / 2, skill.height() / 2);
    // Brings the picture to a width of 70: one that is 140 wide gets the scale 0.5. The lower
    // limit of 1 prevents a division by zero.
    picture.setScale(70 / std::max(1.0, picture.width()));
    skill.onTouch([this](Widget&, TouchPhase phase) { skillTouched(*oldGodButton_, phase); });
}

// Searches the main role's skills but not the old god's button, and returns null for an unknown
// id.
sdtMainUI::SkillButton* sdtMainUI::button(std::int64_t skillId)
{
    for (const auto& one : skills_)
        if (one->id == skillId)
            return one.get();
    return nullptr;
}

// Lights the button when the finger goes down and casts when it is lifted. A cancelled touch casts
// nothing.
void sdtMainUI::skillTouched(SkillButton& button, TouchPhase phase)
{
    if (phase == TouchPhase::Cancelled)
        return button.pressed->setVisible(false);
    if (phase != TouchPhase::Began && phase != TouchPhase::Ended)
        return;
    const bool isOldGodSkill = &button == oldGodButton_.get();
    // Checked again when the finger is lifted, because the fight may have ended or the role may
    // have lost control in between. The old god's skill does not depend on whether the main role
    // can act.
    if (battle_->getState() != GAME_STATE::FIGHT || (!isOldGodSkill && !canMainRoleAct()))
        return button.pressed->setVisible(false);
    if (phase == TouchPhase::Began) {
        button.pressed->setVisible(true);
        return BUTTON_SOUND();
    }
    cast(button);
    button.pressed->setVisible(false);
}

void sdtMainUI::cast(SkillButton& button)
{
    if (battle_->shouldShowYellow(button.id)) {
        // One skill at most is remembered, so a new one replaces the one before.
        hideAllYellow();
        queuedSkillId_ = button.id;
        button.queued->setVisible(true);
    }
    // If the action does not start, the mark set above stays until skillCoodDown() reports that
    // the skill was used.
    if (!mainRole() || !mainRole()->roleAction(button.id))
        return;
    queuedSkillId_ = 0;
    button.queued->setVisible(false);
}

void sdtMainUI::hideAllYellow()
{
    for (const auto& one : skills_)
        one->queued->setVisible(false);
    if (oldGodButton_)
        oldGodButton_->queued->setVisible(false);
}

// Slots count from 1, and a number without a button is ignored. Unlike a touch, a key casts when
// it goes down, and its release only switches the light off.
void sdtMainUI::keyboardPressd(int slot, bool down)
{
    if (battle_->getState() != GAME_STATE::FIGHT || !canMainRoleAct() || slot < 1
        || slot > static_cast<int>(skills_.size()))
        return;
    SkillButton& button = *skills_[static_cast<std::size_t>(slot) - 1];
    button.pressed->setVisible(down);
    if (down)
        cast(button);
}

// --- cooldowns ---

void sdtMainUI::showCooldown(SkillButton& button, double seconds, bool used)
{
    if (used)
        button.cooldown->flash();
    button.cooldown->start(seconds);
    // Must follow start(), because mark() asks whether the cooldown is running before it gives the
    // golden frame.
    mark(button);
}

// Returns the cooldown groups that a skill starts, with their lengths. Group 0 stands for the
// skill's own group, whose length comes from the role and not from the row. With `gcd` {0: 1.5, 7:
// 3}, `gcdg` 4 and a role value of 1.2 for group 4, the result is {4: 1.2, 7: 3}.
std::map<int, double> sdtMainUI::startedCooldowns(const roleBase& role, const SkillRow& used)
{
    std::map<int, double> groups;
    for (const auto& [group, seconds] : used.gcd)
        groups[group ? group : used.gcdg] = group ? seconds : valueAt(role.GCD, used.gcdg);
    return groups;
}

void sdtMainUI::skillCoodDown(roleBase& role, const SlotRef& given)
{
    const SlotRef slot = given ? given : role.curSkill;
    if (!slot || !slot->value)
        return;
    // The remembered skill has now been used, so its mark goes.
    if (slot->id == queuedSkillId_) {
        hideAllYellow();
        queuedSkillId_ = 0;
    }
    if (&role != mainRole()) {
        Portrait* hero = portrait(role);
        // A hero's portrait shows the cooldown of the core skill alone, and id 0 means that the
        // hero has none.
        if (!hero || slot->id != role.coreSkill->id || slot->id == 0)
            return;
        hero->cooldown->flash();
        return hero->cooldown->start(slot->curCD);
    }
    const std::map<int, double> groups = startedCooldowns(role, *slot->value);
    if (slot->id == role.normalATKInfo->id) {
        attackBar_->setPercent(0);
        // Percent per second: a cooldown of 2 seconds fills the bar at 50. Without a cooldown the
        // bar stands still.
        attackSpeed_ = slot->curCD > 0 ? 100 / slot->curCD : 0;
    } else {
        constexpr double atMost = 100;
        double shared = atMost;
        // The shortest group in the row counts, here with the row's own seconds even for group 0:
        // {0: 1.5, 7: 3} gives 1.5.
        for (const auto& [group, seconds] : slot->value->gcd)
            shared = std::min(shared, seconds);
        gcdCooldown(shared);
        // A skill without a channel ends the one that is still shown from the skill before. The
        // chant below works the same way.
        if (role.yd_lastTime > 0)
            yindaoBegin(role);
        else if (channel_.running)
            yindaoCancel(role);
        if (role.chantTime > 0)
            yinchangBegin(role);
        else if (chant_.running)
            yinchangCancel(role);
    }
    for (const auto& one : skills_) {
        const auto group = groups.find(one->slot->value->gcdg);
        const bool used = one->id == slot->id;
        // The skill just used always takes part if its group has started. Another skill joins only
        // if its own cooldown does not outlast the group: with a group of 1.5 seconds, one with 1
        // second left restarts at 1.5, while one with 8 seconds left keeps its animation.
        if (group != groups.end() && (used || one->slot->curCD <= group->second))
            showCooldown(*one, std::max(group->second, one->slot->curCD), used);
    }
    // This button lies outside the groups, so its own cooldown is enough.
    if (oldGodButton_ && oldGodButton_->id == slot->id)
        showCooldown(*oldGodButton_, slot->curCD, true);
}

// Updates the running cooldown animations after triggers have shortened the cooldowns.
void sdtMainUI::skillCutTime(roleBase& role, double)
{
    if (&role != mainRole()) {
        if (Portrait* hero = portrait(role))
            hero->cooldown->cut(role.coreSkill->curCD);
        return;
    }
    // A skill is ready only when both its own cooldown and that of its group are over, so the
    // longer one counts.
    for (const auto& one : skills_)
        one->cooldown->cut(std::max(one->slot->curCD, valueAt(role.GCD, one->slot->value->gcdg)));
    if (oldGodButton_)
        oldGodButton_->cooldown->cut(oldGodButton_->slot->curCD);
}

void sdtMainUI::ClearSkillCD(std::int64_t skillId)
{
    constexpr double aStep = 0.04;
    SkillButton* one = button(skillId);
    if (!one || !mainRole())
        return;
    const int group = one->slot->value->gcdg;
    // What is left after the skill's own cooldown is that of its group, less one step. With 0.54
    // seconds left of 1, the overlay starts at 0.5 seconds and 50 percent.
    const double left = valueAt(mainRole()->GCD, group) - aStep, full = valueAt(mainRole()->GCDF, group);
    one->cooldown->flash();
    one->cooldown->start(std::max(0.0, left), full > 0 ? std::clamp(left / full * 100, 0.0, 100.0) : 100);
    showHighlight(*one);
    mark(*one);
}

// --- what can be cast ---

bool sdtMainUI::hasPointsFor(const SkillButton& one) const
{
    // Needs a main role, so callers must check for one first.
    return mainRole()->isSPEnought(one.slot) || mainRole()->CheckSPFree(one.id);
}

double sdtMainUI::opacityOf(const SkillButton& one) const
{
    // Half transparent if the skill's own cooldown outlasts that of its group, or if points are
    // missing. With 5 seconds of its own against 1 the effect is dimmed, but with 1 against 1 it
    // is not.
    return one.slot->curCD > valueAt(mainRole()->GCD, one.slot->value->gcdg) || !hasPointsFor(one) ? 128 : 255;
}

// Gives the button a golden frame if the skill can be cast now.
void sdtMainUI::mark(SkillButton& one)
{
    if (!mainRole())
        return;
    one.highlight->setOpacity(opacityOf(one));
    // The old god's button gets the opacity but keeps its frame.
    if (&one == oldGodButton_.get())
        return;
    const bool ready = hasPointsFor(one) && !one.cooldown->running();
    one.frame->setPicture(ready ? "battle/skill-ready.png" : "battle/skill-frame.png");
}

void sdtMainUI::showHighlight(SkillButton& button)
{
    // Plays the flash once. The handler from makeButton() then switches to the loop.
    button.highlight->setAnimation(0, "jinengtubiaotexia");
    button.highlight->setVisible(true);
}

void sdtMainUI::NextSkillFreeCD(std::int64_t skillId) { chantFast(skillId); }

void sdtMainUI::freeSP(std::int64_t skillId)
{
    if (SkillButton* one = button(skillId))
        one->picture->setTint(white);
    chantFast(skillId);
}

void sdtMainUI::chantFast(std::int64_t skillId)
{
    if (SkillButton* one = button(skillId)) {
        showHighlight(*one);
        mark(*one);
    }
}

void sdtMainUI::updateSkillEnable(roleBase& role, std::int64_t skillId)
{
    if (&role != mainRole())
        return;
    for (std::size_t k = 0; k < skills_.size(); ++k) {
        SkillButton& one = *skills_[k];
        const bool isAffordable = hasPointsFor(one);
        // `k` counts from 0, so this starts with the fourth button. The glow is started only while
        // it is hidden, because a restart on each call would replay the flash.
        if (k >= 3 && role.id == glowRole) {
            if (!isAffordable)
                one.highlight->setVisible(false);
            else if (!one.highlight->visible())
                showHighlight(one);
        }
        // Comes after the glow above and overrides it for this skill: without an ignored cooldown,
        // free points or a faster chant, there is nothing left to highlight.
        if (one.id == skillId && !role.checkignoreCD(skillId) && !role.CheckSPFree(skillId)
            && !role.checkChantFaster(skillId))
            one.highlight->setVisible(false);
        one.picture->setTint(isAffordable ? white : blocked);
        mark(one);
    }
}

void sdtMainUI::updateSkillButtons()
{
    const roleBase* role = mainRole();
    if (!role || role->dead())
        return;
    for (const auto& one : skills_) {
        const SkillRow& row = *one->slot->value;
        bool isUsable = hasPointsFor(*one);
        // If the role is in control but points are missing, neither branch applies, and the tint
        // stays as updateSkillEnable() left it.
        if (role->checkOutcontrol() || role->checkSkillSilence(row))
            one->picture->setTint(blocked);
        else if (isUsable)
            one->picture->setTint(white);
        // The rest concerns skills whose use depends on a check of health.
        if (row.hpchecktype == 0)
            continue;
        isUsable = isUsable && role->useSkillHPCheck(row);
        one->picture->setTint(isUsable ? white : blocked);
        // The highlight needs both cooldowns, the skill's own and that of its group, to be over.
        if (!isUsable || one->slot->curCD > 0 || valueAt(role->GCD, row.gcdg) > 0)
            one->highlight->setVisible(false);
        else if (!one->highlight->visible())
            showHighlight(*one);
    }
}

void sdtMainUI::RoleHeadSkillPointUpdate()
{
    for (int pip = 1; pip <= pipCount; ++pip) {
        Node& lit = childNode(part("mpbg"), format("mp%d", pip));
        // With 3 skill points, mp1 to mp3 are lit. Without a main role all the lights go out.
        const bool isFilled = mainRole() && mainRole()->skillPoint >= pip;
        // Reads the old visibility before it is overwritten below, so the effect plays just for
        // lights that were dark until now.
        if (isFilled && !lit.visible() && !duel_)
            SP::playOnce(lit, "ui_0523", "1", {lit.width() / 2, lit.height() / 2});
        lit.setVisible(isFilled);
    }
}

void sdtMainUI::showMPInfo(bool shown) { part("mpbg").setVisible(shown); }
