// The base of the pages of the growth screen. A page shows one feature (skills, talents ...) for the selected role, in
// an area of 652 x 560 points beside the role. A complete page:
//
//   class skillPage : public GrowPage {
//   public:
//       explicit skillPage(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_skill", screen) {
//           part<Widget>("ButtonUplevel").onTap([this] {
//               BUTTON_SOUND(); sendRequest(CLI_MAINROLE_UPLEVEL_SKILL, ...);
//           });
//       }
//       void updateUI() override { part<Label>("TextName").setText(role().row()["name"].toText()); ... }
//       void receive(const Value& reply) override {     // gets every reply, also to other pages' requests
//           if (hasSucceeded(reply, CLI_MAINROLE_UPLEVEL_SKILL)) screen().updateAfterGrowth();
//       }
//   };
//
// A new page also needs a line in the table of growfunctions.cpp. Checks and prices belong in functions outside the
// page, which work without nodes.
#pragma once

#include "common/userdata.h"
#include "engine/controls.h"
#include "net/gnet.h"

class roleGrowMainUI;

// The role that the growth screen shows. `data` is the role's own record, not a copy, so replies change it in place.
struct GrowRole {
    Value data; // the main role's RoleData, or a hero's record
    bool isMain() const { return data.missing() || data.identity() == gROLEDATA["RoleData"].identity(); }
    std::string uid() const { return isMain() ? "" : data["uid"].toText(); } // for requests: "" for the main role
    Value roleId() const { return data.has("RoleType") ? data["RoleType"] : data["id"]; }
    Value row() const; // the role's row in the table `rolelist`
};

// Returns the attributes that the role would have with other values in its record, for example {{"Stage", 2}}.
class RoleAttributeCalc attributesWith(const GrowRole& role, std::initializer_list<Value::Entry> changes = {});

class GrowPage : public Node {
public:
    GrowPage(std::string_view layout, roleGrowMainUI& screen);

    // Called when another role is selected, or when the data of the selected role has changed.
    virtual void updateUI() = 0;
    virtual void receive(const Value&) {}
    virtual void handlePageLeft() {} // called when another page replaces this one

protected:
    const GrowRole& role() const;
    roleGrowMainUI& screen() const { return screen_; }
    Widget& root() const { return *root_; }
    template <class T = Node> T& part(std::string_view name) const { return child<T>(*root_, name); }

    // Sends a request about the shown role. `uidField` is the name of the field in which the command expects the role's
    // uid.
    void sendRequest(Command command, std::string_view uidField, std::initializer_list<Value::Entry> fields = {},
        double lockDelay = 1) const;
    // Returns whether the reply belongs to this command and reports success. Shows a message if the command has failed.
    static bool hasSucceeded(const Value& reply, Command command);

private:
    roleGrowMainUI& screen_;
    Ref<Widget> root_;
};
