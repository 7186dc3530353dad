/*
 * Serves several TCP servers in one thread around poll(). Each wait() first closes what is
 * finished or idle, then polls, and then accepts, writes and reads, which calls the owner's
 * handlers. send() and closeWhenSent() only change the entry in `peers_` and leave the rest to a
 * later wait(), while close() acts at once. As a handler can close connections, an entry must be
 * looked up again by its id after a handler has run.
 */
#include "server/tcpserver.h"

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

constexpr double maxIdleSeconds = 30, acceptPauseSeconds = 0.1;
// `maxStrangers` is the maximum number of connections for which trust() has not been called. The others are numbers of
// bytes that a client has not read yet. Above `maxWaiting`, the server reads no further requests of this client, and
// above `maxUnread`, it closes the connection.
constexpr std::size_t maxStrangers = 256, maxWaiting = 1 << 20, maxUnread = 16 << 20;

} // namespace

// Tries the given port first, then up to 100 random ones, and at last lets the system choose (port
// 0). Throws if none can be opened.
TcpServer::TcpServer(int port) : listener_(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0))
{
    // Without this, bind() can fail after a restart, while old connections to the same port are
    // still in the state TIME_WAIT.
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
    // Clients save data in files whose names contain the server's port, and would not find them if the port changed. So
    // the server needs the same port at each start. Ports from 32768 on are often in use by connections of other
    // programs, so this chooses a lower one.
    bool bound = port > 0 && port < 65536 && bindTo(port);
    std::random_device randomDevice;
    // The remainder is at most 12767, so the ports tried are 20000 to 32767.
    for (int tries = 0; !bound && tries < 100; ++tries)
        bound = bindTo(static_cast<int>(20000 + randomDevice() % 12768));
    if (!(bound || bindTo(0)) || ::listen(listener_, SOMAXCONN) != 0) {
        ::close(listener_);
        throw std::runtime_error(std::string("cannot open a port for the server: ") + std::strerror(errno));
    }
    ::getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    // Has to be asked from the system, since after bindTo(0) `address` still had port 0.
    port_ = ntohs(address.sin_port);
}

// Closes the sockets without calling onClose, and drops bytes that are not sent yet.
TcpServer::~TcpServer()
{
    for (const auto& [connection, peer] : peers_)
        ::close(peer.socket);
    ::close(listener_);
}

void TcpServer::send(ConnectionId connection, std::string_view bytes)
{
    const auto found = peers_.find(connection);
    if (found == peers_.end() || found->second.closing)
        return;
    Peer& peer = found->second;
    // Tests what was waiting before this call, so a single large message is still accepted. Beyond
    // the limit the buffer is dropped, and closeFinished() closes the connection in the next
    // wait(). So onClose is never called from within send().
    if (peer.unsentBytes() > maxUnread) {
        peer.out.clear();
        peer.sent = 0;
        peer.closing = true;
        return;
    }
    // The idle time counts from the moment when bytes begin to wait. Otherwise a trusted
    // connection that was quiet for a minute would be closed right after the next send().
    if (peer.unsentBytes() == 0)
        peer.lastActivity = base::clock::monotonic();
    peer.out.append(bytes);
}

void TcpServer::close(ConnectionId connection)
{
    const auto peer = peers_.find(connection);
    if (peer == peers_.end())
        return;
    ::close(peer->second.socket);
    // The entry is gone before onClose runs, so if the handler calls send() or close() with this
    // id, nothing happens.
    peers_.erase(peer);
    if (onClose)
        onClose(connection);
}

// Call this after the last send(), because send() ignores a closing connection. If nothing is left
// to send, the next wait() closes it.
void TcpServer::closeWhenSent(ConnectionId connection)
{
    if (const auto peer = peers_.find(connection); peer != peers_.end())
        peer->second.closing = true;
}

void TcpServer::trust(ConnectionId connection)
{
    if (const auto peer = peers_.find(connection); peer != peers_.end())
        peer->second.stranger = false;
}

