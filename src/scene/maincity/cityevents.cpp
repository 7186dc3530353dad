/*
 * Connects the city screen to the rest of the game: receive() sorts the server's packets, and
 * dispatchEvent() runs the action that belongs to an event name. Several actions form a chain, in
 * which the notice leads to the seven-day panel and that to the next tutorial, so that they open
 * one after another. These steps share levelsGained_, isNoticeDue_ and celebration_. A step that
 * cannot run yet tries again after shortDelay or registers its event for later.
 */
#include "scene/maincity/mainscene.h"

// Handles the server's replies that concern the city, and the events that other screens send to it with
// gTime.registerEvent().

#include "common/drawncards.h"
#include "common/gotosw.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "scene/common/notice.h"
#include "scene/common/playerheader.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/dailytask/dailytask_data.h"
#include "scene/maincity/mailbox.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainleftui.h"
#include "scene/maincity/mainrightui.h"
#include "scene/maincity/mainui.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

constexpr std::int64_t newbieAchievement = 5103007;
constexpr double shortDelay = 0.5;

} // namespace

void mainScene::receive(const Value& packet)
{
    // A packet that dailytask_data takes is not passed to the task panel, and one that either of
    // them takes does not reach the switch.
    if (dailytask_data.messageUpdata(packet) || gFun.taskPanel->messageUpdata(packet, *this))
        return;
    switch (packet["cmd"].integer()) {
    case CLI_LOAD_MAIL_LIST:
        mailbox_->refresh();
        return;
    // A failed reply leaves the stored tasks as they are.
    case CLI_GET_RICHANG_LIST: return isSuccess(packet) ? dailytask_data.storeTasks(packet["RiChang"]) : void();
    case CLI_CHAT_PUBLIC: return leftNode->messgaeFilter();
    case CLI_LOAD_FRIEND_LIST:
    case CLI_REQUEST_FRIEND:
    case CLI_CHAT_PRIVATE:
    case CLI_CHAT_PRIVATE_LIST:
    case CLI_LOAD_LIWU_LIST:
    case CLI_LOAD_RICHANG_JL_LIST:
        topbuttonbarcontrl.updateAllButton();
        return rightNode->updateTopBar();
    case CLI_GET_FIRST_CHARGE_STATE:
        leftNode->updateFirstCharge();
        return leftNode->updateBtnState();
    case CLI_CHANGE_VIP_EXP:
        // The answer to this request is handled by the case above, which updates the button.
        return gNet.SendPack(Value::record({{"cmd", CLI_GET_FIRST_CHARGE_STATE}}), GameConnection::withoutLock);
    case CLI_CHANGE_GOLD: return mainui->money().updateInfo();
    case CLI_CHANGE_KEJIN:
        mainui->money().updateInfo();
        return mainui->updateAiRenXunBao();
    case CLI_CHENGJIU_FINISH:
        if (packet["id"].id() != newbieAchievement)
            UpdateChengJiu();
        return;
    case CLI_SHILIAN_BUY: return isSuccess(packet) ? mainui->header().addPowerSpine() : void();
    default: return AnalyPack(packet);
    }
}

// Opens one thing per call, in the order pack, notice, tutorial. If a pack is unopened,
// isNoticeDue_ is not touched, so the notice still follows in a later call. Otherwise
// std::exchange clears the flag, so that one openNotice event leads to one request.
void mainScene::showNextAfterTutorial()
{
    if (hasUnopenedNewbiePack())
        screens::show("tuijiangoumaiUI"); // when it closes, the event newbieCardsOpened calls this function again
    else if (std::exchange(isNoticeDue_, false))
        sendLoadNoticeReq();
    else
        gFun.taskPanel->guideTaskPlot();
}

void mainScene::sendLoadNoticeReq()
{
    gNet.request(*this, Value::record({{"cmd", CLI_SYSTEM_GONG_GAO}}), [this](const Value& reply) {
        // If there is no notice, continues as if the player had closed one.
        if (!isSuccess(reply) || reply["mess"].text().empty())
            return dispatchEvent("showSevenDay", {});
        notice_board& board = add(make<notice_board>(this), LOCAL_NOTICE_BOARD);
        board.setContent(reply["mess"].toText());
        board.setVisible(true);
    }, GameConnection::withoutLock);
}

