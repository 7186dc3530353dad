// The connection to the game server. Its own thread connects, reads and writes; no call here
// ever waits for the network.
#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace native {

class CClient {
public:
    CClient();
    ~CClient();
    CClient(const CClient&) = delete;
    CClient& operator=(const CClient&) = delete;

    int InitNet(); // 0: ready
    // May be called every step until it succeeds: -1 while there is no connection yet, then 0.
    int ConnectToS(std::string_view host, int port);
    bool IsConnect() const; // or has been, and its last packets are unread: connecting anew would lose them
    void Disconnect(); // nothing of this connection arrives any more
    void Destory();    // ends the thread, too; InitNet begins anew

    void SendJsonS(std::string_view text); // one text, one packet; lost without a connection
    // The next whole text, or an empty one. When the peer has gone, a text of its own comes last:
    // {"_sys_recvsize": 0, "_sys_error": "..."}.
    std::string PopPackS();

private:
    struct Shared;
    std::shared_ptr<Shared> shared_;
};

} // namespace native
