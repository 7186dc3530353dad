// Keeps this device's copies of the configurations of activities (events with rewards) up to date. When a role has been
// selected, downloads the configurations whose hash differs from the server's. The loading screen for activities waits
// for them.
#pragma once

#include "enginenames.h"

namespace activity_data_process {

void compareHashData(const Value& reply); // `reply`: the reply to CLI_SELECT_USER
void sendLoadConfigData();                // requests all configurations that have to be downloaded
std::size_t getWaitLoadNum();

// These functions handle the replies, which contain the configurations. If a download has failed, the loading screen
// doesn't wait for it any more. The hash of this configuration isn't stored, so the next login requests it again.
void receiveConfigData(const Value& reply);
void receiveLoopMainData(const Value& reply);
void receiveLoopData(const Value& reply);
bool isLoopKey(std::string_view key);

} // namespace activity_data_process
