// A box with another player's profile, and with buttons to chat with them, to ask them to become a friend, and to block
// them.
//
//   screens::show("chatWithInfo", playerId); // or with the reply to CLI_GET_PLAYER_INFO
#pragma once

#include "scene/base/baseui.h"

class chatUI;
class otherPlayInfo;

class chatWithInfo : public baseUI {
public:
    chatWithInfo(Node* scene, const Value& player); // `player`: an id, or the reply to CLI_GET_PLAYER_INFO
    void setData(const Value& record);

private:
    void slideChat();
    void addFriend();
    void block();
    Node& main() const { return getChildByName("Panel_main"); }
    Node& actionButton(std::string_view name) const { return child(child(main(), "deeds"), name); }

    otherPlayInfo& card_;
    chatUI& chat_;
    bool isChatOpen_ = false;
};
