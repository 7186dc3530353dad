// The first picture: the logo, which can be tapped away on the desktop.
#pragma once

#include "core/corebasescene.h"

class logoScene : public coreBaseScene {
public:
    logoScene();
    void replaceScene(); // on to the content update, once
    void onKeyPressed(Key key) override;

private:
    bool left_ = false;
};
