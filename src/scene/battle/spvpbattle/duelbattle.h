// duelBattle is a fight of two players' parties: both walk in, a countdown runs, and from half a
// minute on every blow grows stronger, so that it ends. The arena and replays of guild wars are such fights.
#pragma once

#include "scene/battle/modebattle.h"

class duelBattle : public modeBattle {
public:
    void update(double dt) override;

protected:
    struct Rules {
        std::int64_t aura, escalation; // buffs for everybody
        double seconds;                // that a fight may last
    };
    duelBattle(const Value& outInfo, int type, Rules rules);

    static Value heroOf(const Value& player, const Value& hero); // with the old gods that strengthen him
    void begin(); // when both teams are there
    void takeSides(); // off both edges, each with its time for the opening skill
    virtual void fightBegins() {} // a moment after the countdown has begun
    virtual void decided() = 0;   // each step from the last blow on
    void step(double dt) override;
    void report(bool) override {} // by those who have launched it
    bool fallenLie() const { return waitDeleteNum <= 0 || time < 0; }

private:
    void strengthen(std::int64_t buff);
    void countDown();
    void walkIn();
    void showTime();
    static void openInTurn(const RoleList& team);

    const Rules rules_;
    double addbuffTime = 0, addbuffDis = 0;
    int shownTime_ = -1;
};
