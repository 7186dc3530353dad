// sdtBattle is a stage of the campaign, and whatever else is fought like one: trials, encounters,
// floors of the dragon temple. Its set-up record says which.
#pragma once

#include "scene/battle/wavebattle.h"

class sdtBattle : public waveBattle {
public:
    explicit sdtBattle(const Value& outInfo);

    void sendBattleEndMessage(int result); // of BATTLE_RESULT
    int battleResult = 0;                  // 0: not decided

protected:
    void report(bool won) override;
    void beforeMarch() override;
    double lifeLeft(const roleBase& enemy) const override;
};
