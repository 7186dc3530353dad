// What everybody says: the world, the guild, the system and what is said to the player, each in a list of its own and
// all in one. Lines come out of the chat store while somebody looks.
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
    void close() override; // keeps its lines for the next time
    void show();
    std::function<void()> heard; // when lines have been read

private:
    void pull();
    void addLine(int channel, const Value& line);
    void choose(int channel);      // which one is read
    void speakIn(int channel);     // where one's words go
    void showWaiting();
    void limitText();
    void send();
    void callThem(const std::string& text);
    void clearText();

    Widget& part(std::string_view name) const { return getChildByName<Widget>(name); }
    TextField& field() const { return getChildByName<TextField>("input_txt"); }
    Node& tab(int channel) const { return child(getChildByName("channel_node"), format("tag_%d", channel)); }
    ListView& list(int channel) const { return getChildByName<ListView>(format("list_view_%d", channel)); }
    void showPanel(std::string_view name); // one at a time; "" for none

    // --- whom to call, whom not to hear ---
    void showContacts(bool guild);
    void toggleContact(Node& row, const Value& contact);
    void showCalled();
    void showPrice();
    void showBlocked();

    int read_ = All, speaks_ = World;
    double sincePull_ = 0;
    bool sends_ = false;
    Value called_ = Value::list(), speakers_ = Value::list(); // {playerId, name}
    std::deque<std::string> saidBefore_;
};

// Whether a text repeats one that was said before, or nearly so: most characters stand at the same places.
bool tooAlike(std::string_view text, std::string_view before);
