// baseScene is what every screen of the game derives from. It becomes the current scene as soon as
// it is made, pumps the connection and the server's clock while it is on top, plays its music, and
// tells drags by their direction. A screen looks like this:
//
//   class mallScene : public baseScene {
//   public:
//       mallScene() : baseScene("ui_mall/Scene") { setName("mallScene"); ... }
//       void update(double dt) override;   // gNet.pdata is this step's packet, if there is one
//       void dispatchEvent(std::string_view name, const Value& data) override;
//   };
//
//   sceneFun.pushScene(make<mallScene>());
#pragma once

#include "house.h"

#include "engine/controls.h"
#include "engine/director.h"

class baseScene : public Scene {
public:
    explicit baseScene(std::string_view layout = {});

    Widget* rootNode() const { return rootNode_.get(); }
    template <class T = Node> T& getChildByName(std::string_view name) const { return child<T>(*rootNode_, name); }

    // --- for screens to override ---
    virtual void dispatchEvent(std::string_view, const Value&) {} // from gTime.registerEvent()
    virtual void AnalyPack(const Value&) {}                       // packets that update() did not use
    virtual void DirectionChange(int) {}                          // once a drag: 1 across, 2 up or down
    virtual void onKeyPressed(Key) {}
    virtual void onKeyReleased(Key) {}

    void lock(); // keeps touches from everything below the boxes
    void unlock();
    void showCampBg(); // behind the layout: the player's camp
    void UpdateChengJiu(); // announces achievements that wait, one after the other
    void keepClear(Node& shown) { clear_ = &shown; } // of announcements, for as long as it is there

    // The main city's map wanders to the screens that show it.
    void enableAddMap() { addMap_ = true; }
    static void setMap(const Ref<Node>& map);

    bool baseInit() const { return baseInit_; } // it has entered once
    bool dragged() const { return direction_ != 0; } // this touch, or the one that has just ended
    bool directionX() const { return directionX_; }
    bool directionY() const { return directionY_; }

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
    Weak<Node> announced_; // the achievement that is shown now
    Weak<Node> clear_;
    Timer afterwards_ = 0;
    int direction_ = 0;
    double sinceTime_ = 0;
    bool addMap_ = false, baseInit_ = false, directionX_ = false, directionY_ = false;
};
