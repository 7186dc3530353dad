// The first scene: the logo's animation. On the desktop, a tap or Enter skips it.
#pragma once

#include "core/corebasescene.h"

class logoScene : public coreBaseScene {
public:
    logoScene();
    void replaceScene(); // opens the content update; further calls do nothing
    void onKeyPressed(Key key) override;

private:
    bool isLeaving_ = false;
};
