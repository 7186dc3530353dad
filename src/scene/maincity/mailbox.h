// The city's mailbox.
#pragma once

#include "house.h"

#include <optional>

class SP;

class Mailbox : public Node {
public:
    Mailbox(bool horde, std::function<void()> tapped);
    void refresh(); // moves while something unread lies in it

private:
    void play(std::string_view animation, bool loop);
    SP& box_;
    bool horde_;
    std::optional<double> tapped_; // when
};
