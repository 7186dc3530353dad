// A replay of one fight of a guild war: the server has decided it, and from its seed and teams the
// same fight comes out here. Nobody can interfere, so it has no controls.
#pragma once

#include "scene/battle/spvpbattle/duelbattle.h"

namespace gonghuizhan {

class spvpBattle : public duelBattle {
public:
    explicit spvpBattle(const Value& fightData);

    void update(double dt) override;

    struct Ratios {
        double red, blue;
    };
    Ratios getCurHpPercent() const; // of all who began, from 0 to 1; summons count on top
    Value recordMemberHPPercent() const;
    Value result() const; // for whoever computes fights for the server

protected:
    void decided() override;
    void step(double dt) override;

private:
    void initTeam(int team, const Value& player, const Value& lifeLeft);
    void showControls();
    void sample();
    void calculate();

    std::size_t redNum = 0, blueNum = 0;
    int ended = 0; // how, once it is over
    double hpRecordTime = 0, fightTime = 0;
    Value hpInfo = Value::list({Value::list(), Value::list()}); // both sides' life in percent, each five seconds
    bool battleCalc = false;
};

} // namespace gonghuizhan
