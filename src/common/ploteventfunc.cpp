/*
 * Runs plot scripts and tutorials, and holds the state that they share: the touch mask, a UI
 * callback and the switch for the simulated server. Scripts register a factory under a path with
 * addScript(); execPlotScriptByID() looks up the path in a table, and start() creates the script
 * and puts it into `running_`. A timer then calls updateScripts() until a script reports to
 * ended(), which clears the shared state after the last one. The timer itself runs a little longer
 * and switches off the simulation.
 */
#include "common/ploteventfunc.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "net/gnet.h"
#include "plotevent/base/ploteventbase.h"
#include "plotevent/element/elementfun.h"
#include "plotevent/simulate/simnetfun.h"
#include "progress/heroequipment.h"
#include "scene/scenefun.h"

#include "engine/director.h"
#include "engine/scroll.h"
#include "rules/commands.h"

#include <algorithm>
#include <stdexcept>

PlotEventFunc plotEventFunc;

// --- scripts ---

namespace {

std::map<std::string, std::function<Ref<plotEventBase>()>, std::less<>>& scripts()
{
    // A static inside the function exists from the first call on, so scripts can register during
    // the start of the program in any order of source files.
    static std::map<std::string, std::function<Ref<plotEventBase>()>, std::less<>> all;
    return all;
}

} // namespace

void PlotEventFunc::addScript(std::string_view modulePath, std::function<Ref<plotEventBase>()> make)
{
    if (!scripts().emplace(modulePath, std::move(make)).second)
        throw std::logic_error("two plot scripts are called \"" + std::string(modulePath) + "\"");
}

void PlotEventFunc::execPlotScriptByID(const Value& plotId, Finished finished, Node* battle)
{
    const Value row = cfg("plot", plotId);
    // Id 0 means that there is no plot, so it gives no warning. `finished` is called in either
    // case, because the caller waits for it to go on.
    if (plotId.id() != 0 && row.missing())
        logWarning("the table plot has no row %s", plotId.toText());
    if (row.missing())
        return finished ? finished() : void();
    start(row["scriptFile"].view(), std::move(finished), battle, plotId.id());
}

void PlotEventFunc::start(std::string_view modulePath, Finished finished, Node* battle, std::int64_t plotId)
{
    const auto found = scripts().find(modulePath);
    if (found == scripts().end()) {
        logWarning("execPlotScriptByFile not find plotEvent %s", modulePath);
        return finished ? finished() : void();
    }
    const Ref<plotEventBase> script = found->second();
    script->setUp(modulePath, plotId, battle, std::move(finished));
    if (script->isTutorial())
        setNewBie(true);
    // Must come before start(): a script may end at once, and ended() has to find it in the list.
    running_.push_back(script);
    // Cancelling first keeps a single timer, also when one is left from an earlier script.
    director().cancel(updateTimer_);
    updateTimer_ = director().every(0, [this] { updateScripts(); });
    script->start();
}

void PlotEventFunc::ended(plotEventBase& script)
{
    std::erase(running_, &script);
    sceneFun.blockMessage(false);
    if (running_.empty()) // otherwise another script still uses the layer that blocks touches
        clear();
}

void PlotEventFunc::clear()
{
    setNewBie(false);
    uiCallback_ = {};
    idleSeconds_ = 0;
    // The check avoids the log message that removeGuideMaskUI() writes when there is no mask.
    if (mask_)
        removeGuideMaskUI();
}

void PlotEventFunc::endPlot()
{
    // Loops over a copy, because ended() erases from `running_`. The copy also keeps each script
    // alive until its turn is over.
    for (const auto& script : std::vector(running_)) {
        script->jumpToEnd();
        script->dispose(); // jumpToEnd() isn't enough if the script waits for an event before its end
    }
    clear();
}

void PlotEventFunc::escDispose()
{
    // Switches the simulation off at once, without the idle time that updateScripts() allows.
    endPlot();
    sim_ = false;
}

