#include "scene/scenefun.h"

#include "common/ploteventfunc.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "data/gamesetting.h"
#include "data/globaldefine.h"
#include "extra/gmaster.h"
#include "net/gnet.h"
#include "rules/gameconfigdata.h"
#include "scene/base/basescene.h"
#include "scene/base/baseui.h"
#include "scene/base/messageboxes.h"
#include "scene/base/promptbox.h"
#include "scene/base/systempromptui.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/common/dialoguebox.h"
#include "scene/common/notice.h"
#include "scene/eventui/guidemaskui.h"
#include "timeupdate/timeupdate.h"
#include "tools/profilestools.h"

#include "base/clock.h"
#include "engine/touch_order.h"
#include "engine/picture.h"
#include "engine/screen.h"
#include "native/device.h"

#include <algorithm>
#include <ranges>

SceneFun sceneFun;

// --- screens ---

// Blocks touches on the current screen, because another one is about to cover it.
void SceneFun::lockTop()
{
    if (const auto top = dynamic_cast<baseScene*>(director().top()))
        top->lock();
}

void SceneFun::pushScene(const Ref<Scene>& scene, double fade)
{
    lockTop();
    director().push(scene, fade);
    levels_.push_back({scene->name(), std::exchange(typeToRestore_, {})});
}

void SceneFun::replaceScene(const Ref<Scene>& scene, double fade)
{
    lockTop();
    director().replace(scene, fade);
    if (levels_.empty())
        levels_.emplace_back();
    levels_.back().name = scene->name();
}

void SceneFun::popScene()
{
    director().pop();
    if (!levels_.empty())
        removeLevelsAbove(levels_.size() - 1);
}

void SceneFun::popToSceneStackLevel(int level)
{
    const auto left = static_cast<std::size_t>(std::max(0, level));
    director().popToLevel(left);
    removeLevelsAbove(left);
}

void SceneFun::removeLevelsAbove(std::size_t level)
{
    for (; levels_.size() > level; levels_.pop_back())
        if (const auto before = levels_.back().typeToRestore)
            fromType_ = *before;
}

bool SceneFun::enterWithFromType(int type, const std::function<bool()>& enter)
{
    const int before = std::exchange(fromType_, type);
    typeToRestore_ = before;
    const bool hasEntered = enter();
    typeToRestore_ = {};
    if (!hasEntered)
        fromType_ = before;
    return hasEntered;
}

void SceneFun::popToTheSceneByName(std::string_view name)
{
    if (const int level = getItemPosByName(name))
        popToSceneStackLevel(level);
    else
        logWarning("no have %s", name);
}

std::string SceneFun::getSceneNameByIndex(int index) const
{
    return index >= 1 && index <= getLastSceneIndex() ? levels_[index - 1].name : "";
}

int SceneFun::getItemPosByName(std::string_view name) const
{
    const auto found = std::ranges::find(levels_, name, &Level::name);
    return found == levels_.end() ? 0 : static_cast<int>(found - levels_.begin()) + 1;
}

void SceneFun::enterCity()
{
    popToRootScene();
    replaceScene(screens::scene("mainScene"), 1);
}

void SceneFun::reLogin()
{
    gFun.dispose();
    popToRootScene();
    screens::replace("loginScene");
}

// --- the current screen ---

void SceneFun::setCurScene(baseScene& scene)
{
    current_ = Weak<Scene>(&scene);
    if (messageBlock_)
        return;
    const auto block = make<Panel>(canvasSize);
    block->setName("messageBlock");
    block->setGlobalZ(LOCAL_ZORDER_MESSAGE_BLOCK);
    block->setVisible(false);
    messageBlock_ = block;
    scene.add(messageBlock_);
}

baseScene* SceneFun::current() { return dynamic_cast<baseScene*>(current_ ? current_.get() : director().top()); }
Node* SceneFun::getCurScene() { return current_ ? current_.get() : director().top(); }

bool SceneFun::hasEntered()
{
    const baseScene* scene = current();
    return scene && scene->baseInit();
}

void SceneFun::dispatchEvent(std::string_view name, const Value& data)
{
    if (baseScene* scene = current())
        scene->dispatchEvent(name, data);
}

