// The game server, which runs on the player's computer. It has no main loop of its own: the caller runs it step by step
// with serve(), so tests can run it in the same process as the client.
#pragma once

#include "server/player.h"
#include "server/realm.h"
#include "server/web.h"
#include "server/wire.h"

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
        // Saves data and checks passwords in threads of their own. A reply is then sent when its changes have been saved.
        bool writesAside = false;
    };
    explicit GameServer(const Options& options);
    ~GameServer();

    int port() const { return wire_.port(); }
    int webPort() const { return web_.wire.port(); }
    Value services() const; // the addresses and keys that the client needs
    // Runs one step: waits for requests, but at most `milliseconds`, and then does all work that is due. Throws
    // DatabaseError if the database is damaged: a new GameServer on the same folder then repairs it.
    void serve(int milliseconds);

    Realm realm;
    Clock& clock = realm.clock;
    Accounts& accounts() { return realm.accounts; }
    WebServices& web() { return web_; }
    // Returns the role that an account is playing now, or null.
    Player* playing(std::int64_t accountId);

    // For tests: faults that the server simulates.
    struct Misbehaviour {
        double late = 0;            // the delay of each packet, in seconds
        bool silent = false;        // sends no packets at all
        bool twice = false;         // sends each packet twice
        bool cutsPacket = false;    // closes the connection in the middle of the next packet
        bool noJson = false;        // sends invalid JSON before the next packet
        std::function<bool(const Value& packet)> spoils; // can change each packet; it is not sent if this returns false
    } misbehaviour;
    std::deque<Value> asked; // for tests: the last 200 requests

private:
    static constexpr std::size_t longestRequest = 64 << 10;
    struct Connection {
        native::PacketReader reader{longestRequest};
        bool ended = false; // further requests are ignored, and the connection closes when all replies have been sent
        bool reconnects = false; // the client has reconnected by itself after its connection broke
        std::unique_ptr<Player> player; // null until the client has signed in
    };
    struct Late { // a packet that Misbehaviour delays
        double due;
        Wire::Number connection;
        std::string text;
    };

    void take(Wire::Number number, std::string_view bytes);
    void request(Wire::Number number, const Value& request);
    void authenticate(Wire::Number number, const Value& request, const Value& reply);
    void noteFirstDay(const Value& account) const;
    void reply(Wire::Number number, const Value& reply);
    void sendLate();
    void say(Wire::Number number, const std::string& text, const Value& answered = {});
    void end(Wire::Number number); // closes the connection when everything has been sent
    void notKept(Wire::Number number, const Value& answered);
    // Returns the other connections on which the account is signed in.
    std::vector<Wire::Number> othersOf(std::int64_t accountId, Wire::Number except) const;
    void endOther(std::int64_t accountId, Wire::Number except, bool tell);

    Wire wire_;
    WebServices web_;
    std::map<Wire::Number, Connection> connections_;
    std::deque<Late> late_;
    double rested_ = 0;
    int day_;
    double latest_ = 0; // the clock's time in the last step, to notice when the clock is set back
    std::int64_t run_; // the number of this run of the server, to recognize accounts that have played since its start
};

} // namespace server
