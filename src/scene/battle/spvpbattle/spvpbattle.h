// spvpBattle is an arena fight against another player's party as it was saved. It tells nobody how it
// ended but gPvpResult, which the arena's screen reads when it comes back.
#pragma once

#include "scene/battle/spvpbattle/duelbattle.h"

class spvpBattle : public duelBattle {
public:
    explicit spvpBattle(const Value& outInfo);

    void onEnter() override;
    const char* leavingCosts() const override { return "本次挑战算失败哦～"; }

protected:
    void step(double dt) override;
    void fightBegins() override;
    void decided() override;

private:
    void initBlueTeam();
};
