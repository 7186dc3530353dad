// The other end of a connection, for tests. It listens on this machine, and accepts, sends and receives only when the
// test calls it.
#pragma once

#include <cerrno>
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

class Peer {
public:
    Peer() : listener_(::socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        if (::bind(listener_, reinterpret_cast<sockaddr*>(&address), size) != 0 || ::listen(listener_, 8) != 0)
            throw std::runtime_error("a test cannot listen on this machine: " + std::string(std::strerror(errno)));
        ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
    }
    ~Peer()
    {
        disconnect();
        ::close(listener_);
    }
    void accept() { socket_ = ::accept(listener_, nullptr, nullptr); }
    void send(std::string_view bytes) { (void)!::write(socket_, bytes.data(), bytes.size()); }
    // Returns the next `length` bytes, or fewer if nothing more arrives for a minute or the connection has ended.
    std::string receive(std::size_t length)
    {
        std::string received;
        char bytes[4096];
        pollfd ready{socket_, POLLIN, 0};
        while (received.size() < length && ::poll(&ready, 1, 60000) > 0) {
            const ssize_t count = ::read(socket_, bytes, std::min(sizeof bytes, length - received.size()));
            if (count <= 0)
                break;
            received.append(bytes, static_cast<std::size_t>(count));
        }
        return received;
    }
    void disconnect()
    {
        if (socket_ >= 0)
            ::close(socket_);
        socket_ = -1;
    }
    int port = 0;

private:
    int listener_, socket_ = -1;
};

// Waits until `condition` returns true, but at most a minute. Returns whether it did.
template <class F> bool waitFor(F condition)
{
    for (int tries = 0; tries < 60000; ++tries) {
        if (condition())
            return true;
        ::usleep(1000);
    }
    return false;
}
