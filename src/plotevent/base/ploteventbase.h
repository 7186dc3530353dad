// plotEventBase is what every plot script derives from: guides, and the stories of the first battle.
// A script is a list of steps. Each waits for something, then acts, then the next one begins:
//
//   class greeting : public plotEventBase {
//       Steps getStepList() override
//       {
//           return {
//               {&greeting::hello, DIRECT, 0.5},                           // half a second later
//               {&greeting::pointAtBag, UITOUCH_TRGGER},                   // when the line has been tapped away
//               {.callFun = &greeting::thanks, .type = UITOUCH_MASKUI, .delayTime = 0.3, .isLock = false}, // when the bag was tapped
//               {&greeting::hideDialogueLayer, UITOUCH_TRGGER},
//           };
//       }
//       void hello() { createDialogueLayer(2000).setLeftText("你好，勇士！先看看背包吧。", {{"背包", yellow}}); }
//       void pointAtBag() { hideDialogueLayer(); pointAt("Button_bag"); tell("点这里。"); }
//       void thanks() { createDialogueLayer().setLeftText("就是这样。"); }
//   };
//   const KnownScript<greeting> known("plotevent/tutorial/greeting");
//
// It is started with gFun.plotEvent->execPlotScriptByFile(path, finished, battle). With an empty list it ends at once.
//
// A guide never traps the player. When what a step waits for cannot come any more (its screen has
// closed, the button is not there, a request was refused), or when a step throws, the guide ends: the
// log names script and step, all touches are given back, and `finished` is called.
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

// What a step does: a method of the script, a shared one of pEComm, or any function.
class StepFun {
public:
    struct Use { // the skill that BATTLLE_SKILLFINISH has waited for
        roleBase* role = nullptr;
        std::int64_t skillId = 0;
    };

    StepFun() = default;
    template <class Script> StepFun(void (Script::*method)());
    template <class Script> StepFun(void (Script::*method)(const Use&));
    StepFun(void (*shared)(plotEventBase&)) : run_([shared](plotEventBase& script, const Use&) { shared(script); }) {}
    template <class F, std::enable_if_t<std::is_invocable_v<F&>, int> = 0>
    StepFun(F function) : run_([function](plotEventBase&, const Use&) mutable { function(); })
    {
    }
    explicit operator bool() const { return run_ != nullptr; }
    void operator()(plotEventBase& script, const Use& use) const { run_(script, use); }

private:
    std::function<void(plotEventBase&, const Use&)> run_;
};

struct PlotStepRecord {
    StepFun callFun;
    int type = 0;         // of PLOTEVENT_NEXTFUN_TYPE
    double delayTime = 0; // between what it waits for and what it does; nothing after a skill
    bool isLock = true;   // no touch gets through during the delay; only taps and skills are waited for with all touches free
    bool doNext = true;   // false: the script itself says next()
    bool isHide = true;   // hides sprite, arrow and frames when the wait is over
    int netID = 0;        // the command of NET_WAIT
};

class plotEventBase : public Counted, public PLOTEVENT_NEXTFUN_TYPE {
public:
    using Steps = std::vector<PlotStepRecord>;
    using Keywords = richText::Keywords; // words with the colours that lines show them in

    plotEventBase();
    ~plotEventBase() override;

    // --- for scripts to override ---
    virtual Steps getStepList() { return {}; } // asked for once, at the start
    virtual void dispose();                    // the end, however it comes; overrides call the base first
    virtual bool isGuide() const { return true; } // false for mere stories: the game does not count as guided meanwhile
    virtual std::string getClassName() const { return modulePath_; }

    // --- running ---
    void start();
    void next();
    void jump(int step); // from 1; never back, and no further than the end
    void jumpToEnd() { jump(static_cast<int>(_stepList.size())); }
    void setEndType(int kind) { _endType = kind; } // what the end waits for
    bool ended() const { return ended_; }
    void setSimStep(int step); // of the simulated server, with this plot
    void useCommSim();         // it answers common requests alone

