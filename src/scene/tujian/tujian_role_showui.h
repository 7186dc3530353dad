// Who a hero is and what he can do: his card flies here out of what was tapped, and back into it. Others open it by
// its name:
//
//   screens::show("tujian_role_showUI", Value::record({{"card", 31021}, {"calltype", 2}, {"from", placeOf(icon)}}));
//
// The card is a hero's id or the record of what is known of him.
// calltype: 1 calls him from his shards, or says why not with {"can", false} and "desc"; 2 only shows him, 4 with his
// "power"; with 3 he has just come, wakes, and flies to "to" in the end. showRoleCard() is the short way to 2.
#pragma once

#include "scene/base/baseui.h"

class Tujian_role_card;

Value placeOf(const Node& node); // on the screen, for "from" and "to"

class tujian_role_showUI : public baseUI {
public:
    tujian_role_showUI(Node* scene, const Value& with);
    void onEnter() override;
    void close() override;

    void sendZhaohuanCallBack(); // he wakes; who was called goes to the others by himself then
    bool opened() const { return accepts_; }
    Tujian_role_card& card() const { return *card_; }

private:
    enum CallType { Call = 1, Look, Came, Power };
    void showWords();
    void showSkills();
    void showShards();
    void chooseAction();
    void open();
    void call();
    void setCallable(bool callable);
    void tapped();
    Node& panel() const { return getChildByName("panel"); }
    Node& part(std::string_view name) const { return child(panel(), name); }
    Vec2 place(std::string_view which, Vec2 otherwise) const;

    Value with_, record_;
    int callType_;
    Tujian_role_card* card_ = nullptr;
    Weak<Node> action_; // what lies at the lower right
    Vec2 cardHome_;
    Ref<Node> tip_;
    bool entered_ = false, accepts_ = false;
};
