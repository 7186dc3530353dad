// Sockets on this machine alone, without threads: whoever owns a Wire calls wait() again and again.
#pragma once

#include <functional>
#include <map>
#include <string>

namespace server {

class Wire {
public:
    using Number = int; // of a connection; never given twice

    // Port 0, or one that somebody has, gives way to a free one that is likely to stay free.
    explicit Wire(int port);
    ~Wire();
    Wire(const Wire&) = delete;
    Wire& operator=(const Wire&) = delete;

    int port() const { return port_; }
    // Whoever connects is a stranger until trust() is called: strangers have half a minute, and a crowd of them drives out
    // its own oldest. Who asks and does not read has as long.
    bool guarded = false;
    int atOnce = 1000; // that many are heard before the other wires have their turn
    std::function<void(Number)> onOpen, onClose;
    std::function<void(Number, std::string_view bytes)> onBytes;

    void send(Number connection, std::string_view bytes); // goes out as the peer takes it
    void close(Number connection);      // at once
    void closeWhenSent(Number connection);
    void trust(Number connection);

    // For several wires at once: waits until one of them has something to do, or `also` can be read.
    static void wait(std::initializer_list<Wire*> wires, int milliseconds, int also = -1);

private:
    struct Peer {
        int socket = -1;
        double since = 0; // it came, or took something last
        std::string out = {};
        std::size_t sent = 0; // of it
        bool closing = false, stranger = true;
        std::size_t waiting() const { return out.size() - sent; }
    };
    void take();
    void read(Number connection);
    void write(Number connection);
    void endWhoIsDone(); // nothing is left to be sent to him, or he is too late
    bool endAStranger();

    int listener_, port_ = 0;
    Number last_ = 0, heard_ = 0;
    double full_ = -1; // when there was no room for another connection
    std::map<Number, Peer> peers_;
};

} // namespace server
