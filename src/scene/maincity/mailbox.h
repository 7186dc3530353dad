// The city's mailbox, and the mail that the device keeps for two days.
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

namespace keptMail {
void load(); // into gMailList, without letters that are too old; gifts stay
void add(const Value& mails);
void remove(const Value& id); // it was deleted, or its gift taken
double newest(); // the highest id
} // namespace keptMail
