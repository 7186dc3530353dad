// Talking with one other player: what was said, the newest at the top, and a line to say something.
//
//   chatUI& chat = binding<chatUI>(layoutNode);   a node that includes ui_chat/n_chat
//   chat.setPlayerId(10038);
//
// Conversations are saved when it leaves the screen; whoever hides it or turns to somebody else calls saveMess().
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class chatUI : public baseCustomWidget {
public:
    static constexpr const char *_name = "chatUI", *_bindRes = "ui_chat/n_chat";

    void onAttach() override;
    void onExit() override;
    void myUpdate(double dt) override;

    void setPlayerId(const Value& peer);
    const Value& palayerid() const { return peer_; }
    void selectEmote(const Value& emoteId);

private:
    Node& part(std::string_view name) const { return child(getChildByName("Panel_main"), name); }
    ListView& list() const { return child<ListView>(getChildByName("Panel_main"), "ListView_chat"); }
    TextField& field() const { return child<TextField>(getChildByName("Panel_main"), "TextField"); }
    void showOlder();
    void showNew();
    void toggleEmotes();
    void typed();
    void send();

    Value peer_;
    std::size_t shown_ = 0; // of the messages that have been read
    Value emote_;           // chosen, and not sent yet
    std::string preview_;   // what the field shows of it
    Weak<Node> emotes_;
    bool sends_ = false;
};

// A message as it stands in the list.
Ref<Node> chatBubble(const Value& message);
