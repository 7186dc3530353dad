#include "server/damagedtext.h"

#include "base/json.h"
#include "base/utf8.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace server {

namespace {

// A JSON list or record that contains the damaged place of a text. Below, `fault` is the position of this place, at
// which readJson() has failed.
struct OpenContainer {
    char bracket;   // '{' or '['
    // The position of the bracket or comma next to the damaged member. openBefore() returns the one before this member,
    // and openAfter() the one after it.
    std::size_t at;
};

bool isQuote(std::string_view text, std::size_t at)
{
    if (text[at] != '"')
        return false;
    std::size_t escapes = 0;
    while (escapes < at && text[at - escapes - 1] == '\\')
        ++escapes;
    return escapes % 2 == 0;
}

// Returns the lists and records that are open at the damaged place `fault`, the outermost first. Reads the text from
// its beginning, because everything before this place is valid.
std::vector<OpenContainer> openBefore(std::string_view text, std::size_t fault)
{
    std::vector<OpenContainer> open;
    bool quoted = false;
    for (std::size_t at = 0; at < fault; ++at) {
        const char c = text[at];
        if (isQuote(text, at))
            quoted = !quoted;
        else if (quoted)
            continue;
        else if (c == '{' || c == '[')
            open.push_back({c, at});
        else if ((c == '}' || c == ']') && !open.empty())
            open.pop_back();
        else if (c == ',' && !open.empty())
            open.back().at = at;
    }
    return open;
}

// Returns the lists and records that are closed after the damaged place `fault`, the outermost first. Reads the text
// backwards from its end. Stops at a character that makes no sense there, because the text can be damaged in several
// places.
std::vector<OpenContainer> openAfter(std::string_view text, std::size_t fault)
{
    constexpr std::string_view unquoted = "+-.0123456789:Eaeflnrstu \t\r\n";
    std::vector<OpenContainer> open;
    bool quoted = false;
    for (std::size_t at = text.size(); at-- > fault;) {
        const char c = text[at];
        if (isQuote(text, at))
            quoted = !quoted;
        else if (quoted)
            continue;
        else if (c == '}' || c == ']')
            open.push_back({c == '}' ? '{' : '[', at});
        else if (c == ',' && !open.empty())
            open.back().at = at;
        else if ((c == '{' || c == '[') && !open.empty() && open.back().bracket == c)
            open.pop_back();
        else if (unquoted.find(c) == unquoted.npos)
            break;
    }
    return open;
}

// Returns the text without the list element or field that contains the damaged place `fault`. Removes it from the
// innermost list or record that is closed correctly after the damaged place. If there is none, cuts the text off before
// the damaged member, and closes all open brackets.
std::string removeDamagedMember(const std::string& text, std::size_t fault)
{
    const std::vector<OpenContainer> before = openBefore(text, fault), after = openAfter(text, fault);
    if (before.empty())
        return "";
    const auto difference = std::ranges::mismatch(before, after, {}, &OpenContainer::bracket, &OpenContainer::bracket);
    // The number of lists and records that contain the damaged place and are closed correctly after it.
    const auto sharedDepth = difference.in1 - before.begin();
    const OpenContainer& innermost = sharedDepth > 0 ? before[static_cast<std::size_t>(sharedDepth) - 1]
                                                     : before.back();
    const bool isFirstMember = text[innermost.at] != ',';
    std::string rest = text.substr(0, innermost.at + (isFirstMember ? 1 : 0));
    if (sharedDepth > 0) {
        const std::size_t next = after[static_cast<std::size_t>(sharedDepth) - 1].at;
        return rest + text.substr(next + (isFirstMember && text[next] == ',' ? 1 : 0));
    }
    // Nothing after the damaged place can be used, so all open brackets are closed.
    for (auto open = before.rbegin(); open != before.rend(); ++open)
        rest += open->bracket == '{' ? '}' : ']';
    return rest;
}

} // namespace

base::Value readDamagedJson(std::string text)
{
    constexpr int maxCuts = 100; // gives up after this number of damaged JSON members has been removed
    if (!base::utf8::valid(text))
        text = base::utf8::toValidUtf8(text); // otherwise the positions that readJson() reports would not fit the text
    for (int cuts = 0; cuts < maxCuts && !text.empty(); ++cuts) {
        const base::JsonResult read = base::readJson(text);
        if (read)
            return read.value;
        text = read.errorAt ? removeDamagedMember(text, std::min(*read.errorAt, text.size())) : "";
    }
    return {};
}

} // namespace server