void SceneFun::switchToNewScene(Node& scene)
{
    if (const auto next = dynamic_cast<baseScene*>(&scene))
        setCurScene(*next);
    for (const Ref<Node>& layer : {messageBlock_, gmConsole_})
        if (layer && layer->parent() != &scene)
            layer->moveInto(scene);
    if (exitBox_ && exitBox_->parent() != &scene)
        exitBox_->remove(); // it was meant for the old screen
    if (netBox_ && netBox_->parent() && netBox_->parent() != &scene) {
        netBox_->moveInto(scene);
        if (const auto box = dynamic_cast<baseMessageBox*>(netBox_.get()))
            box->showUI(); // its opening animation may have stopped when the old screen was left
    }
    if (const auto function = std::exchange(newSceneCallback_, {}))
        callAndLogErrors("callback from setNewSceneCallback()", &scene, function);
    callAndLogErrors("news strip", &scene, [&scene] { gNotice.switchToNewScene(scene); });
}

void SceneFun::blockMessage(bool block)
{
    logInfo("scene", "blockMessage:%s", block ? "block" : "no block");
    if (!messageBlock_)
        return;
    messageBlock_->setVisible(block);
    static_cast<Panel&>(*messageBlock_).setTouchable(block);
}

void SceneFun::escDispose()
{
    if (messageBlock_)
        messageBlock_->remove();
    messageBlock_.reset();
}

// Clears all data of the role, because the player may select another one next.
void SceneFun::dispose()
{
    escDispose();
    newSceneCallback_ = {};
    baseScene::setMap({});
    netBox_ = {};
    joinedMainScene_ = guidTaskLocked_ = isShilianUpLevel = false;
    changeClothes_ = true;
    fromType_ = 0;
    strengthTime_ = -1;
    setUnionData({});
    mobai_ = Value::record();
}

// --- keys ---

Node* SceneFun::frontPanel()
{
    Node* found = nullptr;
    if (const Node* scene = getCurScene())
        for (const Ref<Node>& node : scene->children())
            if (node->visible() && dynamic_cast<baseUI*>(node.get()) && (!found || node->z() >= found->z()))
                found = node.get();
    return found;
}

namespace {

constexpr std::string_view backButtonNames[] = {"Button_close", "ButtonClose", "Button_Close",
    "Panel_close", "close_btn", "close", "cancel", "Button_back", "Button_Back", "Button_fanhui",
    "ButtonBack", "back_btn", "back", "Return"};

template <class T> const T* selfOrAncestor(const Node& node)
{
    const Node* at = &node;
    while (at && !dynamic_cast<const T*>(at))
        at = at->parent();
    return dynamic_cast<const T*>(at);
}

// Returns whether a widget covers the corners of the visible screen, where the screen behind it may have its back
// button.
bool coversAll(const Widget& widget)
{
    constexpr double edgeDistance = 40;
    const Rect band = screen::visibleBand();
    for (const double x : {band.x + edgeDistance, band.x + band.width - edgeDistance})
        for (const double y : {band.y + edgeDistance, band.y + band.height - edgeDistance})
            if (!widget.blocksTouchAt({x, y}))
                return false;
    return true;
}

// Sends the widget the same events as a tap with a finger. Cancels the current touch first, because the tap may close
// the panel on which the player still holds a button. A removed button is never notified that the finger was lifted.
void simulateTap(Widget* widget)
{
    const Ref<Widget> held(widget);
    director().cancelTouch();
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended})
        if (widget && widget->running() && widget->enabled())
            widget->touch(phase);
}

bool isBackButton(const Widget& widget)
{
    const auto panel = selfOrAncestor<baseUI>(widget);
    const auto box = dynamic_cast<const PromptBox*>(panel);
    return (panel && panel->closeButton() == &widget) || (box && box->onlyCloseButton() == &widget)
        || std::ranges::find(backButtonNames, widget.name()) != std::end(backButtonNames);
}

