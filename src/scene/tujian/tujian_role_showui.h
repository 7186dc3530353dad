// Who a hero is and what he can do: his card flies here out of what was tapped, and back into it. Others open it by
// its name:
//
//   screens::show("tujian_role_showUI", Value::record({{"card", 31021}, {"calltype", 2}, {"from", placeOf(icon)}}));
//
// The card is a hero's id or the record of what is known of him.
// calltype: 1 calls him from his shards, or says why not with {"can", false} and "desc"; 2 only shows him, 4 with his
// "power"; with 3 he has just come, wakes, and flies to "to" in the end. showRoleCard() is the short way to 2.
#pragma once

#include "scene/tujian/cardpopup.h"

class Tujian_role_card;

class tujian_role_showUI : public cardPopup {
public:
    tujian_role_showUI(Node* scene, const Value& with);

    void sendZhaohuanCallBack(); // he wakes; who was called goes to the others by himself then
    Tujian_role_card& card() const { return *card_; }

private:
    enum CallType { Call = 1, Look, Came, Power };
    void showWords();
    void showSkills();
    void showShards();
    void chooseAction();
    void call();
    void setCallable(bool callable);
    Parts parts() override;
    void begun() override;
    void gone() override;

    Value record_;
    int callType_;
    Tujian_role_card* card_ = nullptr;
    Weak<Node> action_; // what lies at the lower right
    Ref<Node> tip_;
};
