/*
 * Serves TCP connections on the loopback address from one thread, with sockets that do not block.
 * send() only adds bytes to a peer's buffer; they leave when wait() finds the socket writable and
 * calls write(). wait() first closes connections that are finished or too late, then polls several
 * wires together and passes what is ready to take(), write() and read(). Handlers may close
 * connections in the middle of such a round, so a connection is looked up again by its number
 * before it is used.
 */
#include "server/wire.h"

#include "base/clock.h"

#include <arpa/inet.h>
#include <algorithm>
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

namespace {

// `patience` limits how long a guarded wire keeps a stranger or a peer that does not read. `pause`
// is how long a listener is left out of poll() after descriptors ran out.
constexpr double patience = 30, pause = 0.1; // seconds
// `mostWaiting` and `farTooMuch` are numbers of bytes that a client has not read yet.
constexpr std::size_t mostStrangers = 256, mostWaiting = 1 << 20, farTooMuch = 16 << 20;

} // namespace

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
    // Clients have files whose names contain the server's port, so the server needs the same port at each start. Ports
    // from 32768 on are often taken by connections of other programs, so this chooses a lower one.
    bool bound = port > 0 && port < 65536 && bindTo(port);
    std::random_device dice;
    // The remainder is 0 to 12767, so the ports tried are 20000 to 32767.
    for (int tries = 0; !bound && tries < 100; ++tries)
        bound = bindTo(static_cast<int>(20000 + dice() % 12768));
    // After 100 failed tries, port 0 lets the system choose. The listener is closed by hand,
    // because the destructor does not run when a constructor throws.
    if (!(bound || bindTo(0)) || ::listen(listener_, SOMAXCONN) != 0) {
        ::close(listener_);
        throw std::runtime_error(std::string("no port for the server: ") + std::strerror(errno));
    }
    ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
}

// Drops bytes that are still waiting, and does not call onClose.
Wire::~Wire()
{
    for (const auto& [connection, peer] : peers_)
        ::close(peer.socket);
    ::close(listener_);
}

void Wire::send(Number connection, std::string_view bytes)
{
    const auto found = peers_.find(connection);
    if (found == peers_.end() || found->second.closing)
        return;
    Peer& peer = found->second;
    // The peer has left more than 16 MiB unread. With its buffer emptied and `closing` set, the
    // next wait() closes it, so onClose does not run inside send().
    if (peer.waiting() > farTooMuch) {
        peer.out.clear();
        peer.sent = 0;
        peer.closing = true;
        return;
    }
    // The time starts with the first waiting byte. If each send() restarted it, a peer that never
    // reads could stay as long as new messages come.
    if (peer.waiting() == 0)
        peer.since = base::clock::monotonic();
    peer.out.append(bytes);
}

void Wire::close(Number connection)
{
    const auto peer = peers_.find(connection);
    if (peer == peers_.end())
        return;
    ::close(peer->second.socket);
    // Erased before onClose runs, so a handler that calls send() or close() with this number finds
    // nothing.
    peers_.erase(peer);
    if (onClose)
        onClose(connection);
}

// Only marks the connection: later calls of send() are ignored, and a wait() that finds its buffer
// empty closes it.
void Wire::closeWhenSent(Number connection)
{
    if (const auto peer = peers_.find(connection); peer != peers_.end())
        peer->second.closing = true;
}

void Wire::trust(Number connection)
{
    if (const auto peer = peers_.find(connection); peer != peers_.end())
        peer->second.stranger = false;
}

void Wire::take()
{
    // At most 64 are accepted per call, so a rush does not hold up the other connections. The rest
    // stay queued, and poll() reports them again.
    for (int many = 0; many < 64; ++many) {
        const int socket = ::accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0) {
            // No descriptor is free. Ending a stranger frees one for the next round. Without a
            // stranger, the listener must rest, because the queued connection would make each
            // poll() return at once.
            if ((errno == EMFILE || errno == ENFILE) && !endAStranger())
                full_ = base::clock::monotonic();
            return;
        }
        if (guarded && std::ranges::count_if(peers_, [](const auto& one) { return one.second.stranger; }) >= static_cast<std::ptrdiff_t>(mostStrangers))
            endAStranger();
        const int yes = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        // Numbers start at 1, because wait() uses 0 to mean the listener.
        peers_[++last_] = {.socket = socket, .since = base::clock::monotonic()};
        if (onOpen)
            onOpen(last_);
    }
}

bool Wire::endAStranger()
{
    // The map is sorted by number and numbers only grow, so the first stranger found is the
    // oldest.
    const auto oldest = std::ranges::find_if(peers_, [](const auto& one) { return one.second.stranger; });
    if (oldest == peers_.end())
        return false;
    close(oldest->first);
    return true;
}

