/*
 * Runs a plot script as a chain of steps. execFunTable() opens a wait, waitForEvent() hooks a
 * callback to the step's event, and the callback leads through prepare() and the delay to
 * runStep(), which calls next(). `waitNumber_` ties callbacks and timers to one wait, so that late
 * ones do nothing. Meanwhile checkWait() looks for events that can't come any more. The normal end
 * and fail() both go through dispose(), which takes down what the script has put on the screen and
 * into the battle.
 */
#include "plotevent/base/ploteventbase.h"

#include "common/ploteventfunc.h"
#include "common/spine.h"
#include "data/datadefine.h"
#include "data/globaldefine.h"
#include "net/gnet.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/simulate/simnetfun.h"
#include "scene/base/basescene.h"
#include "scene/battle/battlebase.h"
#include "scene/scenefun.h"

#include "engine/director.h"

namespace {

// Continues a battle that a tutorial has stopped.
void resumeBattle(Node* battle)
{
    // The cast gives null for a missing battle and for a screen that isn't a battle; both are left
    // alone. The forced stand and the paused map are checked separately, because either can hold
    // up the fight.
    const auto fight = dynamic_cast<BattleBase*>(battle);
    if (fight && fight->getState() == GAME_STATE::FORCE_STAND)
        fight->FORCE_STAND(false);
    if (fight && fight->pMap->paused())
        fight->resumeAll();
}

} // namespace

plotEventBase::plotEventBase() = default;
plotEventBase::~plotEventBase() = default;

// --- running ---

void plotEventBase::setUp(std::string_view modulePath, std::int64_t plotId, Node* battle,
    std::function<void()> finished)
{
    modulePath_ = modulePath;
    _plotEventID = plotId;
    _battle = battle;
    _finishFun = std::move(finished);
}

void plotEventBase::start()
{
    logInfo("plot", "运行脚本ID:%d %s", _plotEventID, modulePath_);
    _stepList = getStepList();
    // The end is a step of its own, so an empty list starts with it and jumpToEnd() lands on it.
    // `_endType` is read here, so setEndType() has no effect after getStepList() has returned.
    _stepList.push_back({.callFun = [this] { dispose(); }, .type = _endType, .isLock = false});
    execFunTable();
}

void plotEventBase::next()
{
    ++_currentStep;
    execFunTable();
}

void plotEventBase::jump(int target)
{
    // With five steps of its own, a script has a list of six. At step 2, jump(9) goes to 6, and
    // jump(1) goes to 3.
    _currentStep = std::max(_currentStep + 1, std::min(target, static_cast<int>(_stepList.size())));
    execFunTable();
}

void plotEventBase::execFunTable()
{
    if (ended_ || _currentStep > static_cast<int>(_stepList.size()))
        return;
    if (!step().callFun)
        return fail("the step does nothing");
    // The number must change before waitForEvent() replaces an old callback. ~Wait() of the old
    // one then sees a different number and doesn't mark the new event as impossible.
    ++waitNumber_;
    waitedSeconds_ = 0;
    eventImpossible_ = false;
    waiting_ = true;
    try {
        waitForEvent();
    } catch (const std::exception& error) {
        fail(error.what());
    }
}

// Blocks touches if the step wants it, and hides what the previous step has shown. Called before the step's delay.
void plotEventBase::prepare()
{
    sceneFun.blockMessage(step().isLock);
    if (step().isHide)
        execPreFun();
}

void plotEventBase::runStep(const StepFun::SkillUse& use)
{
    // The step's function may end the script, and the last other reference may go with it.
    // `ended_` is still read afterwards.
    const Ref<plotEventBase> keepAlive(this);
    const PlotStepRecord now = step(); // a copy, because the function may jump to another step
    try {
        now.callFun(*this, use);
    } catch (const std::exception& error) {
        return fail(error.what());
    }
    if (ended_)
        return;
    // Must come before next(), which may block touches again for the following step. With `doNext`
    // false, the script rests here without a time limit, because `waiting_` is already false.
    sceneFun.blockMessage(false);
    if (now.doNext)
        next();
}

