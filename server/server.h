// The game server on this machine: accounts, roles, and an answer to every request. It is
// run step by step, so tests have it beside the client.
#pragma once

#include "server/player.h"
#include "server/realm.h"
#include "server/web.h"
#include "server/wire.h"

#include "rules/commands.h" // whoever plays against it speaks them

#include "native/packet.h"

#include <deque>
#include <memory>

namespace server {

class GameServer {
public:
    struct Options {
        std::string folder; // of accounts; ends with "/"
        std::string tables; // ends with "/"
        int port = 0, webPort = 0;
        bool writesAside = false; // by a thread of its own, which answers wait for; passwords are tried by another one
    };
    explicit GameServer(const Options& options);
    ~GameServer();

    int port() const { return wire_.port(); }
    int webPort() const { return web_.wire.port(); }
    Value services() const; // where the client finds everything
    void serve(int milliseconds); // waits at most so long for something to do; throws DatabaseError when another one must take over

    Realm realm;
    Clock& clock = realm.clock;
    Accounts& accounts() { return realm.accounts; }
    WebServices& web() { return web_; }
    // The role that an account is playing now; null for nobody.
    Player* playing(std::int64_t accountId);

    // For tests: how it misbehaves, and what it was asked.
    struct Misbehaviour {
        double late = 0;            // seconds before each answer
        bool silent = false;        // no answers at all
        bool twice = false;         // each answer again
        bool cutsPacket = false;    // closes in the middle of the next answer
        bool noJson = false;        // answers with something else first
        std::function<bool(const Value& packet)> spoils; // changes what goes out; false keeps it back
    } misbehaviour;
    std::deque<Value> asked; // the last requests, as they came

private:
    static constexpr std::size_t longestRequest = 64 << 10;
    struct Connection {
        native::PacketReader reader{longestRequest};
        bool ended = false; // it is not heard any more
        bool reconnects = false; // after a break, the player sees nothing of it
        std::unique_ptr<Player> player; // once it has signed in
    };
    struct Late {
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
    void end(Wire::Number number); // once it has heard everything
    void notKept(Wire::Number number, const Value& answered);
    std::vector<Wire::Number> othersOf(std::int64_t accountId, Wire::Number except) const; // where else it plays
    void endOther(std::int64_t accountId, Wire::Number except, bool tell);

    Wire wire_;
    WebServices web_;
    std::map<Wire::Number, Connection> connections_;
    std::deque<Late> late_;
    double rested_ = 0;
    int day_;
    double latest_ = 0; // the clock has shown
    std::int64_t run_; // this one's number
};

} // namespace server
