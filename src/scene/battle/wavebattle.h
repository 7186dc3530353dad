// waveBattle is a battle against several waves of enemies. The player's team walks in, fights each wave that it
// reaches, and walks on to the next one until it has won or lost. Stages and guild raids derive from this class. They
// differ in their tables, their fighters and their reports to the server.
#pragma once

#include "scene/battle/modebattle.h"

class waveBattle : public modeBattle {
public:
    // `mission` is the row with the columns `wave1` to `wave3`, which contain row ids of the table `waves`.
    waveBattle(const Value& outInfo, const Value& mission, std::string_view waves, std::int64_t mapId, int type);

    void GO() override;
    // While `locked`, the fight with the next wave does not begin.
    void lockQishou(bool locked) { __lockQishou = locked; }
    void priLoadBlueTeamImage() override;

    bool checkRefreshNextWave(); // creates the next wave when it is near; true if it is on the map
    bool checkActiveNextWave();  // activates the next wave when the team reaches it; true if it has just done so
    double findRefreshPosLeft(int wave) const;
    bool ifRedTeamHaveTarget() const;
    // Also counts a wave that is on the map but not active yet.
    int createdWaves() const override { return wave + refresh; }
    void initRedTeam();
    void initBlueTeam(int wave);

    bool qishouOver = false; // true once the opening skills (qishou) have been cast

protected:
    // The derived class must call this once, at the end of its constructor.
    void begin();
    void step(double dt) override;
    virtual void beforeMarch() {} // called at the start and before each later wave
    // Returns the share of its full health with which an enemy starts, or a negative number if the enemy does not
    // appear.
    virtual double initialHealthShare(const roleBase&) { return 1; }
    virtual void adaptBoss(roleBase&, std::int64_t /*attribute*/) {}

private:
    Value waveRow(int number) const { return cfgRow(wavelist[number - 1]["id"]); }
    Value cfgRow(const Value& id) const;
    const roleBase* enemyNearestToNextWave() const;
    double triggerX(std::optional<double>& cached, const char* distance, double defaultDistance);
    void march();
    void walkIn();
    void forward();
    void fight(double dt);
    void waitGo(double dt);
    bool updateNextWave();
    void showHud();
    void startWave();

    std::string waves_;
    std::optional<double> refreshPos, msrefreshPos, activePos, msactivePos;
    bool refresh = false, __lockQishou = false;
};
