// Two empty scenes in which developers can try things. F6 opens testScene; A switches to spineTestScene, and B back to
// testScene. To return to the game, press F11 and log out in the console.
#pragma once

#include "scene/base/basescene.h"

class testScene : public baseScene {
public:
    explicit testScene(std::string_view name = "testScene");
    void createCsbUI(std::string_view layout = {}); // loads a layout, but does not show it; see rootNode()
    Widget* rootNode() const { return rootNode_.get(); }
    void onKeyPressed(Key key) override;
    void onEnter() override;

private:
    Ref<Widget> rootNode_;
};
