#include "scene/maincity/mainscene.h"

#include "common/drawncards.h"
#include "common/savedmail.h"
#include "common/glocal.h"
#include "common/gotosw.h"
#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/systems.h"
#include "common/userdata.h"
#include "core/preload.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "engine/screen.h"
#include "net/gnet.h"
#include "progress/harvest.h"
#include "progress/task.h"
#include "rules/cells.h"
#include "rules/commands.h"
#include "rules/dungeon.h"
#include "rules/systems.h"
#include "scene/activity/activemodule.h"
#include "scene/battle/role/rolebase.h"
#include "scene/chat/chat_data_process.h"
#include "scene/common/keepuptodate.h"
#include "scene/common/shops/goldandtoken.h"
#include "scene/maincity/mailbox.h"
#include "scene/maincity/mainbottomui.h"
#include "scene/maincity/mainleftui.h"
#include "scene/maincity/mainrightui.h"
#include "scene/maincity/mainrolemodel.h"
#include "scene/maincity/mainui.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/maincity/zaixianjiangliui.h"
#include "scene/mall/mallmodule.h"
#include "scene/recharge/chargemodule.h"
#include "scene/scenefun.h"
#include "timeupdate/dungeon_count_module.h"
#include "timeupdate/message_timer_module.h"
#include "timeupdate/power_timer_module.h"
#include "timeupdate/timeupdate.h"

namespace {

using System = OPEN_SYSTEM_LEVEL_TYPE;

constexpr std::int64_t spirit = 2000; // id of the NPC that gives tasks, in the table `rolelist`
constexpr double figureScale = 0.875, npcX = 935, slideTime = 0.2, firstSlideDelay = 0.8, noticeDelay = 1.5;
constexpr double townWidth = 1920;
constexpr Vec2 rolePlace{579, 403}, npcPlace{npcX, 432};
constexpr Vec2 companionPlaces[] = {{422, 456}, {363, 354}, {244, 454}, {164, 359}};

// Returns how many points the town is moved up. Wide screens show less of the layout's height, so the bottom bar would
// cover the town square otherwise.
double townOffset() { return (screen::visibleBand().y - 120) * 0.6; }

mainScene::EntryRequest requestFor(int command, const Value& fields = Value::record())
{
    return [command, fields] {
        const Value request = fields.clone();
        request.set("cmd", command);
        // withoutLock lets the player continue before the reply arrives.
        gNet.SendPack(request, GameConnection::withoutLock);
    };
}

} // namespace

const screens::Registered<mainScene> registered("mainScene");

mainScene::mainScene() : baseScene("ui_main/S_MainScene")
{
    setName("mainScene");
    map_ = BattleMap::create(gPLAYER.isHorde() ? 5 : 6, 0);
    const Ref<Node> town = make<Node>();
    town->setY(-68 + townOffset()); // puts the town square just above the bottom bar
    town->add(map_);
    setMap(town);
    enableAddMap();

    Widget& ui = getChildByName<Widget>("main_ui");
    childNode(ui, "mask").setVisible(false);
    ActionNode = &create<Node>();
    ActionNode->setZ(LOCAL_ZORDER_SCENE_UI_TOP);
    leftNode = &binding<mainLeftUI>(childNode(ui, "left_node"));
    rightNode = &binding<mainRightUI>(childNode(ui, "right_node"));
    bottomNode = &binding<mainBottomUI>(childNode(ui, "bottom_node"), *this, childNode(ui, "mask"));
    mainui = &binding<mainUI>(ui);

    savedMail::load();
    chat_data_process.readNewMess();
    placeFigures();
    getChildByName<Widget>("touchRole").onTouch([this](Widget&, TouchPhase phase) { handleTouch(phase); });
    slideBars(false);
    leftNode->upData();
    onRoleReloaded(*this, [this] {
        pendingLoads_ = entryRequests();
        updateMarks();
    });
    after(firstSlideDelay, [this] { slideBars(true); });

    activeModule.load();
    preloadPictures({}); // releases the pictures that the login screen has preloaded for the city
    sceneFun.setJoinedMainScene();
    startTimers();
    // Makes purchases at the world boss ask for confirmation again, even if the player has switched that off.
    gLocal.setCommParam(false, {"SystemBaseConfig", "config_GouMai"});
}

