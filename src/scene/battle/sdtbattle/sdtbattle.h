// sdtBattle is a stage of the campaign. Trials, encounters and floors of the dragon temple use the same class. The
// set-up record determines which of them it is, and how the result is reported.
#pragma once

#include "scene/battle/missionend.h"
#include "scene/battle/wavebattle.h"

class sdtBattle : public waveBattle {
public:
    explicit sdtBattle(const Value& outInfo);

    void dispatchEvent(std::string_view name, const Value& data) override;
    void saveQiYuHP() const; // saves the remaining life of an encounter's enemies for the next try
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
    double lifeAtFirst_ = 0; // full life of all enemies of the encounter together
};
