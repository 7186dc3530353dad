// Keeps the activities' configurations on this device the same as the server's: after a role is
// selected, those whose hash differs are fetched, while the activity loading screen waits.
#pragma once

#include "house.h"

namespace activity_data_process {

void compareHashData(const Value& reply); // to CLI_SELECT_USER
void sendLoadConfigData();                // asks for all that is awaited
std::size_t getWaitLoadNum();

// Replies. A failed one is no longer awaited, so that the loading screen goes on without it; its
// hash is not stored, so the next login asks again.
void receiveConfigData(const Value& reply);
void receiveLoopMainData(const Value& reply);
void receiveLoopData(const Value& reply);
bool isLoopKey(std::string_view key);

} // namespace activity_data_process