void plotEventBase::runStepLater()
{
    // The timer's callback keeps the script alive until it fires or dispose() cancels it. If the
    // script has moved on during the delay, for example by jump(), `wait` no longer matches and
    // the step isn't run.
    timer_ = director().after(step().delayTime, [this, keepAlive = Ref<plotEventBase>(this), wait = waitNumber_] {
        timer_ = 0;
        if (!ended_ && wait == waitNumber_)
            runStep();
    });
}

// --- waiting ---

// The callback of a waiting step owns one of these objects. If the callback is deleted before it was called, the event
// can't happen any more. `eventImpossible_` then ends the script.
struct plotEventBase::Wait {
    // Weak, so that a callback which is still stored somewhere doesn't keep a finished script
    // alive.
    Weak<plotEventBase> script;
    int number;
    bool wasCalled = false;

    ~Wait()
    {
        if (!wasCalled && script && number == script->waitNumber_)
            script->eventImpossible_ = true;
    }
};

// `prepares` is false if waitForEvent() has already called prepare() itself. `canActAtOnce` lets a
// step without a delay run inside the event's own call; otherwise it goes through the timer.
plotEventBase::EventCallback plotEventBase::makeEventCallback(bool prepares, bool canActAtOnce)
{
    // Shared, because a std::function can be copied. All copies have one Wait, and its destructor
    // runs only when the last copy is gone.
    auto wait = std::make_shared<Wait>(Weak<plotEventBase>(this), waitNumber_);
    return [wait = std::move(wait), prepares, canActAtOnce](const StepFun::SkillUse& use) {
        const Ref<plotEventBase> script = wait->script.lock();
        if (!script || script->ended_ || wait->number != script->waitNumber_)
            return; // the script has already left this step
        // A step that waits for the use of a skill ignores its delay, because the fighter who has used the skill could
        // be gone at the end of the delay.
        const bool atOnce = canActAtOnce
            && (script->step().delayTime <= 0 || script->step().type == BATTLLE_SKILLFINISH);
        // With a delay of 0.3 seconds, a second tap during the delay is dropped here, or it would
        // start a second timer. A step that acts at once may run again for each event, as long as
        // `doNext` is false and the script stays on it.
        if (wait->wasCalled && !atOnce)
            return;
        wait->wasCalled = true;
        // Stops checkWait() from judging this step during its delay, when the button or dialogue
        // box may rightly be gone.
        script->waiting_ = false;
        if (prepares)
            script->prepare();
        atOnce ? script->runStep(use) : script->runStepLater();
    };
}

