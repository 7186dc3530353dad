// Sends a request repeatedly while a page is visible. The first request is sent at once, and each further one `seconds`
// after the previous reply. The requests run in the background, so they do not block touches. Nothing is sent while the
// page is hidden or below another screen.
//
//   pollWhileVisible(page, 5, [this] { return Value::record({{"cmd", CLI_LOAD_AUCTION}}); }, [this](const Value& reply) { fill(reply); });
#pragma once

#include "enginenames.h"

#include <functional>

// `request` returns the next request to send, or a missing value to send nothing this time. `answered` receives the
// reply, also when the server has refused the request.
void pollWhileVisible(Node& page, double seconds, std::function<Value()> request,
    std::function<void(const Value& reply)> answered);
