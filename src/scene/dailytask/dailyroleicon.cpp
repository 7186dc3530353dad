/*
 * Fills one icon of a team or enemy row and keeps its marks, health bar and effects up to date.
 * onAttach() looks up the portrait and the skill icon, and the other methods rely on these
 * pointers. setInfo() stores what the slot holds, and updateUI() then redraws the icon for an own
 * hero, a friend, an enemy or an empty slot. Health, death and glow have their own setters, which
 * the owner of the icon calls separately.
 */
#include "scene/dailytask/dailyroleicon.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "scene/common/heroes/roleheadicon.h"
#include "scene/common/heroes/skillicon.h"
#include "scene/common/heroes/skillinfo.h"
#include "tools/soundtools.h"

#include <algorithm>

namespace {

// Numbers in the file names of two pictures. `memberMark` is shown on a team member whose skill overcomes the skill of
// an enemy, and `enemyMark` on this enemy.
constexpr int memberMark = 82, enemyMark = 88;
// From low to high health. showBar() compares pointers, not texts, so callers must pass an element
// of this array.
constexpr const char* bars[] = {"LoadingBar_red", "LoadingBar_yellow", "LoadingBar_green"};

} // namespace

void dailyRoleIcon::onAttach()
{
    head_ = &binding<roleHeadIcon>(getChildByName("RoleIcon"));
    head_->clickEnable(false); // the panel behind the portrait receives the taps
    skill_ = &binding<skillIcon>(getChildByName("SkillIcon"));
    // Shows the skill's description while a finger is on it.
    skill_->item().onTouch([this](Widget& touched, TouchPhase phase) {
        if (phase == TouchPhase::Began)
            skillInfo::at(touched,
                [this](skillInfo& skillTip) { skillTip.setInfo(skill_->id(), 1, gPLAYER.getRoleID()); });
    });
    getChildByName<Widget>("PanelBg").onTap([this] {
        // The copy keeps the callback alive while it runs, even if it replaces `tapped_` or
        // removes this icon. Nothing after the call may use the icon.
        if (const auto tapped = tapped_) {
            BUTTON_SOUND();
            tapped();
        }
    });
    hideHp();
    // Needs `head_`, so it must come after the bindings above.
    setIsDead(false);
    SP& glow = getChildByName("NodeEffect_Fine").add(SP::create("ui_0171"));
    glow.setAnimation(0, "1_2", true);
    setFineSpineVisible(false);
}

// setCurEnemySetId() must come first, because showSkill() compares the skill with that set. The
// team is copied, so after a change to its `kezhi` values the icon needs another call.
void dailyRoleIcon::setInfo(int kind, const Value& info, const Assembly& team, int index)
{
    ItemType = kind;
    ItemInfo = info;
    kezhi_ = team;
    index_ = index;
    updateUI();
}

