// spvpBattle is an arena fight against the saved team of another player. It stores the result only in gPvpResult, which
// the arena's screen reads when the player returns to it.
#pragma once

#include "scene/battle/spvpbattle/duelbattle.h"

class spvpBattle : public duelBattle {
public:
    explicit spvpBattle(const Value& outInfo);

    void onEnter() override;
    const char* leavingWarning() const override { return "本次挑战算失败哦～"; }

protected:
    void step(double dt) override;
    void handleFightStart() override;
    void handleDecided() override;

private:
    void initBlueTeam();
};
