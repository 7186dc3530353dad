/*
 * Shows the line-up as a scene of its own and acts as the host of its embattleUI. For the world
 * boss, the constructor replaces the shared line-up sPVEEmbattle and adds the hired mercenary to
 * sMercenaryData, and onCleanup() undoes both. Packets go to the line-up first, and the scene
 * handles those that it does not take.
 */
#include "scene/embattle/pveembattlescene.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "scene/common/keepuptodate.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

EmbattlePurpose purposeFrom(const Value& fields)
{
    // `data` becomes an empty record if it is missing, so the flags can be read without a check.
    return {fields["missionId"], fields["shiLianId"], fields["daliyTaskId"], fields["huanjingId"], fields["eventUid"],
        fields["data"].isRecord() ? fields["data"] : Value::record()};
}

// Returns the record of a mercenary, who can be hired for a day.
Value mercenary(const Value& id, const Value& attributes)
{
    // The role id as text serves as the uid, which is how isHired() and roleOf() expect it.
    // LineUp::force() needs attriId.
    const Value row = cfg("monsterattribute", attributes), uid = id.toText();
    return Value::record({{"uid", uid}, {"id", id}, {"RoleType", id}, {"Lev", row["lvl"]}, {"Star", row["star"]},
        {"QualityLv", row["quality"]}, {"Stage", row["stage"]}, {"attriId", attributes}, {"isYongbing", true}});
}

} // namespace

const screens::Registered<pveEmbattleScene> registered("embattle");

pveEmbattleScene::pveEmbattleScene(const Value& fields)
    : baseScene("ui_Embattle/s_pveembattle"), purpose_(purposeFrom(fields))
{
    setName("embattle");
    showCampBg();
    if (purpose_.data["worldBoss"].boolean()) {
        savedTeam_ = sPVEEmbattle.clone();
        const Value saved = gLocal.getRoleParam({"worldBossPveBattle"}), hired = purpose_.data["ybId"];
        sPVEEmbattle = worldBossLineUp(saved.isList() ? saved : savedTeam_, hired,
            gLocal.getRoleParam({"worldBossHired"}).boolean());
        // The flag is used up here. Otherwise the mercenary would replace a hero again at the next
        // opening, even if the player had changed the party.
        gLocal.setRoleParam(false, {"worldBossHired"});
        const auto addHired = [hired, attributes = purpose_.data["ybAttiId"]] {
            if (hired.id())
                sMercenaryData.insertItemForKey(hired.toText(), mercenary(hired, attributes));
        };
        // Has to happen before the embattleUI is made, because a LineUp drops uids that have no
        // record.
        addHired();
        keepUpToDate(*this, addHired); // the role's own data do not contain the hired hero
    }
    embattleUI& lineUp = add(make<embattleUI>(*this, purpose_));
    lineUp.setVisible(true);
    lineUp_ = &lineUp;
}

void pveEmbattleScene::hideEmbattleUI()
{
    if (lineUp_)
        lineUp_->remove();
    sceneFun.popScene();
}

void pveEmbattleScene::worldBossBegins()
{
    const Value bosses = gROLEDATA.ensureRecord("DataBuff").ensureRecord("WorldBoss").ensureRecord("data");
    bosses.ensureRecord(purpose_.data["idx"].toText()).set("FuHuoTime", gTime.getServerTime());
}

void pveEmbattleScene::update(double dt)
{
    baseScene::update(dt);
    const Value packet = gNet.pdata;
    if (!packet.isRecord() || (lineUp_ && lineUp_->receive(packet)))
        return;
    const auto command = packet["cmd"].integer();
    if (command != CLI_WORLDBOSS_END && command != CLI_WORLDBOSS_DIE)
        return AnalyPack(packet);
    if (purpose_.data["worldBoss"].boolean()) // the boss has died or left, so there is nothing to fight
        sceneFun.popScene();
}

void pveEmbattleScene::onEnter()
{
    baseScene::onEnter();
    const Value trial = gROLEDATA["DataBuff"]["ShiLian"];
    // Sends the end of a trial that is still stored with Type 0 when the player comes to the
    // line-up of a trial.
    if (!purpose_.shiLianId.isNull() && trial["id"].id() != 0 && trial["Type"].integer() == 0)
        gNet.SendPack(Value::record({{"cmd", CLI_SHILIAN_END}}));
}

void pveEmbattleScene::onCleanup()
{
    baseScene::onCleanup();
    if (savedTeam_.missing())
        return;
    // If the record stayed, the mercenary would remain among the player's heroes after the scene.
    if (const Value hired = purpose_.data["ybId"]; hired.id())
        sMercenaryData.removeItemForKey(hired.toText());
    // Without this, the campaign would go on with the world boss's party.
    sPVEEmbattle = savedTeam_;
}
