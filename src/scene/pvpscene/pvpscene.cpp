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
#include "scene/common/keepuptodate.h"
#include "scene/embattle/lineup.h"
#include "scene/pvpscene/arena_over.h"
#include "scene/pvpscene/pvpui.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

const screens::Registered<pvpScene> registered("pvpScene");

// Prepares the player's line-up for the arena. Before the first fight, it is the campaign's line-up. Heroes that the
// player no longer has are removed. Only the line-up in memory is changed: the role's record keeps the line-up of the
// last fight.
void prepareLineUp()
{
    const Value uids = sPVPEmbattle.empty() ? gPLAYER.getPVEEmbattle() : sPVPEmbattle.clone();
    sPVPEmbattle = Value::list();
    for (const Value& uid : uids.items())
        if (const Value hero = sMercenaryData.getItemByKey(uid);
            hero.isRecord() && static_cast<int>(sPVPEmbattle.size()) < LineUp::unlockedPlaces() - 1)
            sPVPEmbattle.push(hero["uid"]);
}

bool hasWeeklySeasons() { return cfg("commondata", "pvpseason")["value"].integer() == 1; }

} // namespace

pvpScene::pvpScene() : baseScene("ui_pvp/pvpScene")
{
    setName("pvpScene");
    prepareLineUp();
    pvpUI_ = &add(make<pvpUI>(Ref<Widget>(&getChildByName<Widget>("ui")), *this));
    after(0.01, [this] { requestSeason(); });
    onRoleReloaded(*this, [this] {
        // The season's data include the player's rank, which decides the rewards. They are only requested on the main
        // screen, because the request ends an open fight as a defeat.
        if (pvpUI_->visible())
            requestSeason();
        getRankList();
    });
}

void pvpScene::onEnter()
{
    baseScene::onEnter();
    // gPvpResult is 0 after a victory, 1 after a defeat, and 2 if there is no result to report.
    if (const int result = std::exchange(gPvpResult, 2); result != 2)
        reportFight(result == 0); // also requests the ranking, once the server has recorded the fight
    else
        getRankList();
}

void pvpScene::update(double dt)
{
    baseScene::update(dt);
    const Value packet = gNet.pdata;
    if (packet["cmd"].integer() == CLI_JJC_JIANGLI && isSuccess(packet))
        (packet["type"].integer() == 0 ? jieweiReward : paimingReward) = packet["num"];
    else if (packet["cmd"].integer() == CLI_JINGJICHANG_BUY_POINT)
        isSuccess(packet) ? pvpUI_->buyTimesListener(packet) : sceneFun.toast("挑战次数还没用完，不用买");
    // Loads the new season if the old one ends while the player is in the arena.
    constexpr double retrySeconds = 10;
    const double now = gTime.getServerTime();
    if (openTime_ > 0 && pvpUI_->visible() && now > arena::seasonEnd(openTime_, openTime_, hasWeeklySeasons())
        && now > requestedAt_ + retrySeconds) {
        requestSeason();
        getRankList();
    }
}

void pvpScene::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "comeForShop" || name == "comeForShop1") {
        shop_ = name == "comeForShop" ? "junxuUI" : "stageShop";
        return enter(shop_);
    }
    wantedPanel_ = name;
    openWantedPanel();
}

// Opens the panel, such as a shop, for which another screen has sent the player to the arena. Called when the season's
// data has arrived.
void pvpScene::openWantedPanel()
{
    if (!pvpUI_->visible())
        return;
    const std::string panel = std::exchange(wantedPanel_, "");
    if (panel == "autoOpenJunxu")
        enter("junxuUI");
    else if (panel == "autoOpenReward")
        pvpUI_->showRewardPanel();
}

// --- the season ---

double pvpScene::getEndTime() const
{
    return TimeUtil::midnight(arena::seasonEnd(openTime_, gTime.getServerTime(), hasWeeklySeasons()));
}
double pvpScene::calculateFightPoint() const { return gPLAYER.getPVPForceValue(); }

void pvpScene::getRankList()
{
    gNet.request(*this, Value::record({{"cmd", CLI_JINGJICHANG_PAIHANG}}), [this](const Value& reply) {
        if (!isSuccess(reply))
            return;
        rankData = reply["data"];
        pvpUI_->updateRank();
    });
}

