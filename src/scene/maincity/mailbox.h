// The city's mailbox, and the mail that the device keeps for two days.
#pragma once

#include "house.h"

#include "engine/widget.h"

class Mailbox : public Node {
public:
    Mailbox(bool horde, std::function<void()> tapped);
    void refresh(); // moves while something unread lies in it

private:
    Widget* picture_ = nullptr;
};

namespace keptMail {
void load(); // into gMailList, without what is too old
void add(const Value& mails);
void remove(const Value& id);
double newest(); // the highest id
} // namespace keptMail
