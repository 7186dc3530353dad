// pveDungeonScene is the screen of the campaign. It contains the list of maps, a map with its stages, the dialog of a
// stage, and the line-up for a fight. After a battle, the game returns to this screen, and an event tells it which of
// these parts to show.
#pragma once

#include "scene/pvedungeon/stagehost.h"

class chapterMainUI;
class mapUI;

class pveDungeonScene : public StageHost {
public:
    // `argument` is a DUNGEON_TYPE. If a task or an item leads the player to a stage, it is {kind, guide: [chapter,
    // map, stage]}.
    explicit pveDungeonScene(const Value& argument = {});

    void showChapterListUI(int dungeonType);
    void hideChapterListUI();
    void showMissionMapUI(const Value& mapId = {}); // without an id, updates the map that was shown last
    void hideMissionMapUI();
    void showMissionInfoUI(const Value& missionId = {});
    void hideMissionInfoUI() override;
    void closeMissionInfoUI(const Value& missionId) override;
    void hideEmbattleUI() override;

    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    void receive(const Value& packet) override;

    int type_ = 0;
    Weak<chapterMainUI> chapters_;
    Weak<mapUI> map_;
};

// The stage to which a task or an item has led the player. On the map, the picture of a hand points at it. The stage
// stays set when the scene closes, and is cleared when the player opens the stage, goes back or plays another role.
struct dungeonData {
    Value GuideMissionInfo; // {chapterId, mapId, missionId}
    void setGuideMissionInfo(const Value& chapter, const Value& map, const Value& mission)
    {
        GuideMissionInfo = Value::record({{"chapterId", chapter}, {"mapId", map}, {"missionId", mission}});
    }
    void clearGuideMissionInfo() { GuideMissionInfo = {}; }
};
inline dungeonData dungeon_data;
