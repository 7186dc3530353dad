#include "server/features/chat.h"

#include "server/commands.h"
#include "server/features/simulatedchat.h"
#include "server/features/guild.h"
#include "server/features/players.h"

#include "base/json.h"
#include "base/utf8.h"
#include "native/forbiddenwords.h"
#include "rules/chattext.h"
#include "rules/commands.h"
#include "rules/systems.h"

#include <cmath>

// Chat. Messages to the world or to a guild reach the players who are online. Private messages are also saved for
// players who are offline.

namespace server {

namespace {

constexpr double worldPauseSeconds = 30, secondsUntilDeleted = 7 * 86400;

// Checks the text of a chat message, which must have exactly one part (rules/chattext.h): words, an emote, or an item
// that the player owns. Returns the text with forbidden words masked, and refuses anything else.
std::string checkedText(Player& player, std::string_view asked, bool mayShare)
{
    const std::vector<ChatPart> parts = chatParts(asked);
    if (parts.size() != 1)
        refuse();
    const ChatPart& part = parts.front();
    if (part.kind == static_cast<int>(ChatPartKind::Words)) {
        const std::string text = base::utf8::toValidUtf8(part.value);
        if (text.empty() || base::utf8::length(text) > maxMessageLength)
            refuse();
        return chatText(ChatPartKind::Words, native::forbiddenWords(player.tables("forbidden")).dict_isReplace(text));
    }
    const bool item = part.kind == static_cast<int>(ChatPartKind::Item);
    if (!(item ? mayShare && player.amountOf(base::parseInteger(part.value).value_or(0)) > 0
               : part.kind == static_cast<int>(ChatPartKind::Emote) && player.tables("emote", Value(part.value)).isRecord()))
        refuse();
    return chatText(item ? ChatPartKind::Item : ChatPartKind::Emote, part.value);
}

void sendPublicMessage(Player& player, const Value& request, const Value& reply)
{
    enum { Soon = 2 };
    const auto channel = request["type"].integer();
    player.requireSystem(OPEN_SYSTEM_LEVEL_TYPE::MESSAGE);
    const std::string text = checkedText(player, request["mess"].view(), true);
    const Value line = chatLine(static_cast<Channel>(channel), briefRecord(player), text);
    if (channel == static_cast<int>(Channel::Guild)) {
        const Guild guild = ownGuild(player);
        sendToGuild(player.realm, guild.id(), line);
        return guild.answerMessage(player.record["UserID"].id(), text);
    }
    if (channel != static_cast<int>(Channel::World))
        refuse();
    const Value said = player.record.ensureRecord("Said");
    if (const double rest = said["world"].number() + worldPauseSeconds - player.clock.now(); rest > 0) {
        reply.set("rest", std::ceil(rest));
        refuse(Soon);
    }
    player.pay(Gold, worldMessagePrice);
    said.set("world", player.clock.now());
    player.realm.pushToAll(CLI_CHAT_PUBLIC, line);
    answerInWorld(player.realm, player.record["UserID"].id(), text);
}

void sendPrivateMessage(Player& player, const Value& request, const Value&)
{
    enum { Missing = 2, TooMany = 3 };
    constexpr std::size_t inAMinute = 20;
    const Value own = player.record["UserID"], to = request["playerId"];
    const std::string text = checkedText(player, request["mess"].view(), false);
    if (to.id() == own.id() || !player.realm.find(to.id()))
        refuse(Missing);
    const Value times = player.record.ensureRecord("Said").ensureList("private");
    while (!times.empty() && times[0].number() <= player.clock.now() - 60)
        times.removeAt(0);
    if (times.size() >= inAMinute)
        refuse(TooMany);
    times.push(player.clock.now());
    sendPrivate(player.realm, to.id(), briefRecord(player), text);
    reactToMessage(player.realm, to.id(), own.id(), text);
}

// Sends the private messages that were saved for the player, and deletes them. Messages that were already sent are
// repeated only if the last connection may have lost them.
void sendMissedMessages(Player& player, const Value&, const Value& reply)
{
    const bool doubts = player.account["session"]["doubts"].boolean();
    const Value missed = Value::list();
    for (const Value& one : player.record["Missed"].items())
        if (player.clock.now() - one["time"].number() <= secondsUntilDeleted && (doubts || !one["told"].boolean()))
            missed.push(one);
    player.record.remove("Missed");
    reply.set("data", missed);
}

} // namespace

Value chatLine(Channel channel, const Value& who, std::string_view text)
{
    const Value line = Value::record({{"type", static_cast<int>(channel)}, {"mess", text}});
    if (who.isRecord()) {
        for (const char* field : {"playerId", "RoleName", "QualityLv", "RoleType", "Lev"})
            line.set(field, who[field]);
        line.set("name", who["RoleName"]);
    }
    return line;
}

void sendToGuild(Realm& realm, const Value& guild, const Value& line)
{
    realm.pushToSome(CLI_CHAT_PUBLIC, line, [&](const Player& player) { return player.buff()["GongHui"]["id"] == guild; });
}

void sendPrivate(Realm& realm, std::int64_t to, const Value& from, std::string_view text)
{
    constexpr std::size_t most = 200;
    Player* const reader = realm.find(to);
    if (!reader || Population::isSimulated(to))
        return;
    const double now = realm.clock.now();
    const Value about = Value::record({{"time", std::floor(now)}, {"QualityLv", from["QualityLv"]}, {"RoleType", from["RoleType"]}, {"Lev", from["Lev"]}});
    if (reader->send) {
        const Value packet = about.clone();
        packet.set("playerId", from["playerId"]);
        packet.set("name", from["RoleName"]);
        packet.set("mess", text);
        reader->push(CLI_CHAT_PRIVATE, packet);
        reader->push(CLI_CHAT_PUBLIC, chatLine(Channel::Private, from, text));
    }
    const Value missed = reader->record.ensureList("Missed");
    // Whether the client has surely received all earlier messages.
    const bool heardAll = reader->send && reader->account["last"]["unsure"].integer() == 0;
    for (std::size_t at = missed.size(); heardAll && at-- > 0;)
        if (missed[at]["told"].boolean())
            missed.removeAt(at);
    missed.push(Value::record({{"from", from["playerId"]}, {"sender", from["RoleName"]}, {"content", text}, {"attach", base::writeJson(about)}, {"time", now},
        {"told", reader->send != nullptr}}));
    while (missed.size() > most)
        missed.removeAt(0);
}

const Feature chat([] {
    onRoleSelected([](Player& player) {
        const Value said = player.record.ensureRecord("Said"), times = said["private"];
        player.clock.correctFutureTime(said, "world");
        for (std::size_t at = 0; at < times.size(); ++at)
            times.set(at, std::min(times[at].number(), player.clock.now()));
    });
    onCommand(CLI_CHAT_PUBLIC, sendPublicMessage);
    onCommand(CLI_CHAT_PRIVATE, sendPrivateMessage);
    onCommand(CLI_CHAT_PRIVATE_LIST, sendMissedMessages);
});

} // namespace server
