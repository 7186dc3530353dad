#include "scene/maincity/mainscene.h"

// What the city does with replies that are its own, and with what other screens leave for it.

#include "common/gotosw.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "refresh/refreshnode.h"
#include "rules/dungeon.h"
#include "scene/chat/chat_data_process.h"
#include "scene/common/goldandtoken.h"
#include "scene/common/new_get_reward_box.h"
#include "scene/common/notice.h"
#include "scene/common/playerheader.h"
#include "scene/dailytask/dailytask_data.h"
#include "scene/maincity/citypanel.h"
#include "scene/maincity/mailbox.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainleftui.h"
#include "scene/maincity/mainrightui.h"
#include "scene/maincity/mainui.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

constexpr std::int64_t newbieAchievement = 5103007, signInCard = 65; // the card makes up for a day that was missed

Value buff() { return gROLEDATA["DataBuff"]; }

// Newer entries go in front, each before the one that came with it.
void keepNew(const Value& data, std::string_view highest, std::string_view list)
{
    if (data.empty())
        return;
    gLogicData.set(highest, data[0]["id"]);
    const Value known = gLogicData[list];
    if (!known.isList())
        return gLogicData.set(list, data);
    for (const Value& entry : data.items())
        known.insert(0, entry);
}

void passOn(const Weak<Node>& panel, const Value& reply)
{
    if (const auto open = dynamic_cast<CityPanel*>(panel.get()))
        open->receive(reply);
}

} // namespace

void mainScene::receive(const Value& packet)
{
    if (dailytask_data.messageUpdata(packet) || gFun.taskPanel->messageUpdata(packet, *this))
        return;
    const bool done = good(packet);
    const std::int64_t command = packet["cmd"].integer();
    switch (command) {
    case CLI_LOAD_MAIL_LIST:
        keptMail::add(packet["data"]);
        mailbox_->refresh();
        RefreshNodeTab(ROOT).dirtyForRecursive();
        redDot(ROOT);
        return bottomNode->updateBtnState();
    case CLI_DELETE_MAIL:
    case CLI_PICK_UP_FUJIAN:
        if (!done)
            return;
        keptMail::remove(packet["id"]);
        mailbox_->refresh();
        if (command == CLI_PICK_UP_FUJIAN) {
            passOn(email, packet);
            mainui->money().updateInfo();
        }
        return;
    case CLI_CHAT_PUBLIC: return leftNode->messgaeFilter();
    case CLI_GET_SAVENDAY_AWARD:
        if (done)
            for (const char* field : {"lastGetTime", "awardIndex"})
                buff().needRecord("QiDay").set(field, packet[field]);
        return leftNode->get7AwardHandler(packet);
    case CLI_BUY_SPECIAL_GOODS: return packet["id"].id() == signInCard ? passOn(monthSign, packet) : void();
    case CLI_LOAD_MONTHSIGN_INFO: sMonthSign = ServerList(packet); return;
    case CLI_CHAT_PRIVATE_LIST: return chat_data_process.processOffLineMess(packet);
    case CLI_GET_PLAYER_INFO: return leftNode->setPlayerInfo(packet);
    case CLI_GET_FIRST_CHARGE_REWARD:
        leftNode->getFirstChargeReward(packet);
        return gTime.registerEvent("updateAllButton", "mainScene");
    case CLI_GET_FIRST_CHARGE_STATE:
        if (!packet["ShouChong"].isList())
            return;
        buff().set("ShouChong", packet["ShouChong"]);
        leftNode->updateFirstCharge();
        return leftNode->updateBtnState();
    case CLI_CHANGE_VIP_EXP:
        mainui->updateHeadInfo();
        return gNet.SendPack(Value::record({{"cmd", CLI_GET_FIRST_CHARGE_STATE}}), GameConnection::nobodyWaits);
    case CLI_LOAD_LIWU_LIST: return done ? keepNew(packet["data"], "GiftMaxId", "GiftListData") : void();
    case CLI_LOAD_RICHANG_JL_LIST: return done ? keepNew(packet["data"], "DailyMaxId", "DailyListData") : void();
    case CLI_GET_RICHANG_LIST: return done ? dailytask_data.keepBoard(packet["RiChang"]) : void();
    case CLI_ZAIXIANJIANGLI_LINGQU: return done ? passOn(mainui->zxjlUI, packet) : void();
    case CLI_GET_SECONDDAY_REWARD: return done ? passOn(mainui->DowngifMain, packet) : void();
    case CLI_HUANJING_SHUAXIN:
    case CLI_HUANJING_ZHANDOU:
    case CLI_CHENGJIU_LINGQU:
    case CLI_RESOLVE_SINGLE_CALL_STONE: return done ? topbuttonbarcontrl.OnRecvMess(packet) : void();
    case CLI_GET_MONTHSIGN_AWARD:
    case CLI_CHENGJIU_LOAD:
    case CLI_FUMO_CHONGSHENG:
    case CLI_MERCENARY_CHONGSHENG_COMPUTER:
    case CLI_MERCENARY_CHONGSHENG_ENTER: return topbuttonbarcontrl.OnRecvMess(packet);
    case CLI_CHANGE_GOLD: return mainui->money().updateInfo();
    case CLI_CHANGE_KEJIN:
        mainui->money().updateInfo();
        return mainui->updateAiRenXunBao();
    case CLI_SYSTEM_GONG_GAO:
        if (done) {
            notice_board& board = add(make<notice_board>(this), LOCAL_NOTICE_BOARD);
            board.setContent(packet["mess"].shown());
            board.setVisible(true);
        }
        return;
    case CLI_ZHAOHUANSHU_CHOUQU: return packet["props"].empty() ? void() : showDrawn();
    case CLI_CHENGJIU_FINISH:
        if (packet["id"].id() != newbieAchievement)
            UpdateChengJiu();
        return;
    case CLI_SHILIAN_BUY: return done ? mainui->header().addPowerSpine() : void();
    case CLI_HONG_BAO_QIANG: return grabbed(packet);
    default: return AnalyPack(packet);
    }
}

