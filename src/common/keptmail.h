// The player's letters, which the device keeps: those without gifts for two days. In gMailList.
#pragma once

#include "house.h"

namespace keptMail {
void load();
void add(const Value& mails); // each once, however often it comes
void markRead(const Value& id);
void remove(const Value& id); // it was deleted, or its gift taken
double newest(); // the highest id
} // namespace keptMail
