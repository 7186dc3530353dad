// The game server, which runs on the player's computer. It has no main loop of its own: the caller runs it step by step
// with serve(), so tests can run it in the same process as the client.
#pragma once

#include "server/player.h"
#include "server/realm.h"
#include "server/web.h"
#include "server/tcpserver.h"

#include "rules/commands.h" // not used here, but needed by all callers

#include "native/packet.h"

#include <deque>
#include <memory>

namespace server {

class GameServer {
public:
    struct Options {
        std::string folder; // for the accounts and all other saved data; ends with "/"
        std::string tables; // ends with "/"
        int port = 0, webPort = 0;
        // Saves data and checks passwords in threads of their own. Replies are then only sent after their changes have
        // been saved.
        bool usesThreads = false;
    };
    explicit GameServer(const Options& options);
    ~GameServer();

    int port() const { return tcpServer_.port(); }
    int webPort() const { return web_.tcpServer.port(); }
    Value services() const; // the addresses and keys that the client needs
    // Runs one step: waits for requests, but at most `milliseconds`, and then does all work that is due. Returns false
    // if nothing was sent or received, no connection was closed, and no write to the database has finished.
    // Throws DatabaseError if the database is damaged: a new GameServer on the same folder then repairs it.
    bool serve(int milliseconds);

    Realm realm;
    Clock& clock = realm.clock;
    Accounts& accounts() { return realm.accounts; }
    WebServices& web() { return web_; }
    // Returns the role that the account is playing now, or null.
    Player* currentPlayer(std::int64_t accountId);

    // For tests: faults that the server simulates.
    struct SimulatedFaults {
        double delaySeconds = 0; // the delay of each packet
        bool silent = false;     // sends no packets at all
        bool twice = false;      // sends each packet twice
        bool cutsPacket = false; // closes the connection in the middle of the next packet
        bool noJson = false;     // sends invalid JSON before the next packet
        // Called for each packet, which it can change. If it returns false, the packet is not sent.
        std::function<bool(const Value& packet)> changePacket;
    } simulatedFaults;
    std::deque<Value> lastRequests; // for tests: the last 200 requests

private:
    static constexpr std::size_t maxRequestSize = 64 << 10;
    struct Connection {
        native::PacketReader reader{maxRequestSize};
        bool ended = false; // further requests are ignored, and the connection closes when all replies have been sent
        bool reconnects = false; // the client has reconnected by itself after its connection broke
        std::unique_ptr<Player> player; // null until the client has signed in
    };
    struct DelayedPacket { // a packet that is delayed by SimulatedFaults::delaySeconds
        double due;
        TcpServer::ConnectionId connection;
        std::string text;
    };

    void receive(TcpServer::ConnectionId number, std::string_view bytes);
    void request(TcpServer::ConnectionId number, const Value& request);
    void authenticate(TcpServer::ConnectionId number, const Value& request, const Value& reply);
    // Stores the time of the player's first sign-in in the account, unless it already has a valid one.
    void saveFirstDay(const Value& account) const;
    void reply(TcpServer::ConnectionId number, const Value& reply);
    void sendDelayed();
    void sendWhenSaved(TcpServer::ConnectionId number, const std::string& text, const Value& answeredRequest = {});
    void end(TcpServer::ConnectionId number); // closes the connection when everything has been sent
    void replyNotSaved(TcpServer::ConnectionId number, const Value& answeredRequest);
    // Returns the other connections on which the account is signed in.
    std::vector<TcpServer::ConnectionId> otherConnectionsOf(std::int64_t accountId,
        TcpServer::ConnectionId except) const;
    void endOtherConnections(std::int64_t accountId, TcpServer::ConnectionId except, bool sendReason);

    TcpServer tcpServer_;
    WebServices web_;
    std::map<TcpServer::ConnectionId, Connection> connections_;
    std::deque<DelayedPacket> delayedPackets_;
    double lastUnload_ = 0;
    int day_;
    double lastClockTime_ = 0; // the clock's time in the last call of serve(), to notice when the clock is set back
    // A number that identifies this run of the server. Accounts that have signed in since its start have the same
    // number in their field `last`.
    std::int64_t runNumber_;
};

} // namespace server
