/*
 * Takes the player to the screen of a feature or a stage, or shows a toast that says why it is
 * still locked. The public functions combine a few helpers: one checks the lock, the others push a
 * screen, send it an event or go back to the city. Data for a screen travels either as push
 * arguments or as an event registered with gTime under the screen's name. gotoSWWithPathId() sits
 * on top and picks one of these functions from a table row.
 */
#include "common/gotosw.h"

#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "rules/dungeon.h"
#include "rules/systems.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

using System = OPEN_SYSTEM_LEVEL_TYPE;

namespace {

constexpr const char* stageLockedText = "该地下城还没有解锁！";

// A locked feature causes a toast here, so callers put this on the left of && and stop there
// without a message of their own.
bool open(int system)
{
    if (isCanClickSystemByType(system))
        return true;
    sceneFun.toast(getClickTextByType(system));
    return false;
}

bool pushIfUnlocked(int system, std::string_view screen) { return open(system) && screens::push(screen); }

// Opens a screen and sends it an event. The event is delivered when the screen has been entered.
bool pushWithEvent(std::string_view screen, std::string_view event, const Value& data, const Value& arguments = {})
{
    gTime.registerEvent(event, screen, {}, data);
    return screens::push(screen, arguments);
}

// Finds the reason in steps. An unknown stage gives an empty text; if the player doesn't have the
// stage's map yet, the reason is that of the map; otherwise it names the current stage of the same
// type, which has to be cleared first. An empty text also results if there is no current stage.
std::string stageUnlockText(const Value& missionId)
{
    if (!cfg("mission", missionId).isRecord())
        return "";
    const Value map = cfg("chapterMap", dungeon::getMapIdByMissionId(missionId.id()));
    if (!sMissionMap.getItemByKey(map["id"].toText()).isRecord())
        return mapUnlockText(map);
    const auto next = dungeon::getCurrMissionIdByType(dungeon::getTypeByMissionId(missionId.id()));
    return next == 0 ? "" : format("先通关“%s”", cfg("mission", next)["name"].view());
}

bool checkStageUnlocked(const Value& missionId)
{
    // A stage is unlocked once the player's record has an entry for it. The entries are keyed by
    // text, hence the conversion of the id.
    if (sMission.getItemByKey(missionId.toText()).isRecord())
        return true;
    const std::string why = stageUnlockText(missionId);
    sceneFun.toast(why.empty() ? stageLockedText : format("%s\n%s", stageLockedText, why));
    return false;
}

// A map counts as unlocked when its first stage is. The map id travels in the event, the kind in
// the push arguments.
bool openMap(const Value& mapId, int kind)
{
    return checkStageUnlocked(cfg("chapterMap", mapId)["MissionId1"])
        && pushWithEvent("pveDungeonScene", "openMapUI", mapId, Value::record({{"kind", kind}}));
}

// Doesn't check any lock and shows no toast; a caller that needs this must call
// checkStageUnlocked() first.
bool guideTo(const Value& missionId, int kind)
{
    // The function in gFun may be unset. The empty value then fails the record check below, and
    // the result is false.
    const Value place = gFun.getMapDataByMissionId ? gFun.getMapDataByMissionId(missionId) : Value();
    if (!place.isRecord())
        return false;
    return screens::push("pveDungeonScene",
        Value::record({{"kind", kind}, {"guide", Value::list({place["chapterId"], place["mapId"], missionId})}}));
}

// Goes back through the open scenes and pushes nothing; the event tells the city which panel to
// open.
void backToCity(std::string_view event, const Value& data = {})
{
    gTime.registerEvent(event, "mainScene", {}, data);
    sceneFun.popToTheSceneByName("mainScene");
}

// Opens a stage for a player who is looking for an item. The screen after a victory then doesn't offer the next stage.
template <class Jump> void openAsItemSource(Jump jump, const Value& target)
{
    constexpr int source = 2;
    // The lambda holds references to the parameters, so it must have run by the time this function
    // returns.
    sceneFun.enterWithFromType(source, [&] { return jump(target); });
}

} // namespace

