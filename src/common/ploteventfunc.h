// plotEventFunc starts and ends plot scripts. A plot script plays a part of the story, or guides a new player through
// the game by pointing at buttons. All scripts share one tutorial mask, a layer that blocks touches outside its hole.
// plotevent/base/ploteventbase.h describes how to write a script.
#pragma once

#include "common/gfun.h"

#include "engine/node.h"

#include <map>

class guideMaskUI;
class plotEventBase;

class PlotEventFunc : public PlotEngine {
public:
    using Finished = std::function<void()>;

    // --- scripts ---
    // Throws a std::logic_error if another script has the same path.
    static void addScript(std::string_view modulePath, std::function<Ref<plotEventBase>()> make);
    // `finished` is called even if there is no such script.
    void execPlotScriptByID(const Value& plotId, Finished finished = {}, Node* battle = nullptr) override;
    void execPlotScriptByFile(std::string_view modulePath, Finished finished = {}, Node* battle = nullptr) override
    {
        start(modulePath, std::move(finished), battle, 0);
    }
    plotEventBase* getCurrentPlotEvent() const { return running_.empty() ? nullptr : running_.back().get(); }
    void endPlot() override; // ends all running scripts
    void escDispose() override;
    void ended(plotEventBase& script); // called by each script at its end

    // --- the tutorial mask, on the current screen ---
    // Shows the tutorial mask, which blocks touches outside its hole. With `lockOnly`, a mask that exists already, but
    // is hidden, stays hidden.
    guideMaskUI& createGuildUI(bool lockOnly = false);
    void removeGuideMaskUI();
    guideMaskUI* getMaskUI() const { return mask_.get(); }
    void switchToNewScene(Node& scene) override;
    // The names that the back button has on different screens, for pointAt(). The functions below return the button's
    // position on the current screen, or its usual position if the screen has none.
    static constexpr std::string_view backButton = "ButtonClose|Button_Close|ButtonBack|Button_Back";
    Rect getBackButtonRect() const;
    Vec2 getBackButtonPos() const;

    // --- state for other parts of the game ---
    bool isNewBie() const { return newBie_; } // whether a tutorial is running
    void setNewBie(bool guided); // `guided`: a tutorial is running, so lists and pages can't be scrolled
    // Sets the task to which the running tutorial belongs. For the tasks in PLOTEVENT_SIM_TASK, the simulated server
    // answers requests until the tutorial has ended and the result of its battle has been reported.
    void setTaskID(std::int64_t taskId);
    std::int64_t getTaskID() const { return taskId_; }
    bool isSim() override { return sim_; }
    void setSim(bool simulated) override { sim_ = simulated; }
    // A tutorial that must wait until a screen closes, or until its animation ends, sets this function. The screen then
    // calls runUICallbackFun().
    void setUICallbackFun(std::function<void()> function) { uiCallback_ = std::move(function); }
    void runUICallbackFun() override;
    // Called when the screen for which the tutorial waits will not appear; the tutorial skips that step.
    void dropUICallbackFun();
    int getBattleResult() const { return battleResult_; } // one of BATTLE_RESULT; 0 before the first battle
    void setBattleResult(int result) override { battleResult_ = result; }
    void setShilianCallback(std::function<void()> function) { shilianCallback_ = std::move(function); }
    std::function<void()> getShilianCallback() const { return shilianCallback_; }
    bool isLockWinPropInfo() override { return lockWinPropInfo_; }
    // `locked`: taps on the rewards after a battle do nothing until the battle and its result screen are closed.
    void setlockWinPropInfo(bool locked) { lockWinPropInfo_ = locked; }
    bool isLockSysOpenSpineAni() override { return lockSysOpen_; }
    // `locked`: buttons of newly unlocked features appear without an animation, until no tutorial is running.
    void lockSysOpenSpineAni(bool locked) { lockSysOpen_ = locked; }

private:
    void start(std::string_view modulePath, Finished finished, Node* battle, std::int64_t plotId);
    void updateScripts();
    void clear();

    std::vector<Ref<plotEventBase>> running_; // the current script is the last one
    Ref<guideMaskUI> mask_;
    std::function<void()> uiCallback_, shilianCallback_;
    Node::Timer updateTimer_ = 0;
    std::int64_t taskId_ = 0;
    double idleSeconds_ = 0; // seconds since the last script ended
    int battleResult_ = 0;
    bool newBie_ = false, sim_ = false, lockWinPropInfo_ = false, lockSysOpen_ = false;
};

extern PlotEventFunc plotEventFunc;

// Registers a script under the path by which tables and other code start it. Declare it in the script's own file:
//
//   const RegisteredScript<greeting> registered("plotevent/tutorial/greeting");
template <class Script> struct RegisteredScript {
    explicit RegisteredScript(std::string_view modulePath)
    {
        PlotEventFunc::addScript(modulePath, [] { return Ref<plotEventBase>(make<Script>()); });
    }
};

// Registers one script for each lesson (a short tutorial) in a list, under the lesson's `modulePath`. All these scripts
// are of the class `Script`. The lessons are not copied, so they must exist as long as the program runs.
template <class Script> struct RegisteredLessons {
    template <class Lessons> explicit RegisteredLessons(const Lessons& lessons)
    {
        for (const auto& lesson : lessons)
            PlotEventFunc::addScript("plotevent/tutorial/" + std::string(lesson.modulePath),
                [&lesson] { return Ref<plotEventBase>(make<Script>(lesson)); });
    }
};
