// mission_info_scene shows one stage outside the campaign: tasks lead there, and lists of where something can be
// got. It leads back to them.
#pragma once

#include "scene/pvedungeon/stagehost.h"

class mission_info_scene : public StageHost {
public:
    mission_info_scene(); // the event "openMissionUI" brings the stage

    void closeMissionInfoUI(const Value& missionId) override;
    void hideEmbattleUI() override;
    bool showsOneStage() const override { return true; }
    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    void showMissonInfoUI(const Value& missionId);
};
