// The growth screen, on which the main role and the heroes are made stronger. Its contents are in rolegrowmainui.h.
#pragma once

#include "scene/base/basescene.h"

class roleGrowMainUI;

// Passes the packets that come from the server on to roleGrowMainUI.
class roleGrowScene : public baseScene {
public:
    explicit roleGrowScene(const Value& target); // {uid, mainRole, panel}, see gotoRoleGrowByUidAndType()
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;
    // For developers: F1 turns the main role into the role selected last and starts a test battle. F2 turns it back.
    void onKeyPressed(Key key) override;

    static inline Value SELECT_ROLE_ID; // `rolelist` id of the role selected last, for the developers' key F1

private:
    roleGrowMainUI* main_;
};