void plotEventBase::waitForEvent()
{
    const auto withoutSkill = [](EventCallback callback) { return [callback = std::move(callback)] { callback({}); }; };
    switch (step().type) {
    case DIRECT:
        // Cleared before runStep(), because that may already open the wait of the next step, which
        // sets the flag again. DIRECT steps without a delay run nested in one call.
        waiting_ = false;
        prepare();
        return step().delayTime <= 0 ? runStep() : runStepLater();
    case UITOUCH_TRGGER:
        if (!_dialogueLayer)
            throw std::runtime_error("there is no dialogue box to tap");
        return _dialogueLayer->onTapped(withoutSkill(makeEventCallback(true, false)));
    case UITOUCH_MASKUI:
        if (!plotEventFunc.getMaskUI())
            throw std::runtime_error("there is no tutorial mask to tap");
        return plotEventFunc.getMaskUI()->addCallFun(withoutSkill(makeEventCallback(true, true)));
    case BATTLLE_SKILLFINISH:
        // Tells dispose() to take the callback out of the battle again.
        hooked_ = true;
        return battle<BattleBase>().setSkillBeUsedCallBack(
            [callback = makeEventCallback(true, true)](roleBase& role, std::int64_t skill) {
                callback({&role, skill});
            });
    case BATTLE_RUNACTION:
        // Called only for its check: it throws if the battle or screen is gone, and the script
        // ends.
        battle<Node>();
        waiting_ = false;
        prepare();
        return runStepLater();
    case SCENE_ENTER:
        sceneFun.blockMessage(step().isLock); // blocks touches, because a second tap would act on the next screen
        return sceneFun.setNewSceneCallback(withoutSkill(makeEventCallback(true, false)));
    case NET_WAIT:
        sceneFun.blockMessage(step().isLock); // blocks touches, because a second tap would send the request twice
        return gNet.setCMDCallback(step().netID, [callback = makeEventCallback(true, false)](const Value& reply) {
            // After a failure, `callback` is deleted without having been called. ~Wait() notices this, and the tutorial
            // or story ends.
            if (isSuccess(reply))
                callback({});
        });
    case OPERATION_OVER:
        // Prepares now, not when the screen appears, so touches are blocked during the wait if the
        // step wants it. The callback must not prepare again: the locks of setLockForNode() are
        // used up by then, and the nodes they had spared would be hidden.
        prepare();
        return plotEventFunc.setUICallbackFun(withoutSkill(makeEventCallback(false, true)));
    default: throw std::runtime_error("the step waits for an unknown event");
    }
}

// Returns why the event for which the step waits can't happen any more, or null if it still can.
const char* plotEventBase::whyEventImpossible()
{
    // Waits for a tap or a skill have no time limit, because the player may take as long as he
    // likes. The limits apply to the `default` case: a SCENE_ENTER step ends after 12 counted
    // seconds if it blocks touches, and after 45 if it doesn't. The comparison with SCENE_ENTER
    // depends on the order of the constants.
    constexpr double maxLockedSeconds = 12, maxUnlockedSeconds = 45;
    if (eventImpossible_)
        return "the event can no longer happen";
    const guideMaskUI* const mask = plotEventFunc.getMaskUI();
    switch (step().type) {
    case UITOUCH_TRGGER:
        return _dialogueLayer && _dialogueLayer->visibleInTree() ? nullptr : "the dialogue box was closed";
    case UITOUCH_MASKUI: return mask && !mask->isControlMissing() ? nullptr : "the button is missing";
    case BATTLLE_SKILLFINISH: return getBattle() ? nullptr : "the battle was closed";
    default:
        return waitedSeconds_ > (step().isLock && step().type >= SCENE_ENTER ? maxLockedSeconds : maxUnlockedSeconds)
            ? "the event has not happened in time"
            : nullptr;
    }
}

void plotEventBase::checkWait(double dt)
{
    if (!waiting_ || ended_)
        return;
    const auto fight = dynamic_cast<BattleBase*>(BATTLE_SCENE.get());
    const bool isFighting = fight && fight->getState() != GAME_STATE::OVER;
    if (!isFighting && !director().fading() && gNet.queuedRequests() == 0)
        waitedSeconds_ += dt;
    // Checked even while the clock stands still, so a missing button ends the script during a
    // fight, too.
    if (const char* const why = whyEventImpossible())
        fail(why);
}

void plotEventBase::skipMissingScreen()
{
    constexpr int closingSteps = 1; // the step after this one would close the screen, so it is skipped, too
    // At step 4, this jumps to step 6, and neither the function of step 4 nor that of step 5 is
    // called. If the screen did appear after all, `waiting_` is false and nothing is skipped.
    if (!ended_ && waiting_ && step().type == OPERATION_OVER)
        jump(_currentStep + 1 + closingSteps);
}

void plotEventBase::fail(std::string_view why)
{
    if (ended_)
        return;
    logWarning("%s ends at step %d of %d: %s", getClassName(), _currentStep, _stepList.size(), why);
    // Must come before dispose(), which clears `_battle`.
    resumeBattle(getBattle());
    if (!simNet.isFighting())
        plotEventFunc.setSim(false); // from now on, requests go to the real server
    gFun.taskPanel->handleTutorialAborted(modulePath_);
    dispose();
}

