// Controls what is logged. Errors are always logged. For packets, at most the command, number and result are logged,
// because their contents may be confidential.
#pragma once

#include "enginenames.h"

void applyLogSwitches(); // applies PRINT_DEBUG and PRINT_NET_LOG
void openLog();          // logs everything from now on
void printNetLog(const Value& packet);
void printSendLog(const Value& packet);
