// roleGrowScene is the screen on which a hero grows: rolegrowmainui.h shows it.
#pragma once

#include "scene/base/basescene.h"

class roleGrowMainUI;

// Hands on what comes from the server.
class roleGrowScene : public baseScene {
public:
    explicit roleGrowScene(const Value& asked); // {uid, mainRole, panel}, see gotoRoleGrowByUidAndType()
    void onEnter() override;
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    void onKeyPressed(Key key) override; // for developers: F1 fights as who was chosen last, F2 is oneself again

    static inline Value SELECT_ROLE_ID; // who was chosen last, of `rolelist`

private:
    roleGrowMainUI* main_;
};
