// waveBattle is a march through the waves of a mission: the party walks in, meets each wave as it
// comes near, goes on, and cheers or falls. Stages and guild raids are such marches; they differ in
// their tables, in who stands on which side, and in what is reported at the end.
#pragma once

#include "scene/battle/modebattle.h"

class waveBattle : public modeBattle {
public:
    // `mission` is the row with `wave1` to `wave3`; `waves` the table that these are rows of.
    waveBattle(const Value& outInfo, const Value& mission, std::string_view waves, std::int64_t mapId, int type);

    void GO() override;
    void lockQishou(bool locked) { __lockQishou = locked; } // a script holds the party before its march
    void priLoadBlueTeamImage() override;

    bool checkRefreshNextWave(); // true once the next wave stands on the map
    bool checkActiveNextWave();  // true when it has just woken
    double findRefreshPosLeft(int wave) const;
    bool ifRedTeamHaveTarget() const;
    int wavesMet() const override { return wave + refresh; } // also one that still sleeps
    void initRedTeam();
    void initBlueTeam(int wave);

    bool qishouOver = false;

protected:
    // Called once, at the end of the constructor of the mode.
    void begin();
    void step(double dt) override;
    virtual void beforeMarch() {}                                // at the start and before each later wave
    virtual double lifeLeft(const roleBase&) { return 1; }       // of an enemy that comes; less than 0: it does not come
    virtual void adaptBoss(roleBase&, std::int64_t /*attribute*/) {}

private:
    Value waveRow(int number) const { return cfgRow(wavelist[number - 1]["id"]); }
    Value cfgRow(const Value& id) const;
    const roleBase* foremostEnemy() const;
    double line(std::optional<double>& known, const char* distance, double otherwise);
    void march();
    void walkIn();
    void forward();
    void fight(double dt);
    void waitGo(double dt);
    bool meetsNextWave();
    void showHud();
    void meetWave();

    std::string waves_;
    std::optional<double> refreshPos, msrefreshPos, activePos, msactivePos;
    bool refresh = false, __lockQishou = false;
};
