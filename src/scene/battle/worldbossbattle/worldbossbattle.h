// worldBossBattle is a player's fight against a boss that all players fight. The player's team can include a hired
// hero.
#pragma once

#include "scene/battle/modebattle.h"

class worldBossBattle : public modeBattle {
public:
    explicit worldBossBattle(const Value& outInfo);

    // Damage to creatures that the boss has summoned does not count in the ranking.
    bool countsInRanking(const roleBase& victim) const override { return &victim == boss.get(); }
    const char* leavingWarning() const override { return "离开的话，这场的伤害不算哦～"; }

protected:
    void step(double dt) override;
    void report(bool won) override;
    void receive(const Value& packet) override;

private:
    void initRedTeam();
    void initBlueTeam();
    void begin();
    void handleBossDefeated();
    void ended(const Value& packet);

    Ref<roleBase> boss; // a strong reference, because the boss's health is reported even if the boss has died
    bool isBossEnd = false, isBossDead = false;
};
