// Empty stages for developers: F6 comes here; A and B change between the two, F11 has the way back.
#pragma once

#include "scene/base/basescene.h"

class testScene : public baseScene {
public:
    explicit testScene(std::string_view name = "testScene");
    void createCsbUI(std::string_view layout = {}); // to look into: it is not on the stage until somebody adds it
    Widget* rootNode() const { return rootNode_.get(); }
    void onKeyPressed(Key key) override;
    void onEnter() override;

private:
    Ref<Widget> rootNode_;
};
