// sceneFun changes screens, and holds what outlives one: where the player came from, the guild's
// record, whether the main city has been seen.
#pragma once

#include "common/gfun.h"

#include "engine/director.h"

#include <optional>

class baseScene;
class PromptBox;
namespace engine {
class Widget;
}

class SceneFun : public SceneStack {
public:
    // --- screens ---
    void pushScene(const Ref<Scene>& scene, double fade = 0);
    void popScene();
    void replaceScene(const Ref<Scene>& scene, double fade = 0);
    void popToSceneStackLevel(int level); // so many are left
    void popToRootScene() { popToSceneStackLevel(1); }
    void popToTheSceneByName(std::string_view name); // the lowest of that name
    std::string getSceneNameByIndex(int index) const; // 1 is the lowest; "" outside
    int getLastSceneIndex() const { return static_cast<int>(levels_.size()); }
    int getItemPosByName(std::string_view name) const; // 0 where there is none
    void reLogin() override;

    // --- the current one: whatever pops up goes there ---
    void setCurScene(baseScene& scene);
    Node* getCurScene() override;
    baseScene* current();
    bool hasEntered() override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void switchToNewScene(Node& scene) override;
    void setNewSceneCallback(std::function<void()> function) { newSceneCallback_ = std::move(function); } // once
    void blockMessage(bool block); // a layer that takes every touch
    void dispose() override;
    void escDispose() override;

    void setMousePos(Vec2 position) { mouse_ = position; }
    Vec2 getMousePos() const { return mouse_; }
    Node* front(); // of what lies in the current scene and is shown
    engine::Widget* wayBack(); // what a player would tap to leave that; nothing while touches are blocked or a guide leads
    void keyPressed(Key key);
    void keyReleased(Key key);

    // --- boxes that parts below the screens ask for ---
    void toast(std::string_view text, double seconds = 1) override;
    void showBox(std::string_view text, std::function<void()> sure) { addBox(text, std::move(sure)); }
    void showNetBox(std::string_view text, std::function<void()> sure) override { netBox_ = Weak<Node>(&addBox(text, std::move(sure))); }
    void showNetError(std::function<void()> again) override;

    // --- shared state ---
    void setFromType(int type) { fromType_ = type; } // 0 for none
    int getFromType() const { return fromType_; }
    // The same for the screen that `enter` pushes, and only while it is there. What it says comes back.
    bool enterFrom(int type, const std::function<bool()>& enter);
    void setUnionData(const Value& record) override;
    const Value& getUnionData() const { return union_; }
    double getCurrFight(); // of the PvE team, computed at most once a minute
    void setChangeClothes(bool changed) override { changeClothes_ = changed; }
    bool getChangeClothes() const { return changeClothes_; }
    void lockGuidTask(bool locked) { guidTaskLocked_ = locked; }
    bool isLockGuidTask() const { return guidTaskLocked_; }
    void recordertMissionStartTime();
    double calcMissionDiffTime() const;
    void setJoinedMainScene() { joinedMainScene_ = true; }
    bool isJoinedMainScene() override { return joinedMainScene_; }
    void showGmPlatFrom(); // the desktop's console for game masters
    // How often each character of the leaderboard was worshipped today.
    Value todayMobai();
    bool isShilianUpLevel = false;

private:
    void lockTop();
    void toggleExitBox();
    Node& addBox(std::string_view text, std::function<void()> sure);

    struct Level {
        std::string name;
        std::optional<int> before = {}; // the from-type outside it
    };
    void dropTo(std::size_t level);
    std::vector<Level> levels_; // of the scenes, from the lowest
    std::optional<int> entered_;
    Weak<Scene> current_;
    Ref<Node> messageBlock_, gm_;
    std::function<void()> newSceneCallback_;
    Weak<Node> exitBox_, netBox_;
    Vec2 mouse_;
    Value union_, mobai_ = Value::record();
    double fight_ = 0, fightTime_ = -1, missionStart_ = 0;
    int fromType_ = 0, mobaiDay_ = -1;
    bool changeClothes_ = true, guidTaskLocked_ = false, joinedMainScene_ = false;
};

extern SceneFun sceneFun;
