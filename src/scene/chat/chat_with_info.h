// Another player's card with what can be done with him: talking, asking him to be a friend, not hearing him.
//
//   screens::show("chatWithInfo", playerId);   or with the reply to CLI_GET_PLAYER_INFO
#pragma once

#include "scene/base/baseui.h"

class chatUI;
class otherPlayInfo;

class chatWithInfo : public baseUI {
public:
    chatWithInfo(Node* scene, const Value& who);
    void setData(const Value& record);

private:
    void slideChat();
    void addFriend();
    void block();
    Node& main() const { return getChildByName("Panel_main"); }
    Node& deed(std::string_view name) const { return child(child(main(), "deeds"), name); }

    otherPlayInfo& card_;
    chatUI& chat_;
    bool talks_ = false;
};
