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

// `worldIntervalSeconds` is the minimum time between two messages of a player to the world. Private messages for
// offline players are deleted after `maxAgeSeconds`.
constexpr double worldIntervalSeconds = 30, maxAgeSeconds = 7 * 86400;

// Checks the text of a chat message, which must have exactly one part (rules/chattext.h): words, an emote, or an item
// that the player owns. Refuses anything else. Returns the text with forbidden words masked.
std::string checkedText(Player& player, std::string_view message, bool mayShowItems)
{
    const std::vector<ChatPart> parts = chatParts(message);
    if (parts.size() != 1)
        refuse();
    const ChatPart& part = parts.front();
    if (part.kind == static_cast<int>(ChatPartKind::Words)) {
        const std::string text = base::utf8::toValidUtf8(part.value);
        if (text.empty() || base::utf8::length(text) > maxMessageLength)
            refuse();
        return chatText(ChatPartKind::Words, native::forbiddenWords(player.tables("forbidden")).dict_isReplace(text));
    }
    const bool isItem = part.kind == static_cast<int>(ChatPartKind::Item);
    const bool isEmote = part.kind == static_cast<int>(ChatPartKind::Emote);
    const bool isAllowed = isItem
        ? mayShowItems && player.amountOf(base::parseInteger(part.value).value_or(0)) > 0
        : isEmote && player.tables("emote", Value(part.value)).isRecord();
    if (!isAllowed)
        refuse();
    return chatText(isItem ? ChatPartKind::Item : ChatPartKind::Emote, part.value);
}

void sendPublicMessage(Player& player, const Value& request, const Value& reply)
{
    enum { TooSoon = 2 };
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
    const Value lastMessages = player.record.ensureRecord("Said");
    if (const double secondsLeft = lastMessages["world"].number() + worldIntervalSeconds - player.clock.now();
        secondsLeft > 0) {
        reply.set("rest", std::ceil(secondsLeft));
        refuse(TooSoon);
    }
    player.pay(Gold, worldMessagePrice);
    lastMessages.set("world", player.clock.now());
    player.realm.pushToAll(CLI_CHAT_PUBLIC, line);
    answerInWorld(player.realm, player.record["UserID"].id(), text);
}

void sendPrivateMessage(Player& player, const Value& request, const Value&)
{
    enum { Missing = 2, TooMany = 3 };
    constexpr std::size_t maxPerMinute = 20;
    const Value ownId = player.record["UserID"], receiverId = request["playerId"];
    const std::string text = checkedText(player, request["mess"].view(), false);
    if (receiverId.id() == ownId.id() || !player.realm.find(receiverId.id()))
        refuse(Missing);
    const Value times = player.record.ensureRecord("Said").ensureList("private");
    while (!times.empty() && times[0].number() <= player.clock.now() - 60)
        times.removeAt(0);
    if (times.size() >= maxPerMinute)
        refuse(TooMany);
    times.push(player.clock.now());
    sendPrivate(player.realm, receiverId.id(), briefRecord(player), text);
    reactToMessage(player.realm, receiverId.id(), ownId.id(), text);
}

// Sends the private messages that the player has missed, and clears the list of saved messages. This list also has
// messages that were sent while the player was online. They are sent again only if the client may not have received
// them, for example because the connection broke.
void sendMissedMessages(Player& player, const Value&, const Value& reply)
{
    const bool mayHaveLostMessages = player.account["session"]["doubts"].boolean();
    const Value messages = Value::list();
    for (const Value& message : player.record["Missed"].items())
        if (player.clock.now() - message["time"].number() <= maxAgeSeconds
            && (mayHaveLostMessages || !message["told"].boolean()))
            messages.push(message);
    player.record.remove("Missed");
    reply.set("data", messages);
}

} // namespace

Value chatLine(Channel channel, const Value& speaker, std::string_view text)
{
    const Value line = Value::record({{"type", static_cast<int>(channel)}, {"mess", text}});
    if (speaker.isRecord()) {
        for (const char* field : {"playerId", "RoleName", "QualityLv", "RoleType", "Lev"})
            line.set(field, speaker[field]);
        line.set("name", speaker["RoleName"]);
    }
    return line;
}

void sendToGuild(Realm& realm, const Value& guild, const Value& line)
{
    realm.pushToSome(CLI_CHAT_PUBLIC, line,
        [&](const Player& player) { return player.buff()["GongHui"]["id"] == guild; });
}

void sendPrivate(Realm& realm, std::int64_t receiverId, const Value& sender, std::string_view text)
{
    constexpr std::size_t maxMessages = 200;
    Player* const receiver = realm.find(receiverId);
    if (!receiver || Population::isSimulated(receiverId))
        return;
    const double now = realm.clock.now();
    const Value senderDetails = Value::record({{"time", std::floor(now)}, {"QualityLv", sender["QualityLv"]},
        {"RoleType", sender["RoleType"]}, {"Lev", sender["Lev"]}});
    if (receiver->send) {
        const Value packet = senderDetails.clone();
        packet.set("playerId", sender["playerId"]);
        packet.set("name", sender["RoleName"]);
        packet.set("mess", text);
        receiver->push(CLI_CHAT_PRIVATE, packet);
        receiver->push(CLI_CHAT_PUBLIC, chatLine(Channel::Private, sender, text));
    }
    const Value missed = receiver->record.ensureList("Missed");
    // True if the client has certainly received all earlier messages.
    const bool hasReceivedAll = receiver->send && receiver->account["last"]["unsure"].integer() == 0;
    for (std::size_t at = missed.size(); hasReceivedAll && at-- > 0;)
        if (missed[at]["told"].boolean())
            missed.removeAt(at);
    missed.push(Value::record({{"from", sender["playerId"]}, {"sender", sender["RoleName"]}, {"content", text},
        {"attach", base::writeJson(senderDetails)}, {"time", now}, {"told", receiver->send != nullptr}}));
    while (missed.size() > maxMessages)
        missed.removeAt(0);
}

const Feature chat([] {
    onRoleSelected([](Player& player) {
        const Value lastMessages = player.record.ensureRecord("Said"), times = lastMessages["private"];
        player.clock.correctFutureTime(lastMessages, "world");
        for (std::size_t at = 0; at < times.size(); ++at)
            times.set(at, std::min(times[at].number(), player.clock.now()));
    });
    onCommand(CLI_CHAT_PUBLIC, sendPublicMessage);
    onCommand(CLI_CHAT_PRIVATE, sendPrivateMessage);
    onCommand(CLI_CHAT_PRIVATE_LIST, sendMissedMessages);
});

} // namespace server
