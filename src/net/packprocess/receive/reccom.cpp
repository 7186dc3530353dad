/*
 * Keeps the player's stored data in step with packets from the server. recComAnalyPack() ties a
 * handler to each command, and a handler writes the packet's values into RoleData, DataBuff or one
 * of the item, hero and mission stores. Plain totals share one handler driven by the `counters`
 * table, while changes with side effects have their own functions. A handler first stores the new
 * values and then raises an event, queues an announcement or refreshes a display, so that whoever
 * reacts finds the new state.
 */
#include "net/packprocess/receive/receivemodules.h"

#include "common/copyfields.h"
#include "common/gfun.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "progress/task.h"
#include "refresh/refreshnode.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "timeupdate/timeupdate.h"

// Packet handlers for data that can change on any screen. The server sends most of these packets without a request.

namespace {

// Both records are looked up on each call, so a handler writes into whatever gROLEDATA holds at
// that moment.
Value role() { return gROLEDATA.ensureRecord("RoleData"); }
Value buff() { return gROLEDATA.ensureRecord("DataBuff"); }

// A packet whose `num` is the new total of a currency or counter, and the field that stores it.
struct Counter {
    Command command;
    bool inRoleData; // true: the field is in RoleData; false: in DataBuff
    const char* record; // the record within DataBuff that has the field; null: DataBuff itself
    const char* field;
};

// A new plain total needs only a line here. With CLI_CHANGE_XINDE and a `num` of 40,
// DataBuff.DaZao.XinDe becomes 40.
constexpr Counter counters[] = {{CLI_CHANGE_GOLD, true, nullptr, "Gold"},
    {CLI_CHANGE_FEN_CHEN, true, nullptr, "FenChen"}, {CLI_ADD_RONGYU, true, nullptr, "RongYu"},
    {CLI_CHANGE_ZHIHUIJINGHUA, true, nullptr, "ZhiHuiJingHua"}, {CLI_CHANGE_SHENGWANG, true, nullptr, "ShengWang"},
    {CLI_CHANGE_GQJIFEN, true, nullptr, "GQJiFen"}, {CLI_CHANGE_LONGBI, false, nullptr, "LongBi"},
    {CLI_CHANGE_JINHUASHI, false, nullptr, "JinHuaShi"}, {CLI_CHANGE_XINDE, false, "DaZao", "XinDe"}};

void setCounter(const Counter& counter, const Value& packet)
{
    // `record` counts only when `inRoleData` is false; an entry for RoleData ignores it.
    const Value record = counter.inRoleData ? role() : counter.record ? buff().ensureRecord(counter.record) : buff();
    copyFields(packet, record, {{"num", counter.field}});
}

// Addresses the event to the scene that is current now. Without a current scene, the target name
// is empty.
void sendToScene(std::string_view event, const Value& data = {})
{
    const Node* scene = gFun.scene->getCurScene();
    gTime.registerEvent(event, scene ? scene->name() : "", {}, data);
}

void addExp(const Value& packet)
{
    // A packet with a uid updates only that uid's level and experience. The level-up steps below
    // are for packets without one.
    if (packet.has("uid"))
        return gPLAYER.setRoleLev(packet["lev"], packet["num"], packet["uid"]);
    // Must be read before setRoleLev(), or the comparison below would never see a change.
    const auto before = gPLAYER.getRoleLevel();
    gPLAYER.setRoleLev(packet["lev"], packet["num"]);
    copyFields(packet, buff(), {"HuanJing"});
    // Going from level 29 to 30 continues below; gaining experience within level 30 ends here.
    if (gPLAYER.getRoleLevel() == before)
        return;
    dungeon::tryOpenDungeons();
    gTask.updateCurTask(); // some tasks become available at a certain level
    gFun.sdk->saveLvUpData();
}

void addRole(const Value& packet)
{
    const Value data = packet["data"];
    if (!data.isRecord())
        return;
    // Type 1 goes to sMercenaryData and type 2 to LifeList, both keyed by the uid as text. Other
    // types are dropped.
    enum { Hero = 1, Creature = 2 };
    const auto type = packet["type"].integer();
    if (type == Hero || type == Creature)
        (type == Hero ? sMercenaryData : LifeList).insertItemForKey(data["uid"].toText(), data);
}

void changeItems(const Value& packet)
{
    // `count` is a signed change, not a total: 5 adds five items, -3 removes three, and 0 does
    // nothing. Removal needs only the uid, but adding also passes the item's id.
    const double count = packet["count"].number();
    if (count > 0)
        sProps.AddPropsByUid(packet["uid"], packet["id"], count);
    else if (count < 0)
        sProps.SubPropsByUid(packet["uid"], -count);
}

void changeSummonBooks(const Value& packet)
{
    // The packet's `quality` starts at 1, the list's indexes at 0.
    const Value slot = buff()["ZhaoHuanShu"][packet["quality"].integer() - 1];
    // A quality that has no slot is ignored, and no slot is created for it.
    if (!slot.isList())
        return;
    slot.set(0, packet["num"]);
    slot.set(1, packet["count"]);
}

void changeVip(const Value& packet)
{
    // The packet's names are in lower case and the record's are not, so each pair is spelled out.
    // ChongZhiBuff lies beside Vip in DataBuff and needs its own copy.
    copyFields(packet, buff().ensureRecord("Vip"), {{"exp", "Exp"}, {"lev", "Lev"}, {"moneyexp", "MoneyExp"}});
    copyFields(packet, buff(), {"ChongZhiBuff"});
    gFun.vip->refresh();
}

void changeFragments(const Value& packet)
{
    // The default of -1 keeps a packet without a type from counting as type 0. It ends in the last
    // branch, which updates KaoGu.
    const auto type = packet["type"].integer(-1);
    if (type == 0)
        copyFields(packet, buff(), {{"num", "KaoGuSuiPian"}});
    else if (type == 1)
        copyFields(packet, buff(), {{"num", "ShengWuSuiPian"}});
    else
        // `LastTime` is the time from which the wait for the next free attempt at digging is counted.
        copyFields(packet, buff().ensureRecord("KaoGu"), {{"num", "Count"}, {"time", "LastTime"}});
}

void buyRuns(const Value& packet)
{
    if (!isSuccess(packet))
        return;
    copyFields(packet, buff().ensureRecord("ShuaBen"), {"ShuaXinCount", "VipBuyCount"});
    sendToScene("dungenonTimeAdd");
}

void buyBossRuns(const Value& packet)
{
    // The mission must already be stored. For an unknown one, nothing is created and no event is
    // raised.
    const Value mission = sMission.getItemByKey(packet["missionId"].toText());
    if (!isSuccess(packet) || !mission.isRecord())
        return;
    copyFields(packet, mission, {"count", {"vipBuyCount", "VipBuyBossCount"}});
    sendToScene("dungenonBossMissionCountAdd", packet["missionId"]);
}

void changeOutfit(const Value& packet)
{
    if (!packet.has("pos"))
        return;
    const Value outfits = role().ensureRecord("HuanHua");
    // `Rarity` maps each outfit's position, as text, to the time from the packet, while `Select`
    // holds the one position in use.
    outfits.ensureRecord("Rarity").set(packet["pos"].toText(), packet["time"]);
    outfits.set("Select", packet["pos"]);
    gFun.scene->setChangeClothes(true);
}

void finishAchievement(const Value& packet)
{
    constexpr int unannounced = 5103007;
    // Only an achievement that is already stored is marked. One that is not stored can still be
    // queued for announcement below.
    if (const Value achievement = buff()["ChengJiu"][packet["id"].toText()]; achievement.isRecord()) {
        achievement.set("Finish", 1);
        achievement.set("time", gTime.getServerTime());
    }
    // The excluded achievement is marked as finished like the others; it is only kept out of the
    // queue.
    if (packet["id"].integer() != unannounced)
        gChengJiuFinshList.push(packet["id"]);
}

void finishStoryTask(const Value& packet)
{
    if (!isSuccess(packet) || packet["taskId"].id() == 0) // 0: the packet reports a tutorial battle, not a task
        return;
    const Value tasks = role().ensureRecord("CurTaskInfo");
    // Both records exist after this line, whichever one receives the task. Type 1 is stored in the
    // trunk and every other type in the branch: task 205 of type 2 becomes BranchTask["205"] = 1.
    const Value trunk = tasks.ensureRecord("TrunkTask"), branch = tasks.ensureRecord("BranchTask");
    (packet["taskType"].integer() == 1 ? trunk : branch).set(packet["taskId"].toText(), 1);
}

// --- red packets ---

void announceRedPacket(const Value& packet)
{
    // New players and players who have not yet joined the main scene get neither the event nor the
    // two messages.
    if (!gFun.scene->isJoinedMainScene() || gPLAYER.isNewBie())
        return;
    gTime.registerEvent("hongbaoComing", "mainScene", {}, packet);
    constexpr int announcedApart = 48;
    // The same id is a key in two tables: "object" gives the name and "red" gives the RedType.
    const std::string item = cfg("object", packet["id"])["name"].toText();
    gGuangBoList.push(Value::record({{"cmd", CLI_SYSTEM_GUANGBO},
        {"type", cfg("red", packet["id"])["RedType"].integer() == announcedApart ? 113 : 112},
        {"QualityLv", packet["QualityLv"]}, {"name", packet["Name"]}, {"objeName", item}}));
    // The chat line is built here in the form of a public chat packet and passed to SendToThis(),
    // not to SendPack().
    gNet.SendToThis(Value::record({{"cmd", CLI_CHAT_PUBLIC}, {"QualityLv", packet["QualityLv"]},
        {"RoleName", packet["Name"]}, {"result", 0}, {"type", 3},
        {"mess", "6/" + packet["Name"].toText() + "  发放了一个" + item + "，大家快去抢吧/"}}));
}

} // namespace