// Starts timers that continue to run on all screens until the player logs out or plays another role. Those with the
// function `nothing` are only registered: they have no work to do.
void mainScene::startTimers()
{
    const auto nothing = [](double) {};
    gTime.registerMornitorFun("checkSPointsGeTime", nothing, 1);
    gDungeonCount.begin();
    gTime.registerMornitorFun("updateCoolTime", [](double passed) { gMessageTimer.updateCoolTime(passed); }, 1);
    gTime.registerMornitorFun("zaixianjiangli", mainSceneModule::zaixianjiangli, 1);
    gPowerTimer.begin();
    gCharge.startMonitor();
    gTime.registerMornitorFun("checkUnion", nothing, 60);
    gTime.registerMornitorFun("roleGrowFunc", nothing, 0.2);
}

mainScene::~mainScene() = default;

void mainScene::onEnter()
{
    baseScene::onEnter();
    updateEmbattleRole();
    mailbox_->refresh();
    leftNode->onEnterCity();
    if (pendingLoads_.empty())
        pendingLoads_ = entryRequests();
    gTask.updateCurTask();
    dungeon::tryOpenDungeons();
    if (hasEntered_)
        slideBars(true);
    hasEntered_ = true;
    updateNPCStatus();
    bottomNode->updateMallRed(false);
    gTime.registerEvent("mall_show", "mainScene", [] { return mallModule::checkMainSceneShow(); });
    gTime.registerEvent("shilian_shouGeShow", "mainScene", shiLianModule::checkShouGeTime);
    mainui->freezeMoneyDisplay(false);
    UpdateChengJiu();
    updateMarks();
    bottomNode->updateFunButton();
    bottomNode->updateExpBar();
    if (sceneFun.getFromType() == FromTypeTopBar)
        topbuttonbarcontrl.showAgain();
    if (hasUnopenedNewbiePack() || (isNoticeDue_ && !gPLAYER.isNewBie()))
        noticeTimer_ = after(noticeDelay, [this] { showNextAfterTutorial(); });
    else if (sceneFun.isLockGuidTask())
        // No tutorial starts now, but one can start when the player returns to the city again.
        sceneFun.lockGuidTask(false);
    else if (!gPLAYER.isNewBie() && !plotEventFunc.isNewBie() && !sceneFun.isShilianUpLevel
        && gPLAYER.getRoleLevel() > gPLAYER.getMainRoleOldLevel())
        registerLevelUpEvents();
    else if (!sceneFun.isShilianUpLevel)
        gFun.taskPanel->guideTaskPlot();
}

// Celebrates a level that was gained in a stage. When the celebration closes, the next tutorial starts.
void mainScene::registerLevelUpEvents()
{
    sceneFun.isShilianUpLevel = true;
    gTime.registerEvent("expAdd", "mainScene");
    gTime.registerEvent("checkLevelUp", "mainScene");
}

void mainScene::onExit()
{
    baseScene::onExit();
    cancel(noticeTimer_); // onEnter() starts it again. With two timers, the free card pack would open twice.
    // Makes onEnter() send all requests again, because the city is not updated by replies that arrive on other screens.
    pendingLoads_.clear();
    chat_data_process.saveNewMess();
    slideBars(false);
}

void mainScene::update(double dt)
{
    baseScene::update(dt);
    if (sceneFun.getChangeClothes())
        updateEmbattleRole();
    if (!pendingLoads_.empty()) {
        const EntryRequest next = std::move(pendingLoads_.back());
        pendingLoads_.pop_back();
        next();
    }
    if (gNet.pdata.isRecord()) {
        constexpr double updateDelay = 0.5; // seconds; packets often arrive together, and one update is enough for them
        marksDelay_ = marksDelay_ > 0 ? marksDelay_ : updateDelay;
        receive(gNet.pdata);
    }
    if (marksDelay_ > 0 && (marksDelay_ -= dt) <= 0)
        updateMarks();
}

