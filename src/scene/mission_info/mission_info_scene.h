// A screen with a single stage. It is opened from a task or from a list of places where an item can be found. When the
// player closes the screen, the game returns to that task or list.
#pragma once

#include "scene/pvedungeon/stagehost.h"

class mission_info_scene : public StageHost {
public:
    mission_info_scene(); // opens without a stage; the event "openMissionUI" contains the id of the stage to show

    void closeMissionInfoUI(const Value& missionId) override;
    void hideEmbattleUI() override;
    bool showsOneStage() const override { return true; }
    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    void showMissonInfoUI(const Value& missionId);
};
