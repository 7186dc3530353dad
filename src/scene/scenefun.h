// sceneFun changes screens. It also stores data that several screens share, such as the record of the player's guild.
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
    void popToSceneStackLevel(int level); // closes the topmost screens until `level` screens are left
    void popToRootScene() { popToSceneStackLevel(1); }
    void enterCity(); // closes all screens and opens the city
    void popToTheSceneByName(std::string_view name); // closes screens until the lowest one with this name is on top
    // Returns the name of an open screen, or "" if there is no such index. 1 is the screen that was opened first.
    std::string getSceneNameByIndex(int index) const;
    int getLastSceneIndex() const { return static_cast<int>(levels_.size()); }
    int getItemPosByName(std::string_view name) const; // the index of the first screen with this name, or 0
    void reLogin() override;

    // --- the current screen, to which boxes are added ---
    void setCurScene(baseScene& scene);
    Node* getCurScene() override;
    baseScene* current();
    bool hasEntered() override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void switchToNewScene(Node& scene) override;
    // Sets a function that is called once, when the next screen is entered.
    void setNewSceneCallback(std::function<void()> function) { newSceneCallback_ = std::move(function); }
    void blockMessage(bool block); // true: blocks all touches
    void dispose() override;
    void escDispose() override;

    void setMousePos(Vec2 position) { mouse_ = position; }
    Vec2 getMousePos() const { return mouse_; }
    Node* frontPanel(); // the visible panel with the highest z in the current screen, or null
    // Returns the widget that a player would tap to close the front-most box or, if no box is open, to leave the
    // screen. If another widget covers that button, returns the covering widget. Returns null if there is no such
    // button, or while a tutorial or a dialogue is in front.
    engine::Widget* backButton();
    void keyPressed(Key key);
    void keyReleased(Key key);

    // --- boxes that lower layers open through SceneStack ---
    void toast(std::string_view text, double seconds = 1) override;
    void showBox(std::string_view text, std::function<void()> sure) { addBox(text, std::move(sure)); }
    void showNetBox(std::string_view text, std::function<void()> sure) override
    {
        netBox_ = Weak<Node>(&addBox(text, std::move(sure)));
    }
    void showNetError(std::function<void()> again) override;

    // --- shared state ---
    // Stores from where the player has opened the current screen, for example from a task. 0 means nothing special.
    void setFromType(int type) { fromType_ = type; }
    int getFromType() const { return fromType_; }
    // Calls `enter`, which opens a screen. Until the player leaves this screen, getFromType() returns `type`, which
    // tells from where the screen was opened. `enter` must return whether it has opened a screen, and
    // enterWithFromType() returns the same.
    bool enterWithFromType(int type, const std::function<bool()>& enter);
    void setUnionData(const Value& record) override;
    const Value& getUnionData() const { return union_; }
    double getCurrFight(); // the strength of the player's team in the campaign, computed at most once a minute
    void setChangeClothes(bool changed) override { changeClothes_ = changed; }
    bool getChangeClothes() const { return changeClothes_; }
    void lockGuidTask(bool locked) { guidTaskLocked_ = locked; }
    bool isLockGuidTask() const { return guidTaskLocked_; }
    void recordertMissionStartTime();
    double calcMissionDiffTime() const;
    void setJoinedMainScene() { joinedMainScene_ = true; }
    bool isJoinedMainScene() override { return joinedMainScene_; }
    void showGmPlatFrom(); // the console for game masters, only on desktops
    // In the rankings, players can honour other players by bowing to them. Returns how often players have bowed today to
    // each player whose ranking has been loaded, by that player's id.
    Value todayMobai();
    bool isShilianUpLevel = false;

private:
    void lockTop();
    void toggleExitBox();
    Node& addBox(std::string_view text, std::function<void()> sure);

    struct Level {
        std::string name;
        // The value that getFromType() must return again when the player leaves this screen; empty: no change.
        std::optional<int> typeToRestore = {};
    };
    void removeLevelsAbove(std::size_t level);
    std::vector<Level> levels_; // the open screens, the lowest first
    std::optional<int> typeToRestore_;
    Weak<Scene> current_;
    Ref<Node> messageBlock_, gmConsole_;
    std::function<void()> newSceneCallback_;
    Weak<Node> exitBox_, netBox_;
    Vec2 mouse_;
    Value union_, mobai_ = Value::record();
    double strength_ = 0, strengthTime_ = -1, missionStart_ = 0;
    int fromType_ = 0, mobaiDay_ = -1;
    bool changeClothes_ = true, guidTaskLocked_ = false, joinedMainScene_ = false;
};

extern SceneFun sceneFun;