// Returns the widget that a player would tap to close the front-most box or to leave the screen. If another widget
// covers that button, returns the covering widget. Returns null if a tutorial or a dialogue is in front, and no value
// if there is neither a box nor a back button.
std::optional<Widget*> findBackButton(Node& scene)
{
    // A widget that covers the whole screen. If a back button is found behind it, the widget blocks that button.
    // Otherwise it is only the screen's background.
    Widget* cover = nullptr;
    for (Node* const node : visibleNodesFrontToBack(scene)) {
        if (selfOrAncestor<guideMaskUI>(*node) || selfOrAncestor<DialogueBox>(*node))
            return nullptr;
        const auto widget = dynamic_cast<Widget*>(node);
        if (!widget || !widget->visibleInTree())
            continue;
        if (widget->touchable() && isBackButton(*widget))
            return cover ? cover : widget;
        if (cover || !coversAll(*widget))
            continue;
        if (selfOrAncestor<baseUI>(*widget) || selfOrAncestor<baseMessageBox>(*widget))
            return widget;
        cover = widget;
    }
    return {};
}

// Returns whether the screen is shown just before a battle. Escape must not close it, because the server has already
// counted the battle. The player can only give up when the battle has begun.
bool leadsIntoBattle(const Scene& scene) { return scene.name() == "climbScene" || scene.name() == "battleLoadingScene"; }

} // namespace

Widget* SceneFun::backButton() { return getCurScene() ? findBackButton(*getCurScene()).value_or(nullptr) : nullptr; }

void SceneFun::keyPressed(Key key)
{
    if (const auto box = key == Key::Enter && !gNet.isLock() ? dynamic_cast<PromptBox*>(frontPanel()) : nullptr)
        return box->pressSure();
    if (baseScene* scene = current(); scene && !gNet.isLock())
        scene->onKeyPressed(key);
    const bool developer = MY_SHOW_SVN_VERSION && native::platform() == "windows";
    if (!MY_SHOW_SVN_VERSION && (key == Key::Up || key == Key::Down))
        return; // only developers may change the game's speed
    switch (key) {
    case Key::Up:
        if (director().timeScale() * 2 > PLUS_SPEED)
            logInfo("scene", "已达最大速度:%s倍", PLUS_SPEED);
        director().setTimeScale(std::min(PLUS_SPEED, director().timeScale() * 2));
        break;
    case Key::Down: director().setTimeScale(director().timeScale() / 2); break;
    case Key::F11:
        if (developer)
            showGmPlatFrom();
        break;
    case Key::F12:
        if (developer)
            gMasterModule::switchScene();
        break;
    case Key::RightAlt: gMasterModule::sendGmCommand(); break;
    case Key::F10: pictures().logPictures(); break;
    case Key::Delete: pictures().releaseUnused(); break;
    case Key::F8:
        for (const Value& hero : sMercenaryData.value().items())
            gFun.attributes->saveAll(hero["uid"].view());
        break;
    case Key::F6:
        if (developer)
            director().replace(screens::scene("testScene"));
        break;
    default: break;
    }
}

void SceneFun::keyReleased(Key key)
{
    baseScene* scene = current();
    const bool isPaused = director().paused(); // true while the pause box of a battle is open
    if (scene && !gNet.isLock())
        scene->onKeyReleased(key);
    if (key == Key::Escape || key == Key::Back) {
        const bool battle = BATTLE_SCENE || (scene && leadsIntoBattle(*scene));
        // True if no other screen is left, so that leaving this one would end the game.
        const bool last = director().depth() < 2 && !(scene && scene->name() == "mainScene");
        const bool phone = native::platform() != "windows" && !(scene && scene->name() == "digScene");
        // Back buttons do not react while the game waits for the server.
        const bool awaiting = (netBox_ && netBox_->parent()) || gNet.isLock();
        const auto button = scene && !awaiting ? findBackButton(*scene) : std::nullopt;
        const bool back = button && *button && isBackButton(**button);
        if (battle)
            return isPaused && back ? simulateTap(*button) : void();
        if (phone || (last && !back))
            return toggleExitBox();
        if (awaiting)
            return;
        if (button)
            return simulateTap(*button);
        if (scene && scene->name() == "mainScene")
            return plotEventFunc.getCurrentPlotEvent() ? void() : toggleExitBox();
        gFun.escDispose();
        popScene();
    } else if (key == Key::F10) {
        gProfiles.clean();
    } else if (key == Key::T) {
        gProfiles.printlog();
    } else if (key == Key::R && MY_SHOW_SVN_VERSION && native::platform() == "windows") {
        reloadCfgTables();
    }
}

