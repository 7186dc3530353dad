// pveDungeonScene is the home of the campaign: chapters, their maps, the stages, and the line-up that
// leads into a fight. Battles come back to it and say by events how to go on.
#pragma once

#include "scene/base/basescene.h"
#include "scene/embattle/embattleui.h"

class chapterMainUI;
class mapUI;
class missionInfoUI;

class pveDungeonScene : public baseScene, public EmbattleHost {
public:
    explicit pveDungeonScene(const Value& dungeonType = {}); // of DUNGEON_TYPE

    void showChapterListUI(int dungeonType);
    void hideChapterListUI();
    void showMissionMapUI(const Value& mapId = {}); // missing: the one shown last, anew
    void hideMissionMapUI();
    void showMissionInfoUI(const Value& missionId = {});
    void hideMissionInfoUI();
    void showEmbattleUI(const Value& missionId);
    void hideEmbattleUI() override;
    Node& embattleNode() override { return *this; }

    void sendShuaBenStart(const Value& missionId, double count);
    void sendShuaBenEnd(bool buy);

    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void DirectionChange(int direction) override;
    void onEnter() override;

private:
    void receive(const Value& packet);
    void swept(const Value& reply);
    void refreshInfo();

    int type_;
    Weak<chapterMainUI> chapters_;
    Weak<mapUI> map_;
    Weak<missionInfoUI> info_;
    Weak<embattleUI> lineUp_;
};

// Where a guided player is led to; outlives the scene until he gets there.
struct dungeonData {
    Value GuideMissionInfo; // {chapterId, mapId, missionId}
    void setGuideMissionInfo(const Value& chapter, const Value& map, const Value& mission)
    {
        GuideMissionInfo = Value::record({{"chapterId", chapter}, {"mapId", map}, {"missionId", mission}});
    }
    void clearGuideMissionInfo() { GuideMissionInfo = {}; }
};
inline dungeonData dungeon_data;
