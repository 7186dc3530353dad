/*
 * Registers one check per feature on the nodes from RefreshNodeTab(). Each reads the player's
 * data, config tables or server time; apart from refreshTask(), they give no dot while their
 * system is closed. Simple counters are described in a table instead of a function. The goblin
 * mall has no answer of its own: its condition adds a node for each shop and returns false, and
 * these nodes carry the dot.
 */
#include "common/glocal.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "progress/friends.h"
#include "progress/guild.h"
#include "progress/harvest.h"
#include "progress/task.h"
#include "refresh/refreshnode.h"
#include "rules/cells.h"
#include "rules/digging.h"
#include "rules/gameconfigdata.h"
#include "rules/shoprefresh.h"
#include "rules/systems.h"
#include "rules/trials.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/formulatools.h"
#include "tools/records.h"

// Conditions for the red dots on the buttons of tasks, game modes such as the arena, shops, the guild and friends. A
// red dot shows that the player can do something there.

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

Value buff(std::string_view field) { return gROLEDATA["DataBuff"][field]; }

bool refreshTask()
{
    for (const auto& [clueType, name] :
        {std::pair{gCon.TaskClueType_Trunk, "TrunkTask"}, {gCon.TaskClueType_Branch, "BranchTask"}})
        for (const Value& id : gTask.getCurLogicTaskInfo()[name].keysById())
            if (gTask.IsTaskFinish(clueType, id))
                return true;
    return false;
}

bool refreshDailyTask()
{
    // A run that is not finished counts if Star is set, or once its time has come: with Star 0 and
    // time 1000, the dot appears at server time 1000.
    if (isCanClickSystemByType(System::DAILY_TASK))
        for (const Value& run : DailyTaskDataList.items())
            if (run.isRecord() && run["finish"].integer() != 1
                && (run["Star"].integer() != 0 || run["time"].number() <= gTime.getServerTime()))
                return true;
    return false;
}

bool refreshFriends()
{
    if (!isCanClickSystemByType(System::FRIEND))
        return false;
    for (const auto& [peer, messages] : gNewChatData.fields())
        if (peer.toText() != gROLEDATA["UserID"].toText())
            return true;
    return !friends::parcels(friends::Parcel::Gift).empty() || !friends::parcels(friends::Parcel::Help).empty()
        || anyOf(friends::all(), friends::hasSentRequest);
}

bool refreshArena()
{
    // The limit can be a row with a value column or the bare number. With a limit of 10, 9 used
    // points give a dot and 10 do not; if the used points are null there is none.
    const Value used = buff("JingJiChang")["Points"], limit = cfg("commondata", "JingJiChangZhanDouMaxPoint");
    return isCanClickSystemByType(System::ARENA) && !used.isNull()
        && (limit.isRecord() ? limit["value"] : limit).number() > used.number();
}

// Returns whether the honour shop has got new goods since the player last opened it.
bool refreshArenaJunxu()
{
    if (!isCanClickSystemByType(System::ARENA))
        return false;
    const double lastRefresh = shoprefresh::lastRefresh(cfg("honormarket", 1), gTime.getServerTime());
    // Strictly less: a visit saved at the very moment of the refresh counts as seen.
    return gLocal.getRoleParam({"JunXuCheckTime"}).number() < lastRefresh;
}

bool isHaveCanBuyGoblinGoods(const Value& shopId)
{
    const Value row = cfg("goblin_mall", shopId);
    if (!row.isRecord() || !isCanClickSystemByType(System::GOBLIN_MALL))
        return false;
    const auto mission = row["unlock_mission_id"].id();
    if (mission != 0 && !gPLAYER.isMissionFinished(mission))
        return false;
    // A good is a bare id or a list that starts with the id. Prices are compared with evolve
    // stones, not gold.
    for (const Value& good : row["sale_goods_set"].items())
        if (const Value offer = cfg("goblin_goods", good.isList() ? good[0] : good);
            offer.isRecord() && offer["price"].number() <= gPLAYER.getEvolveStoneCount())
            return true;
    return false;
}

bool refreshHuanjing()
{
    // Two counts are kept, each with the same limit: with a limit of 3 and counts of 3 and 2, the
    // second still gives a dot.
    const Value used = buff("HuanJing")["TiaoZhanCount"];
    const double limit = gPLAYER.getVipValue()["dreamlandcount"].number();
    return isCanClickSystemByType(System::HUAN_JING) && !used.isNull()
        && (limit > cell(used, 1).number() || limit > cell(used, 2).number());
}

