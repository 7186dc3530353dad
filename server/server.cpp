#include "server/server.h"

#include "server/commands.h"

#include "base/clock.h"
#include "base/json.h"
#include "base/log.h"
#include "rules/commands.h"

namespace server {

namespace {

constexpr double unloadInterval = 30; // seconds
constexpr double tokenLifeSeconds = 7 * 86400;
// If the clock is set back by less than this number of seconds, clients need not load their roles again.
constexpr double clockTolerance = 60;
// Packets must be less deeply nested than saved records, because a record can contain a part of a packet.
constexpr base::JsonLimits packetLimits{.maxDepth = 30};

struct Session {
    std::int64_t id = 0, time = 0;
    std::string sign;
};

// Returns the id, time and signature that the client has received from the web services (web.h). Clients from different
// distribution channels, such as app stores, send them in different fields.
Session sessionOf(const Value& packet)
{
    if (packet.has("ext")) {
        const Value extra = base::readJson(packet["ext"].view(), "a channel's sign-in");
        return {extra["id"].id(), extra["time"].id(), extra["sign"].text()};
    }
    if (packet.has("channelUserId")) {
        const std::string token = packet["token"].text();
        const auto separator = token.find("%26");
        if (separator == token.npos)
            return {packet["channelUserId"].id(), 0, ""};
        return {packet["channelUserId"].id(), Value(token.substr(0, separator)).id(), token.substr(separator + 3)};
    }
    if (packet.has("AccountID"))
        return {packet["AccountID"].id(), packet["Time"].id(), packet["Sign"].text()};
    return {packet["accountId"].id(), packet["time"].id(), packet["sign"].text()};
}

} // namespace

GameServer::GameServer(const Options& options)
    : realm(options.folder, options.tables), tcpServer_(options.port),
      web_(options.webPort, realm.accounts, clock, options.folder + "updates/"), day_(clock.day()),
      runNumber_(accounts().nextNumber())
{
    tcpServer_.onOpen = [this](TcpServer::ConnectionId number) { connections_[number]; };
    tcpServer_.onClose = [this](TcpServer::ConnectionId number) { connections_.erase(number); };
    tcpServer_.onBytes = [this](TcpServer::ConnectionId number, std::string_view bytes) { receive(number, bytes); };
    tcpServer_.closesIdleConnections = web_.tcpServer.closesIdleConnections = true;
    web_.checksInThread = options.usesThreads;
    if (options.usesThreads)
        accounts().store.startWritingThread();
    web_.clientUpdates.onNewContent = [this] { realm.tables.clearCache(); };
    web_.servers = Value::list({Value::record({{"viewid", 1}, {"platform", 0}, {"status", 1}, {"Info", "*推荐"},
        {"ServerID", 1}, {"ServerName", "晨曦之门"}, {"IP", "127.0.0.1"}, {"Port", port()}})});
}

GameServer::~GameServer()
{
    realm.saveChanges();
    // The functions that wait for these changes use the connections, so this call must come before the connections
    // close. The replies are not sent any more. The clients repeat their requests, and the next server replies to them.
    accounts().store.waitUntilWritten();
}

Value GameServer::services() const
{
    const std::string web = "http://127.0.0.1:" + std::to_string(webPort());
    return Value::record({{"web", web}, {"updates", web + "/updates/"}, {"updateKey", web_.clientUpdates.publicKey()},
        {"storeKey", realm.accounts.appStoreKey()}});
}

bool GameServer::serve(int milliseconds)
{
    const bool waits = !delayedPackets_.empty() || web_.isCheckingPasswords();
    const bool hasTransferred = TcpServer::wait({&tcpServer_, &web_.tcpServer},
        waits ? std::min(milliseconds, 5) : milliseconds, accounts().store.eventDescriptor());
    accounts().store.handleFinishedWrites();
    sendDelayed();
    web_.sendReadyReplies();
    if (accounts().store.damaged())
        throw DatabaseError("some records cannot be read", true);
    const bool isNewDay = std::exchange(day_, clock.day()) != clock.day();
    const bool wasSetBack = std::exchange(lastClockTime_, clock.now()) > clock.now() + clockTolerance;
    if (isNewDay || wasSetBack)
        for (auto& [number, connection] : connections_)
            if (connection.player && connection.player->record.isRecord()) {
                accounts().markChanged(connection.player->account);
                bringUpToDate(*connection.player);
                // On a new day, or if the clock was set back, too much has changed to push it. So the client has to
                // reconnect, and then loads its role again.
                noteUnconfirmed(connection.player->account, untilLoaded);
                end(number);
            }
    realm.runDueEvents();
    realm.saveChanges();
    if (const double now = base::clock::monotonic(); now - lastUnload_ >= unloadInterval || now < lastUnload_) {
        lastUnload_ = now;
        realm.unloadIdle();
    }
    return hasTransferred;
}

void GameServer::receive(TcpServer::ConnectionId number, std::string_view bytes)
{
    if (connections_[number].ended)
        return;
    connections_[number].reader.feed(bytes);
    // Looks the connection up after each packet, because a request may close it.
    for (auto at = connections_.find(number); at != connections_.end(); at = connections_.find(number)) {
        const auto text = at->second.reader.next();
        if (at->second.reader.isBroken())
            return tcpServer_.close(number);
        if (!text)
            return;
        const Value packet = base::readJson(*text, "a client's packet", packetLimits);
        if (packet.isRecord())
            request(number, packet);
    }
}

void GameServer::request(TcpServer::ConnectionId number, const Value& packet)
{
    const int command = static_cast<int>(packet["cmd"].integer());
    base::logInfo("server", "%s %s", commandName(command), packet["serialNum"].toText());
    lastRequests.push_back(packet);
    if (lastRequests.size() > 200)
        lastRequests.pop_front();
    if (command == CLI_AUTH)
        return authenticate(number, packet,
            Value::record({{"cmd", packet["cmd"]}, {"serialNum", packet["serialNum"]}, {"result", 0}}));
    const Connection& connection = connections_[number];
    if (!connection.player)
        return tcpServer_.close(number);
    reply(number, realm.handleRequest(*connection.player, packet));
}

// --- signing in ---

void GameServer::authenticate(TcpServer::ConnectionId number, const Value& packet, const Value& authReply)
{
    const Session credentials = sessionOf(packet);
    const bool isTester = packet["sign"].isNumber() && packet["sign"].integer() == 0;
    const Value account = isTester ? accounts().testerAccount(credentials.id) : accounts().byId(credentials.id);
    const std::int64_t id = account["id"].integer();
    if (account.missing()
        || (!isTester
            && (!accounts().hasValidSignature(id, credentials.time, credentials.sign)
                || clock.now() - static_cast<double>(credentials.time) > tokenLifeSeconds))) {
        authReply.set("result", REFUSED);
        return reply(number, authReply);
    }
    accounts().markChanged(account);
    const Value session = account.ensureRecord("session"), last = account.ensureRecord("last");
    // The number of the session that the client wants to continue after its connection broke. It is 0 if the player
    // signs in by hand.
    const auto flag = packet["reconnect"].integer();
    const bool continuesSession = flag != 0 && flag == session["flag"].integer();
    // If the session is outdated, the player has signed in on another device while this client's connection was broken.
    // The client is refused while the other device is connected. Otherwise, it would end the game there, although the
    // player has done nothing on this device. `before` is the number with which the client of the current session has
    // signed in. It is also accepted, because this client may not have received the reply with its new number.
    if (flag != 0 && !continuesSession && flag != session["before"].integer()
        && !otherConnectionsOf(id, number).empty()) {
        authReply.set("result", LOGIN_ELSEWHERE);
        return reply(number, authReply);
    }
    connections_[number].reconnects = flag != 0;
    endOtherConnections(id, number, !continuesSession);

    // After a crash, the account's field `last` (its last request and reply) may be outdated, so the server can't know
    // what the client has received.
    const bool isFirstSinceCrash = accounts().store.afterCrash() && last["run"].integer() != runNumber_;
    session.set("doubts", isFirstSinceCrash || last["unsure"].integer() > 0);
    connections_[number].player = std::make_unique<Player>(realm, account, continuesSession ? session["role"].id() : 0);
    connections_[number].player->send = [this, number](const Value& push) { reply(number, push); };
    saveFirstDay(account);
    if (!continuesSession) {
        // If the client doesn't receive this reply, it signs in again with its old number.
        session.set("before", flag);
        session.set("flag", accounts().nextNumber());
        session.remove("role");
        last.clear();
    }
    if (!realm.saveChanges())
        return replyNotSaved(number, authReply);
    // A client that reconnects has to load its role again if it may have missed something, or if the role is not up to
    // date. The session's flag (the number with which the client reconnects) stays the same, because the client may not
    // receive this reply, and would then reconnect with the old flag.
    const Player& player = *connections_[number].player;
    last.set("run", runNumber_);
    const bool wasSetBack = last["time"].number() > clock.now() + clockTolerance;
    const bool mustLoadRole = continuesSession
        && (isFirstSinceCrash || wasSetBack || last["unsure"].integer() > 0
            || (player.record.isRecord() && !isPreparedForClient(player)));
    if (mustLoadRole)
        noteUnconfirmed(account, untilLoaded);
    tcpServer_.trust(number);
    authReply.set("reconnect", continuesSession && !mustLoadRole ? session["flag"] : Value(0));
    authReply.set("serverFlag", session["flag"]);
    authReply.set("accountId", id);
    reply(number, authReply);
}

// Saves the player's first day, from which the activities for new players are counted. Also corrects it if the
// computer's clock was wrong when it was saved.
void GameServer::saveFirstDay(const Value& account) const
{
    // 1 December 2025. If the clock shows an earlier time, it is wrong.
    constexpr double earliestValidTime = 1'764'547'200;
    const double now = clock.now(), firstDay = account["firstDay"].number();
    if (!account.has("firstDay") || (now >= earliestValidTime && (firstDay < earliestValidTime || firstDay > now)))
        account.set("firstDay", now);
}

std::vector<TcpServer::ConnectionId> GameServer::otherConnectionsOf(std::int64_t accountId,
    TcpServer::ConnectionId except) const
{
    std::vector<TcpServer::ConnectionId> others;
    for (const auto& [number, connection] : connections_)
        if (number != except && connection.player && connection.player->account["id"].integer() == accountId)
            others.push_back(number);
    return others;
}

// Closes the account's other connections, because an account can play on only one device at a time. If `sendReason` is
// true, the clients of these connections receive the reason.
void GameServer::endOtherConnections(std::int64_t accountId, TcpServer::ConnectionId except, bool sendReason)
{
    for (const TcpServer::ConnectionId other : otherConnectionsOf(accountId, except)) {
        if (sendReason)
            sendWhenSaved(other,
                base::writeJson(Value::record({{"cmd", CLI_AUTH}, {"serialNum", -1}, {"result", LOGIN_ELSEWHERE}})));
        connections_[other].player.reset();
        end(other);
    }
}

Player* GameServer::currentPlayer(std::int64_t accountId)
{
    for (auto& [number, connection] : connections_)
        if (connection.player && connection.player->record.isRecord()
            && connection.player->account["id"].integer() == accountId)
            return connection.player.get();
    return nullptr;
}

// --- sending packets, also with the faults that tests set ---

// Sends a packet as soon as all earlier changes have been saved. `answeredRequest` has the `cmd` and `serialNum` of the
// request, or is missing if the packet is a push.
void GameServer::sendWhenSaved(TcpServer::ConnectionId number, const std::string& text, const Value& answeredRequest)
{
    accounts().store.whenSaved([this, number, text, answeredRequest](bool isSaved) {
        if (isSaved)
            tcpServer_.send(number, native::toPacket(text));
        else if (answeredRequest.has("serialNum")) // pushes are dropped, because their changes have been undone
            replyNotSaved(number, answeredRequest);
    });
}

// Replies to a request whose changes could not be saved, for example because the disk is full. A client that reconnects
// by itself gets no reply: its connection is closed, so that it tries again until there is space.
void GameServer::replyNotSaved(TcpServer::ConnectionId number, const Value& answeredRequest)
{
    const auto found = connections_.find(number);
    if (found == connections_.end())
        return;
    Connection& connection = found->second;
    const bool isSignIn = answeredRequest["cmd"].integer() == CLI_AUTH;
    if (!connection.player || (isSignIn && connection.reconnects))
        return tcpServer_.close(number);
    connection.player->account.ensureRecord("last").remove("reply");
    if (isSignIn)
        connection.player.reset();
    tcpServer_.send(number,
        native::toPacket(base::writeJson(Value::record({{"cmd", answeredRequest["cmd"]},
            {"serialNum", answeredRequest["serialNum"]}, {"result", NOT_SAVED}}))));
}

void GameServer::end(TcpServer::ConnectionId number)
{
    connections_[number].ended = true;
    accounts().store.whenSaved([this, number](bool) { tcpServer_.closeWhenSent(number); });
}

void GameServer::reply(TcpServer::ConnectionId number, const Value& original)
{
    const Value packet = simulatedFaults.changePacket ? original.clone() : original;
    if (simulatedFaults.silent || (simulatedFaults.changePacket && !simulatedFaults.changePacket(packet)))
        return;
    const std::string text = base::writeJson(packet);
    if (std::exchange(simulatedFaults.noJson, false))
        sendWhenSaved(number, "{\"cmd\": 4097, oh no");
    if (std::exchange(simulatedFaults.cutsPacket, false)) {
        tcpServer_.send(number, native::toPacket(text).substr(0, 4 + text.size() / 2));
        return tcpServer_.closeWhenSent(number);
    }
    for (int times = simulatedFaults.twice ? 2 : 1; times > 0; --times)
        if (simulatedFaults.delaySeconds > 0)
            delayedPackets_.push_back({base::clock::monotonic() + simulatedFaults.delaySeconds, number, text});
        else
            sendWhenSaved(number, text,
                packet.has("serialNum") ? Value::record({{"cmd", packet["cmd"]}, {"serialNum", packet["serialNum"]}})
                                        : Value());
}

void GameServer::sendDelayed()
{
    while (!delayedPackets_.empty() && delayedPackets_.front().due <= base::clock::monotonic()) {
        sendWhenSaved(delayedPackets_.front().connection, delayedPackets_.front().text);
        delayedPackets_.pop_front();
    }
}

} // namespace server
