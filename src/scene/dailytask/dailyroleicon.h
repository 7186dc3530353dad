// An icon in one of the two rows of an expedition: the enemies, and the player's team. It shows a fighter
// with the skill that matters on the expedition. In the player's team, the fighter is a hero or a friend's main role.
// The icon of a free slot is empty.
#pragma once

#include "scene/base/baseui.h"
#include "scene/dailytask/dailytask_data.h"

class roleHeadIcon;
class skillIcon;

class dailyRoleIcon : public baseCustomWidget {
public:
    static constexpr const char *_name = "dailyRoleIcon", *_bindRes = "ui_dailytask/n_dailyroleicon";

    void onAttach() override;
    void setCurEnemySetId(const Value& id) { EnemySetId = id; }
    // `kind` is an ExpeditionSlotKind. `info` is a hero's uid, a friend's entry, or {roleId, skillId} for an enemy.
    // `index` is the place in the row, counted from 1.
    void setInfo(int kind, const Value& info, const Assembly& team, int index);
    int kind() const { return ItemType; }
    const Value& info() const { return ItemInfo; }

    void setIsDead(bool dead);
    void setOwnHp(std::int64_t step); // 0 (dead) to 3 (unhurt)
    void setEnemyHp(double percent);
    void hideHp();
    void setFineSpineVisible(bool shines);
    void playDeadSpine() { play("1_1"); }
    void playAndHpSpine() { play("1_3"); }
    void clickEnable(bool enabled);
    void addClickCallFun(std::function<void()> tapped) { tapped_ = std::move(tapped); }

private:
    void updateUI();
    void showSkill(const Value& skill);
    void showMark(bool shown, int picture);
    void showBar(const char* colour, double percent);
    void play(std::string_view animation);

    int ItemType = EmptySlot, index_ = 0;
    Value ItemInfo, EnemySetId;
    Assembly kezhi_;
    roleHeadIcon* head_ = nullptr;
    skillIcon* skill_ = nullptr;
    std::function<void()> tapped_;
};
