// plotEventBase is the base class of all plot scripts: tutorials, which lead the player through the game, and stories,
// such as those around the first battle. A script is a list of steps. Each step waits for an event, waits for its
// delay, acts, and then the next step begins:
//
//   class greeting : public plotEventBase {
//       Steps getStepList() override
//       {
//           return {
//               {&greeting::hello, DIRECT, 0.5},         // runs half a second after the start
//               {&greeting::pointAtBag, UITOUCH_TRGGER}, // runs after a tap on the dialogue box
//               {.callFun = &greeting::thanks, .type = UITOUCH_MASKUI, .delayTime = 0.3, .isLock = false}, // runs after a tap on the bag
//               {&greeting::hideDialogueLayer, UITOUCH_TRGGER},
//           };
//       }
//       void hello() { createDialogueLayer(2000).setLeftText("你好，勇士！先看看背包吧。", {{"背包", yellow}}); }
//       void pointAtBag() { hideDialogueLayer(); pointAt("Button_bag"); showHint("点这里。"); }
//       void thanks() { createDialogueLayer().setLeftText("就是这样。"); }
//   };
//   const RegisteredScript<greeting> registered("plotevent/tutorial/greeting");
//
// gFun.plotEvent->execPlotScriptByFile(path, finished, battle) starts a script. If its list is empty, it ends at once.
//
// A tutorial must never trap the player. It ends if a step throws, or if the event for which a step waits can't happen
// any more (the screen was closed, the button is missing, a request was refused). The script and the step are then
// logged, touches are no longer blocked, and `finished` is called.
#pragma once

#include "plotevent/ploteventdefine.h"
#include "scene/eventui/dialogueui.h"
#include "scene/eventui/elvesmodeldialogue.h"
#include "scene/eventui/guidemaskui.h"

#include <map>
#include <set>

class plotEventBase;
class roleBase;
class SP;

// The function of a step: a method of the script, a shared step of pEComm, or any other function.
class StepFun {
public:
    struct SkillUse { // the skill that was used, for steps that wait for BATTLLE_SKILLFINISH
        roleBase* role = nullptr;
        std::int64_t skillId = 0;
    };

    StepFun() = default;
    template <class Script> StepFun(void (Script::*method)());
    template <class Script> StepFun(void (Script::*method)(const SkillUse&));
    StepFun(void (*shared)(plotEventBase&)) : run_([shared](plotEventBase& script, const SkillUse&) { shared(script); }) {}
    template <class F, std::enable_if_t<std::is_invocable_v<F&>, int> = 0>
    StepFun(F function) : run_([function](plotEventBase&, const SkillUse&) mutable { function(); })
    {
    }
    explicit operator bool() const { return run_ != nullptr; }
    void operator()(plotEventBase& script, const SkillUse& use) const { run_(script, use); }

private:
    std::function<void(plotEventBase&, const SkillUse&)> run_;
};

struct PlotStepRecord {
    StepFun callFun;
    int type = 0;         // the event for which the step waits, one of PLOTEVENT_NEXTFUN_TYPE
    double delayTime = 0; // seconds between the event and the call of `callFun`; ignored for BATTLLE_SKILLFINISH
    // Blocks all touches during the delay. Steps that wait for a scene, a packet or a screen also block them while they
    // wait.
    bool isLock = true;
    bool doNext = true; // false: the script itself calls next() or jump()
    bool isHide = true; // before the delay, hides the tutorial fairy, the arrow and the nodes of setupCacheNode()
    int netID = 0;      // the command for which NET_WAIT waits
};

class plotEventBase : public RefCounted, public PLOTEVENT_NEXTFUN_TYPE {
public:
    using Steps = std::vector<PlotStepRecord>;
    using Keywords = richText::Keywords; // words with the colours in which dialogues show them

    plotEventBase();
    ~plotEventBase() override;

    // --- to be overridden by scripts ---
    virtual Steps getStepList() { return {}; } // called once, at the start
    // Called at the end of the script, whatever the reason; overrides must call the base's method.
    virtual void dispose();
    // Whether this script is a tutorial; false for scripts that only tell a story. PlotEventFunc::isNewBie() returns
    // true only while a tutorial runs.
    virtual bool isTutorial() const { return true; }
    virtual std::string getClassName() const { return modulePath_; }

    // --- running ---
    void start();
    void next();
    void jump(int step); // numbers start at 1; always moves at least one step forward, and at most to the end
    void jumpToEnd() { jump(static_cast<int>(_stepList.size())); }
    void setEndType(int kind) { _endType = kind; } // the event for which the script waits before it ends
    bool ended() const { return ended_; }
    void setSimStep(int step); // 1: the simulated server answers this script's requests; 0: it doesn't
    // Makes the simulated server answer nothing until the tutorial's task is set (PlotEventFunc::setTaskID).
    void useCommSim();

