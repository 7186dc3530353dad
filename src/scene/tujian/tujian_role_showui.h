// The popup about a hero, with the hero's card, story and skills. Other screens open it by its name:
//
//   screens::show("tujian_role_showUI", Value::record({{"card", 31021}, {"calltype", 2}, {"from", point}}));
//
// "card" is a hero's id or the record from GET_CALL_ROLE_DATA(). "from" is a point on the screen, [x, y], from which
// the card flies in (see screenCentreOf()). "calltype" says what the popup is for:
//   1  recruits the hero for shards; with {"can", false}, the player can't recruit the hero, and "desc" says why
//   2  only shows the hero; showRoleCard() is a shortcut for this type
//   3  shows a hero whom the player has just received; at the end, the card flies to the point "to"
//   4  shows the hero and, as a number, the battle strength that is passed in "power"
#pragma once

#include "scene/tujian/cardpopup.h"

class Tujian_role_card;

class tujian_role_showUI : public cardPopup {
public:
    tujian_role_showUI(Node* scene, const Value& argument);

    // Plays the effect of a new hero, and then closes the popup, except for a received hero (calltype 3).
    void sendZhaohuanCallBack();
    Tujian_role_card& card() const { return *card_; }

private:
    enum CallType { Recruit = 1, ShowOnly, Received, ShowPower };
    void showTexts();
    void showSkills();
    void showShards();
    void updateRecruiting();
    void updateShardCount();
    void chooseAction();
    void requestRecruiting();
    void setCanRecruit(bool enoughShards);
    Parts parts() override;
    void handleFlightStart() override;
    void handleClosed() override;

    Value record_;
    int callType_;
    bool isRecruited_ = false; // whether the hero was recruited with this popup
    Tujian_role_card* card_ = nullptr;
    Weak<Node> action_; // the node at the lower right: a button, a hint or the hero's power
};
