// duelBattle is a fight between the teams of two players. Both teams walk in, and a countdown runs. After half a
// minute, all fighters get stronger every second, so that the fight ends. The arena and the replays of guild wars use
// it.
#pragma once

#include "scene/battle/modebattle.h"

class duelBattle : public modeBattle {
public:
    void update(double dt) override;

protected:
    struct Rules {
        std::int64_t aura;       // the buff that all fighters get at the start
        std::int64_t escalation; // the buff that all fighters get each second after the first half minute
        double seconds;          // time limit of the fight
    };
    duelBattle(const Value& outInfo, int type, Rules rules);

    // Returns the hero's record. Adds the player's old gods to it (gods that support the team), because they strengthen
    // the hero.
    static Value heroOf(const Value& player, const Value& hero);
    void begin(); // gives both teams their first buffs; call it when all fighters have been created
    void prepareTeams(); // places the teams outside both screen edges and schedules their opening skills
    virtual void handleFightStart() {} // called shortly after the countdown has started
    virtual void handleDecided() = 0; // called in each time step after the fight has been decided
    void step(double dt) override;
    void report(bool) override {} // the screen that started the fight reports its result
    bool deathAnimationsEnded() const { return waitDeleteNum <= 0 || time < 0; }

private:
    void addBuffToAll(std::int64_t buff);
    void countDown();
    void walkIn();
    void showTime();
    static void scheduleOpeningSkills(const RoleList& team);

    const Rules rules_;
    double addbuffTime = 0, addbuffDis = 0;
    int shownTime_ = -1;
};
