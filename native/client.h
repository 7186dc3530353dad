// The connection to the game server. A separate thread connects, reads and writes, so that no function here waits for
// the network.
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

    int InitNet(); // starts the thread; always returns 0
    // Starts to connect. Call this function in every step of the main loop until it returns 0. It returns -1 while
    // there is no connection yet.
    int ConnectToS(std::string_view host, int port);
    // Returns whether there is a connection. Also returns true after the connection was lost, while there are packets
    // that have not been read yet, because connecting again would delete them.
    bool IsConnect() const;
    void Disconnect(); // also deletes packets that have not been read yet
    void Destory();    // disconnects and ends the thread; InitNet() starts it again

    void SendJsonS(std::string_view text); // sends one packet; does nothing if there is no connection
    // Returns the next text from the server, or "" if there is none. After a lost connection, the last text is
    // {"_sys_recvsize": 0, "_sys_error": "..."}.
    std::string PopPackS();
    std::string nextText() const; // returns the text that PopPackS() will return next, without removing it

private:
    struct Shared;
    std::shared_ptr<Shared> shared_;
};

} // namespace native
