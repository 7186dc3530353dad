/*
 * Switches between the parts of the campaign screen. Each panel is created when it is first
 * needed, and later only updated, shown or hidden, so the methods test the weak pointers before
 * they use them. Packets and events mostly go through StageHost first, which updates the shared
 * data and the dialog, and then to the panels that show this data.
 */
#include "scene/pvedungeon/pvedungeonscene.h"

#include "common/gfun.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "scene/pvedungeon/chapterlist.h"
#include "scene/pvedungeon/missioninfo.h"
#include "scene/pvedungeon/stagemap.h"

const screens::Registered<pveDungeonScene> registered("pveDungeonScene");
const ClearedAtSignOut clearGuide([] { dungeon_data.clearGuideMissionInfo(); });

pveDungeonScene::pveDungeonScene(const Value& argument) : StageHost("ui_pvedungeon/s_pvedungeon")
{
    setName("pveDungeonScene");
    showCampBg();
    if (const Value guide = argument["guide"]; guide.isList())
        dungeon_data.setGuideMissionInfo(guide[0], guide[1], guide[2]);
    // A guide that was set earlier and not yet cleared also counts here, even if `argument` has
    // none. Its chapter then decides the type, and the kind in `argument` is ignored.
    const Value guided = dungeon_data.GuideMissionInfo, kind = argument.isRecord() ? argument["kind"] : argument;
    type_ = static_cast<int>(guided.isRecord() ? cfg("chapter", guided["chapterId"])["type"].integer()
                                               : kind.integer());
    if (type_ == 0)
        type_ = DUNGEON_TYPE::NORMAL;
    showChapterListUI(type_);
    if (guided.isRecord())
        showMissionMapUI(guided["mapId"]);
}

// --- panels ---

void pveDungeonScene::showChapterListUI(int dungeonType)
{
    // `dungeonType` matters only when the list is created. Later calls just show the existing
    // list, which is why the map's back button can pass 0.
    if (!chapters_) {
        chapterMainUI& made = add(make<chapterMainUI>(*this, dungeonType));
        made.showScaleEffect(&childNode(*made.rootLayout(), "PanelBase"));
        chapters_ = &made;
        return;
    }
    chapters_->setVisible(true);
}

void pveDungeonScene::hideChapterListUI()
{
    if (chapters_)
        chapters_->setVisible(false);
}

void pveDungeonScene::showMissionMapUI(const Value& mapId)
{
    // A new map needs an id. An existing map with an id switches to that map and slides its
    // controls in; without one, it is rebuilt in place.
    if (!map_) {
        if (!mapId.id())
            return;
        map_ = &add(make<mapUI>(*this, mapId), 1);
    } else if (mapId.id()) {
        map_->setMissionId(mapId);
    } else {
        map_->updateUI(false);
    }
    map_->setVisible(true);
}

void pveDungeonScene::hideMissionMapUI()
{
    if (map_)
        map_->setVisible(false);
}

void pveDungeonScene::showMissionInfoUI(const Value& missionId)
{
    // The dialog is in front of the map, which has z 1, and behind the line-up, which StageHost
    // adds with lineUpZ = 3.
    if (info_)
        info_->updateUI(missionId);
    else if (missionId.id())
        info_ = &add(make<missionInfoUI>(*this, missionInfoUI::classVersionOf(missionId)), 2);
    else
        return;
    info_->setVisible(true);
    info_->showScaleEffect(&info_->background());
}

void pveDungeonScene::hideMissionInfoUI()
{
    // The callback runs after the effect. It holds its own weak pointer, because the dialog may be
    // gone by then.
    if (info_)
        info_->hideScaleEffect(&info_->background(), [self = info_] {
            if (self)
                self->setVisible(false);
        });
}

void pveDungeonScene::closeMissionInfoUI(const Value& missionId)
{
    lock(); // blocks a second tap, which would reach the panel below
    // The panel behind is shown before the dialog shrinks away. Stages of the type DIFFCULT lead
    // back to the list of chapters, all others to the map.
    after(0, [this, missionId] {
        if (dungeon::getTypeByMissionId(missionId.id()) == DUNGEON_TYPE::DIFFCULT)
            showChapterListUI(DUNGEON_TYPE::DIFFCULT);
        else
            showMissionMapUI();
        hideMissionInfoUI();
        unlock();
    });
}

void pveDungeonScene::hideEmbattleUI()
{
    removeLineUp();
    showMissionInfoUI();
}

void pveDungeonScene::receive(const Value& packet)
{
    switch (packet["cmd"].integer()) {
    case CLI_FUBEN_BAOXIANG_LINGQU:
        if (const Value mission = sMission.getItemByKey(packet["id"].toText());
            isSuccess(packet) && mission.isRecord()) {
            // The record is marked before the map updates the chest, so that both agree when the
            // rewards appear.
            mission.set("baoXiang", 1);
            if (map_)
                map_->updateChest(packet["id"]);
        }
        return;
    case CLI_SHUA_BEN_START:
        // The base class has to go first: it lowers ShuaXinCount and raises the stage's own count,
        // and updateCount then shows both.
        StageHost::receive(packet);
        return map_ ? map_->updateCount() : void();
    default: StageHost::receive(packet);
    }
}

// --- events from battles and purchases ---

void pveDungeonScene::dispatchEvent(std::string_view name, const Value& data)
{
    StageHost::dispatchEvent(name, data);
    if (name == "dungenonTimeAdd") {
        if (map_)
            map_->updateCount();
        if (chapters_)
            chapters_->updateUI();
    } else if (name == "againDoMission" || name == "nextMission") {
        showMissionInfoUI(data);
    } else if (name == "backMission") {
        if (type_ == DUNGEON_TYPE::DIFFCULT)
            return showChapterListUI(type_);
        refreshInfo();
        if (info_)
            info_->setVisible(false);
        removeLineUp();
        // Runs later as an event of its own, which rebuilds the map without the entry animation.
        after(0, [this] { dispatchEvent("newMissionOpen", {}); });
    } else if (name == "newMissionOpen" && map_) {
        map_->updateUI(false);
    } else if (name == "openMapUI") {
        showMissionMapUI(data);
    }
}

