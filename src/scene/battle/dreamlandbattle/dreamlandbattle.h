// dreamlandBattle is a fight in a dream. Both teams face each other from the start, and there is no time limit. Between
// two waves, a gate with two wings closes in front of the battle. In the machine dream, a giant pushes a button that
// opens a door, and the enemies walk in through it.
#pragma once

#include "scene/battle/missionend.h"

class dreamlandBattle : public modeBattle {
public:
    explicit dreamlandBattle(const Value& outInfo);

    void dispatchEvent(std::string_view name, const Value& data) override;
    void resetDijing() override;

protected:
    void step(double dt) override;
    void report(bool won) override;
    void receive(const Value& packet) override;

private:
    enum Kind { GOLD = 1, OCEAN, MACHINE };
    void initRedTeam();
    void initBlueTeam(); // creates the enemies of the current wave
    void resetRedTeamPos();
    void addGate();
    void addMask();
    void nextWave();
    void startWave(); // starts the fight; in the battle mode "machine dream" (MACHINE), the enemies walk in first
    void anievent(const std::string& name);
    void blueTeamMove();
    void begin();

    int huanjingTypeId;
    Value level_;
    Ref<roleBase> dijing; // the giant that pushes the button which opens the enemies' door
    SP *spGear = nullptr, *spDoor = nullptr, *maskSpine = nullptr;
    struct Place {
        RoleWeak role;
        Vec2 at;
    };
    std::vector<Place> dreamLandPos;
    MissionEnd missionEnd_{*this};
};