void TcpServer::acceptConnections()
{
    // Accepts at most 64 at a time, so that existing connections get their turn. The rest stay in
    // the system's queue, and the next poll() reports them.
    for (int count = 0; count < 64; ++count) {
        const int socket = ::accept4(listener_, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
        if (socket < 0) {
            // No file descriptor is free. Closing a stranger frees one for the next wait(). If
            // there is none, the listener is paused, as poll() would otherwise report the same
            // waiting client again and again without a break.
            if ((errno == EMFILE || errno == ENFILE) && !closeOldestStranger())
                fullSince_ = base::clock::monotonic();
            return;
        }
        // With 256 strangers, the oldest goes before the new one is added, so the number stays at
        // 256.
        const auto isStranger = [](const auto& entry) { return entry.second.stranger; };
        if (closesIdleConnections
            && std::ranges::count_if(peers_, isStranger) >= static_cast<std::ptrdiff_t>(maxStrangers))
            closeOldestStranger();
        // Small messages are sent at once instead of being held back to be joined with later ones.
        const int yes = 1;
        ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
        // Numbers start at 1, so 0 is free to mean "no connection".
        peers_[++newestConnection_] = {.socket = socket, .lastActivity = base::clock::monotonic()};
        if (onOpen)
            onOpen(newestConnection_);
    }
}

bool TcpServer::closeOldestStranger()
{
    // The map is sorted by id and ids only grow, so the first stranger found is the oldest.
    const auto oldest = std::ranges::find_if(peers_, [](const auto& entry) { return entry.second.stranger; });
    if (oldest == peers_.end())
        return false;
    close(oldest->first);
    return true;
}

bool TcpServer::closeFinished()
{
    const double now = base::clock::monotonic();
    // Collected first, because close() erases from the map that the loop walks through.
    std::vector<ConnectionId> finished;
    for (const auto& [connection, peer] : peers_)
        if ((peer.closing && peer.unsentBytes() == 0)
            || (closesIdleConnections && (peer.stranger || peer.unsentBytes() > 0)
                && now - peer.lastActivity > maxIdleSeconds))
            finished.push_back(connection);
    for (const ConnectionId connection : finished)
        close(connection);
    return !finished.empty();
}

// Reads one piece of at most 64 KB; poll() reports the rest again. The caller must check that the
// connection exists, since peers_[] would add an entry. onBytes can close the connection, so
// `peer` must not be used after it.
void TcpServer::read(ConnectionId connection)
{
    char bytes[65536];
    Peer& peer = peers_[connection];
    const ssize_t count = ::read(peer.socket, bytes, sizeof bytes);
    if (count > 0) {
        if (!peer.closing) // bytes of a closing connection are ignored
            onBytes(connection, {bytes, static_cast<std::size_t>(count)});
    } else if (count == 0 || (errno != EAGAIN && errno != EINTR))
        close(connection);
}

void TcpServer::write(ConnectionId connection)
{
    Peer& peer = peers_[connection];
    // MSG_NOSIGNAL prevents the signal SIGPIPE, which would end the process if the client has
    // gone.
    const ssize_t count = ::send(peer.socket, peer.out.data() + peer.sent, peer.unsentBytes(), MSG_NOSIGNAL);
    if (count < 0 && errno != EAGAIN && errno != EINTR)
        return close(connection);
    if (count > 0) {
        peer.sent += static_cast<std::size_t>(count);
        peer.lastActivity = base::clock::monotonic();
    }
    // wait() asks for POLLOUT as long as `out` is not empty, so a buffer that is sent but not
    // cleared would keep waking it.
    if (peer.unsentBytes() == 0) {
        peer.out.clear();
        peer.sent = 0;
    }
}

bool TcpServer::wait(std::initializer_list<TcpServer*> servers, int milliseconds, int extraDescriptor)
{
    // `watched` and `owners` run in parallel: the same index is the same socket. Id 0 marks a
    // listener, and index 0 is the extra descriptor, which the caller has to read.
    std::vector<pollfd> watched{{extraDescriptor, POLLIN, 0}}; // poll() ignores a negative descriptor
    std::vector<std::pair<TcpServer*, ConnectionId>> owners{{nullptr, 0}};
    bool hasClosed = false;
    for (TcpServer* server : servers) {
        hasClosed |= server->closeFinished();
        const bool isPaused = server->fullSince_ >= 0
            && base::clock::monotonic() - server->fullSince_ < acceptPauseSeconds;
        watched.push_back({isPaused ? -1 : server->listener_, POLLIN, 0});
        owners.emplace_back(server, 0);
        // Starts after the connection that was read last, so that each connection gets its turn.
        const auto next = server->peers_.upper_bound(server->lastRead_);
        // With connections 3, 5 and 8 and `lastRead_` 5, the order is 8, 3, 5.
        std::vector<std::pair<ConnectionId, const Peer*>> peers;
        for (auto peer = next; peer != server->peers_.end(); ++peer)
            peers.emplace_back(peer->first, &peer->second);
        for (auto peer = server->peers_.begin(); peer != next; ++peer)
            peers.emplace_back(peer->first, &peer->second);
        for (const auto& [connection, pointer] : peers) {
            const Peer& peer = *pointer;
            // A client that doesn't read its replies can't cause more of them. poll() still
            // reports POLLHUP and POLLERR for it, and read() then notices the end.
            const int readEvent = peer.unsentBytes() > maxWaiting ? 0 : POLLIN;
            const int writeEvent = peer.out.empty() ? 0 : POLLOUT;
            watched.push_back({peer.socket, static_cast<short>(readEvent | writeEvent), 0});
            owners.emplace_back(server, connection);
        }
    }
    if (::poll(watched.data(), watched.size(), milliseconds) <= 0)
        return hasClosed;
    int readCount = 0;
    for (std::size_t at = 1; at < watched.size(); ++at) {
        // Counts anew for each server. Connections beyond `maxReads` are not read now, but come
        // first next time because of `lastRead_`.
        readCount = owners[at].first == owners[at - 1].first ? readCount : 0;
        const int events = watched[at].revents;
        const auto& [server, connection] = owners[at];
        if (connection == 0) {
            if (events != 0)
                server->acceptConnections();
            continue;
        }
        // The handlers of earlier events can have closed the connection.
        const auto isConnected = [&] { return server->peers_.contains(connection); };
        if ((events & POLLOUT) != 0 && isConnected())
            server->write(connection);
        if ((events & (POLLIN | POLLHUP | POLLERR)) != 0 && isConnected() && ++readCount <= server->maxReads) {
            server->lastRead_ = connection;
            server->read(connection);
        }
    }
    return true;
}

} // namespace server