void plotEventBase::dispose()
{
    // Set before everything else, so that nested calls return here and callbacks that arrive
    // during the cleanup do nothing.
    if (std::exchange(ended_, true))
        return;
    const Ref<plotEventBase> keepAlive(this);
    director().cancel(timer_);
    for (const auto& [name, node] : std::exchange(cachedNodes_, {}))
        node.first->remove();
    // Only hooks that this script has set are cleared. Both calls reach the battle through
    // getBattle(), so they must come before `_battle` is reset.
    if (hooked_)
        removeSkill();
    if (finishHooked_)
        setSkillFinish({});
    _battle = nullptr;
    removeJingling();
    removeDialogueLayer();
    plotEventFunc.ended(*this);
    // Runs last, after the plot runner has been told of the end, so `finished` finds this script
    // fully taken down. The exchange lets it run only once.
    if (const auto finished = std::exchange(_finishFun, {}))
        callAndLogErrors("end of a plot script", nullptr, finished);
}

void plotEventBase::setSimStep(int simStep) { simNet.setSimInfo(_plotEventID, simStep); }
void plotEventBase::useCommSim() { simNet.useCommon(); }

// --- the battle ---

void plotEventBase::setSkillbeUsed(std::function<void(const StepFun::SkillUse&)> used)
{
    // Without a battle this does nothing, unlike battle(), which throws. Steps that wait for
    // BATTLLE_SKILLFINISH use the same setter of the battle.
    const auto fight = dynamic_cast<BattleBase*>(getBattle());
    if (!fight)
        return;
    hooked_ = true;
    fight->setSkillBeUsedCallBack([used = std::move(used)](roleBase& role, std::int64_t skill) {
        if (used)
            used({&role, skill});
    });
}

void plotEventBase::setSkillFinish(std::function<void(std::int64_t)> finished)
{
    if (const auto fight = dynamic_cast<BattleBase*>(getBattle())) {
        // Read before the move, after which `finished` has no defined content. An empty function
        // clears the hook and the flag.
        finishHooked_ = finished != nullptr;
        fight->setSkillFinishedCallBack(std::move(finished));
    }
}

void plotEventBase::removeSkill()
{
    if (const auto fight = dynamic_cast<BattleBase*>(getBattle()))
        fight->setSkillBeUsedCallBack({});
}

// --- elements on the screen ---

guideMaskUI& plotEventBase::createGuildUI(bool lockOnly) { return plotEventFunc.createGuildUI(lockOnly); }
void plotEventBase::removeMaskUI() { plotEventFunc.removeGuideMaskUI(); }

void plotEventBase::hideMaskUI()
{
    if (guideMaskUI* const mask = plotEventFunc.getMaskUI())
        mask->unlock();
}

SP& plotEventBase::createSpine(std::string_view name, std::string_view spine, std::string_view animation, bool loop)
{
    constexpr std::string_view arrow = "ui_0087";
    auto* node = dynamic_cast<SP*>(getCacheNode(name));
    // An existing node is reused as it is: `spine`, `animation` and `loop` count only when it is
    // created, except that the arrow starts its two animations again.
    if (!node) {
        const Ref<SP> made = elementFun::createSpine(spine, animation, loop);
        createGuildUI(true).add(made, guideMaskUI::frontZ);
        setupCacheNode(name, made);
        node = made.get();
    }
    if (spine == arrow) { // the arrow first drops in, then points
        node->setAnimation(0, "1_5");
        node->addAnimation(0, "1_2", true);
    }
    // The node becomes visible in the next step of the game loop, because the caller still has to set its position.
    node->setVisible(false);
    // Must come before run(), or it would stop the new show() as well.
    node->stopActions();
    node->run(show());
    return *node;
}