void gotoSWWithPathId(const Value& id)
{
    using Path = PathTypeEnum;
    // The meaning of `get_id` depends on `get_type`: it can be a stage, a map, a kind of arena
    // page, a mall page or the number of an activity. Some cases ignore it.
    const Value row = cfg("path", id), target = row["get_id"];
    const int number = static_cast<int>(target.id());
    switch (row["get_type"].integer()) {
    case Path::DUNGEON: openAsItemSource(gotoPveDungeonById, target); break;
    case Path::HERO_DUNGEON: openAsItemSource(gotoHeroPveDungeonById, target); break;
    case Path::DIFFCULT_DUNGION: openAsItemSource(gotoDifficultPveDungeonById, target); break;
    case Path::ARENA: goArena(number); break;
    case Path::SHOP: gotoMallById(number); break;
    case Path::ACTIVITY: gotoEveryDayActivity(); break;
    case Path::TASK: backToCity("openTaksUI"); break;
    case Path::TRIALS: gotoYuanZheng(); break;
    case Path::OTHER:
        // Here the target is a map, so its first stage stands for it. The lock is checked here
        // because gotoDungeonById() doesn't do it.
        if (const Value first = cfg("chapterMap", target)["MissionId1"]; checkStageUnlocked(first))
            gotoDungeonById(first);
        break;
    case Path::KAOGU: gotoArchaeology(); break;
    case Path::DRAGON_TOWER: gotodragonTower(); break;
    case Path::PRODUCE: gotoShouShiZhiZao(); break;
    case Path::DAILY_TASK: gotoDailytask(); break;
    case Path::HUAN_JING: gotoTopBarFunctionByType(TopBarFunctionType::HUAN_JING); break;
    case Path::GOBLIN_MALL: gotGoblinMallByid(1); break;
    case Path::WORLD_BOSS: gotoWorldBoss(); break;
    case Path::WONDERFUL_ACTIVITY:
        // Only the numbers 1 and 2 have a key; any other number opens nothing.
        if (number == 1 || number == 2)
            gotoActivityBy(number == 1 ? "XIANSHI_DAZHE" : "MEIR_ZHEKOU");
        break;
    default: break; // rows of other types have only a text
    }
}

std::string mapUnlockText(const Value& map)
{
    // Names the first required map that isn't cleared; id 0 means that no map is required. The
    // level text is what remains and isn't compared with the player's level. For example, with
    // `preMapId` 5 cleared, `preMapId2` 0 and `unLockLevel` 30, the result is "等级不够，30级开启".
    for (const char* before : {"preMapId", "preMapId2"})
        if (const Value first = map[before];
            first.id() != 0 && sMissionMap.getItemByKey(first.toText())["tongGuan"].integer() != 1)
            return format("通关%s地下城\"%s\"后解锁", dungeon::getDungeionTypeNameByMapId(first.id()),
                cfg("chapterMap", first)["name"].text());
    return format("等级不够，%d级开启", map["unLockLevel"].integer());
}

bool gotoYuanZheng() { return pushIfUnlocked(System::TRIALS, "shilianScene"); }

bool goArena(int kind)
{
    constexpr const char* events[] = {"autoOpenJunxu", "autoOpenReward", "comeForShop1"};
    // The range check protects the index below: kind 2 uses events[0] and kind 4 uses events[2].
    // Kind 1 needs no event.
    if (!open(System::ARENA) || kind < 1 || kind > 4)
        return false;
    if (kind == 1)
        return screens::push("pvpScene");
    return pushWithEvent("pvpScene", events[kind - 2], {});
}

bool gotoMallById(int id)
{
    // Ids from 1 to 6 are sent as the page. Any other id, such as 7, still opens the mall, but the
    // event carries an empty value.
    return open(System::MALL) && pushWithEvent("mallScene", "changePage", id >= 1 && id <= 6 ? Value(id) : Value());
}
bool gotoMallByType(int page) { return open(System::MALL) && pushWithEvent("mallScene", "changePage", page); }

bool pushMall(int page)
{
    // The page is passed in this global instead of an event, so it must be set before the push.
    // The lock of the mall isn't checked.
    QUICK_VIP = page;
    return screens::push("mallScene");
}

void gotoRecharge()
{
    // Clears a page that pushMall() may have left, so that the event alone names the page.
    QUICK_VIP = 0;
    const Node* scene = sceneFun.getCurScene();
    const bool inMall = scene && scene->name() == "mallScene";
    if (!inMall)
        screens::push("mallScene");
    // Registered in both cases, so a mall that is already in front changes its page without a
    // second one being pushed.
    gTime.registerEvent("changePage", "mallScene", {}, MALL_PAGE_TYPE::CHARGE);
}