void PlotEventFunc::updateScripts()
{
    // The simulated server stays switched on for this number of seconds after the last script, because the last tap may
    // still request a battle.
    constexpr double idleSecondsAllowed = 1;
    for (const auto& script : std::vector(running_))
        script->checkWait(stepTime);
    if (gNet.pdata["cmd"] == CLI_TASK_JUQING_OK)
        simNet.removeTemporaryRewards();
    // Any running script or simulated fight sets the count back to 0. With steps of 0.25 seconds,
    // for example, the fourth quiet call in a row reaches the limit.
    idleSeconds_ = running_.empty() && !simNet.isFighting() ? idleSeconds_ + stepTime : 0;
    if (idleSeconds_ < idleSecondsAllowed)
        return;
    sim_ = lockSysOpen_ = false;
    elementFun::showWaitingSystems();
    // Stops its own timer; start() creates a new one. The 0 keeps a later cancel() from using the
    // old id.
    director().cancel(std::exchange(updateTimer_, 0));
}

// --- the tutorial mask, which blocks touches ---

guideMaskUI& PlotEventFunc::createGuildUI(bool lockOnly)
{
    const bool isNew = !mask_;
    if (isNew) {
        Node* const scene = sceneFun.getCurScene();
        mask_ = make<guideMaskUI>(scene);
        scene->add(mask_, LOCAL_ZORER_NEWBIE_LAYER);
    }
    // With `lockOnly`, a mask that exists but is hidden stays hidden. A new mask is shown in any
    // case.
    if (isNew || !lockOnly)
        mask_->setVisible(true);
    mask_->lock();
    return *mask_;
}

void PlotEventFunc::removeGuideMaskUI()
{
    if (!mask_)
        return logInfo("plot", "not find removeGuideMaskUI");
    // Emptying the member first means that code called during the removal finds no mask, while the
    // local reference keeps the object alive to the end.
    const auto mask = std::exchange(mask_, {});
    mask->setVisible(false);
    mask->addCallFun({});
    mask->remove();
}

void PlotEventFunc::switchToNewScene(Node& scene)
{
    const bool isBattle = scene.name() == "sdtBattle" || scene.name() == "settlementScene";
    // Can only switch the flag off: it lasts from the battle to the settlement and ends with any
    // other scene.
    lockWinPropInfo_ = lockWinPropInfo_ && isBattle;
    // The loading scene is left out because the battle may still follow, and it needs the heroes
    // without this equipment.
    if (!isBattle && scene.name() != "battleLoadingScene")
        resumeAllEquipment(); // returns the equipment that a tutorial battle has taken off the heroes
    if (mask_ && !running_.empty() && mask_->parent() != &scene)
        mask_->moveInto(scene);
    // Loops over `running_` itself, so follow() must not start or end a script.
    for (const auto& script : running_)
        script->follow(scene);
}

Rect PlotEventFunc::getBackButtonRect() const
{
    constexpr Rect usual{1164, 600, 106, 106};
    return mask_ ? mask_->controlBox(backButton).value_or(usual) : usual;
}

Vec2 PlotEventFunc::getBackButtonPos() const
{
    // The centre of the button: the usual rectangle gives 1164 + 53 = 1217 and 600 + 53 = 653.
    const Rect button = getBackButtonRect();
    return {button.x + button.width / 2, button.y + button.height / 2};
}

// --- state for other parts of the game ---

void PlotEventFunc::setNewBie(bool guided)
{
    newBie_ = guided;
    ScrollView::setScrollingLocked(guided);
}

void PlotEventFunc::setTaskID(std::int64_t taskId)
{
    // The simulation needs both a running script and a task from the list; any other call switches
    // it off.
    sim_ = !running_.empty() && std::ranges::find(PLOTEVENT_SIM_TASK, taskId) != std::end(PLOTEVENT_SIM_TASK);
    taskId_ = taskId;
    simNet.setStep(1); // the simulated server may have been switched off when the same tutorial ran before
}

void PlotEventFunc::dropUICallbackFun()
{
    for (const auto& script : std::vector(running_))
        script->skipMissingScreen();
    uiCallback_ = {};
}

void PlotEventFunc::runUICallbackFun()
{
    // The member is emptied before the call, so the function runs once and may itself set the next
    // callback.
    if (const auto function = std::exchange(uiCallback_, {}))
        function();
}
