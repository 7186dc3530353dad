#include "server/server.h"

#include "server/commands.h"

#include "base/clock.h"
#include "base/json.h"
#include "base/log.h"
#include "rules/commands.h"

namespace server {

namespace {

constexpr double restEach = 30; // seconds
constexpr double tokenLife = 7 * 86400;
constexpr double noticed = 60; // seconds; if the clock is set back by less, clients need not load their roles again
// Packets must be less deeply nested than saved records, because a record can contain a part of a packet.
constexpr base::JsonLimits ofPackets{.maxDepth = 30};

struct Session {
    std::int64_t id = 0, time = 0;
    std::string sign;
};

// Returns the id, time and signature that the client has received from the account service. Each distribution channel
// sends them in different fields.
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
    : realm(options.folder, options.tables), wire_(options.port), web_(options.webPort, realm.accounts, clock, options.folder + "updates/"), day_(clock.day()),
      run_(accounts().nextNumber())
{
    wire_.onOpen = [this](Wire::Number number) { connections_[number]; };
    wire_.onClose = [this](Wire::Number number) { connections_.erase(number); };
    wire_.onBytes = [this](Wire::Number number, std::string_view bytes) { take(number, bytes); };
    wire_.guarded = web_.wire.guarded = true;
    web_.triesAside = options.writesAside;
    if (options.writesAside)
        accounts().store.writeAside();
    web_.offer.onNewContent = [this] { realm.tables.reload(); };
    web_.servers = Value::list({Value::record({{"viewid", 1}, {"platform", 0}, {"status", 1}, {"Info", "*推荐"}, {"ServerID", 1}, {"ServerName", "晨曦之门"},
        {"IP", "127.0.0.1"}, {"Port", port()}})});
}

GameServer::~GameServer()
{
    realm.settle();
    accounts().store.waitUntilWritten(); // sends the last replies, so it must come before the connections close
}

Value GameServer::services() const
{
    const std::string web = "http://127.0.0.1:" + std::to_string(webPort());
    return Value::record({{"web", web}, {"updates", web + "/updates/"}, {"updateKey", web_.offer.key()}, {"storeKey", realm.accounts.storeKey()}});
}

void GameServer::serve(int milliseconds)
{
    const bool waits = !late_.empty() || web_.tries();
    Wire::wait({&wire_, &web_.wire}, waits ? std::min(milliseconds, 5) : milliseconds, accounts().store.awaited());
    accounts().store.settle();
    sendLate();
    web_.settle();
    if (accounts().store.damaged())
        throw DatabaseError("some records cannot be read", true);
    const bool newDay = std::exchange(day_, clock.day()) != clock.day(), setBack = std::exchange(latest_, clock.now()) > clock.now() + noticed;
    if (newDay || setBack)
        for (auto& [number, connection] : connections_)
            if (connection.player && connection.player->record.isRecord()) {
                accounts().changed(connection.player->account);
                beginDay(*connection.player);
                // On a new day, or if the clock was set back, too much has changed to push it. So the client has to
                // reconnect, and then loads its role again.
                mayBeLost(connection.player->account, mustLoad);
                end(number);
            }
    realm.passTime();
    realm.settle();
    if (const double now = base::clock::monotonic(); now - rested_ >= restEach || now < rested_) {
        rested_ = now;
        realm.rest();
    }
}

void GameServer::take(Wire::Number number, std::string_view bytes)
{
    if (connections_[number].ended)
        return;
    connections_[number].reader.feed(bytes);
    // Looks the connection up after each packet, because a request may close it.
    for (auto at = connections_.find(number); at != connections_.end(); at = connections_.find(number)) {
        const auto text = at->second.reader.next();
        if (at->second.reader.isBroken())
            return wire_.close(number);
        if (!text)
            return;
        const Value packet = base::readJson(*text, "a client's packet", ofPackets);
        if (packet.isRecord())
            request(number, packet);
    }
}

void GameServer::request(Wire::Number number, const Value& packet)
{
    const int command = static_cast<int>(packet["cmd"].integer());
    base::logInfo("server", "%s %s", commandName(command), packet["serialNum"].toText());
    asked.push_back(packet);
    if (asked.size() > 200)
        asked.pop_front();
    if (command == CLI_AUTH)
        return authenticate(number, packet, Value::record({{"cmd", packet["cmd"]}, {"serialNum", packet["serialNum"]}, {"result", 0}}));
    const Connection& connection = connections_[number];
    if (!connection.player)
        return wire_.close(number);
    reply(number, realm.answer(*connection.player, packet));
}

// --- signing in ---

void GameServer::authenticate(Wire::Number number, const Value& packet, const Value& answered)
{
    const Session sent = sessionOf(packet);
    const bool examines = packet["sign"].isNumber() && packet["sign"].integer() == 0;
    const Value account = examines ? accounts().examiner(sent.id) : accounts().byId(sent.id);
    const std::int64_t id = account["id"].integer();
    if (account.missing() || (!examines && (!accounts().signed_(id, sent.time, sent.sign) || clock.now() - static_cast<double>(sent.time) > tokenLife))) {
        answered.set("result", REFUSED);
        return reply(number, answered);
    }
    accounts().changed(account);
    const Value session = account.ensureRecord("session"), last = account.ensureRecord("last");
    const auto flag = packet["reconnect"].integer();
    const bool comesBack = flag != 0 && flag == session["flag"].integer();
    // Refuses a client that reconnects by itself after the player has signed in on another device. The client was not
    // notified of this, because its connection was broken. It must not end the game on the other device.
    if (flag != 0 && !comesBack && flag != session["before"].integer() && !othersOf(id, number).empty()) {
        answered.set("result", LOGIN_ELSEWHERE);
        return reply(number, answered);
    }
    connections_[number].reconnects = flag != 0;
    endOther(id, number, !comesBack);

    // After a crash, `last` may be outdated, so the server can't know what the client has received.
    const bool sinceCrash = accounts().store.hadCrashed() && last["run"].integer() != run_;
    session.set("doubts", sinceCrash || last["unsure"].integer() > 0);
    connections_[number].player = std::make_unique<Player>(realm, account, comesBack ? session["role"].id() : 0);
    connections_[number].player->send = [this, number](const Value& push) { reply(number, push); };
    noteFirstDay(account);
    if (!comesBack) {
        session.set("before", flag); // if this reply is lost, the client signs in with the same flag again
        session.set("flag", accounts().nextNumber());
        session.remove("role");
        last.clear();
    }
    if (!realm.settle())
        return notKept(number, answered);
    // A client that reconnects has to load its role again if it may have missed something, or if the role is not up to
    // date. Its flag stays the same, because this reply may be lost, too.
    const Player& player = *connections_[number].player;
    last.set("run", run_);
    const bool setBack = last["time"].number() > clock.now() + noticed;
    const bool loadsAnew = comesBack && (sinceCrash || setBack || last["unsure"].integer() > 0 || (player.record.isRecord() && !isOfToday(player)));
    if (loadsAnew)
        mayBeLost(account, mustLoad);
    wire_.trust(number);
    answered.set("reconnect", comesBack && !loadsAnew ? session["flag"] : Value(0));
    answered.set("serverFlag", session["flag"]);
    answered.set("accountId", id);
    reply(number, answered);
}

// Saves the player's first day, from which the activities for new players are counted. Also corrects it if the computer's
// clock was wrong when it was saved.
void GameServer::noteFirstDay(const Value& account) const
{
    constexpr double made = 1'764'547'200; // 1 December 2025; the clock is wrong if it shows an earlier time
    const double now = clock.now(), first = account["firstDay"].number();
    if (!account.has("firstDay") || (now >= made && (first < made || first > now)))
        account.set("firstDay", now);
}

std::vector<Wire::Number> GameServer::othersOf(std::int64_t accountId, Wire::Number except) const
{
    std::vector<Wire::Number> others;
    for (const auto& [number, connection] : connections_)
        if (number != except && connection.player && connection.player->account["id"].integer() == accountId)
            others.push_back(number);
    return others;
}

// Ends the account's other connections, because an account can play on only one device at a time. If `tell` is true,
// the clients of these connections receive the reason.
void GameServer::endOther(std::int64_t accountId, Wire::Number except, bool tell)
{
    for (const Wire::Number other : othersOf(accountId, except)) {
        if (tell)
            say(other, base::writeJson(Value::record({{"cmd", CLI_AUTH}, {"serialNum", -1}, {"result", LOGIN_ELSEWHERE}})));
        connections_[other].player.reset();
        end(other);
    }
}

Player* GameServer::playing(std::int64_t accountId)
{
    for (auto& [number, connection] : connections_)
        if (connection.player && connection.player->record.isRecord() && connection.player->account["id"].integer() == accountId)
            return connection.player.get();
    return nullptr;
}

// --- sending packets, also with the faults that tests set ---

// Sends a packet as soon as all earlier changes have been saved. `answered` has the `cmd` and `serialNum` of the request,
// or is missing if the packet is a push.
void GameServer::say(Wire::Number number, const std::string& text, const Value& answered)
{
    accounts().store.whenKept([this, number, text, answered](bool kept) {
        if (kept)
            wire_.send(number, native::toPacket(text));
        else if (answered.has("serialNum")) // pushes are dropped, because their changes have been undone
            notKept(number, answered);
    });
}

// Replies to a request whose changes could not be saved, for example because the disk is full. A client that reconnects by
// itself gets no reply: its connection is closed, so that it tries again until there is space.
void GameServer::notKept(Wire::Number number, const Value& answered)
{
    const auto found = connections_.find(number);
    if (found == connections_.end())
        return;
    Connection& connection = found->second;
    const bool signsIn = answered["cmd"].integer() == CLI_AUTH;
    if (!connection.player || (signsIn && connection.reconnects))
        return wire_.close(number);
    connection.player->account.ensureRecord("last").remove("reply");
    if (signsIn)
        connection.player.reset();
    wire_.send(number, native::toPacket(base::writeJson(Value::record({{"cmd", answered["cmd"]}, {"serialNum", answered["serialNum"]}, {"result", NOT_KEPT}}))));
}

void GameServer::end(Wire::Number number)
{
    connections_[number].ended = true;
    accounts().store.whenKept([this, number](bool) { wire_.closeWhenSent(number); });
}

void GameServer::reply(Wire::Number number, const Value& meant)
{
    const Value packet = misbehaviour.spoils ? meant.clone() : meant;
    if (misbehaviour.silent || (misbehaviour.spoils && !misbehaviour.spoils(packet)))
        return;
    const std::string text = base::writeJson(packet);
    if (std::exchange(misbehaviour.noJson, false))
        say(number, "{\"cmd\": 4097, oh no");
    if (std::exchange(misbehaviour.cutsPacket, false)) {
        wire_.send(number, native::toPacket(text).substr(0, 4 + text.size() / 2));
        return wire_.closeWhenSent(number);
    }
    for (int times = misbehaviour.twice ? 2 : 1; times > 0; --times)
        if (misbehaviour.late > 0)
            late_.push_back({base::clock::monotonic() + misbehaviour.late, number, text});
        else
            say(number, text, packet.has("serialNum") ? Value::record({{"cmd", packet["cmd"]}, {"serialNum", packet["serialNum"]}}) : Value());
}

void GameServer::sendLate()
{
    while (!late_.empty() && late_.front().due <= base::clock::monotonic()) {
        say(late_.front().connection, late_.front().text);
        late_.pop_front();
    }
}

} // namespace server