    // --- the battle, or another screen, that it was started with ---
    Node* getBattle() const { return _battle.get(); } // null once it is gone
    // The same for steps that cannot do without: the guide ends when it has gone.
    template <class T> T& battle() const
    {
        if (T* const found = dynamic_cast<T*>(_battle.get()))
            return *found;
        throw std::runtime_error("the battle has gone");
    }
    void setSkillbeUsed(std::function<void(const StepFun::Use&)> used);
    void setSkillFinish(std::function<void(std::int64_t)> finished);
    void removeSkill();

    // --- what it shows ---
    // The mask with a hole over a control, named as guidemaskui.h tells, and the arrow at it.
    void pointAt(std::string_view control);
    void tell(std::string_view text, const Keywords& keywords = {}); // by the guide sprite, beside the hole
    guideMaskUI& createGuildUI(bool lockOnly = false); // keeps all touches away but those in its hole
    void hideMaskUI();                                 // lets all through, until the next hole
    void removeMaskUI();
    // Made once for each name, and hidden again before each step.
    SP& createSpine(std::string_view name, std::string_view spine, std::string_view animation, bool loop = true);
    void setupCacheNode(std::string_view name, const Ref<Node>& node, int operation = PLOTEVENT_NODEOPT::HIDE);
    Node* getCacheNode(std::string_view name) const;
    void setRelaseNode(std::string_view name, int operation);
    void setLockForNode(std::string_view name) { spared_.emplace(name); } // stays before the next step
    elvesModelDialogueModel& createJingling(std::int64_t roleId = 0);
    elvesModelDialogueModel* getJingling() const { return _jingling.get(); }
    void removeJingling();
    // The box is made once; later calls show it again with an empty line. resetId() changes who speaks.
    dialogueUI& createDialogueLayer(std::int64_t leftRole = 2000, std::int64_t rightRole = 0);
    dialogueUI* getDialogueLayer() const { return _dialogueLayer.get(); }
    void hideDialogueLayer();
    void removeDialogueLayer();

    // --- for the facade ---
    void setUp(std::string_view modulePath, std::int64_t plotId, Node* battle, std::function<void()> finished);
    void watch(double dt);           // each step: ends a guide that waits in vain
    void nothingOver();              // no screen will say that it has finished
    void follow(Node& scene);        // a new one: what it shows comes along
    void fail(std::string_view why); // is logged, and ends it

protected:
    std::int64_t _plotEventID = 0;
    Steps _stepList;
    Ref<dialogueUI> _dialogueLayer;
    Keywords key; // for whoever wants the same ones in each line

private:
    struct Wait;
    using Heard = std::function<void(const StepFun::Use&)>;

    const PlotStepRecord& step() const { return _stepList[static_cast<std::size_t>(_currentStep - 1)]; }
    void execFunTable();
    void await();
    Heard whenHeard(bool prepares, bool canActAtOnce);
    void prepare();
    void act(const StepFun::Use& use = {});
    void actLater();
    void execPreFun();
    const char* hopeless();

    std::string modulePath_;
    std::function<void()> _finishFun;
    int _endType = DIRECT, _currentStep = 1;
    Weak<Node> _battle;
    std::map<std::string, std::pair<Ref<Node>, int>, std::less<>> kept_; // with what happens to them before each step
    std::set<std::string, std::less<>> spared_;
    Ref<elvesModelDialogueModel> _jingling;
    Node::Timer timer_ = 0;
    int waits_ = 0;     // so many have begun: older ones are heard no more
    double waited_ = 0; // seconds of this one in which nothing else was the reason
    bool waiting_ = false, lost_ = false, hooked_ = false, finishHooked_ = false, ended_ = false;
};

template <class Script> StepFun::StepFun(void (Script::*method)())
    : run_([method](plotEventBase& script, const Use&) { (static_cast<Script&>(script).*method)(); })
{
}
template <class Script> StepFun::StepFun(void (Script::*method)(const Use&))
    : run_([method](plotEventBase& script, const Use& use) { (static_cast<Script&>(script).*method)(use); })
{
}