void mainScene::updateMarks()
{
    bottomNode->updateBtnState();
    rightNode->updateGoblinRedPoint();
    rightNode->updateTopBar();
    leftNode->updateBtnState();
    topbuttonbarcontrl.updateAllButton();
}

// --- requests that are sent when the player enters ---

std::vector<mainScene::EntryRequest> mainScene::entryRequests() const
{
    std::vector<EntryRequest> all{requestFor(CLI_LOAD_MAIL_LIST, Value::record({{"begin", savedMail::newestId()}}))};
    const auto add = [&](int system, int command, const Value& fields = Value::record()) {
        if (isCanClickSystemByType(system))
            all.push_back(requestFor(command, fields));
    };
    add(System::GROW_BOOK, CLI_LOAD_CZBD_RECODE);
    add(System::LOGIN_GIFT, CLI_LOAD_MONTHSIGN_INFO);
    add(System::FRIEND, CLI_LOAD_FRIEND_LIST);
    add(System::FRIEND, CLI_LOAD_LIWU_LIST);
    add(System::FRIEND, CLI_CHAT_PRIVATE_LIST);
    add(System::DAILY_TASK, CLI_LOAD_RICHANG_JL_LIST);
    add(System::DAILY_TASK, CLI_GET_RICHANG_LIST);
    add(System::EVERY_DAY_ACTIVITY, CLI_LOAD_EVERYDAY_ACTIVE_DATA);
    if (gROLEDATA["DataBuff"]["GongHui"]["id"].id())
        add(System::UNION, CLI_GONGHUI_LOAD);
    for (const int type : {1, 0})
        add(System::ACTIVITY, CLI_LEIJI_DENGLU_LOAD, Value::record({{"type", type}}));
    add(System::ACTIVITY, CLI_CHONG_CHONG_CHONG_LOAD); // loads how many of the activity's limited rewards are left
    return all;
}

// --- the figures in the town ---

void mainScene::placeFigures()
{
    mailbox_ = &map_->layout->create<Mailbox>(gPLAYER.isHorde(), [] { screens::show("emailUI"); });
    mailbox_->setZ(map_->zForY(mailbox_->y()));
    npc_ = &createWidget<mainRoleModel>(*map_->layout);
    npc_->node().setName("npc");
    npc_->setRoleId(spirit);
    npc_->setIsNPC(true);
    npc_->setIsFlip(true);
    // On wide screens, the NPC is placed lower, because otherwise buttons would cover its speech bubble.
    const Vec2 place{npcPlace.x, npcPlace.y - townOffset()};
    npc_->node().setPosition(place);
    npc_->node().setZ(map_->zForY(place.y));
}

void mainScene::updateEmbattleRole()
{
    if (!role_ || sceneFun.getChangeClothes()) {
        sceneFun.setChangeClothes(false);
        if (role_)
            role_->node().remove();
        role_ = &createWidget<mainRoleModel>(*map_->layout);
        role_->node().setName("role");
        role_->setRoleId(gPLAYER.getRoleID());
        role_->node().setScale(figureScale);
        role_->node().setPosition(rolePlace);
        role_->node().setZ(map_->zForY(rolePlace.y));
    }
    const auto joined = [this](const Value& uid) { return shownLineUp_.indexOf(uid) < 0; };
    if (shownLineUp_.isList() && shownLineUp_.size() == sPVEEmbattle.size() && !anyOf(sPVEEmbattle, joined))
        return;
    shownLineUp_ = sPVEEmbattle.clone();
    for (const Companion& gone : companions_)
        gone.figure->remove();
    companions_.clear();

    std::vector<Value> heroes;
    for (const Value& uid : sPVEEmbattle.items())
        if (const Value hero = sMercenaryData.getItemByKey(uid); hero.isRecord())
            heroes.push_back(hero);
    std::ranges::stable_sort(heroes, std::greater(),
        [](const Value& hero) { return cfg("rolelist", hero["id"])["standpri"].number(); });
    for (std::size_t slot = 0; slot < std::min(heroes.size(), std::size(companionPlaces)); ++slot) {
        const Vec2 place = companionPlaces[slot];
        const Ref<roleBase> figure = roleBase::create(heroes[slot]["id"].id(), heroes[slot]);
        figure->playHomeIdle();
        figure->setScale(figure->scale() * figureScale);
        figure->setPosition(place);
        map_->layout->add(figure, map_->zForY(place.y));
        companions_.push_back({heroes[slot]["uid"].toText(), figure});
    }
    std::ranges::sort(companions_, {}, [](const Companion& companion) { return companion.figure->y(); });
}

