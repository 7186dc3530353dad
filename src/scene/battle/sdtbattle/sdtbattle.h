// sdtBattle is a stage of the campaign. Trials, encounters and floors of the dragon temple use the same class. The
// set-up record determines which of them it is, and how the result is reported.
#pragma once

#include "scene/battle/missionend.h"
#include "scene/battle/wavebattle.h"

class sdtBattle : public waveBattle {
public:
    explicit sdtBattle(const Value& outInfo);

    void dispatchEvent(std::string_view name, const Value& data) override;
    void saveQiYuHP() const; // saves the remaining health of an encounter's enemies for the next try
    const char* leavingWarning() const override;

protected:
    void report(bool won) override;
    void receive(const Value& packet) override;
    void beforeMarch() override;
    void showTitle();
    double initialHealthShare(const roleBase& enemy) override;

private:
    void handleTempleReply(const Value& reply);
    void retryTempleFloor(const Value& reply);
    void handleEncounterReply(const Value& reply);

    MissionEnd missionEnd_{*this};
    // For encounters (random events at the dig site): the full health of all enemies together.
    double fullEnemyHealth_ = 0;
};