bool gotoPveDungeonById(const Value& missionId)
{
    return checkStageUnlocked(missionId) && pushWithEvent("mission_info_scene", "openMissionUI", missionId);
}
bool gotoHeroPveDungeonById(const Value& missionId) { return gotoPveDungeonById(missionId); }
bool gotoDifficultPveDungeonById(const Value& missionId)
{
    // The remaining attempts come before the lock: with none left, the player sees this toast even
    // if the stage is locked too.
    if (gROLEDATA["DataBuff"]["ShuaBen"]["JingYingCount"].number() > 0)
        return gotoPveDungeonById(missionId);
    sceneFun.toast("该地下城没有挑战次数了！");
    return false;
}
bool gotoPveDungeonByMapId(const Value& mapId) { return openMap(mapId, DUNGEON_TYPE::NORMAL); }
bool gotoHeroPveDungeonByMapId(const Value& mapId) { return openMap(mapId, DUNGEON_TYPE::HERO); }
bool gotoDungeonById(const Value& missionId) { return guideTo(missionId, 0); }
bool gotoHeroDungeonById(const Value& missionId) { return guideTo(missionId, DUNGEON_TYPE::HERO); }

bool gotGoblinMallByMapid(const Value& mapId)
{
    // A map can match as the normal or as the hero map of a row, and the first such row wins.
    // Without a match, the goblin mall with id 1 opens.
    for (const Value& row : cfg("goblin_mall").items())
        if (row["dungeon_map_id"].id() == mapId.id() || row["hero_dungeon_map_id"].id() == mapId.id())
            return gotGoblinMallByid(row["id"]);
    return gotGoblinMallByid(1);
}
bool gotGoblinMallByid(const Value& id)
{
    return open(System::GOBLIN_MALL) && pushWithEvent("goblin_mall_scene", "openGoblinMall", id);
}

bool gotoActivityBy(std::string_view key)
{
    return open(System::ACTIVITY) && pushWithEvent("Activity_scene", "openActivity", key);
}
bool gotoRestaurantChen() { return pushIfUnlocked(System::RESTAURANT_CHEN, "Restaurant_scene"); }
bool gotoShouShiZhiZao() { return pushIfUnlocked(System::PRODUCE, "jewelScene"); }
bool gotodragonTower() { return pushIfUnlocked(System::DRAGON_TOWER, "dragonTemple"); }
bool gotoArchaeology() { return pushIfUnlocked(System::KAOGU, "archeaScene"); }
bool gotoFriend() { return pushIfUnlocked(System::FRIEND, "friendsScene"); }
bool gotoEveryDayActivity() { return pushIfUnlocked(System::EVERY_DAY_ACTIVITY, "Every_Day_Activity_scene"); }
bool gotoTuJian() { return pushIfUnlocked(System::TU_JIAN, "tujianScene"); }
bool gotoDianjinshou() { return pushIfUnlocked(System::DIAN_JIN_SHOU, "dianjinScene"); }
bool gotoAiRenXunBao() { return pushIfUnlocked(System::AIREN_XUNBAO, "Airenxunbao_scene"); }
bool gotoRankList() { return pushIfUnlocked(System::RANK_LIST, "rankScene"); }
// Shares both the lock and the screen of the rank list; only the event differs.
bool gotoReputation() { return open(System::RANK_LIST) && pushWithEvent("rankScene", "openReputation", {}); }

bool gotoWorldBoss() { return pushIfUnlocked(System::WORLD_BOSS, "worldBossScene"); }

// `panel` indexes the table below without a range check, so it must be from 0 to 9; 2, for
// example, checks ROEL_EVOLVE. Panel 0 has no lock of its own, and its table entry is just a
// filler.
bool gotoRoleGrowByUidAndType(const Value& uid, bool mainRole, int panel)
{
    // In the order of RoleGrowTypeEnum.
    constexpr int systems[] = {0, System::ROEL_UPSTAGE, System::ROEL_EVOLVE, System::ROLE_UP_LEVEL, System::ROEL_SKILL,
        System::ROLE_PASSIVE_SKILL, System::ROLE_TALENT, System::R0LE_GLYPHS, System::FUMO, System::CHANGE_CLOTHES};
    return (panel == 0 || open(systems[panel]))
        && screens::push("roleGrowScene", Value::record({{"uid", uid}, {"mainRole", mainRole}, {"panel", panel}}));
}

bool gotoChongsheng() { return open(System::REBIRTH) && screens::show("enchantEquip"); }

void gotoTopBarFunctionByType(int type)
{
    // Only HUAN_JING has a lock here; the other types go straight to the city.
    if (type != TopBarFunctionType::HUAN_JING || open(System::HUAN_JING))
        backToCity("openTopFunc", type);
}
void gotoDailytask()
{
    if (open(System::DAILY_TASK))
        backToCity("openDailyTask");
}
void gotoTwoDoor() { backToCity("openTwoDoor"); }
