// This screen is not in use: no code opens it.
// The screen with the roles of an account: the player selects or deletes a role, or creates the first one.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

namespace rolelist {

struct roleSelectItem : baseCustomWidget {
    static constexpr const char* _bindRes = "ui_Login/N_RoleListItem";
    void updateUI(const Value& role); // without a role, the slot is free for a new one
    void setIsSelected(bool selected);

    Value role;
    bool isBad = false; // true if the role's saved data are corrupt: the table `rolelist` has no row for its type
};

class roleSelectUI : public baseUI {
public:
    roleSelectUI(const Ref<Widget>& root, baseScene& scene);
    void updateUI(std::string_view roleName = {}); // selects this role; without a name, the one that was played last
    void handleReply(const Value& reply);
    void onBegin();

private:
    void updateSelectRole();
    void tapSlot(roleSelectItem& slot);
    void onDelete();
    void showMasks();

    std::vector<roleSelectItem*> slots_;
    roleSelectItem* SelectRoleItem = nullptr;
    Ref<Node> figure_, fadingFigure_;
};

class roleListScene : public baseScene {
public:
    roleListScene();
    void update(double dt) override;
    void onKeyPressed(Key key) override;

private:
    roleSelectUI* ui_ = nullptr;
};

} // namespace rolelist