void Wire::endWhoIsDone()
{
    const double now = base::clock::monotonic();
    // Collected first, because close() erases from `peers_` and would break the loop over it.
    std::vector<Number> done;
    for (const auto& [connection, peer] : peers_)
        if ((peer.closing && peer.waiting() == 0) || (guarded && (peer.stranger || peer.waiting() > 0) && now - peer.since > patience))
            done.push_back(connection);
    for (const Number connection : done)
        close(connection);
}

void Wire::read(Number connection)
{
    char bytes[65536];
    Peer& peer = peers_[connection];
    const ssize_t count = ::read(peer.socket, bytes, sizeof bytes);
    if (count > 0) {
        // The handler may close this connection, so `peer` must not be used after this call.
        if (!peer.closing) // bytes of a closing connection are ignored
            onBytes(connection, {bytes, static_cast<std::size_t>(count)});
    } else if (count == 0 || (errno != EAGAIN && errno != EINTR))
        close(connection);
}

void Wire::write(Number connection)
{
    Peer& peer = peers_[connection];
    // MSG_NOSIGNAL turns a write to a vanished peer into an error; otherwise SIGPIPE could end the
    // process.
    const ssize_t count = ::send(peer.socket, peer.out.data() + peer.sent, peer.waiting(), MSG_NOSIGNAL);
    if (count < 0 && errno != EAGAIN && errno != EINTR)
        return close(connection);
    if (count > 0) {
        // If 1000 bytes wait and the socket takes 400, `sent` becomes 400 and 600 remain. Any
        // progress restarts the time limit.
        peer.sent += static_cast<std::size_t>(count);
        peer.since = base::clock::monotonic();
    }
    if (peer.waiting() == 0) {
        peer.out.clear();
        peer.sent = 0;
    }
}

void Wire::wait(std::initializer_list<Wire*> wires, int milliseconds, int also)
{
    // `watched` and `owners` run in parallel: the same index means the same socket. Index 0 is
    // `also`, which the caller must check itself.
    std::vector<pollfd> watched{{also, POLLIN, 0}}; // poll() ignores a negative descriptor
    std::vector<std::pair<Wire*, Number>> owners{{nullptr, 0}};
    for (Wire* wire : wires) {
        wire->endWhoIsDone();
        const bool full = wire->full_ >= 0 && base::clock::monotonic() - wire->full_ < pause;
        watched.push_back({full ? -1 : wire->listener_, POLLIN, 0});
        owners.emplace_back(wire, 0);
        // Starts after the connection that was read last, so that each connection gets its turn.
        const auto next = wire->peers_.upper_bound(wire->heard_);
        std::vector<std::pair<Number, const Peer*>> peers;
        for (auto peer = next; peer != wire->peers_.end(); ++peer)
            peers.emplace_back(peer->first, &peer->second);
        for (auto peer = wire->peers_.begin(); peer != next; ++peer)
            peers.emplace_back(peer->first, &peer->second);
        for (const auto& [connection, known] : peers) {
            const Peer& peer = *known;
            // A peer with more than 1 MiB unread is not heard until it reads, so its requests
            // cannot pile up more replies.
            const int hears = peer.waiting() > mostWaiting ? 0 : POLLIN, speaks = peer.out.empty() ? 0 : POLLOUT;
            watched.push_back({peer.socket, static_cast<short>(hears | speaks), 0});
            owners.emplace_back(wire, connection);
        }
    }
    if (::poll(watched.data(), watched.size(), milliseconds) <= 0)
        return;
    int heard = 0;
    for (std::size_t at = 1; at < watched.size(); ++at) {
        heard = owners[at].first == owners[at - 1].first ? heard : 0;
        const int happened = watched[at].revents;
        const auto& [wire, connection] = owners[at];
        if (connection == 0) {
            if (happened != 0)
                wire->take();
            continue;
        }
        const auto stands = [&] { return wire->peers_.contains(connection); }; // false if an earlier handler closed it
        if ((happened & POLLOUT) != 0 && stands())
            wire->write(connection);
        // Hangups and errors also go to read(), which notices the end and closes. With `atOnce` 2
        // and connections 1, 2 and 3 all ready, this round reads 1 and 2, and the next starts with
        // 3.
        if ((happened & (POLLIN | POLLHUP | POLLERR)) != 0 && stands() && ++heard <= wire->atOnce) {
            wire->heard_ = connection;
            wire->read(connection);
        }
    }
}

} // namespace server
