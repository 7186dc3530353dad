// Converts commands that game masters type to requests for the server. For example, "add 1001 5" gives the player five
// items with the id 1001.
#pragma once

#include "enginenames.h"

#include <optional>

namespace gm {

// Converts a command such as "add 1001 5" (a word, an item's id and a count) to a request for the server. If there is
// no space between the numbers, the count is the last digit. The request's `type` is 1 for "add", 2 for "adds", 3 for
// "addu". For other words, it has no `type`. Returns nothing if the line does not contain a word and two numbers.
std::optional<Value> itemCommand(std::string_view line);

// Converts a line from the game masters' console to a CLI_GM_PROXY packet, which contains the real request in `data`.
// There is no `data` if the command is unknown, or if it is "tg", "zsk" or "win": the console accepts these three
// words, but they do nothing.
struct ProxyRequest {
    Value packet;
    bool isValid = true; // false if the line does not have the form of a command
};
ProxyRequest proxyRequest(std::string_view line, const Value& playerId);

inline constexpr std::string_view prefix = "&&&"; // begins a command in the chat, such as "&&&add 1001 5"
bool send(std::string_view line); // sends a command such as "add 1001 5"; shows a message if it is invalid

} // namespace gm
