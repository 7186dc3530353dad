/*
 * Stores the progress of several game modes, each in its own record within DataBuff. Replies
 * either bring single fields, which are copied into the mode's record, or the whole record, which
 * takes the place of the stored one. Each mode has its own registration function, and they share
 * the helpers for the clock, for spending and for the temple's record.
 */
#include "net/packprocess/receive/receivemodules.h"

#include "common/copyfields.h"
#include "common/userdata.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "rules/commands.h"
#include "timeupdate/timeupdate.h"

// Packet handlers for trials, the dreamland, the dragon temple, the dig site and the world boss.

namespace {

Value buff() { return gROLEDATA.ensureRecord("DataBuff"); }
// trials() and temple() look their record up again on each call, so they still return the current
// one after a reply has replaced it.
Value trials() { return buff().ensureRecord("ShiLian"); }
Value temple() { return buff().ensureRecord("LongMianShenDian"); }

void storeServerTime(const Value& packet)
{
    // The field is optional. Without this check, a reply that lacks it would set the clock from a
    // missing value.
    if (packet.has("ServerTime"))
        gTime.synchronise(packet["ServerTime"].number());
}

// The reply's names are easy to confuse: `ShengYuKeJin` is the balance that is left, which
// RoleData stores as `KeJin`, while the reply's own `KeJin` is the amount for the statistics. With
// 900 and 50, the role keeps 900 and the statistics get 50.
void spend(const Value& reply, std::string_view what)
{
    copyFields(reply, gROLEDATA.ensureRecord("RoleData"), {{"ShengYuKeJin", "KeJin"}});
    gPLAYER.dataEyeKejinStatistics(what, reply["KeJin"]);
}

void storeTemple(const Value& reply) { copyFields(reply, buff(), {{"LMSD", "LongMianShenDian"}}); }

void templeReset(const Value& reply)
{
    if (!isSuccess(reply))
        return;
    storeTemple(reply);
    // Must follow storeTemple(), which replaces the record; a list emptied earlier would be lost
    // with the old one. gPLAYER holds buffs for the temple separately, so they are emptied as
    // well.
    temple().set("SkillBuff", Value::list());
    gPLAYER.setDTEmbattleBuff(Value::list());
}

} // namespace

void recShiLianAnalyPack()
{
    onReceive(CLI_SHILIAN_START, [](const Value& reply) {
        copyFields(reply, trials(), {"MissionId", "Type", "id", "NanDu", "Time", "TiaoZhanCount", "LastTime"});
        storeServerTime(reply);
    });
    onReceive(CLI_SHILIAN_END, [](const Value& reply) {
        // A successful end replaces the whole trial record. A refusal is only logged, and the
        // trial stays as it was.
        if (isSuccess(reply))
            copyFields(reply, buff(), {"ShiLian"});
        else
            logError("the server has refused to end the trial: result %s", reply["result"].toText());
    });
    onReceive(CLI_SHILIAN_JIASU, [](const Value& reply) {
        copyFields(reply, trials(), {"Time"});
        // The clock is synchronised along with the new `Time`, as at the start of a trial.
        storeServerTime(reply);
        spend(reply, "远征加速收割");
    });
    onReceive(CLI_SHILIAN_BUY, [](const Value& reply) {
        copyFields(reply, trials(), {"TiaoZhanCount", "BuyTiaoZhanCount"});
        spend(reply, "远征体力购买");
    });
}

void recHuanJingAnalyPack()
{
    // A refresh replaces the whole dreamland record, while a fight below updates only its count of
    // attempts.
    onReceive(CLI_HUANJING_SHUAXIN, [](const Value& reply) { copyFields(reply, buff(), {"HuanJing"}); });
    onReceive(CLI_HUANJING_ZHANDOU,
        [](const Value& reply) { copyFields(reply, buff().ensureRecord("HuanJing"), {"TiaoZhanCount"}); });
}

void recDragonTemple()
{
    onReceive(CLI_LMSD_START, [](const Value& reply) {
        // Only `flag` is stored under another name; the two counts keep theirs.
        copyFields(reply, temple(), {{"flag", "ZhanDouFlag"}, "TiaoZhanCount", "TiaoZhanBuyCount"});
    });
    onReceive(CLI_LMSD_END, [](const Value& reply) {
        if (isSuccess(reply))
            storeTemple(reply);
    });
    onReceive(CLI_LMSD_CHONG_ZHI, templeReset);
    onReceive(CLI_LMSD_SAODANG_START,
        [](const Value& reply) { copyFields(reply, temple(), {{"time", "SaoDangTime"}}); });
    onReceive(CLI_LMSD_SAODANG_END, storeTemple);
}

void recArchaeologyPack()
{
    // These replies all carry the complete KaoGu record, so one handler serves them all. If the
    // record is absent, the stored one is kept.
    for (const Command command : {CLI_KAOGU_ENTER, CLI_BUY_KAOGU_COUNT, CLI_QIYU_CHECK, CLI_QIYU_ZHANDOU,
             CLI_QIYU_ZHANDOU_CHONGZHI, CLI_QIYU_BAOXIANG1, CLI_QIYU_BAOXIANG2, CLI_QIYU_BUY_ITEM})
        onReceive(command, [](const Value& reply) {
            if (isSuccess(reply) && reply["KaoGu"].isRecord())
                buff().set("KaoGu", reply["KaoGu"]);
        });
}

void recWorldBossPack()
{
    onReceive(CLI_WORLDBOSS_DIE, [](const Value& packet) {
        // The time of death is noted in DataBuff whatever scene is shown, while the event is
        // addressed to the boss's scene alone. Both times come from the synchronised clock, not
        // from the packet.
        buff().ensureRecord("WorldBoss").set("fell", gTime.getServerTime());
        gTime.registerEvent("worldBossDie", "worldBossScene", {},
            Value::record({{"id", packet["id"]}, {"time", gTime.getServerTime()},
                {"killer", packet["KillerPlayerId"]}}));
    });
}
