// The chat window. It has a tab for each channel (world, guild, system, and messages to the player) and a tab with the
// lines of all channels. While it is open, it takes new lines from chat_data_process.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

#include <array>
#include <deque>

class messageUI : public baseUI {
public:
    static constexpr int World = 1, Guild = 2, System = 3, Private = 4, All = 5;

    explicit messageUI(Node* scene);
    void update(double dt) override;
    void close() override; // hides the window, but keeps its lines
    void show();
    // Called about ten times a second while the window is open, whether or not there are new lines.
    std::function<void()> polled;

private:
    void showNewLines();
    void addLine(int channel, const Value& line);
    void showChannel(int channel);      // shows the lines of this channel
    void chooseTarget(int channel);     // chooses the channel to write in
    void showMarks();
    void limitText();
    void send();
    void sendToRecipients(const std::string& text);
    void rememberText(const std::string& text);

    Widget& part(std::string_view name) const { return getChildByName<Widget>(name); }
    TextField& field() const { return getChildByName<TextField>("input_txt"); }
    Node& tab(int channel) const { return child(getChildByName("channel_node"), format("tag_%d", channel)); }
    ListView& list(int channel) const { return getChildByName<ListView>(format("list_view_%d", channel)); }
    void showPanel(std::string_view name); // shows this small panel and hides the others; "" hides all of them

    // --- players to write to, and blocked players ---
    void showContacts(bool guild);
    void toggleContact(Node& row, const Value& contact);
    void showRecipients();
    void showPrice();
    void showBlocked();

    int shownChannel_ = All, targetChannel_ = World;
    double sinceLastPoll_ = 0;
    bool isSending_ = false;
    // Lists of {playerId, name}: the players who will receive the next text, and the players who have written most
    // recently.
    Value recipients_ = Value::list(), recentSenders_ = Value::list();
    std::deque<std::string> recentTexts_;
};

// Returns whether two messages have the same character at about half of their positions or more. Such messages count
// as repeated.
bool isTooSimilar(std::string_view text, std::string_view earlierText);
