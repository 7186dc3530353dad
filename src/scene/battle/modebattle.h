// modeBattle contains what the battles of all modes have in common. It creates and places the fighters, handles the
// boss, and runs the end of the battle: the winners cheer, and the result is reported to the server. A mode derives a
// class from it:
//
//   class unionBattle : public modeBattle {
//       explicit unionBattle(const Value& outInfo);   // creates the teams, then the controls
//       void step(double dt) override;                // one time step in the current state
//       void report(bool won) override;               // sends the result to the server
//       void receive(const Value& packet) override;   // handles the server's packets
//   };
#pragma once

#include "scene/battle/battlebase.h"

class modeBattle : public BattleBase {
public:
    // `outInfo` is the set-up record from the screen that started the battle. `mission` is the table row that names the
    // enemy waves.
    modeBattle(const Value& outInfo, const Value& mission, std::int64_t mapId, int type, int loops = 2);

    void update(double dt) override;
    // Shows the text in a box that can only be confirmed, and then leaves the battle.
    void showMessageAndLeave(std::string_view text);
    // Opens the result panel with the name `screen` and returns it.
    Node* showResult(std::string_view screen, const Value& result = {});

    void touchGround() override; // a tap while the winners cheer skips the rest of the cheering

    Value outInfo;
    int battleResult = 0; // a BATTLE_RESULT; set when the battle has ended
    bool cheeringSkipped = false;

protected:
    virtual void step(double dt) = 0;
    virtual void report(bool won) = 0;
    virtual void receive(const Value& packet) { AnalyPack(packet); }

    // --- teams ---
    // Creates a fighter. Returns null and logs an error if the tables do not have it, because records of other players
    // may contain unknown ids.
    static Ref<roleBase> createFighter(int team, std::int64_t id, const Value& record, std::int64_t attribute = 0,
        bool forced = false);
    void addPlayerTeam(const Value& heroes); // adds the main role, then the heroes with these uids
    // Places a team in a formation, a row of the table `initpos`. The fighter with the highest `standPri` gets the
    // first place. `from` is the x at which the formation begins. It extends to the right if `direction` is 1, and to
    // the left if it is -1 (for a team that faces left).
    void placeTeam(RoleList& team, const Value& formation, double from, int direction = 1);
    void addControls(); // creates the controls, and gives the player's team its auras

    // --- the boss ---
    void showBoss(roleBase& role, const Value& row); // `row` is the row of the boss's wave
    void bossCrazyMornitor(double dt);
    // Sets the health of a boss that all players fight together. `remaining` is the health that is left.
    void setSharedHealth(roleBase& boss, std::int64_t attribute, double remaining);

    void setClock(double seconds);
    void fixCamera(); // keeps the camera at the place where the player's team walks in

    // --- the end ---
    void win(double dt);
    void waitCheer(double dt);
    void cheer(double dt);
    void lose(double dt);
    bool hasWaited(double seconds, double dt); // returns true once the current state has lasted this long
    void stop();                               // stops all fighters and hides the controls
    void end(bool won);                        // ends the battle and reports the result
    std::optional<double> waitTime;

private:
    RoleList cheeringMembers() const;
    void beginCheer(const RoleList& members);
    bool playedCrazySound = false;
};

constexpr int maxMembers = 5; // maximum number of fighters with which a team starts
Value listOf(const std::vector<int>& numbers);
