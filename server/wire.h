// Sockets on this machine alone, without threads: whoever owns a Wire calls wait() again and again.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace server {

class Wire {
public:
    using Number = int; // of a connection

    // Port 0, or one that somebody has, gives way to a free one that is likely to stay free.
    explicit Wire(int port);
    ~Wire();
    Wire(const Wire&) = delete;
    Wire& operator=(const Wire&) = delete;

    int port() const { return port_; }
    std::function<void(Number)> onOpen, onClose;
    std::function<void(Number, std::string_view bytes)> onBytes;

    void send(Number connection, std::string_view bytes); // goes out as the peer takes it
    void close(Number connection);      // at once
    void closeWhenSent(Number connection);

    // For several wires at once: waits until one of them has something to do.
    static void wait(std::initializer_list<Wire*> wires, int milliseconds);

private:
    struct Peer {
        std::string out;
        std::size_t sent = 0; // of it
        bool closing = false;
    };
    void take();
    void read(Number connection);
    bool write(Number connection);

    int listener_, port_ = 0;
    std::map<Number, Peer> peers_;
};

} // namespace server
