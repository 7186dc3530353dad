#include "server/wire.h"

#include <arpa/inet.h>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <random>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>
#include <vector>

namespace server {

Wire::Wire(int port) : listener_(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0))
{
    const int yes = 1;
    ::setsockopt(listener_, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    const auto bindTo = [&](int number) {
        address.sin_port = htons(static_cast<std::uint16_t>(number));
        return ::bind(listener_, reinterpret_cast<sockaddr*>(&address), size) == 0;
    };
    // Clients name a server's files by its port, so the same one must be free again tomorrow: from 32768 on, other
    // programs' connections take them.
    bool bound = port > 0 && port < 65536 && bindTo(port);
    std::random_device dice;
    for (int tries = 0; !bound && tries < 100; ++tries)
        bound = bindTo(static_cast<int>(20000 + dice() % 12768));
    if (!(bound || bindTo(0)) || ::listen(listener_, SOMAXCONN) != 0) {
        ::close(listener_);
        throw std::runtime_error(std::string("no port for the server: ") + std::strerror(errno));
    }
    ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
}

Wire::~Wire()
{
    for (const auto& [connection, peer] : peers_)
        ::close(connection);
    ::close(listener_);
}

void Wire::send(Number connection, std::string_view bytes)
{
    if (const auto peer = peers_.find(connection); peer != peers_.end() && !peer->second.closing)
        peer->second.out.append(bytes);
}

void Wire::close(Number connection)
{
    if (peers_.erase(connection) == 0)
        return;
    ::close(connection);
    if (onClose)
        onClose(connection);
}

void Wire::closeWhenSent(Number connection)
{
    if (const auto peer = peers_.find(connection); peer != peers_.end())
        peer->second.closing = true;
}

void Wire::take()
{
    const int connection = ::accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
    if (connection < 0)
        return;
    const int yes = 1;
    ::setsockopt(connection, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    peers_[connection];
    if (onOpen)
        onOpen(connection);
}

void Wire::read(Number connection)
{
    char bytes[65536];
    const ssize_t count = ::read(connection, bytes, sizeof bytes);
    if (count > 0) {
        if (!peers_[connection].closing) // it is not heard any more
            onBytes(connection, {bytes, static_cast<std::size_t>(count)});
    } else if (count == 0 || (errno != EAGAIN && errno != EINTR))
        close(connection);
}

// Whether the connection still stands.
bool Wire::write(Number connection)
{
    Peer& peer = peers_[connection];
    const bool any = peer.sent < peer.out.size();
    const ssize_t count = any ? ::send(connection, peer.out.data() + peer.sent, peer.out.size() - peer.sent, MSG_NOSIGNAL) : 0;
    if (count < 0 && errno != EAGAIN && errno != EINTR) {
        close(connection);
        return false;
    }
    peer.sent += static_cast<std::size_t>(std::max<ssize_t>(0, count));
    if (peer.sent == peer.out.size()) { // what is left of a large file is not moved each time
        peer.out.clear();
        peer.sent = 0;
    }
    if (!peer.closing || !peer.out.empty())
        return true;
    close(connection);
    return false;
}

void Wire::wait(std::initializer_list<Wire*> wires, int milliseconds)
{
    std::vector<pollfd> watched;
    std::vector<Wire*> owners;
    for (Wire* wire : wires) {
        watched.push_back({wire->listener_, POLLIN, 0});
        owners.push_back(wire);
        for (const auto& [connection, peer] : wire->peers_) {
            watched.push_back({connection, static_cast<short>(POLLIN | (peer.out.empty() && !peer.closing ? 0 : POLLOUT)), 0});
            owners.push_back(wire);
        }
    }
    if (::poll(watched.data(), watched.size(), milliseconds) <= 0)
        return;
    for (std::size_t at = 0; at < watched.size(); ++at) {
        const auto [socket, asked, happened] = watched[at];
        Wire& wire = *owners[at];
        if (socket == wire.listener_) {
            if (happened != 0)
                wire.take();
            continue;
        }
        if (!wire.peers_.contains(socket)) // closed by what came before
            continue;
        if ((happened & POLLOUT) != 0 && !wire.write(socket))
            continue;
        if ((happened & (POLLIN | POLLHUP | POLLERR)) != 0)
            wire.read(socket);
    }
}

} // namespace server
