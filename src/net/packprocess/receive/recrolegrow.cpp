/*
 * Writes the results of upgrades back into the record of the role concerned. Handlers for the main
 * role write to RoleData directly, and those for heroes go through copyToRole(), which finds the
 * record by the id in the reply. The enchantment handlers instead work on the record that the
 * reply carries in `tempData`. Refused upgrades leave the records unchanged.
 */
#include "net/packprocess/receive/receivemodules.h"

#include "common/copyfields.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "rules/commands.h"
#include "timeupdate/timeupdate.h"

// Packet handlers for the growth of the main role and the heroes. The main role's uid is "".

namespace {

// Returns the record of the main role or a hero, or a missing value if the player doesn't have this hero.
Value findRoleRecord(const Value& uid)
{
    return uid == "" ? gROLEDATA["RoleData"] : sMercenaryData.getItemByKey(uid);
}

// `uid` is the name of the reply's field that holds the id, not the id itself, because some
// replies call it "uid" and others "mercenaryUID".
void copyToRole(const Value& reply, const char* uid, std::initializer_list<FieldCopy> fields)
{
    // A reply about a hero that the player doesn't have is dropped, and no record is created.
    if (const Value record = findRoleRecord(reply[uid]); record.isRecord())
        copyFields(reply, record, fields);
}

void outfitBought(const Value& reply)
{
    if (!isSuccess(reply) || !reply.has("Rarity"))
        return;
    // The purchase only adds the outfit to those owned; `Select`, the outfit in use, stays as it
    // is.
    gROLEDATA.ensureRecord("RoleData").ensureRecord("HuanHua").ensureRecord("Rarity")
        .set(reply["Rarity"].toText(), reply["time"]);
    constexpr int paidOutfit = 3;
    // Only this one outfit is reported to the statistics, with its cost from the configuration.
    if (reply["Rarity"].integer() == paidOutfit)
        gPLAYER.dataEyeKejinStatistics("主角皮肤幻化", cfg("huanhua", paidOutfit)["cost"]);
}

void enchanted(const Value& reply)
{
    const Value role = reply["tempData"], slots = role["FuMo"];
    // Positions start at 1 and list indexes at 0, so position 2 with outid 71 sets slots[1] to 71.
    if (isSuccess(reply) && slots.isList() && reply.has("outid"))
        slots.set(reply["pos"].integer() - 1, reply["outid"]);
}

} // namespace

void recRoleGrowAnalyPack()
{
    for (const auto& [command, field] :
        {std::pair{CLI_MAINROLE_UPLEVEL_SKILL, "StudiedSkill"}, {CLI_MAINROLE_STUDY_TALENT, "StudiedTalent"}})
        onReceive(command, [field](const Value& reply) {
            // `field` points to a string literal, so the lambda's copy stays valid after the
            // loop's list is gone.
            if (isSuccess(reply))
                copyFields(reply, gROLEDATA.ensureRecord("RoleData"), {field});
        });
    for (const auto& [command, field] :
        {std::pair{CLI_MERCENARY_UPLEVEL_SKILL, "StudiedSkill"}, {CLI_MERCENARY_STUDY_TALENT, "StudiedTalent"}})
        onReceive(command, [field](const Value& reply) {
            if (isSuccess(reply))
                copyToRole(reply, "uid", {field});
        });
    onReceive(CLI_BUY_SKILLPOINTS, [](const Value& reply) {
        if (!isSuccess(reply))
            return;
        const Value role = gROLEDATA.ensureRecord("RoleData");
        copyFields(reply, role, {"SkillPointBuyCount", "SkillPoints"});
        // The time comes from the synchronised clock, not from the reply.
        role.set("SkillPointsTime", gTime.getServerTime());
    });
    onReceive(CLI_FUMO_INSTALL, [](const Value& reply) {
        if (isSuccess(reply) && reply["tempData"].isRecord())
            copyFields(reply, reply["tempData"], {{"pos", "FuMo"}});
    });
    onReceive(CLI_FUMO_FUNCITON, enchanted);
    onReceive(CLI_HUANHUA_BUY, outfitBought);
    // Nothing to do here, because the screens read these replies.
    for (const Command command : {CLI_DIAOWEN_JINJIE, CLI_MERCENARY_ADD_EQUIPSET})
        onReceive(command, [](const Value&) {});
    onReceive(CLI_MERCENARY_UPSTAGE, [](const Value& reply) {
        if (isSuccess(reply))
            copyToRole(reply, "mercenaryUID", {"QualityLv", "Stage"});
    });
    onReceive(CLI_MERCENARY_UPSTAR, [](const Value& reply) {
        if (!isSuccess(reply))
            return;
        // The stones belong to the player and not to the hero, so their total is stored even if
        // the hero is not found below.
        copyFields(reply, gROLEDATA.ensureRecord("DataBuff"), {"JinHuaShi"});
        copyToRole(reply, "mercenaryUID", {"Star", "StarStage"});
    });
    onReceive(CLI_TU_PO, [](const Value& reply) {
        if (isSuccess(reply))
            copyToRole(reply, "uid", {"Rarity"});
    });
}
