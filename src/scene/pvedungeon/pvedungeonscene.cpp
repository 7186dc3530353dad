#include "scene/pvedungeon/pvedungeonscene.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/dungeon.h"
#include "scene/common/new_get_reward_box.h"
#include "scene/pvedungeon/chapterlist.h"
#include "scene/pvedungeon/missioninfo.h"
#include "scene/pvedungeon/stagemap.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

Value runs() { return gROLEDATA.needRecord("DataBuff").needRecord("ShuaBen"); }

} // namespace

pveDungeonScene::pveDungeonScene(const Value& dungeonType)
    : baseScene("ui_pvedungeon/s_pvedungeon"), type_(static_cast<int>(dungeonType.integer(DUNGEON_TYPE::NORMAL)))
{
    setName("pveDungeonScene");
    const Value guided = dungeon_data.GuideMissionInfo;
    showChapterListUI(guided.isRecord() ? static_cast<int>(cfg("chapter", guided["chapterId"])["type"].integer()) : type_);
    if (guided.isRecord())
        showMissionMapUI(guided["mapId"]);
}

void pveDungeonScene::onEnter()
{
    baseScene::onEnter();
    showCampBg();
}

// --- its panels ---

void pveDungeonScene::showChapterListUI(int dungeonType)
{
    if (!chapters_) {
        chapterMainUI& made = add(make<chapterMainUI>(*this, dungeonType));
        made.setVisible(true);
        chapters_ = &made;
        return;
    }
    chapters_->updateUI();
    chapters_->setVisible(true);
}

void pveDungeonScene::hideChapterListUI()
{
    if (chapters_)
        chapters_->setVisible(false);
}

void pveDungeonScene::showMissionMapUI(const Value& mapId)
{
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
    if (!info_) {
        if (!missionId.id())
            return;
        info_ = &add(make<missionInfoUI>(*this, missionId), 2);
    } else {
        info_->updateUI(missionId);
    }
    info_->setVisible(true);
    info_->showScaleEffect(&info_->background());
}

void pveDungeonScene::hideMissionInfoUI()
{
    if (info_)
        info_->hideScaleEffect(&info_->background(), [self = info_] {
            if (self)
                self->setVisible(false);
        });
}

void pveDungeonScene::showEmbattleUI(const Value& missionId)
{
    if (lineUp_)
        lineUp_->remove();
    embattleUI& lineUp = add(make<embattleUI>(*this, EmbattleFor{.missionId = missionId}), 3);
    lineUp.setFramBgByType(dungeon::getTypeByMissionId(missionId.id()));
    lineUp.setVisible(true);
    lineUp_ = &lineUp;
}

void pveDungeonScene::hideEmbattleUI()
{
    if (lineUp_)
        lineUp_->remove();
    showMissionInfoUI();
}

void pveDungeonScene::refreshInfo()
{
    if (info_)
        info_->updateUI({});
}

// --- the server ---

void pveDungeonScene::sendShuaBenStart(const Value& missionId, double count)
{
    gNet.SendPack(Value::record({{"cmd", CLI_SHUA_BEN_START}, {"id", missionId}, {"count", count}}));
}

void pveDungeonScene::sendShuaBenEnd(bool buy) { gNet.SendPack(Value::record({{"cmd", CLI_SHUA_BEN_END}, {"buy", buy ? 1 : 0}})); }

void pveDungeonScene::update(double dt)
{
    baseScene::update(dt);
    if (gNet.pdata.isRecord())
        receive(gNet.pdata);
}

void pveDungeonScene::receive(const Value& packet)
{
    const bool done = good(packet);
    switch (packet["cmd"].integer()) {
    case CLI_SHUA_BEN_START: return done ? swept(packet) : void();
    case CLI_SHUA_BEN_END:
        if (done)
            runs().set("ShuaXinTime", 0);
        return refreshInfo();
    case CLI_FUBEN_BAOXIANG_LINGQU:
        if (!done)
            return;
        if (const Value mission = sMission.getItemByKey(packet["id"].shown()); mission.isRecord())
            mission.set("baoXiang", 1);
        return map_ ? map_->updateChest(packet["id"]) : void();
    case CLI_PVEDUNGEON_GETREWARD: return map_ ? map_->starsRewarded(done) : void();
    case CLI_MISSION_START: {
        const Weak<embattleUI> lineUp = lineUp_;
        if (lineUp && lineUp->receive(packet) && done)
            lineUp->remove();
        return;
    }
    default:
        if (!lineUp_ || !lineUp_->receive(packet))
            AnalyPack(packet);
    }
}

void pveDungeonScene::swept(const Value& reply)
{
    runs().set("ShuaXinTime", 0);
    runs().add("ShuaXinCount", -reply["count"].number());
    if (const Value mission = sMission.getItemByKey(reply["id"].shown()); mission.isRecord())
        mission.add("count", reply["count"].number());
    refreshInfo();
    NewGetPropsUI::open(reply["props"]);
    sendShuaBenEnd(false);
}

// --- what battles and purchases tell ---

void pveDungeonScene::dispatchEvent(std::string_view name, const Value& data)
{
    if (name == "dungenonTimeAdd") {
        refreshInfo();
        if (map_)
            map_->updateCount();
    } else if (name == "againDoMission" || name == "nextMission") {
        showMissionInfoUI(data);
    } else if (name == "backMission") {
        if (type_ == DUNGEON_TYPE::DIFFCULT)
            return showChapterListUI(type_);
        refreshInfo();
        if (info_)
            info_->setVisible(false);
        if (lineUp_)
            lineUp_->remove();
        after(0, [this] { dispatchEvent("newMissionOpen", {}); });
    } else if (name == "newMissionOpen") {
        if (map_)
            map_->updateUI(false);
    } else if (name == "openMapUI") {
        showMissionMapUI(data);
    } else if (name == "dungenonBossMissionCountAdd" && info_) {
        info_->updateUI(data);
    }
}

void pveDungeonScene::DirectionChange(int)
{
    if (chapters_)
        chapters_->DirectionChange();
}