    // --- the battle, or the other screen, with which the script was started ---
    Node* getBattle() const { return _battle.get(); } // null if it no longer exists
    // Returns the battle or screen with which the script was started, as a T. Throws if it no longer exists; this ends
    // the script.
    template <class T> T& battle() const
    {
        if (T* const found = dynamic_cast<T*>(_battle.get()))
            return *found;
        throw std::runtime_error("the battle was closed");
    }
    void setSkillbeUsed(std::function<void(const StepFun::SkillUse&)> used);
    void setSkillFinish(std::function<void(std::int64_t)> finished);
    void removeSkill();

    // --- elements on the screen ---
    // Shows the mask with a hole over a control, and an arrow that points at it. guidemaskui.h describes how to name
    // controls.
    void pointAt(std::string_view control);
    // Lets the tutorial fairy say the text, next to the control that pointAt() has selected.
    void showHint(std::string_view text, const Keywords& keywords = {});
    // Shows the tutorial mask: a layer that blocks all touches outside its hole. With `lockOnly`, a mask that exists
    // already, but is hidden, stays hidden.
    guideMaskUI& createGuildUI(bool lockOnly = false);
    void hideMaskUI(); // lets all touches through until the next call of createGuildUI()
    void removeMaskUI();
    // Returns the animation with this name, and creates it first if there is none. The animation is hidden again before
    // each step.
    SP& createSpine(std::string_view name, std::string_view spine, std::string_view animation, bool loop = true);
    void setupCacheNode(std::string_view name, const Ref<Node>& node,
        PLOTEVENT_NODEOPT operation = PLOTEVENT_NODEOPT::HIDE);
    Node* getCacheNode(std::string_view name) const;
    void setRelaseNode(std::string_view name, PLOTEVENT_NODEOPT operation);
    // Keeps the node from being hidden or removed before the next step.
    void setLockForNode(std::string_view name) { lockedNodes_.emplace(name); }
    elvesModelDialogueModel& createJingling(std::int64_t roleId = 0);
    elvesModelDialogueModel* getJingling() const { return _jingling.get(); }
    void removeJingling();
    // Creates the dialogue box, or shows the existing one with an empty text. `leftRole` and `rightRole` matter only
    // when the box is created; after that, resetId() changes the speaker.
    dialogueUI& createDialogueLayer(std::int64_t leftRole = 2000, std::int64_t rightRole = 0);
    dialogueUI* getDialogueLayer() const { return _dialogueLayer.get(); }
    void hideDialogueLayer();
    void removeDialogueLayer();

    // --- only for plotEventFunc ---
    void setUp(std::string_view modulePath, std::int64_t plotId, Node* battle, std::function<void()> finished);
    // Called in each step of the game loop. Ends a script that waits for an event that can't happen any more.
    void checkWait(double dt);
    // Called when the screen for which an OPERATION_OVER step waits will not appear. Skips this step, and the next one,
    // which would close the screen.
    void skipMissingScreen();
    void follow(Node& scene);        // moves the dialogue box to a new scene
    void fail(std::string_view why); // logs the reason and ends the script

protected:
    std::int64_t _plotEventID = 0;
    Steps _stepList;
    Ref<dialogueUI> _dialogueLayer;
    Keywords key; // words that all texts of a script show in colour; each script sets them itself

private:
    struct Wait;
    using EventCallback = std::function<void(const StepFun::SkillUse&)>;

    const PlotStepRecord& step() const { return _stepList[static_cast<std::size_t>(_currentStep - 1)]; }
    void execFunTable();
    void waitForEvent();
    EventCallback makeEventCallback(bool prepares, bool canActAtOnce);
    void prepare();
    void runStep(const StepFun::SkillUse& use = {});
    void runStepLater();
    void execPreFun();
    const char* whyEventImpossible();

    std::string modulePath_;
    std::function<void()> _finishFun;
    int _endType = DIRECT, _currentStep = 1;
    Weak<Node> _battle;
    // The nodes that were passed to setupCacheNode(), by name, and whether each is hidden or removed before the next
    // step.
    std::map<std::string, std::pair<Ref<Node>, PLOTEVENT_NODEOPT>, std::less<>> cachedNodes_;
    std::set<std::string, std::less<>> lockedNodes_;
    Ref<elvesModelDialogueModel> _jingling;
    Node::Timer timer_ = 0;
    int waitNumber_ = 0; // number of the current wait, so that callbacks of earlier waits can be ignored
    // Seconds for which the current step has waited. Battles, fades and pending requests don't count.
    double waitedSeconds_ = 0;
    bool waiting_ = false, eventImpossible_ = false, hooked_ = false, finishHooked_ = false, ended_ = false;
};

template <class Script> StepFun::StepFun(void (Script::*method)())
    : run_([method](plotEventBase& script, const SkillUse&) { (static_cast<Script&>(script).*method)(); })
{
}
template <class Script> StepFun::StepFun(void (Script::*method)(const SkillUse&))
    : run_([method](plotEventBase& script, const SkillUse& use) { (static_cast<Script&>(script).*method)(use); })
{
}