void plotEventBase::setupCacheNode(std::string_view name, const Ref<Node>& node, PLOTEVENT_NODEOPT operation)
{
    // A second node with the same name replaces the entry. After that, neither execPreFun() nor
    // dispose() touches the first node.
    cachedNodes_.insert_or_assign(std::string(name), std::pair{node, operation});
}

Node* plotEventBase::getCacheNode(std::string_view name) const
{
    const auto found = cachedNodes_.find(name);
    return found == cachedNodes_.end() ? nullptr : found->second.first.get();
}

void plotEventBase::setRelaseNode(std::string_view name, PLOTEVENT_NODEOPT operation)
{
    if (const auto found = cachedNodes_.find(name); found != cachedNodes_.end())
        found->second.second = operation;
}

void plotEventBase::execPreFun()
{
    if (_jingling)
        _jingling->hide();
    for (const auto& [name, node] : cachedNodes_) {
        // Erasing the lock makes it count once: the node is spared now and treated normally before
        // the following step.
        if (lockedNodes_.erase(name) > 0)
            continue;
        node.first->stopActions();
        if (node.second == PLOTEVENT_NODEOPT::HIDE)
            node.first->setVisible(false);
        else if (node.second == PLOTEVENT_NODEOPT::REMOVE)
            node.first->remove();
    }
}

void plotEventBase::pointAt(std::string_view control)
{
    SP& arrow = createSpine("jiantou", "ui_0087", "1_2");
    createGuildUI().setControl(control, &arrow);
}

void plotEventBase::showHint(std::string_view text, const Keywords& keywords)
{
    elvesModelDialogueModel& fairy = createJingling();
    fairy.setText(text, keywords);
    createGuildUI().placeBeside(fairy);
}

elvesModelDialogueModel& plotEventBase::createJingling(std::int64_t roleId)
{
    if (!_jingling) {
        // Role 0 means that the caller names none. A new fairy is then created with 2000, while
        // setRoleId() below gets the 0 unchanged.
        _jingling = elementFun::createElvesDialogue(roleId != 0 ? roleId : 2000);
        createGuildUI(true).add(_jingling, guideMaskUI::frontZ);
    }
    _jingling->setRoleId(roleId);
    _jingling->show();
    return *_jingling;
}

void plotEventBase::removeJingling()
{
    if (_jingling)
        _jingling->remove();
    _jingling.reset();
}

dialogueUI& plotEventBase::createDialogueLayer(std::int64_t leftRole, std::int64_t rightRole)
{
    Node* const scene = sceneFun.getCurScene();
    if (!_dialogueLayer)
        _dialogueLayer = elementFun::addDialogueUI(leftRole, rightRole);
    if (_dialogueLayer->parent() != scene) {
        // `_dialogueLayer` holds a reference, so the box survives between leaving the old scene
        // and joining the new one.
        _dialogueLayer->detach();
        scene->add(_dialogueLayer, LOCAL_ZORER_NEWBIE_LAYER + 1);
    }
    _dialogueLayer->setLeftText("");
    _dialogueLayer->setVisible(true);
    return *_dialogueLayer;
}

void plotEventBase::hideDialogueLayer()
{
    // If a step waits for UITOUCH_TRGGER, hiding the box ends the script at the next checkWait(),
    // because nobody can tap it any more.
    if (_dialogueLayer)
        _dialogueLayer->setVisible(false);
}

void plotEventBase::removeDialogueLayer()
{
    if (_dialogueLayer)
        _dialogueLayer->remove();
    _dialogueLayer.reset();
}

void plotEventBase::follow(Node& scene)
{
    // A hidden box stays behind in its old scene; createDialogueLayer() moves it when it is next
    // needed.
    if (!_dialogueLayer || !_dialogueLayer->visible() || _dialogueLayer->parent() == &scene)
        return;
    _dialogueLayer->detach();
    scene.add(_dialogueLayer, LOCAL_ZORER_NEWBIE_LAYER + 1);
}