// While a harvest is running, returns whether it can be collected. Otherwise, returns whether there is enough stamina
// for a fight.
bool refreshTrials()
{
    const Value trials = buff("ShiLian");
    if (!isCanClickSystemByType(System::TRIALS))
        return false;
    if (trials["Type"].integer() != 0)
        return shiLianModule::checkShouGeTime();
    return trials["TiaoZhanCount"].number() >= trials::fightStamina;
}

bool refreshShopSet()
{
    for (const auto& [shop, system] : {std::pair{"LMSDShop", System::DRAGON_TOWER}, {"JunXu", System::ARENA},
             {"WuQiShop", System::KAOGU_SHOP}, {"heiShi", System::MALL}})
        if (isCanClickSystemByType(system) && hasFreeRefresh(shop))
            return true;
    return false;
}

bool refreshUnion()
{
    const Value record = sceneFun.getUnionData(), me = record["myData"];
    // A missing MeiRiDay reads as -1, which differs from a day number of 0 or more and so gives a
    // dot. The war reward matters only when today's number is already recorded.
    return isCanClickSystemByType(System::UNION) && buff("GongHui")["id"].id() != 0 && me.isRecord()
        && (me["MeiRiDay"].integer(-1) != gTime.getDayNum() || guild::canClaimWarReward(record));
}

bool refreshAch()
{
    // Finished but not collected: the same test by which AchievementItem::setItem() lights up an
    // entry.
    if (isOpenBySystemType(System::ACHIEVEMET))
        for (const Value& id : cfg("achievement").keysById())
            if (const Value state = getAchDataByKey(id);
                state["Finish"].integer() == 1 && state["LingQu"].integer() != 1)
                return true;
    return false;
}

bool refreshDigging()
{
    return isCanClickSystemByType(System::KAOGU) && digging::isChestFull(cfg("archaeologySurprise"), buff("KaoGu"));
}

// A feature whose button shows a red dot when one of the role's counters is at least `minimum`.
struct Counter {
    int node, system;
    const char *record, *field;
    double minimum;
};
constexpr Counter counters[] = {{MOD_PRODUCE, System::PRODUCE, "DaZao", "TotalDZCount", 1},
    {MOD_DRAGON_TOWER, System::DRAGON_TOWER, "LongMianShenDian", "TiaoZhanCount", 1}};

} // namespace

void addModeConditions()
{
    struct Condition {
        int node;
        bool (*check)();
    };
    // A node holds one condition, so a second entry for the same node would replace the first.
    for (const auto& [node, check] : {Condition{MOD_TASK, refreshTask}, {MOD_DAILYTASK, refreshDailyTask},
             {MOD_FRIENDS, refreshFriends}, {MOD_ARENA, refreshArena}, {MOD_ARENA_JUNXU, refreshArenaJunxu},
             {MOD_HUANJING, refreshHuanjing}, {MOD_YUAN_ZHENG, refreshTrials}, {MOD_SHOP_SET, refreshShopSet},
             {MOD_UNION, refreshUnion}, {MOD_ACHIEVEMENT, refreshAch}, {MOD_KAOGU, refreshDigging}})
        RefreshNodeTab(node).addRefreshFun(check);
    // The lambda keeps a reference to a table row. This works because the table has static
    // storage; a local table would be gone by the first check.
    for (const Counter& counter : counters)
        RefreshNodeTab(counter.node).addRefreshFun([&counter] {
            return isCanClickSystemByType(counter.system)
                && buff(counter.record)[counter.field].number() >= counter.minimum;
        });
    RefreshNodeTab(MOD_GOBLIN_MALL).addRefreshFun([] {
        RefreshNode& shops = RefreshNodeTab(MOD_GOBLIN_MALL);
        // Shops are added once and found again by id. Each node's lambda holds its own copy of the
        // id, as the loop variable is gone when it runs.
        if (isCanClickSystemByType(System::GOBLIN_MALL))
            for (const Value& shopId : cfg("goblin_mall").keysById())
                if (!shops.getChildByName(shopId.view()))
                    shops.addChild(make<RefreshNode>(shopId.view())).addRefreshFun([shopId] {
                        return isHaveCanBuyGoblinGoods(shopId);
                    });
        return false;
    });
}
