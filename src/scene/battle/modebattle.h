// modeBattle is what the battles of all modes have in common: who takes part and stands where, the
// boss, and the way from the last blow to the cheer and the report. A mode derives from it:
//
//   class unionBattle : public modeBattle {
//       explicit unionBattle(const Value& outInfo);   // makes the teams, then the controls
//       void step(double dt) override;                // what the present state does in a step
//       void report(bool won) override;               // tells the server
//       void receive(const Value& packet) override;   // and hears from it
//   };
#pragma once

#include "scene/battle/battlebase.h"

class modeBattle : public BattleBase {
public:
    // `outInfo` is the set-up record that the launching screen has built; `mission` has the waves.
    modeBattle(const Value& outInfo, const Value& mission, std::int64_t mapId, int type, int loops = 2);

    void update(double dt) override;
    void leaveAfter(std::string_view text); // nothing is left to do but to go
    Node* showResult(std::string_view screen, const Value& with = {}); // a panel; without one the battle is left

    void touchGround() override; // whoever has seen enough of the cheering goes on

    Value outInfo;
    int battleResult = 0; // of BATTLE_RESULT, once it is reported
    bool hurried = false;

protected:
    virtual void step(double dt) = 0;
    virtual void report(bool won) = 0;
    virtual void receive(const Value& packet) { AnalyPack(packet); }

    // --- who takes part ---
    // Null, and named in the log, for whom the tables don't know: records come from other players, too.
    static Ref<roleBase> recruit(int team, std::int64_t id, const Value& record, std::int64_t attribute = 0, bool forced = false);
    void joinParty(const Value& heroes); // by their uids, behind the main role
    // Everybody of a list in a formation, the foremost first. Its x counts from `from`: to the right,
    // or to the left for those who face the party.
    void takePlaces(RoleList& team, const Value& formation, double from, int way = 1);
    void addControls(); // and what the party's members do for each other

    // --- the boss ---
    void showBoss(roleBase& role, const Value& row); // of its wave
    void bossCrazyMornitor(double dt);
    void shareLife(roleBase& boss, std::int64_t attribute, double left); // with all who fight it

    void setClock(double seconds);
    void showWindow(); // the camera stands still on where the party comes in

    // --- the end ---
    void win(double dt);
    void waitCheer(double dt);
    void cheer(double dt);
    void lose(double dt);
    bool passed(double seconds, double dt); // since the state began to wait
    void stop();                            // nobody fights any more
    void end(bool won);                     // it is over, and reported
    std::optional<double> waitTime;

private:
    RoleList cheering() const;
    void beginCheer(const RoleList& members);
    bool playedCrazySound = false;
};

constexpr int mostMembers = 5; // of a team at its start
Value listOf(const std::vector<int>& numbers);
