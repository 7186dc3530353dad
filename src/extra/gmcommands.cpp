/*
 * Turns typed lines into command records and sends them. Item commands have a parser of their own,
 * which is used both for sending directly and for building a proxy request, where the command is
 * wrapped as the data of an outer record. Parsing has no side effects; only sending touches the
 * network and shows messages.
 */
#include "extra/gmcommands.h"

#include "common/gfun.h"
#include "net/gnet.h"

#include "base/number.h"
#include "engine/director.h"
#include "rules/commands.h"

#include <algorithm>
#include <regex>

namespace gm {

namespace {

Value number(const std::ssub_match& digits) { return parseInteger(digits.str()).value_or(0); }

} // namespace

std::optional<Value> itemCommand(std::string_view line)
{
    // Spaces are optional, and the search may begin anywhere in the line. "add 1001 5" gives id
    // 1001 and count 5, and so does "add10015", because the last group takes just the one digit it
    // needs.
    static const std::regex form("([A-Za-z]+)\\s*([0-9]+)\\s*([0-9]+)");
    std::smatch found;
    // The matches point into this string, so it has to live as long as `found`.
    const std::string text(line);
    if (!std::regex_search(text, found, form))
        return {};
    const Value command = Value::record({{"cmd", CLI_GM_CHANGEITEM}, {"id", number(found[2])},
        {"count", number(found[3])}});
    for (const auto& [word, type] : {std::pair{"add", 1}, {"adds", 2}, {"addu", 3}})
        if (found[1] == word)
            command.set("type", type);
    return command;
}

ProxyRequest proxyRequest(std::string_view line, const Value& playerId)
{
    static const std::regex form("([a-z]+)\\s+([0-9]+)");
    std::string text(line);
    // The words below are compared in small letters, so "LEV 20" works like "lev 20".
    std::ranges::transform(text, text.begin(),
        [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c - 'A' + 'a') : c; });
    const Value proxy = Value::record({{"cmd", CLI_GM_PROXY}});
    if (text == "tg" || text == "zsk" || text == "win")
        return {proxy};
    if (text == "tgfb") {
        proxy.set("data", Value::record({{"cmd", CLI_GM_COMPLETE_ALL_MISSION}, {"PlayerId", playerId}}));
        return {proxy};
    }
    // Checked before the general form, which would take the id in "add 1001 5" and drop the count.
    if (text.find("add") != text.npos) {
        const auto command = itemCommand(text);
        if (command) {
            command->set("playerId", playerId);
            proxy.set("data", *command);
        }
        return {proxy, command.has_value()};
    }
    std::smatch found;
    if (!std::regex_search(text, found, form))
        return {proxy, false};
    struct Word {
        std::string_view word;
        Command command;
        const char* field;
    };
    // "lev 20" puts 20 into the field "lev". A word that isn't in this list leaves the request
    // without data.
    for (const auto& [word, command, field] : {Word{"lev", CLI_GM_SET_LEVEL, "lev"},
             {"cz", CLI_GM_RECHARGE_SIMULATOR, "id"}, {"task", CLI_GM_GOTO_TASK, "num"}})
        if (found[1].str() == word)
            proxy.set("data", Value::record({{"cmd", command}, {"PlayerId", playerId}, {field, number(found[2])}}));
    return {proxy};
}

bool send(std::string_view line)
{
    const auto command = itemCommand(line);
    if (!command) {
        gFun.scene->toast("GMC   error!");
        return false;
    }
    gNet.request(*director().top(), *command,
        [](const Value& reply) { gFun.scene->toast(isSuccess(reply) ? reply["mess"].text() : "服务器拒绝了命令"); });
    // True means that the command was sent. Whether the server accepts it is known only when the
    // reply arrives.
    return true;
}

} // namespace gm
