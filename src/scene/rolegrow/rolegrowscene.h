#pragma once

#include "scene/base/basescene.h"

class roleGrowMainUI;

// The scene of the growth screen: it hands on what comes from the server.
class roleGrowScene : public baseScene {
public:
    explicit roleGrowScene(const Value& asked); // {uid, mainRole, panel}, see gotoRoleGrowByUidAndType()
    void onEnter() override;
    void update(double dt) override;

private:
    roleGrowMainUI* main_;
};
