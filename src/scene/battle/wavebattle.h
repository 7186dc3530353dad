// waveBattle is a march through the waves of a mission: the party walks in, meets each wave as it
// comes near, goes on, and cheers or falls. Stages and guild raids are such marches; they differ in
// their tables, in who stands on which side, and in what is reported at the end.
#pragma once

#include "scene/battle/battlebase.h"

class waveBattle : public BattleBase {
public:
    // `mission` is the row with `wave1` to `wave3`; `waves` the table that these are rows of.
    waveBattle(const Value& outInfo, const Value& mission, std::string_view waves, std::int64_t mapId, int type);

    void update(double dt) override;
    void GO() override;
    void lockQishou(bool locked) { __lockQishou = locked; } // a script holds the party before its march
    void priLoadBlueTeamImage() override;

    bool checkRefreshNextWave();
    bool checkActiveNextWave();
    double findRefreshPosLeft(int wave) const;
    bool ifRedTeamHaveTarget() const;
    void initRedTeam();
    void initBlueTeam(int wave);
    void bossCrazyMornitor(double dt);

    Value outInfo;
    bool waitTalkOver = false, qishouOver = false;

protected:
    // Called once, at the end of the constructor of the mode.
    void begin();
    virtual void report(bool won) = 0;
    virtual void beforeMarch() {}                              // at the start and before each later wave
    virtual double lifeLeft(const roleBase&) const { return 1; } // of an enemy that comes; less than 0: it does not come
    virtual void adaptBoss(roleBase&, const Value& /*wave row*/) {}
    virtual bool bossSpeaksFirst() { return false; }           // true while it does
    virtual void finished() { state = GAME_STATE::OVER; }
    Value waveRow(int wave) const { return cfgRow(wavelist[wave - 1]["id"]); }

private:
    Value cfgRow(const Value& id) const;
    roleBase& addRed(std::int64_t id, const Value& record);
    void place(RoleList& newcomers, const Value& formation, double origin);
    void showBoss(roleBase& role, const Value& row);
    double line(std::optional<double>& known, const char* distance, double otherwise);
    void step(double dt);
    void march();
    void walkIn();
    void forward();
    void fight(double dt);
    void waitGo(double dt);
    void win(double dt);
    void waitCheer(double dt);
    void cheer(double dt);
    void lose(double dt);
    void showHud();
    void setClock();
    std::vector<Ref<roleBase>> cheering() const;

    std::string waves_;
    std::optional<double> refreshPos, msrefreshPos, activePos, msactivePos, waitTime;
    bool refresh = false, __lockQishou = false, playedCrazySound = false;
};