void SceneFun::toggleExitBox()
{
    const bool open = exitBox_ && exitBox_->running();
    if (exitBox_)
        exitBox_->remove();
    const bool toLogin = native::platform() == "windows" && getCurScene()->name() == "mainScene";
    // exit() returns true if the app store's own software asks the player whether to quit the game.
    if (open || (!toLogin && gFun.sdk->exit()))
        return;
    const Ref<PromptBox> box = sure_and_cancel_box(toLogin ? "您确定要返回登录界面吗？" : "您确定要退出游戏吗？");
    box->setSureCallback([toLogin] { toLogin ? sceneFun.reLogin() : director().end(); });
    getCurScene()->add(box, LOCAL_ZORDER_EXIT_BOX);
    exitBox_ = Weak<Node>(box);
}

void SceneFun::showGmPlatFrom()
{
    if (gmConsole_)
        return;
    gmConsole_ = screens::panel("gmEntrance");
    getCurScene()->add(gmConsole_, LOCAL_ZORDER_GM);
}

// --- boxes ---

void SceneFun::toast(std::string_view text, double seconds) { systemPromptUI::create(text, seconds); }

Node& SceneFun::addBox(std::string_view text, std::function<void()> sure)
{
    const Ref<PromptBox> box = promptBoxS1(text);
    box->setSureCallback([box = box.get(), sure = std::move(sure)] {
        const Ref<Node> keepAlive(box);
        const auto function = sure; // a copy, because the box destroys its callback
        box->remove();
        if (function)
            function();
    });
    box->noClose();
    getCurScene()->add(box);
    blockMessage(false); // the player must answer the box, even if touches were blocked before
    box->MakeNetZOrder();
    box->setVisible(true);
    return *box;
}

void SceneFun::showNetError(std::function<void()> again)
{
    const auto box = make<netError>();
    getCurScene()->add(box, LOCAL_ZORDER_NET + 1);
    blockMessage(false);
    box->setSureCallback([box = box.get(), again = std::move(again)] {
        const Ref<Node> keepAlive(box);
        box->remove();
        again();
    });
    box->setVisible(true);
    netBox_ = Weak<Node>(box);
}

// --- shared state ---

namespace {

// Converts records that are stored by id into a list. Stores the id in each record, so that it is not lost.
Value listWithIds(const Value& byId)
{
    const Value list = Value::list();
    for (const auto& [id, entry] : byId.fields())
        if (entry.isRecord()) {
            entry.set("id", id.id());
            list.push(entry);
        }
    return list;
}

} // namespace

void SceneFun::setUnionData(const Value& record)
{
    union_ = record.isRecord() ? record : Value();
    if (union_.missing())
        return;
    union_.set("RelayList", listWithIds(union_["RelayList"]));
    union_.set("Members", listWithIds(union_["Members"]));
    for (const Value& member : union_["Members"].items())
        if (member["id"].id() == gROLEDATA["UserID"].id(-1))
            union_.set("myData", member);
}

double SceneFun::getCurrFight()
{
    constexpr double maxAgeSeconds = 60;
    if (strengthTime_ < 0 || clock::monotonic() - strengthTime_ > maxAgeSeconds) {
        strengthTime_ = clock::monotonic();
        strength_ = gPLAYER.getPveZhandouli();
    }
    return strength_;
}

void SceneFun::recordertMissionStartTime() { missionStart_ = gTime.getServerTime(); }
double SceneFun::calcMissionDiffTime() const { return gTime.getServerTime() - missionStart_; }

Value SceneFun::todayMobai()
{
    if (std::exchange(mobaiDay_, gTime.getDayNum()) != gTime.getDayNum())
        mobai_ = Value::record();
    return mobai_;
}
