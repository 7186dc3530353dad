/*
 * Writes the server's replies about activities into the client's copies of that data: mainly the
 * role's `DataBuff` record, `gActivityDataList` and the sign-in calendar `sMonthSign`.
 * recActivePack() registers everything once; after that, each reply reaches its handler through
 * analyPack(). Replies that differ only in a field or label are driven by tables, the others have
 * their own function or lambda.
 */
#include "net/packprocess/receive/receivemodules.h"

#include "common/copyfields.h"
#include "common/gfun.h"
#include "common/userdata.h"
#include "data/activity_data_process.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "rules/activities.h"
#include "rules/commands.h"
#include "rules/signin.h"

// Packet handlers for activities. Those that are set with onSuccess() ignore packets that report a failure.

namespace {

using Keys = ACTIVITY_DATA_KEY;

Value buff() { return gROLEDATA.ensureRecord("DataBuff"); }

// Marks the reward `id` as claimed.
void mark(const Value& claims, const Value& id) { claims.set(id.toText(), 1); }

// Marks the reward of a goal as claimed. If several sets of goals share the command, the reply's `type` is the `kind`
// of the right one. For any other `type`, the last of these sets is used, but CLI_HUODONG_MRCZZKLINGQU then marks
// nothing.
void markGoalClaimed(Command command, const Value& reply)
{
    // -1 stands for a missing or non-numeric type.
    const auto type = reply["type"].integer(-1);
    const activities::GoalSet* found = nullptr;
    // A set replaces the previous candidate until one has the right kind. If the sets of a command
    // have the kinds 1, 2 and 3, type 2 stops at the second set, while type 9 ends with the third.
    for (const activities::GoalSet& set : activities::goalSets)
        if (set.claim == command && !(found && found->kind == type))
            found = &set;
    if (found->kind != type && command == CLI_HUODONG_MRCZZKLINGQU)
        return;
    mark(activities::ensureClaimedGoals(gROLEDATA, found->key), reply["id"]);
    // Counts the claims, because some rewards are limited.
    gActivityDataList.ensureRecord(found->key).add(reply["id"].toText(), 1);
}

struct RecordReply {
    Command command;
    const char* field;
};
// The registered handlers keep references to these entries, so the table needs static storage. The
// same holds for `purchases`.
constexpr RecordReply recordReplies[] = {{CLI_MEIRI_ZHEKOU_LOAD, "MeiRiZheKou"}, {CLI_MEIRI_JIHUA_LOAD, "MeiRiJiHua"},
    {CLI_MEIRI_XIANSHI_LOAD, "MeiRiXianShi"}, {CLI_LOAD_CZBD_RECODE, "CZBDRecode"}, {CLI_LEIJI_DENGLU_LOAD, "LeiJiDengLu"},
    {CLI_LEIJI_CHONGZHI_LOAD, "MeiRiChongZhi"}, {CLI_MEIRI_XIANSHI_LOAD_GUOQING, "GuoQingXianShi"}};

// `record` is the field of `DataBuff` that contains the offers. An empty `label` means that the
// purchase is not reported to the statistics.
struct Purchase {
    Command command;
    const char *record, *label;
};
constexpr Purchase purchases[] = {{CLI_MEIRI_ZHEKOU_BUY, "MeiRiZheKou", "每日折扣"},
    {CLI_MEIRI_XIANSHI_BUY, "MeiRiXianShi", "限时打折"}, {CLI_MEIRI_XIANSHI_BUY_GUOQING, "GuoQingXianShi", ""}};

// Lowers the remaining count of the offer, for example from 3 to 2. If the offer's list has not
// been loaded, there is no entry to change, but the purchase is still reported.
void countPurchase(const Purchase& purchase, const Value& reply)
{
    if (const Value entry = buff()[purchase.record]["List"][reply["id"].toText()]; entry.isRecord())
        entry.add("BuyCount", -1);
    if (*purchase.label)
        gPLAYER.dataEyeKejinStatistics(purchase.label, reply["KeJin"]);
}

void storeCounters(const Value& reply)
{
    copyFields(reply, buff(), {"ActivityRecode"});
    // Without `data`, a record with a single zero counter is stored, so the entry is a record and
    // not null.
    gActivityDataList.set(reply["id"].toText(), reply["data"].isNull() ? Value::record({{"0", 0}}) : reply["data"]);
}

// Marks a day of the sign-in calendar as signed, or the bonus of a week as claimed. `awardIndex` is the day from 1, or
// 100 plus the week's number.
void markSignInDay(const Value& reply)
{
    // Day 5 becomes index 4 of `dayActiveData`. An `awardIndex` of 102 is above the offset of 100,
    // so it becomes index 102 - 1 - 100 = 1 of `dayExtrData`.
    const auto day = reply["awardIndex"].integer();
    const bool week = day > signIn::bonusOffset;
    if (const Value cells = sMonthSign.value()[week ? "dayExtrData" : "dayActiveData"]; cells.isList())
        cells.set(static_cast<std::size_t>(day - 1 - (week ? signIn::bonusOffset : 0)), signIn::Signed);
}

// A failure still counts as handled, because the wrapper itself is registered and analyPack()
// returns true for it.
void onSuccess(Command command, ReceiveHandler handler)
{
    onReceive(command, [handler = std::move(handler)](const Value& reply) {
        if (isSuccess(reply))
            handler(reply);
    });
}

} // namespace

