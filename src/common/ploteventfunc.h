// plotEventFunc starts plot scripts and ends them, keeps what they share, and tells the rest of the
// game whether somebody is being guided. How to write a script: plotevent/base/ploteventbase.h.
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
    static void addScript(std::string_view modulePath, std::function<Ref<plotEventBase>()> make);
    // Whoever waits for the end hears of it also when there is no such script.
    void execPlotScriptByID(const Value& plotId, Finished finished = {}, Node* battle = nullptr) override;
    void execPlotScriptByFile(std::string_view modulePath, Finished finished = {}, Node* battle = nullptr) override { start(modulePath, std::move(finished), battle, 0); }
    plotEventBase* getCurrentPlotEvent() const { return running_.empty() ? nullptr : running_.back().get(); }
    void endPlot() override; // all that run
    void escDispose() override;
    void ended(plotEventBase& script); // says a script at its end

    // --- the guide mask, on the current screen ---
    guideMaskUI& createGuildUI(bool lockOnly = false); // shown and locked
    void removeGuideMaskUI();
    guideMaskUI* getMaskUI() const { return mask_.get(); }
    void switchToNewScene(Node& scene) override;
    // The common back button: by its names, for pointAt(); and where it stands on the current screen, or
    // would, for holes and arrows at fixed places.
    static constexpr std::string_view backButton = "ButtonClose|Button_Close|ButtonBack|Button_Back";
    Rect getBackButtonRect() const;
    Vec2 getBackButtonPos() const;

    // --- what others ask and tell ---
    bool isNewBie() const { return newBie_; } // somebody is being guided
    void setNewBie(bool guided);               // meanwhile lists and pages stand still
    // The task whose guide runs. Some are answered by the simulated server, until the guide has
    // ended and a battle that it began has been told.
    void setTaskID(std::int64_t taskId);
    std::int64_t getTaskID() const { return taskId_; }
    bool isSim() override { return sim_; }
    void setSim(bool simulated) override { sim_ = simulated; }
    // A step waits for a screen that says it has finished; the screen calls the latter.
    void setUICallbackFun(std::function<void()> function) { uiCallback_ = std::move(function); }
    void runUICallbackFun() override;
    void dropUICallbackFun(); // that screen will not come, and need not: whoever waits for it has told all
    int getBattleResult() const { return battleResult_; } // of BATTLE_RESULT, 0 before any
    void setBattleResult(int result) override { battleResult_ = result; }
    void setShilianCallback(std::function<void()> function) { shilianCallback_ = std::move(function); }
    std::function<void()> getShilianCallback() const { return shilianCallback_; }
    bool isLockWinPropInfo() override { return lockWinPropInfo_; }
    void setlockWinPropInfo(bool locked) { lockWinPropInfo_ = locked; } // until that fight and its result are left
    bool isLockSysOpenSpineAni() override { return lockSysOpen_; }
    void lockSysOpenSpineAni(bool locked) { lockSysOpen_ = locked; } // until nobody is guided any more

private:
    void start(std::string_view modulePath, Finished finished, Node* battle, std::int64_t plotId);
    void watch();
    void clear();

    std::vector<Ref<plotEventBase>> running_; // the current one last
    Ref<guideMaskUI> mask_;
    std::function<void()> uiCallback_, shilianCallback_;
    Node::Timer watch_ = 0;
    std::int64_t taskId_ = 0;
    double idle_ = 0; // seconds without a script
    int battleResult_ = 0;
    bool newBie_ = false, sim_ = false, lockWinPropInfo_ = false, lockSysOpen_ = false;
};

extern PlotEventFunc plotEventFunc;

// A script makes itself known in its own file, by the path that tables and other code have for it:
//
//   const KnownScript<greeting> known("plotevent/tutorial/greeting");
template <class Script> struct KnownScript {
    explicit KnownScript(std::string_view modulePath) { PlotEventFunc::addScript(modulePath, [] { return Ref<plotEventBase>(make<Script>()); }); }
};

// One that plays many lessons makes itself known for each, by the name of its module; the lessons stay where they are.
template <class Script> struct KnownLessons {
    template <class Lessons> explicit KnownLessons(const Lessons& lessons)
    {
        for (const auto& lesson : lessons)
            PlotEventFunc::addScript("plotevent/tutorial/" + std::string(lesson.modulePath), [&lesson] { return Ref<plotEventBase>(make<Script>(lesson)); });
    }
};
