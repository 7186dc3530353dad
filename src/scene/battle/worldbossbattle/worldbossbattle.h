// worldBossBattle is one player's attempt on a boss that the whole world fights: the party, perhaps
// with a hired hand, against the boss alone.
#pragma once

#include "scene/battle/modebattle.h"

class worldBossBattle : public modeBattle {
public:
    explicit worldBossBattle(const Value& outInfo);

    bool counts(const roleBase& victim) const override { return &victim == boss.get(); } // whom he calls the world's ranking doesn't know
    const char* leavingCosts() const override { return "离开的话，这场的伤害不算哦～"; }

protected:
    void step(double dt) override;
    void report(bool won) override;
    void receive(const Value& packet) override;

private:
    void initRedTeam();
    void initBlueTeam();
    void begin();
    void fell();
    void ended(const Value& packet);

    Ref<roleBase> boss; // kept, since its life is reported after its end, too
    bool isBossEnd = false, isBossDead = false;
};