void recActivePack()
{
    // Several goal sets can share a command, but claimCommands() must list it only once, since a
    // second registration throws. The command is captured because the handler receives nothing but
    // the reply.
    for (const Command command : activities::claimCommands())
        onSuccess(command, [command](const Value& reply) { markGoalClaimed(command, reply); });
    for (const RecordReply& entry : recordReplies)
        onSuccess(entry.command, [&entry](const Value& reply) { copyFields(reply, buff(), {entry.field}); });
    for (const Purchase& purchase : purchases)
        onSuccess(purchase.command, [&purchase](const Value& reply) { countPurchase(purchase, reply); });

    onSuccess(CLI_QUAN_MIN_JING_JI_LOAD,
        [](const Value& reply) { gActivityDataList.set(Keys::ALL_ATHLETICS, reply["data"]); });
    onSuccess(CLI_CHONG_CHONG_CHONG_LOAD,
        [](const Value& reply) { gActivityDataList.set(Keys::OPEN_SEVER_CHONG, reply["data"]); });
    onSuccess(CLI_HUODONG_RECODE_LOAD, storeCounters);

    onSuccess(CLI_BAOXIAN_BUY, [](const Value& reply) {
        buff().ensureRecord("BaoXian").set("Buy", 1);
        gPLAYER.dataEyeKejinStatistics("地精保险购买", reply["KeJin"]);
    });
    // Registered without the check for success, so the number is taken from every reply to this
    // command.
    onReceive(CLI_QUAN_MING_KUANG_HUAN, [](const Value& reply) { gFun.activity->setBuyInsuranceNum(reply["num"]); });

    onSuccess(CLI_CHENG_ZHANG_BAO_DIAN_LINGQU, [](const Value& reply) {
        buff().ensureList("ChengZhangBaoDian").push(reply["id"]);
        copyFields(reply, buff(), {"CZBDRecode"});
    });
    onSuccess(CLI_GET_SECONDDAY_REWARD, [](const Value&) { buff().set("tianjianghaoli", 1); });
    onSuccess(CLI_GET_SAVENDAY_AWARD,
        [](const Value& reply) { copyFields(reply, buff().ensureRecord("QiDay"), {"lastGetTime", "awardIndex"}); });
    for (const Command meal : {CLI_TILI_LINGQU, CLI_TILI_LINGQU_EXT})
        onSuccess(meal, [](const Value& reply) { copyFields(reply, buff(), {"TiLi"}); });
    onSuccess(CLI_GET_MONTHSIGN_AWARD, markSignInDay);
    // The fields have to be copied before `sMonthSign` is built from them. markSignInDay() then
    // changes the cells of this list.
    onSuccess(CLI_LOAD_MONTHSIGN_INFO, [](const Value& reply) {
        copyFields(reply, buff().ensureRecord("QianDao"), {"lun", "dayActiveTime", "dayActiveData", "dayExtrData"});
        sMonthSign = ServerList(buff()["QianDao"]);
    });
    // Claims are nested by activity and then by item, so equal item ids in two activities do not
    // collide.
    onSuccess(CLI_LOOP_ACTIVE_GET, [](const Value& reply) {
        mark(buff().ensureRecord("loopActivity").ensureRecord(reply["activityId"].toText()), reply["itemId"]);
    });

    using namespace activity_data_process;
    // The first and third of these functions also receive packets that report a failure and have
    // to deal with them on their own.
    onReceive(CLI_ACTIVITY_UPDATE, receiveConfigData);
    onSuccess(CLI_LOAD_LOOP_ACTIVE_MAIN, receiveLoopMainData);
    onReceive(CLI_LOAD_LOOP_ACTIVE_SCRIPT, receiveLoopData);
}
