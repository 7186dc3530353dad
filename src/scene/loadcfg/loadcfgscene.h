// The first screen: it loads the configuration tables, a few at a time, shows the progress and then opens the login
// screen.
#pragma once

#include "scene/base/basescene.h"

class loadcfgScene : public baseScene {
public:
    loadcfgScene();
    void update(double dt) override;

private:
    void loadOver();
    std::size_t loadedTables_ = 0, shownTables_ = 0;
    bool hasEnded_ = false;
};
