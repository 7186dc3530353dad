#include "scene/pvpscene/pvpscene.h"

#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/arena.h"
#include "rules/commands.h"
#include "rules/gameconfigdata.h"
#include "rules/timeutil.h"
#include "scene/embattle/lineup.h"
#include "scene/pvpscene/arena_over.h"
#include "scene/pvpscene/pvpui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

const screens::Known<pvpScene> known("pvpScene");

// Who is gone has left the line-up, too. Before the first fight it is that of the stages. The role's record has the one
// with which he fought last.
void prepareLineUp()
{
    const Value uids = sPVPEmbattle.empty() ? gPLAYER.getPVEEmbattle() : sPVPEmbattle.clone();
    sPVPEmbattle = Value::list();
    for (const Value& uid : uids.items())
        if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord() && static_cast<int>(sPVPEmbattle.size()) < LineUp::places() - 1)
            sPVPEmbattle.push(hero["uid"]);
}

bool weeklySeasons() { return cfg("commondata", "pvpseason")["value"].integer() == 1; }

} // namespace

pvpScene::pvpScene() : baseScene("ui_pvp/pvpScene")
{
    setName("pvpScene");
    prepareLineUp();
    pvpUI_ = &add(make<pvpUI>(Ref<Widget>(&getChildByName<Widget>("ui")), *this));
    after(0.01, [this] { askForSeason(); });
}

void pvpScene::onEnter()
{
    baseScene::onEnter();
    if (const int result = std::exchange(gPvpResult, 2); result != 2)
        reportFight(result == 0); // the ranks are asked for when it counts
    else
        getRankList();
}

void pvpScene::update(double dt)
{
    baseScene::update(dt);
    const Value packet = gNet.pdata;
    if (packet["cmd"].integer() == CLI_JJC_JIANGLI && good(packet))
        (packet["type"].integer() == 0 ? jieweiReward : paimingReward) = packet["num"];
    else if (packet["cmd"].integer() == CLI_JINGJICHANG_BUY_POINT && good(packet))
        pvpUI_->buyTimesListener(packet);
    // Whoever is here when a season ends begins the next one.
    constexpr double patience = 10;
    const double now = gTime.getServerTime();
    if (openTime_ > 0 && pvpUI_->visible() && now > arena::seasonsEnd(openTime_, openTime_, weeklySeasons()) && now > asked_ + patience) {
        askForSeason();
        getRankList();
    }
}

void pvpScene::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "comeForShop" || name == "comeForShop1") {
        comeForShop_ = enter(name == "comeForShop" ? "junxuUI" : "stageShop");
        return;
    }
    wanted_ = name;
    openWanted();
}

// What he has come for waits until the season is known.
void pvpScene::openWanted()
{
    if (!pvpUI_->visible())
        return;
    const std::string wanted = std::exchange(wanted_, "");
    if (wanted == "autoOpenJunxu")
        enter("junxuUI");
    else if (wanted == "autoOpenReward")
        pvpUI_->showRewardPanel();
}

// --- the season ---

double pvpScene::getEndTime() const { return TimeUtil::midnight(arena::seasonsEnd(openTime_, gTime.getServerTime(), weeklySeasons())); }
double pvpScene::calculateFightPoint() const { return gPLAYER.getPVPForceValue(); }

void pvpScene::getRankList()
{
    gNet.ask(*this, Value::record({{"cmd", CLI_JINGJICHANG_PAIHANG}}), [this](const Value& reply) {
        if (!good(reply))
            return;
        rankData = reply["data"];
        pvpUI_->updateRank();
    });
}

void pvpScene::askForSeason()
{
    asked_ = gTime.getServerTime();
    gNet.ask(*this, Value::record({{"cmd", CLI_JINGJICHANG_OPEN}}), [this](const Value& reply) {
        if (good(reply))
            openPvpListener(reply);
        else if (!open_)
            back();
    });
}

void pvpScene::reached(const Value& tier)
{
    const Value buff = gROLEDATA.needRecord("DataBuff");
    for (const auto& [record, field] : {std::pair{buff, "MaxJieWei"}, {buff.needRecord("BaoXian"), "LastJieWei"}})
        if (tier.integer() > record[field].integer())
            record.set(field, tier);
}

void pvpScene::openPvpListener(const Value& reply)
{
    SaiJiId = reply["SaiJiId"];
    Rank = reply["PaiMing"];
    openTime_ = reply["OpenTime"].number();
    const Value role = gROLEDATA.needRecord("RoleData"), buff = gROLEDATA.needRecord("DataBuff");
    buff.set("LastResult", reply["LastResult"]);
    for (const char* field : {"Points", "LastSelect"})
        buff.needRecord("JingJiChang").set(field, reply[field]);
    for (const char* field : {"JieWei", "JieWeiExp", "JiFen"})
        role.set(field, reply[field]);
    reached(reply["JieWei"]); // its result may never have been seen
    pvpUI_->setEndData();
    pvpUI_->updateUI();
    if (!reply["NewSaiJi"].missing() && reply["NewSaiJi"].integer() == 0 && screens::has("New_season_welcom")) {
        comeForShop_ = false; // this is told once, whatever he has come for
        wanted_.clear();
        if (enter("New_season_welcom"))
            open_->setZ(LOCAL_ZORDER_SCENE_UI_TOP); // the world's news waits below
    } else if (!open_) {
        back();
        openWanted();
    }
}

// --- screens ---

void pvpScene::enter(const Ref<baseUI>& screen)
{
    if (open_)
        open_->remove();
    pvpUI_->setVisible(false);
    open_ = Weak<baseUI>(screen.get());
    screen->onClosed([this] { back(); });
    if (!screen->parent())
        add(screen, LOCAL_ZORDER_BASE_UI);
    screen->setVisible(true);
}

bool pvpScene::enter(std::string_view name)
{
    const Ref<baseUI> screen(screens::has(name) ? dynamic_cast<baseUI*>(screens::panel(name).get()) : nullptr);
    if (!screen) {
        sceneFun.toast(gCon.MesNoOPenPT);
        return false;
    }
    enter(screen);
    return true;
}

void pvpScene::back()
{
    open_ = nullptr;
    if (comeForShop_)
        return sceneFun.popScene();
    pvpUI_->updateUI();
    if (!pvpUI_->visible())
        pvpUI_->comeIn();
    pvpUI_->setVisible(true);
}

// --- a fight ---

void pvpScene::reportFight(bool won)
{
    const Value report = Value::record({{"cmd", CLI_JINGJICHANG_END}, {"win", won ? 1 : 0}, {"drops", ""}, {"data", selectData}, {"hash", gLocal.getRoleParam({"pvpHash"})}});
    if (won) {
        report.set("forceValue", gPLAYER.getPVPForceValue());
        report.set("uidList", sPVPEmbattle.clone());
    }
    gNet.ask(*this, report, [this, won](const Value& reply) {
        if (!good(reply))
            return back();
        endData = reply;
        getRankList();
        Rank = reply["PaiMing"];
        const Value own = gROLEDATA.needRecord("DataBuff").needRecord("JingJiChang");
        own.set("LastSelect", "");
        own.set("ZhanDouLastTime", reply["ZhanDouLastTime"]);
        own.set("LastLost", won ? 0 : 1);
        enter(make<Arena_over>(*this, won));
    });
}
