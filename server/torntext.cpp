#include "server/torntext.h"

#include "base/json.h"
#include "base/number.h"
#include "base/utf8.h"

#include <algorithm>
#include <string_view>
#include <vector>

namespace server {

namespace {

// A list or record that is open at the fault, and where its last whole member ends before it, or its next one begins.
struct Open {
    char bracket;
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

// Outermost first. Up to the fault all is as it should be.
std::vector<Open> openBefore(std::string_view text, std::size_t fault)
{
    std::vector<Open> open;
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

// The same, read from the end, as far as that makes sense: there may be another fault.
std::vector<Open> openBehind(std::string_view text, std::size_t fault)
{
    constexpr std::string_view unquoted = "+-.0123456789:Eaeflnrstu \t\r\n";
    std::vector<Open> open;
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

// Without the member in which the fault is, of the innermost list or record that goes on behind it.
std::string cut(const std::string& text, std::size_t fault)
{
    const std::vector<Open> before = openBefore(text, fault), behind = openBehind(text, fault);
    if (before.empty())
        return "";
    const auto same = std::ranges::mismatch(before, behind, {}, &Open::bracket, &Open::bracket).in1 - before.begin();
    const Open& last = same > 0 ? before[static_cast<std::size_t>(same) - 1] : before.back();
    const bool first = text[last.at] != ',';
    std::string rest = text.substr(0, last.at + (first ? 1 : 0));
    if (same > 0) {
        const std::size_t next = behind[static_cast<std::size_t>(same) - 1].at;
        return rest + text.substr(next + (first && text[next] == ',' ? 1 : 0));
    }
    for (auto open = before.rbegin(); open != before.rend(); ++open) // the end is lost
        rest += open->bracket == '{' ? '}' : ']';
    return rest;
}

} // namespace

base::Value readTornJson(std::string text)
{
    constexpr int most = 100; // cuts
    if (!base::utf8::valid(text))
        text = base::utf8::mended(text); // or faults would be told by other places
    for (int cuts = 0; cuts < most && !text.empty(); ++cuts) {
        const base::JsonResult read = base::readJson(text);
        if (read)
            return read.value;
        const auto fault = base::parseInteger(std::string_view(read.error).substr(read.error.rfind(' ') + 1));
        text = fault ? cut(text, std::min(static_cast<std::size_t>(*fault), text.size())) : "";
    }
    return {};
}

} // namespace server
