// pveDungeonScene is the home of the campaign: chapters, their maps, the stages, and the line-up that
// leads into a fight. Battles come back to it and say by events how to go on.
#pragma once

#include "scene/pvedungeon/stagehost.h"

class chapterMainUI;
class mapUI;

class pveDungeonScene : public StageHost {
public:
    // A number of DUNGEON_TYPE, or {kind, guide: [chapter, map, stage]} from who leads the player somewhere.
    explicit pveDungeonScene(const Value& with = {});

    void showChapterListUI(int dungeonType);
    void hideChapterListUI();
    void showMissionMapUI(const Value& mapId = {}); // missing: the one shown last, anew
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

// Where a guided player is led to; outlives the scene until he gets there, or another role plays.
struct dungeonData {
    Value GuideMissionInfo; // {chapterId, mapId, missionId}
    void setGuideMissionInfo(const Value& chapter, const Value& map, const Value& mission)
    {
        GuideMissionInfo = Value::record({{"chapterId", chapter}, {"mapId", map}, {"missionId", mission}});
    }
    void clearGuideMissionInfo() { GuideMissionInfo = {}; }
};
inline dungeonData dungeon_data;
