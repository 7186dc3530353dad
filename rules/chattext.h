// The format of chat messages. A message is a sequence of parts. A part consists of the number of its kind, a slash,
// its value and another slash, e.g. "6/你好/".
#pragma once

#include "base/number.h"

#include <string>
#include <string_view>
#include <vector>

enum class ChatPartKind { Item = 5, Words = 6, Emote = 10 };

constexpr double worldMessagePrice = 5; // price in gold of a message to all players
constexpr std::size_t maxMessageLength = 70; // in characters

// Returns a message with a single part.
inline std::string chatText(ChatPartKind kind, std::string_view value)
{
    std::string text = std::to_string(static_cast<int>(kind)) + "/";
    for (const char letter : value)
        text += letter == '/' ? '*' : letter;
    return text + "/";
}

struct ChatPart {
    std::int64_t kind;
    std::string_view value; // points into the text that was passed to chatParts()
};

// Splits a message into its parts. Ignores an incomplete part at the end of the message.
inline std::vector<ChatPart> chatParts(std::string_view text)
{
    std::vector<ChatPart> parts;
    while (true) {
        const auto kind = text.find('/');
        const auto end = kind == text.npos ? kind : text.find('/', kind + 1);
        if (end == text.npos)
            return parts;
        parts.push_back({base::parseInteger(text.substr(0, kind)).value_or(0), text.substr(kind + 1, end - kind - 1)});
        text.remove_prefix(end + 1);
    }
}