void mainScene::grabbed(const Value& packet)
{
    constexpr int empty = 2;
    const std::int64_t result = resultOf(packet);
    if (result == 0) {
        screens::show("hongbaoGet", Value::record({{"notice", packet["tempData"]}, {"Num", packet["Num"]}}));
        for (const char* field : {"HongBaoCount", "JBHongBaoCount"})
            buff().set(field, packet[field]);
    } else if (result > 0 && result <= empty)
        screens::show("hongbaoOver");
    else
        sceneFun.toast("您已抢过此红包");
}

// The reply's handler has left them with the scene. Without the cards' own screen they are told as any reward.
void mainScene::showDrawn()
{
    constexpr int pack = 4;
    if (!screens::has("open_callbook"))
        return void(NewGetPropsUI::open(data()["kbObj"]));
    sceneFun.blockMessage(true);
    cardBagSpineUI = screens::show("open_callbook", pack);
    after(0, [] { sceneFun.blockMessage(false); });
}

void mainScene::sendLoadNoticeReq() { gNet.SendPack(Value::record({{"cmd", CLI_SYSTEM_GONG_GAO}}), GameConnection::nobodyWaits); }

void mainScene::dispatchEvent(std::string_view name, const Value& data)
{
    static const std::map<std::string_view, std::function<void(mainScene&, const Value&)>> events{
        {"expAdd", [](mainScene& city, const Value&) {
             city.levelsGained_ = city.bottomNode->addToExpAction();
             if (city.levelsGained_ > 0 && gFun.taskPanel->opensSystems())
                 city.bottomNode->updateFunButton(city.levelsGained_);
             city.mainui->updateHeadInfo();
         }},
        {"checkLevelUp", [](mainScene& city, const Value& role) { city.showUpLevelUI(role); }},
        {"goldChange", [](mainScene& city, const Value&) { city.mainui->money().updateInfo(); }},
        {"mall_show", [](mainScene& city, const Value&) { city.bottomNode->updateMallRed(true); }},
        {"mall_hide", [](mainScene& city, const Value&) { city.bottomNode->updateMallRed(false); }},
        {"UpdateChengJiu", [](mainScene& city, const Value&) { city.UpdateChengJiu(); }},
        {"dungenonTimeAdd", [](mainScene& city, const Value&) { city.bottomNode->UpdateDowntownCount(); }},
        {"openTaksUI", [](mainScene& city, const Value&) {
             sceneFun.setFromType(0);
             if (!gPLAYER.isNewBie())
                 gFun.taskPanel->showTaskUI(city);
         }},
        {"showSevenDay", [](mainScene& city, const Value&) {
             city.leftNode->isShowSevenDay();
             if (!city.leftNode->isHaveSevenDayActivity())
                 gFun.taskPanel->guideTaskPlot();
             city.leftNode->updateBtnState();
         }},
        {"openNotice", [](mainScene& city, const Value&) {
             sceneFun.setNewbieEnd(false);
             city.leftNode->updateBtnState();
             city.asksForNotice_ = false;
             city.sendLoadNoticeReq();
         }},
        {"updateAllButton", [](mainScene& city, const Value&) {
             city.rightNode->updateGoblinRedPoint();
             city.rightNode->updateTopBar();
             city.leftNode->updateBtnState();
         }},
        {"refreshInsurance", [](mainScene& city, const Value&) { city.leftNode->updateBtnState(); }},
        {"chargeOK", [](mainScene& city, const Value&) {
             city.UpdateChengJiu();
             city.leftNode->updateFirstCharge();
         }},
        {"openTopFunc", [](mainScene&, const Value& type) { topbuttonbarcontrl.showTopBar(static_cast<int>(type.integer())); }},
        {"openTwoDoor", [](mainScene& city, const Value&) {
             topbuttonbarcontrl.removeTopBarLayer();
             city.bottomNode->showDungeonDoor();
         }},
        {"openDailyTask", [](mainScene&, const Value&) {
             topbuttonbarcontrl.removeTopBarLayer();
             screens::show("dailyTaskUI");
         }},
        {"hongbaoComing", [](mainScene& city, const Value& notice) {
             if (!gPLAYER.isNewBie())
                 city.mainui->showHongbao(notice);
         }},
        {"hongbaoEnd", [](mainScene& city, const Value& flag) { city.mainui->hideHongbao(flag); }},
        {"openTujian", [](mainScene&, const Value&) { gotoTuJian(); }},
        {"openRoleGrow", [](mainScene&, const Value&) { gotoRoleGrowByUidAndType({}, true); }},
        {"openYuanzheng", [](mainScene&, const Value&) { gotoYuanZheng(); }},
        {"openKaogu", [](mainScene&, const Value&) { gotoArchaeology(); }},
        {"updatePveEmbattle", [](mainScene& city, const Value&) { city.updateEmbattleRole(); }},
        {"mailclosed", [](mainScene& city, const Value&) { city.email = nullptr; }},
    };
    if (const auto event = events.find(name); event != events.end())
        event->second(*this, data);
}

// After a reward: a new level is celebrated first, then it goes on with the task that follows.
void mainScene::showUpLevelUI(const Value& data)
{
    if (levelsGained_ <= 0)
        plotEventFunc.dropUICallbackFun(); // guides wait for the celebration
    if (levelsGained_ > 0) {
        levelsGained_ = 0;
        screens::show("upLevelUI", gPLAYER.getRoleLevel());
    } else if (!gFun.taskPanel->guideTaskPlot() && data["fromTask"].boolean()) {
        if (data["taskId"].id() == static_cast<std::int64_t>(rule("NewbieEndTask")))
            gTime.registerEvent("openNotice", "mainScene");
        else
            after(0, [this] { gFun.taskPanel->showTaskUI(*this); });
    }
    dungeon::tryOpenFirstDungeon();
}