void dailyRoleIcon::updateUI()
{
    const bool empty = ItemType == EmptySlot;
    // The same icon can be filled again with another kind of fighter. Everything optional is
    // hidden first, and each branch below shows only what it needs.
    for (const char* name : {"SpriteSkill_Use", "SpriteSkill_unUse", "SpriteFriendIcon", "Sprite_19"})
        getChildByName(name).setVisible(false);
    getChildByName("SpriteNotHero").setVisible(empty);
    getChildByName("RoleIcon").setVisible(!empty);
    getChildByName("SkillIcon").setVisible(!empty);
    // An empty slot also loses the health bar and the grey colour of its last fighter. For other
    // kinds, both stay as they were until their setters are called.
    if (empty) {
        hideHp();
        return setIsDead(false);
    }
    // `index_` counts from 1 and the array from 0: the icon at place 2 reads kezhi_[1].
    const auto overcomesObstacle = [this] {
        return index_ >= 1 && index_ <= static_cast<int>(kezhi_.size())
            && kezhi_[static_cast<std::size_t>(index_ - 1)].kezhi != 0;
    };
    if (ItemType == OwnHeroSlot) {
        const Value hero = sMercenaryData.getItemByKey(ItemInfo);
        head_->showHero(hero);
        showSkill(cfg("rolelist", hero["id"])["dailytask"]);
        showMark(overcomesObstacle(), memberMark);
    } else if (ItemType == FriendSlot) {
        const Value info = ItemInfo["info"];
        head_->setInfo(info["RoleType"], info["Lev"], info["QualityLv"], info["Stage"], {}, {}, 0, info["Rarity"]);
        getChildByName("SpriteFriendIcon").setVisible(true);
        showSkill(DailyTaskData::friendSkill(info));
        showMark(overcomesObstacle(), memberMark);
    } else {
        const Value row = cfg("rolelist", ItemInfo["roleId"]);
        // An enemy's level comes from the selected task, so CurSelectDailyTaskId must be set
        // before an enemy is shown.
        head_->setInfo(row["id"], DailyTaskData::row(dailytask_data.CurSelectDailyTaskId)["lvl"], row["qualityLv"],
            row["stage"], row["initStar"]);
        skill_->initMonsterSkillInfo(ItemInfo["skillId"]);
        getChildByName("SpriteSkill_unUse").setVisible(true);
        // Here the team is searched the other way round: enemy 3 gets the mark if the `kezhi` of
        // some member is 3.
        showMark(std::ranges::any_of(kezhi_, [this](const AssembleSlot& slot) { return slot.kezhi == index_; }), enemyMark);
    }
}

void dailyRoleIcon::showSkill(const Value& skill)
{
    skill_->initSkillInfo(skill);
    const bool used = DailyTaskData::isSkillCanUsed(EnemySetId, skill);
    getChildByName("SpriteSkill_Use").setVisible(used);
    getChildByName("SpriteSkill_unUse").setVisible(!used);
}

// Both kinds of mark share one sprite, so the picture is set on each call.
void dailyRoleIcon::showMark(bool shown, int picture)
{
    Sprite& mark = getChildByName<Sprite>("Sprite_19");
    mark.setVisible(shown);
    mark.setPicture(format("images/ui/dailytask/%d.png", picture));
}

void dailyRoleIcon::setIsDead(bool dead)
{
    getChildByName("SpriteDeadIcon").setVisible(dead);
    head_->setGrayEnable(dead);
    getChildByName("SpriteFriendIcon").setGrey(dead);
}

// --- health ---

void dailyRoleIcon::hideHp() { getChildByName("SpriteBarBg").setVisible(false); }

// If `colour` is null, the background is shown without a bar.
void dailyRoleIcon::showBar(const char* colour, double percent)
{
    Node& ground = getChildByName("SpriteBarBg");
    ground.setVisible(true);
    for (const char* bar : bars) {
        childNode(ground, bar).setVisible(bar == colour);
        child<LoadingBar>(ground, bar).setPercent(percent);
    }
}

void dailyRoleIcon::setOwnHp(std::int64_t step)
{
    // Step 3 gives a full green bar, 2 yellow at 66 percent, 1 red at 33, and 0 an empty red one.
    // Other steps show no bar.
    const char* const colour = step == 3 ? bars[2] : step == 2 ? bars[1] : step == 1 || step == 0 ? bars[0] : nullptr;
    showBar(colour, step == 3 ? 100 : static_cast<double>(step) * 33);
}

void dailyRoleIcon::setEnemyHp(double percent)
{
    // 66 is still green and 33 still yellow; a value outside 0 to 100 shows no bar.
    showBar(percent < 0 || percent > 100 ? nullptr : percent >= 66 ? bars[2] : percent >= 33 ? bars[1] : bars[0], percent);
}

// --- effects and taps ---

void dailyRoleIcon::setFineSpineVisible(bool shines) { getChildByName("NodeEffect_Fine").setVisible(shines); }

void dailyRoleIcon::play(std::string_view animation)
{
    // Uses another node than the glow, so the two can be seen at the same time.
    SP::playOnce(getChildByName("NodeEffect_Dead"), "ui_0171", animation);
}

void dailyRoleIcon::clickEnable(bool enabled)
{
    getChildByName<Widget>("PanelBg").setTouchable(enabled);
    getChildByName<Widget>("PanelBg").setEnabled(enabled);
}
