// What the log tells. Errors always stand in it; of packets, the command and result at most,
// since their contents may be secret.
#pragma once

#include "house.h"

void applyLogSwitches(); // PRINT_DEBUG and PRINT_NET_LOG
void openLog();          // everything, for the rest of the run
void printNetLog(const Value& packet);
void printSendLog(const Value& packet);
