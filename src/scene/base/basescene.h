// baseScene is the base class of all screens of the game. A screen becomes the current one as soon as it is created.
// While it is on top, it updates the connection and the server's clock. It also plays its music and reports the
// direction of drags. A screen looks like this:
//
//   class mallScene : public baseScene {
//   public:
//       mallScene() : baseScene("ui_mall/Scene") { setName("mallScene"); ... }
//       void update(double dt) override;   // gNet.pdata is the packet that has just arrived, if any
//       void dispatchEvent(std::string_view name, const Value& data) override;
//   };
//
//   sceneFun.pushScene(make<mallScene>());
#pragma once

#include "enginenames.h"

#include "engine/controls.h"
#include "engine/director.h"

class baseScene : public Scene {
public:
    explicit baseScene(std::string_view layout = {});

    Widget* rootNode() const { return rootNode_.get(); }
    template <class T = Node> T& getChildByName(std::string_view name) const { return child<T>(*rootNode_, name); }

    // --- for screens to override ---
    virtual void dispatchEvent(std::string_view, const Value&) {} // receives the events of gTime.registerEvent()
    virtual void AnalyPack(const Value&) {}                       // receives the packets that update() has not handled
    virtual void DirectionChange(int) {}                          // called once per drag; 1: horizontal, 2: vertical
    virtual void onKeyPressed(Key) {}
    virtual void onKeyReleased(Key) {}

    void lock(); // blocks touches on the screen; boxes in front of it still receive them
    void unlock();
    void showCampBg(); // adds the background picture of the player's camp
    void UpdateChengJiu(); // shows the achievements that the player has reached, one after the other
    // Delays the display of achievements until `panel` is removed.
    void delayAchievements(Node& panel) { achievementBlocker_ = &panel; }

    // The main city's map exists only once. When the player enters a screen that has called enableAddMap(), the map is
    // moved into this screen.
    void enableAddMap() { addMap_ = true; }
    static void setMap(const Ref<Node>& map);

    bool baseInit() const { return baseInit_; } // true once the scene has been entered
    bool dragged() const { return direction_ != 0; } // true from the start of a drag until its end has been handled
    bool directionX() const { return directionX_; } // true: the drag goes to the right
    bool directionY() const { return directionY_; } // true: the drag goes up

    void pump(double dt) override;
    void beforeUpdates(bool onTop) override;
    void onEnter() override;
    void onEnterFinished() override;
    void onExit() override;
    void onCleanup() override;

private:
    void watchTouches();
    void playBgMusic();

    Ref<Widget> rootNode_;
    Ref<Node> mapNode_;
    Ref<Panel> lockLayout_;
    Weak<Node> achievementBox_; // the box of the achievement that is shown now
    Weak<Node> achievementBlocker_;
    Timer achievementTimer_ = 0;
    int direction_ = 0;
    double sinceClockUpdate_ = 0;
    bool addMap_ = false, baseInit_ = false, directionX_ = false, directionY_ = false;
};
