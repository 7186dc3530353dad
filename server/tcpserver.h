// A TCP server that accepts connections only from this computer. It has no threads: the owner calls wait() again and
// again.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace server {

class TcpServer {
public:
    using ConnectionId = int; // identifies a connection; each new connection gets a new number

    // If the port is 0 or already in use, this takes a free one that is likely to be free at the next start, too.
    explicit TcpServer(int port);
    ~TcpServer();
    TcpServer(const TcpServer&) = delete;
    TcpServer& operator=(const TcpServer&) = delete;

    int port() const { return port_; }
    // Protects the server from connections that do nothing. A connection is a stranger until trust() is called, for
    // example because its player has signed in. Strangers are closed after half a minute, or earlier if there are too
    // many of them (the oldest first). Connections that don't read the data sent to them are also closed after half a
    // minute.
    bool closesIdleConnections = false;
    int maxReads = 1000; // wait() reads from at most this many connections before it continues with the next TcpServer
    std::function<void(ConnectionId)> onOpen, onClose;
    std::function<void(ConnectionId, std::string_view bytes)> onBytes;

    // Puts the bytes into a buffer, from which wait() sends them.
    void send(ConnectionId connection, std::string_view bytes);
    void close(ConnectionId connection); // closes the connection at once, even if there are bytes left to send
    void closeWhenSent(ConnectionId connection);
    void trust(ConnectionId connection);

    // Waits until one of the servers has work to do, or until the file descriptor `extraDescriptor` is readable, but at
    // most `milliseconds`. Then does all work that is due: accepts and closes connections, reads and writes. Returns
    // false if there was none and `extraDescriptor` is not readable.
    static bool wait(std::initializer_list<TcpServer*> servers, int milliseconds, int extraDescriptor = -1);

private:
    struct Peer {
        int socket = -1;
        // When the client connected, when it last read some of its bytes, or when bytes began to wait for it, whichever
        // was last.
        double lastActivity = 0;
        std::string out = {};
        std::size_t sent = 0; // the number of bytes of `out` that have been sent
        bool closing = false, stranger = true;
        std::size_t unsentBytes() const { return out.size() - sent; }
    };
    void acceptConnections();
    void read(ConnectionId connection);
    void write(ConnectionId connection);
    // Closes connections that are finished or have done nothing for too long. Returns false if there were none.
    bool closeFinished();
    bool closeOldestStranger();

    int listener_, port_ = 0;
    ConnectionId newestConnection_ = 0, lastRead_ = 0; // the newest connection; the connection that was read last
    double fullSince_ = -1; // when the number of open files last reached the system's limit; -1 if never
    std::map<ConnectionId, Peer> peers_;
};

} // namespace server
