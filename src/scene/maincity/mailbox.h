// The city's mailbox.
#pragma once

#include "enginenames.h"

#include <optional>

class SP;

class Mailbox : public Node {
public:
    Mailbox(bool horde, std::function<void()> tapped);
    void refresh(); // plays a moving animation while there are unread mails

private:
    void play(std::string_view animation, bool loop);
    SP& box_;
    bool isHorde_;
    std::optional<double> lastTap_; // time of the last tap, in seconds
};
