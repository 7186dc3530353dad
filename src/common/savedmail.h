// The player's letters, which are saved on the device and listed in gMailList. Letters without gifts are deleted after
// two days.
#pragma once

#include "enginenames.h"

namespace savedMail {
void load();
void add(const Value& mails); // skips letters that are already in the list
void markRead(const Value& id);
void remove(const Value& id); // called when the letter has been deleted or its gift has been taken
double newestId(); // the highest id of all letters, or 0
} // namespace savedMail