void pvpScene::requestSeason()
{
    requestedAt_ = gTime.getServerTime();
    gNet.request(*this, Value::record({{"cmd", CLI_JINGJICHANG_OPEN}}), [this](const Value& reply) {
        if (isSuccess(reply))
            openPvpListener(reply);
        else if (!openScreen_)
            returnToMain();
    });
}

void pvpScene::recordHighestTier(const Value& tier)
{
    const Value buff = gROLEDATA.ensureRecord("DataBuff");
    for (const auto& [record, field] : {std::pair{buff, "MaxJieWei"}, {buff.ensureRecord("BaoXian"), "LastJieWei"}})
        if (tier.integer() > record[field].integer())
            record.set(field, tier);
}

void pvpScene::openPvpListener(const Value& reply)
{
    SaiJiId = reply["SaiJiId"];
    Rank = reply["PaiMing"];
    openTime_ = reply["OpenTime"].number();
    const Value role = gROLEDATA.ensureRecord("RoleData"), buff = gROLEDATA.ensureRecord("DataBuff");
    buff.set("LastResult", reply["LastResult"]);
    for (const char* field : {"Points", "LastSelect", "season"})
        buff.ensureRecord("JingJiChang").set(field, reply[field]);
    for (const char* field : {"JieWei", "JieWeiExp", "JiFen"})
        role.set(field, reply[field]);
    recordHighestTier(reply["JieWei"]); // usually done by the result screen, but the player may not have seen it
    pvpUI_->setEndData();
    pvpUI_->updateUI();
    if (!reply["NewSaiJi"].missing() && reply["NewSaiJi"].integer() == 0) {
        // The server announces the new season only once. Therefore the announcement is shown instead of the panel that
        // the player wanted to open. Only a shop for which the player has come to the arena is opened afterwards.
        wantedPanel_.clear();
        enter("New_season_welcom");
        openScreen_->setZ(LOCAL_ZORDER_SCENE_UI_TOP); // in front of the scrolling announcements
        if (!shop_.empty())
            openScreen_->onClosed([this] { enter(shop_); });
    } else if (!openScreen_) {
        returnToMain();
        openWantedPanel();
    }
}

// --- screens ---

void pvpScene::enter(const Ref<baseUI>& screen)
{
    if (openScreen_)
        openScreen_->remove();
    pvpUI_->setVisible(false);
    openScreen_ = Weak<baseUI>(screen.get());
    screen->onClosed([this] { returnToMain(); });
    if (!screen->parent())
        add(screen, LOCAL_ZORDER_BASE_UI);
    screen->setVisible(true);
}

void pvpScene::enter(std::string_view name) { enter(Ref<baseUI>(dynamic_cast<baseUI*>(screens::panel(name).get()))); }

void pvpScene::returnToMain()
{
    openScreen_ = nullptr;
    if (!shop_.empty())
        return sceneFun.popScene();
    if (!pvpUI_->visible())
        pvpUI_->slidePartsIn();
    pvpUI_->setVisible(true);
}

// --- a fight ---

void pvpScene::reportFight(bool won)
{
    const Value report = Value::record({{"cmd", CLI_JINGJICHANG_END}, {"win", won ? 1 : 0}, {"drops", ""},
        {"data", selectData}, {"hash", gLocal.getRoleParam({"pvpHash"})}});
    if (won) {
        report.set("forceValue", gPLAYER.getPVPForceValue());
        report.set("uidList", sPVPEmbattle.clone());
    }
    gNet.request(*this, report, [this, won](const Value& reply) {
        if (!isSuccess(reply)) { // the server has already counted the fight as lost, because its season has ended
            sceneFun.toast("战斗已超时，按失败结算");
            return returnToMain();
        }
        endData = reply;
        const Value role = gROLEDATA["RoleData"];
        standingBefore = Value::record({{"JieWei", role["JieWei"]}, {"JieWeiExp", role["JieWeiExp"]}});
        getRankList();
        Rank = reply["PaiMing"];
        const Value own = gROLEDATA.ensureRecord("DataBuff").ensureRecord("JingJiChang");
        own.set("LastSelect", "");
        own.set("ZhanDouLastTime", reply["ZhanDouLastTime"]);
        own.set("LastLost", won ? 0 : 1);
        own.set("season", SaiJiId);
        enter(make<Arena_over>(*this, won));
    });
}
