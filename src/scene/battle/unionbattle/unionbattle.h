// unionBattle is a guild raid against a boss. The boss does not regain health between fights, so all members of the
// guild defeat it together.
#pragma once

#include "scene/battle/wavebattle.h"

class unionBattle : public waveBattle {
public:
    explicit unionBattle(const Value& outInfo);

    // The guild's ranking counts only damage to the boss.
    bool countsInRanking(const roleBase& victim) const override { return &victim == boss_.get(); }
    const char* leavingWarning() const override { return "离开的话，次数不退，伤害也不算哦～"; }

protected:
    void report(bool won) override;
    void receive(const Value& packet) override;
    void adaptBoss(roleBase& boss, std::int64_t attribute) override;

private:
    void handleBossDefeated();

    Ref<roleBase> boss_; // a strong reference, because the boss's health is reported even if the boss has died
};
