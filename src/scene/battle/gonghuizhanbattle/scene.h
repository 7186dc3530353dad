// gonghuizhan::spvpBattle replays one fight of a guild war. The server has already decided the fight, and the same seed
// and teams lead to the same result here. Viewers cannot interfere, so the only control is the pause button.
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
    // Health left in each team as a share of its health at the start (0 to 1). Summoned creatures can raise it above 1.
    Ratios getCurHpPercent() const;
    Value recordMemberHPPercent() const;
    Value result() const; // the result that is reported if the fight was only computed (`battleCalc`) and not shown

protected:
    void handleDecided() override;
    void step(double dt) override;

private:
    void initTeam(int team, const Value& player, const Value& healthShares);
    void showControls();
    void recordHealth();
    void calculate();

    std::size_t redNum = 0, blueNum = 0;
    int ended = 0; // state in which the fight ended (WIN, LOSE or TIME_OUT); 0 during the fight
    double hpRecordTime = 0, fightTime = 0;
    // Health of both teams in percent, recorded every five seconds.
    Value hpInfo = Value::list({Value::list(), Value::list()});
    bool battleCalc = false;
};

} // namespace gonghuizhan
