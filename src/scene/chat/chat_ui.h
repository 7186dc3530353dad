// A private chat with another player: the messages, with the newest at the top, and a field to write in.
//
//   chatUI& chat = binding<chatUI>(layoutNode); // layoutNode includes the layout ui_chat/n_chat
//   chat.setPlayerId(10038);
//
// The conversation is saved when this widget leaves the screen. If a screen only hides the widget, it has to call
// chat_data_process.saveMess().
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
    void handleTyping();
    void send();

    Value peer_;
    std::size_t shownCount_ = 0; // how many messages the list shows; showOlder() adds more
    Value emote_;           // the emote that is chosen, but not sent yet
    std::string preview_;   // the emote's text in the input field
    Weak<Node> emotePanel_;
    bool isSending_ = false;
};

// Creates the list's row for a message.
Ref<Node> chatBubble(const Value& message);
// Removes a text from the input field after the server has accepted it. Text that the player has typed in the meantime
// stays.
void removeSentText(TextField& field, std::string_view sentText);