void mainScene::dispatchEvent(std::string_view name, const Value& data)
{
    // The table is built once and outlives a single city scene. The actions therefore take the
    // scene as a parameter; a captured this would stay bound to the scene that made the first
    // call.
    static const std::map<std::string_view, std::function<void(mainScene&, const Value&)>> events{
        {"expAdd", [](mainScene& city, const Value&) {
             // showUpLevelUI() reads this number when the event checkLevelUp comes, so expAdd must
             // come first for a new level to be celebrated.
             city.levelsGained_ = city.bottomNode->addToExpAction();
             if (city.levelsGained_ > 0 && gFun.taskPanel->showsNewSystemsAtOnce())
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
             if (!gPLAYER.isNewBie() && !plotEventFunc.isNewBie())
                 gFun.taskPanel->showTaskUI(city);
         }},
        {"showSevenDay", [](mainScene& city, const Value&) {
             const bool guided = plotEventFunc.getCurrentPlotEvent() || plotEventFunc.isNewBie();
             // A back button counts as a sign of an open panel only in the city itself and without
             // the seven-day panel. On another screen this is false, so that it does not keep the
             // code from reaching the test that registers the event.
             const bool opened = sceneFun.getCurScene() == &city && !city.leftNode->sevenDayUI && sceneFun.backButton();
             // Tries again later, because the panel of the seven-day gifts would cover a button to which a tutorial
             // points, or a panel that the player has just opened.
             if (city.celebration_ || guided || opened)
                 return void(city.after(shortDelay, [&city] { city.dispatchEvent("showSevenDay", {}); }));
             // The panel must not cover another screen, so it is shown when the player is back in the city.
             if (sceneFun.getCurScene() != &city)
                 return gTime.registerEvent("showSevenDay", "mainScene");
             city.leftNode->isShowSevenDay();
             // Without an activity there is nothing to wait for, so the tutorial starts at once.
             if (!city.leftNode->isHaveSevenDayActivity())
                 gFun.taskPanel->guideTaskPlot();
             city.leftNode->updateBtnState();
         }},
        {"openNotice", [](mainScene& city, const Value&) {
             city.leftNode->updateBtnState();
             // Must be set before the call, which reads it and clears it when it requests the
             // notice.
             city.isNoticeDue_ = true;
             city.showNextAfterTutorial();
         }},
        {"newbieCardsOpened", [](mainScene& city, const Value&) { city.showNextAfterTutorial(); }},
        {"updateAllButton", [](mainScene& city, const Value&) { city.updateMarks(); }},
        {"shilian_shouGeShow", [](mainScene& city, const Value&) { city.updateMarks(); }},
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
        {"mailclosed", [](mainScene& city, const Value&) { city.mailbox_->refresh(); }},
    };
    // An unknown name is ignored.
    if (const auto event = events.find(name); event != events.end())
        event->second(*this, data);
}

// Called after a reward. If the player has reached a new level, celebrates it. Otherwise starts the next tutorial or
// opens the list of tasks.
void mainScene::showUpLevelUI(const Value& data)
{
    if (levelsGained_ <= 0)
        // A tutorial may be waiting until the celebration of a new level has closed. There is no celebration now, so
        // the tutorial continues at once.
        plotEventFunc.dropUICallbackFun();
    // While there is a seven-day activity, the celebration waits and asks again every 0.5 s.
    // levelsGained_ keeps its value, and the early return also puts off tryOpenDungeons() until
    // the wait is over.
    if (levelsGained_ > 0 && leftNode->isHaveSevenDayActivity())
        return void(after(shortDelay, [this, data] { showUpLevelUI(data); }));
    if (levelsGained_ > 0) {
        // Cleared first, so that a repeated checkLevelUp does not celebrate the same levels twice.
        // A gain of 2 levels opens one panel, for the level now reached.
        levelsGained_ = 0;
        // The weak reference becomes empty when the panel is gone, which lets a waiting
        // showSevenDay go on.
        celebration_ = Weak<Node>(screens::show("upLevelUI", gPLAYER.getRoleLevel()));
    } else if (!gFun.taskPanel->guideTaskPlot() && data["fromTask"].boolean()) {
        // guideTaskPlot() has returned false here, so no tutorial is in the way, and the reward is
        // from a task. The end of the newbie tasks leads to the notice instead of the task list.
        if (data["taskId"].id() == static_cast<std::int64_t>(rule("NewbieEndTask")))
            gTime.registerEvent("openNotice", "mainScene");
        else
            after(0, [this] { gFun.taskPanel->showTaskUI(*this); });
    }
    dungeon::tryOpenDungeons();
}
