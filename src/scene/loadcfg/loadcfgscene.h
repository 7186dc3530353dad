// Loads the configuration tables, some in each step, with a percentage; then comes the login.
#pragma once

#include "scene/base/basescene.h"

class loadcfgScene : public baseScene {
public:
    loadcfgScene();
    void update(double dt) override;

private:
    void loadOver();
    std::size_t loaded_ = 0, shown_ = 0;
    bool over_ = false;
};
