// The account's roles: pick one, delete one, or make the first.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

namespace rolelist {

struct roleSelectItem : baseCustomWidget {
    static constexpr const char* _bindRes = "ui_Login/N_RoleListItem";
    void updateUI(const Value& role); // missing: a slot for a new one
    void setIsSelected(bool selected);

    Value role;
    bool isBad = false; // its class is in no table
};

class roleSelectUI : public baseUI {
public:
    roleSelectUI(const Ref<Widget>& root, baseScene& scene);
    void updateUI(std::string_view roleName = {});
    void takeReply(const Value& reply);
    void onBegin();

private:
    void updateSelectRole();
    void tapSlot(roleSelectItem& slot);
    void onDelete();
    void showMasks();

    std::vector<roleSelectItem*> slots_;
    roleSelectItem* SelectRoleItem = nullptr;
    Ref<Node> model_, leaving_;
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
