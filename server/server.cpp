#include "server/server.h"

#include "server/commands.h"
#include "server/features/features.h"

#include "base/clock.h"
#include "base/json.h"
#include "base/log.h"

#include <exception>

namespace server {

namespace {

constexpr double saveEach = 0.9; // a crash costs less than a second

struct Session {
    std::int64_t id = 0, time = 0;
    std::string sign;
};

// Each channel's kit has names of its own for what the account service signed.
Session sessionOf(const Value& packet)
{
    if (packet.has("ext")) {
        const Value said = base::readJson(packet["ext"].view(), "a channel's sign-in");
        return {said["id"].id(), said["time"].id(), said["sign"].text()};
    }
    if (packet.has("channelUserId")) {
        const std::string token = packet["token"].text();
        const auto mark = token.find("%26");
        return {packet["channelUserId"].id(), mark == token.npos ? 0 : Value(token.substr(0, mark)).id(), mark == token.npos ? "" : token.substr(mark + 3)};
    }
    if (packet.has("AccountID"))
        return {packet["AccountID"].id(), packet["Time"].id(), packet["Sign"].text()};
    return {packet["accountId"].id(), packet["time"].id(), packet["sign"].text()};
}

} // namespace

GameServer::GameServer(const Options& options)
    : accounts_(options.folder), tables_(options.tables), wire_(options.port), web_(options.webPort, accounts_, clock, options.folder + "updates/"), day_(clock.day())
{
    registerFeatures();
    wire_.onOpen = [this](Wire::Number number) { connections_[number]; };
    wire_.onClose = [this](Wire::Number number) { connections_.erase(number); };
    wire_.onBytes = [this](Wire::Number number, std::string_view bytes) { take(number, bytes); };
    accounts_.onPaid = [this](const Value& account, const Value& numbers) {
        if (Player* player = playing(account["id"].integer()))
            player->push(CLI_POST_CHONGZHI_RET, numbers);
    };
    web_.servers = Value::list({Value::record({{"viewid", 1}, {"platform", 0}, {"status", 1}, {"Info", "*推荐"}, {"ServerID", 1}, {"ServerName", "晨曦之门"},
        {"IP", "127.0.0.1"}, {"Port", port()}})});
}

Value GameServer::services() const
{
    const std::string web = "http://127.0.0.1:" + std::to_string(webPort());
    return Value::record({{"web", web}, {"updates", web + "/updates/"}, {"updateKey", web_.updateKey()}});
}

GameServer::~GameServer() { accounts_.save(); }

void GameServer::serve(int milliseconds)
{
    const bool waits = !late_.empty();
    Wire::wait({&wire_, &web_.wire}, waits ? std::min(milliseconds, 5) : milliseconds);
    sendLate();
    if (const double now = base::clock::monotonic(); now - saved_ >= saveEach || now < saved_) {
        saved_ = now;
        accounts_.save();
    }
    if (std::exchange(day_, clock.day()) != clock.day())
        for (auto& [number, connection] : connections_)
            if (connection.player && connection.player->record.isRecord()) {
                beginDay(*connection.player);
                // Much has changed at once: the client comes back, and loads its role anew.
                connection.player->account.needRecord("session").set("unsure", true);
                wire_.closeWhenSent(number);
            }
}

void GameServer::take(Wire::Number number, std::string_view bytes)
{
    connections_[number].reader.feed(bytes);
    // An answer may end the connection.
    for (auto at = connections_.find(number); at != connections_.end(); at = connections_.find(number)) {
        if (at->second.reader.broken())
            return wire_.close(number);
        const auto text = at->second.reader.next();
        if (!text)
            return;
        const Value packet = base::readJson(*text, "a client's packet");
        if (packet.isRecord())
            request(number, packet);
    }
}

void GameServer::request(Wire::Number number, const Value& packet)
{
    const int command = static_cast<int>(packet["cmd"].integer());
    base::logInfo("server", "%s %s", commandName(command), packet["serialNum"].shown());
    asked.push_back(packet);
    if (asked.size() > 200)
        asked.pop_front();
    const Value answered = Value::record({{"cmd", packet["cmd"]}, {"serialNum", packet["serialNum"]}, {"result", 0}});
    if (command == CLI_AUTH)
        return authenticate(number, packet, answered);
    Connection& connection = connections_[number];
    if (!connection.known)
        return wire_.close(number);
    Player& player = *connection.player;
    const Value session = player.account.needRecord("session");
    if (packet["serialNum"] == session["serial"] && session["reply"].isRecord()) { // asked again: the first answer counts
        for (const Value& push : session["pushes"].items())
            reply(number, push);
        return reply(number, session["reply"]);
    }
    session.set("unsure", false); // whoever asks on has heard everything before
    session.set("pushes", Value::list());
    answering_ = number;

    const Answer* function = answerTo(command);
    int result = UNKNOWN_COMMAND;
    if (!function)
        base::logWarning("the server does not know %s yet", commandName(command));
    else if (command != CLI_LOAD_USER && command != CLI_CREATE_USER && command != CLI_SELECT_USER && command != CLI_SERVERTIME_UPDATE
        && command != CLI_REMOVE_USER && !player.record.isRecord())
        result = REFUSED; // no role is selected
    else
        try {
            result = (*function)(player, packet, answered);
        } catch (const std::exception& error) {
            base::logError("%s: %s", commandName(command), error.what());
            result = REFUSED;
        }
    answering_ = -1;
    answered.set("result", result);
    session.set("serial", packet["serialNum"]);
    // A whole record is not worth remembering: it is read anew.
    session.set("reply", command == CLI_SELECT_USER || command == CLI_LOAD_USER ? Value() : answered);
    session.set("role", player.record["UserID"]);
    accounts_.changed(player.account);
    reply(number, answered);
}

// --- who it is ---

void GameServer::authenticate(Wire::Number number, const Value& packet, const Value& answered)
{
    const Session sent = sessionOf(packet);
    const std::int64_t id = sent.id;
    const Value account = accounts_.byId(id);
    if (account.missing() || !accounts_.signed_(id, sent.time, sent.sign)) {
        answered.set("result", REFUSED);
        return reply(number, answered);
    }
    const Value session = account.needRecord("session");
    const auto flag = packet["reconnect"].integer();
    const bool comesBack = flag != 0 && flag == session["flag"].integer();
    endOther(id, number, !comesBack);

    Connection& connection = connections_[number];
    Value record;
    if (comesBack)
        for (const Value& role : account["roles"].items())
            if (role["UserID"] == session["role"])
                record = role;
    connection.known = true;
    connection.player = std::make_unique<Player>(accounts_, tables_, clock, account, record);
    connection.player->send = [this, number, session](const Value& push) {
        // Until the next request, nobody knows whether it was heard. Totals can be told again, differences cannot.
        if (const auto command = push["cmd"].integer(); command == CLI_CHANGE_ITEMS || command == CLI_CHANGE_KEJIN)
            session.set("unsure", true);
        else if (answering_ == number)
            session.needList("pushes").push(push);
        reply(number, push);
    };
    if (!account.has("firstDay"))
        account.set("firstDay", clock.now());
    if (!comesBack) {
        session.set("flag", accounts_.nextNumber());
        session.set("unsure", false);
        session.set("serial", -1);
    }
    accounts_.changed(account);
    // Whoever may have missed something loads everything anew. It is known by the same flag: this answer may be lost, too.
    answered.set("reconnect", comesBack && !session["unsure"].boolean() ? session["flag"] : Value(0));
    answered.set("serverFlag", session["flag"]);
    answered.set("accountId", id);
    reply(number, answered);
}

// An account plays in one place.
void GameServer::endOther(std::int64_t accountId, Wire::Number except, bool tell)
{
    std::vector<Wire::Number> others;
    for (const auto& [number, connection] : connections_)
        if (number != except && connection.known && connection.player->account["id"].integer() == accountId)
            others.push_back(number);
    for (const Wire::Number other : others) {
        if (tell)
            say(other, base::writeJson(Value::record({{"cmd", CLI_AUTH}, {"serialNum", -1}, {"result", LOGIN_ELSEWHERE}})));
        wire_.closeWhenSent(other);
    }
}

Player* GameServer::playing(std::int64_t accountId)
{
    for (auto& [number, connection] : connections_)
        if (connection.known && connection.player->record.isRecord() && connection.player->account["id"].integer() == accountId)
            return connection.player.get();
    return nullptr;
}

void GameServer::pushAll(Command command, const Value& fields)
{
    for (auto& [number, connection] : connections_)
        if (connection.known && connection.player->record.isRecord())
            connection.player->push(command, fields.clone());
}

// --- answers, as they should be and as they should not ---

void GameServer::say(Wire::Number number, const std::string& text) { wire_.send(number, native::packed(text)); }

void GameServer::reply(Wire::Number number, const Value& packet)
{
    if (misbehaviour.silent)
        return;
    const std::string text = base::writeJson(packet);
    if (std::exchange(misbehaviour.noJson, false))
        say(number, "{\"cmd\": 4097, oh no");
    if (std::exchange(misbehaviour.cutsPacket, false)) {
        wire_.send(number, native::packed(text).substr(0, 4 + text.size() / 2));
        return wire_.closeWhenSent(number);
    }
    for (int times = misbehaviour.twice ? 2 : 1; times > 0; --times)
        if (misbehaviour.late > 0)
            late_.push_back({base::clock::monotonic() + misbehaviour.late, number, text});
        else
            say(number, text);
}

void GameServer::sendLate()
{
    while (!late_.empty() && late_.front().due <= base::clock::monotonic()) {
        say(late_.front().connection, late_.front().text);
        late_.pop_front();
    }
}

} // namespace server
