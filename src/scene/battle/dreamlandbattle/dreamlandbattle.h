// dreamlandBattle is a fight in a dream: both teams face each other at once, and there is no clock.
// Between the waves of a dream two wings close like a gate. In the machines' dream a giant pushes a
// button, and the enemies come walking through a door.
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
    void initBlueTeam(); // of the wave
    void resetRedTeamPos();
    void addGate();
    void addMask();
    void nextWave();
    void enter();        // of those who wait outside
    void anievent(const std::string& name);
    void blueTeamMove();
    void begin();

    int huanjingTypeId;
    Value level_;
    Ref<roleBase> dijing; // who pushes the button
    SP *spGear = nullptr, *spDoor = nullptr, *maskSpine = nullptr;
    struct Place {
        RoleWeak role;
        Vec2 at;
    };
    std::vector<Place> dreamLandPos;
    MissionEnd end_{*this};
};
