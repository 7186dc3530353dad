// sdtBattle is a stage of the campaign, and whatever else is fought like one: trials, encounters,
// floors of the dragon temple. Its set-up record says which, and the end is reported accordingly.
#pragma once

#include "scene/battle/missionend.h"
#include "scene/battle/wavebattle.h"

class sdtBattle : public waveBattle {
public:
    explicit sdtBattle(const Value& outInfo);

    void dispatchEvent(std::string_view name, const Value& data) override;
    void saveQiYuHP() const; // how an encounter's enemies are left, for the next try
    const char* leavingCosts() const override;

protected:
    void report(bool won) override;
    void receive(const Value& packet) override;
    void beforeMarch() override;
    void showTitle();
    double lifeLeft(const roleBase& enemy) override;

private:
    void templeAnswered(const Value& reply);
    void nextFloor(const Value& reply);
    void encounterAnswered(const Value& reply);

    MissionEnd end_{*this};
    double lifeAtFirst_ = 0; // of all who began the encounter
};