void mainScene::updateNPCStatus()
{
    npc_->updateTaskInfo();
    npc_->updateBubbling();
    npc_->setBubblingDirection(1); // 1: the speech bubble opens away from the main role
}

// --- touches: dragging the town, and tapping a figure ---

void mainScene::handleTouch(TouchPhase phase)
{
    constexpr double maxTapMove = 20;
    const double x = sceneFun.getMousePos().x;
    if (phase == TouchPhase::Began) {
        dragStartX_ = x;
        mapStartX_ = map_->x();
        wasDragged_ = false;
    } else if (phase == TouchPhase::Moved) {
        // During a tutorial, the town can't be dragged, because the tutorial points at a figure that must not move
        // away. Every touch then counts as a tap.
        if (plotEventFunc.isNewBie())
            return;
        wasDragged_ |= std::abs(x - dragStartX_) > maxTapMove;
        if (wasDragged_)
            map_->setX(std::clamp(mapStartX_ + x - dragStartX_, canvasSize.width - townWidth, 0.0));
    } else if (phase == TouchPhase::Ended && !wasDragged_)
        handleTap(sceneFun.getMousePos());
}

void mainScene::handleTap(Vec2 screenPoint)
{
    const Vec2 point = map_->layout->fromScreen(screenPoint);
    for (const Companion& companion : companions_)
        if (companion.figure->getBoundBox().contains(point)) {
            gotoRoleGrowByUidAndType(companion.uid);
            return;
        }
    if (role_->box().contains(point))
        gotoRoleGrowByUidAndType({}, true);
    else if (npc_->box().contains(point))
        gFun.taskPanel->showTaskUI(*this);
}

// --- the buttons at the edges ---

void mainScene::slideBars(bool in)
{
    Node& ui = getChildByName("main_ui");
    const auto slide = [&](Node& bar, Vec2 away) {
        bar.stopActions();
        const Vec2 way = bar.basePosition() - bar.position();
        in ? bar.run(moveBy(slideTime, way)) : bar.addOffset(way + away);
    };
    slide(leftNode->node(), {-110, 0});
    slide(rightNode->node(), {80, 0});
    slide(bottomNode->node(), {0, -170});
    slide(childNode(ui, "top_node"), {0, 60});
    slide(childNode(childNode(ui, "top_node"), "rolehead"), {0, 130});
    slide(childNode(ui, "zxjl"), {0, 80});
    for (const char* name : {"vipnode", "Panel_month_week_card"}) {
        Node& badge = childNode(ui, name);
        badge.stopActions();
        badge.setScale(0);
        if (in)
            badge.run(sequence({delay(0.3), scaleTo(slideTime, 1).ease(backOut)}));
    }
}

// --- for other screens ---

void mainScene::hideRoleInfoUI()
{
    Weak<Node>& card = RoleInfoUI ? RoleInfoUI : RoleInfoUI1;
    if (baseUI* panel = dynamic_cast<baseUI*>(card.get()))
        panel->close();
    else if (card)
        card->remove();
    card = nullptr;
}

void mainScene::addToBagAction(const Ref<Node>& reward) { bottomNode->addToBagAction(reward); }
void mainScene::addToGoldAction(const Ref<Node>& reward) { mainui->money().addToGoldAction(*ActionNode, reward); }
void mainScene::addToTokenAction(const Ref<Node>& reward) { mainui->money().addToTokenAction(*ActionNode, reward); }