void recComAnalyPack()
{
    // The handlers keep a reference to their entry. That works because `counters` has static
    // storage and outlives this call.
    for (const Counter& counter : counters)
        onReceive(counter.command, [&counter](const Value& packet) { setCounter(counter, packet); });
    onReceive(CLI_CHANGE_GOBLIN,
        [](const Value& p) { buff().ensureRecord("Goblin").set(p["key"].toText(), p["num"]); });
    // Without a time in the packet, the clock is synchronised to its own current value and not to
    // 0.
    onReceive(CLI_SERVERTIME_UPDATE,
        [](const Value& p) { gTime.synchronise(p["time"].number(gTime.getServerTime())); });
    onReceive(CLI_CHANGE_KEJIN, [](const Value& p) {
        if (isSuccess(p)) {
            copyFields(p, role(), {{"num", "KeJin"}});
            // `num` is the new balance, while `changeNum` is passed on for the effect.
            gPLAYER.consumeEffect(p["changeNum"]);
        }
    });
    onReceive(CLI_ADD_EXP, addExp);
    onReceive(CLI_ADD_ROLE, addRole);
    onReceive(CLI_CHANGE_ITEMS, changeItems);
    onReceive(CLI_CHANGE_ZHAOHUANSHU, changeSummonBooks);
    onReceive(CLI_CHANGE_VIP_EXP, changeVip);
    onReceive(CLI_CHANGE_SUIPIAN, changeFragments);
    onReceive(CLI_CHANGE_TILI, [](const Value& p) {
        copyFields(p, buff().ensureRecord("ShiLian"), {{"num", "TiaoZhanCount"}, {"time", "LastTime"}});
    });
    onReceive(CLI_CHANGE_FUBEN_SHUAXIN_COUNT, [](const Value& p) {
        // Raises the same event as buyRuns(), but the packet names the count `num` and also brings
        // a time.
        copyFields(p, buff().ensureRecord("ShuaBen"), {{"num", "ShuaXinCount"}, {"time", "ShuaXinCountTime"}});
        sendToScene("dungenonTimeAdd");
    });
    onReceive(CLI_BUY_SHUABEN, buyRuns);
    onReceive(CLI_BUY_BOSS_COUNT, buyBossRuns);
    onReceive(CLI_DIAN_JIN_SHOU, [](const Value& p) {
        if (isSuccess(p))
            copyFields(p, buff().ensureRecord("DianJinShou"), {"count", "LastTime"});
    });
    onReceive(CLI_HUANHUA_CHANGE, changeOutfit);
    onReceive(CLI_CHENGJIU_UPDATE, [](const Value& p) {
        // Replaces the whole entry, unlike finishAchievement(), which sets two fields of it. Ids
        // that are not stored yet are ignored.
        if (const Value all = buff()["ChengJiu"]; all.has(p["id"].toText()))
            all.set(p["id"].toText(), p["data"]);
    });
    onReceive(CLI_CHENGJIU_FINISH, finishAchievement);
    onReceive(CLI_TASK_JUQING_OK, finishStoryTask);
    onReceive(CLI_CHANGE_JJC_EXP, [](const Value& p) { copyFields(p, role(), {"JieWei", "JieWeiExp"}); });
    onReceive(CLI_SYSTEM_GUANGBO, [](const Value& p) { gGuangBoList.push(p); });
    onReceive(CLI_HONG_BAO_TONGZHI, announceRedPacket);
    onReceive(CLI_HONG_BAO_END, [](const Value& p) {
        // The same condition as in announceRedPacket().
        if (gFun.scene->isJoinedMainScene() && !gPLAYER.isNewBie())
            gTime.registerEvent("hongbaoEnd", "mainScene", {}, p["Flag"]);
    });
}
