// A function of the growth screen: a page of 652 x 560 beside the chosen role. A whole one:
//
//   class skillPage : public GrowPage {
//   public:
//       explicit skillPage(roleGrowMainUI& screen) : GrowPage("ui_rolegrow/n_skill", screen) {
//           part<Widget>("ButtonUplevel").onTap([this] { BUTTON_SOUND(); ask(CLI_MAINROLE_UPLEVEL_SKILL, ...); });
//       }
//       void updateUI() override { part<Label>("TextName").setText(role().row()["name"].shown()); ... }
//       void receive(const Value& reply) override {     // every reply, also to other pages' requests
//           if (done(reply, CLI_MAINROLE_UPLEVEL_SKILL)) screen().grown();
//       }
//   };
//
// and a line in the table of growfunctions.cpp. What may be done and what it costs belongs into
// functions that need no node.
#pragma once

#include "common/userdata.h"
#include "engine/controls.h"
#include "net/gnet.h"

class roleGrowMainUI;

// Whom the growth screen shows. The record is the live one: replies change it in place.
struct GrowRole {
    Value data; // the main role's RoleData, or a hero's record
    bool isMain() const { return data.missing() || data.identity() == gROLEDATA["RoleData"].identity(); }
    std::string uid() const { return isMain() ? "" : data["uid"].shown(); } // as requests name him
    Value roleId() const { return data.has("RoleType") ? data["RoleType"] : data["id"]; }
    Value row() const; // of `rolelist`
};

// What he would be with other fields in his record: {{"Stage", 2}}.
class RoleAttributeCalc attributesWith(const GrowRole& role, std::initializer_list<Value::Entry> changes = {});

class GrowPage : public Node {
public:
    GrowPage(std::string_view layout, roleGrowMainUI& screen);

    virtual void updateUI() = 0; // another role is shown, or this one has changed
    virtual void receive(const Value&) {}
    virtual void left() {} // another page takes its place

protected:
    const GrowRole& role() const;
    roleGrowMainUI& screen() const { return screen_; }
    Widget& root() const { return *root_; }
    template <class T = Node> T& part(std::string_view name) const { return child<T>(*root_, name); }

    // Sends a request about the role that is shown; `uidField` is what the command calls his uid.
    void ask(Command command, std::string_view uidField, std::initializer_list<Value::Entry> fields = {}, double lockDelay = 1) const;
    static bool done(const Value& reply, Command command); // whether it succeeded; the player hears of a refusal

private:
    roleGrowMainUI& screen_;
    Ref<Widget> root_;
};
