/*
 * Exchanges text packets with a server through one background thread, so that the public methods
 * only change shared state under a mutex and never wait for the network. ConnectToS() and
 * SendJsonS() store a request or a packet and wake the thread, which connects, sends, and splits
 * the incoming bytes into texts for PopPackS(). Attempt numbers tell the thread when its
 * connection has been replaced or given up. The caller must ask IsConnect() later, because
 * connecting finishes in the background.
 */
#include "native/client.h"

#include "native/packet.h"
#include "native/transfers.h"

#include "base/json.h"

#include <atomic>
#include <cerrno>
#include <cstring>
#include <deque>
#include <mutex>
#include <thread>

#include <fcntl.h>
#include <netdb.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

namespace native {

namespace {

constexpr int connectTimeoutMilliseconds = 10000; // for each address of the server

// A file descriptor, such as a socket. It is closed in the destructor.
class Descriptor {
public:
    explicit Descriptor(int number = -1) : number_(number) {}
    ~Descriptor()
    {
        if (number_ >= 0)
            ::close(number_);
    }
    // Leaves -1 in the source, so that only one of the two objects closes the descriptor.
    Descriptor(Descriptor&& other) noexcept : number_(std::exchange(other.number_, -1)) {}
    Descriptor& operator=(Descriptor&& other) noexcept
    {
        // The old descriptor moves to `other` and is closed when that object is destroyed.
        std::swap(number_, other.number_);
        return *this;
    }
    explicit operator bool() const { return number_ >= 0; }
    int get() const { return number_; }

private:
    int number_;
};

} // namespace

// Owned by both the client and the thread. The mutex guards the fields from host to unsent;
// wakeEvent never changes, so it is used without the lock.
struct CClient::Shared {
    // Idle also follows a failed attempt. Lost means that an established connection has ended,
    // though texts from it may still be unread.
    enum class State { Idle, Connecting, Connected, Lost };

    mutable std::mutex mutex;
    std::string host;
    int port = 0;
    // Number of the current connection attempt. Each call of ConnectToS() or Disconnect() increases it, so that the
    // thread notices that its attempt is outdated, and stops it.
    unsigned latestAttempt = 0;
    State state = State::Idle;
    bool ending = false;
    std::deque<std::string> received; // texts that PopPackS() has not returned yet
    std::string unsent;               // complete packets that have not been sent yet
    // Non-blocking, so that clearing it without a pending wake returns at once. It is declared
    // before `transfers`, whose callback writes to it, and so it also outlives that member.
    const Descriptor wakeEvent{::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)};
    TransferThread transfers{[this] { wakeThread(); }};

    void wakeThread() const
    {
        // An eventfd takes 8-byte numbers and adds them up. Three wakes before the next read give
        // a count of 3, which one read resets to 0.
        const std::uint64_t one = 1;
        [[maybe_unused]] const ssize_t written = ::write(wakeEvent.get(), &one, sizeof one);
    }
    void clearWakeEvent() const
    {
        std::uint64_t count;
        [[maybe_unused]] const ssize_t read = ::read(wakeEvent.get(), &count, sizeof count);
    }
    // Locks the mutex itself, so the caller must not hold it.
    bool isOutdated(unsigned attempt) const
    {
        const std::lock_guard lock(mutex);
        return ending || latestAttempt != attempt;
    }

    void run();
    Descriptor connect(const std::string& toHost, int toPort, unsigned attempt, std::string& problem) const;
    std::string transferPackets(const Descriptor& socket, unsigned attempt);
};

CClient::CClient() = default;
CClient::~CClient() { Destory(); }

int CClient::InitNet()
{
    if (!shared_) {
        shared_ = std::make_shared<Shared>();
        // The thread is detached, so that the game can end while the thread still waits for a slow name server.
        // Therefore, it shares the ownership of its data.
        std::thread([shared = shared_] { shared->run(); }).detach();
    }
    return 0;
}

// Does not wait for the thread to finish. A later InitNet() starts a new thread with new data.
void CClient::Destory()
{
    if (!shared_)
        return;
    {
        const std::lock_guard lock(shared_->mutex);
        shared_->ending = true;
    }
    // The thread may be sleeping without a time limit, and would not notice `ending` without this.
    shared_->wakeThread();
    shared_.reset();
}

// Returns 0 only if this server is already connected, otherwise -1, even when an attempt has just
// started. Repeated calls for the same server do not restart a running attempt, but after a
// failure or a loss they begin a new one.
int CClient::ConnectToS(std::string_view host, int port)
{
    InitNet();
    const std::lock_guard lock(shared_->mutex);
    const bool same = shared_->host == host && shared_->port == port;
    if (same && shared_->state == Shared::State::Connected)
        return 0;
    if (same && shared_->state == Shared::State::Connecting)
        return -1;
    shared_->host = host;
    shared_->port = port;
    ++shared_->latestAttempt;
    shared_->state = Shared::State::Connecting;
    // Texts and packets of the previous connection must not get into the new one.
    shared_->received.clear();
    shared_->unsent.clear();
    shared_->wakeThread();
    return -1;
}

bool CClient::IsConnect() const
{
    if (!shared_)
        return false;
    const std::lock_guard lock(shared_->mutex);
    // A lost connection still counts as connected until its last text has been fetched, so that a
    // caller who checks this first does not miss the final error record.
    return shared_->state == Shared::State::Connected
        || (shared_->state == Shared::State::Lost && !shared_->received.empty());
}

void CClient::Disconnect()
{
    if (!shared_)
        return;
    const std::lock_guard lock(shared_->mutex);
    ++shared_->latestAttempt;
    shared_->state = Shared::State::Idle;
    shared_->received.clear();
    shared_->unsent.clear();
    shared_->wakeThread();
}

// Only queues the packet. Without an established connection, the text is dropped, not kept for
// later.
void CClient::SendJsonS(std::string_view text)
{
    if (!shared_)
        return;
    const std::lock_guard lock(shared_->mutex);
    if (shared_->state != Shared::State::Connected)
        return;
    shared_->unsent += toPacket(text);
    shared_->wakeThread();
}

std::string CClient::PopPackS()
{
    if (!shared_)
        return {};
    const std::lock_guard lock(shared_->mutex);
    if (shared_->received.empty())
        return {};
    std::string text = std::move(shared_->received.front());
    shared_->received.pop_front();
    return text;
}

// Returns a copy of the text that PopPackS() would return next, and leaves it in the queue.
std::string CClient::nextText() const
{
    if (!shared_)
        return {};
    const std::lock_guard lock(shared_->mutex);
    return shared_->received.empty() ? std::string() : shared_->received.front();
}

// --- the network thread ---

void CClient::Shared::run()
{
    unsigned lastAttempt = 0;
    while (true) {
        // Read before the shared state, so that requests made before the wait began are seen in
        // this round, before setFinished() is called.
        const bool isAwaited = transfers.isAwaited();
        std::string toHost;
        int toPort;
        unsigned attempt;
        {
            const std::lock_guard lock(mutex);
            if (ending)
                return;
            toHost = host;
            toPort = port;
            // Disconnect() also increases latestAttempt, but sets Idle. For example, after
            // ConnectToS() (1) and a quick Disconnect() (2), lastAttempt is still 0, so `attempt`
            // becomes 0 and nothing is connected.
            attempt = state == State::Connecting ? latestAttempt : lastAttempt;
        }
        if (attempt == lastAttempt) { // no new connection has been requested
            if (isAwaited)
                transfers.setFinished();
            // A wake that came after the state was read is still counted in the event, so this
            // returns at once. The event is cleared before the state is read again; the other
            // order could lose a request.
            pollfd ready{wakeEvent.get(), POLLIN, 0};
            ::poll(&ready, 1, -1);
            clearWakeEvent();
            continue;
        }
        lastAttempt = attempt;
        std::string problem;
        const Descriptor socket = connect(toHost, toPort, attempt, problem);
        {
            const std::lock_guard lock(mutex);
            // The state now belongs to a newer call and must not be overwritten. The socket closes
            // itself here.
            if (latestAttempt != attempt)
                continue;
            state = socket ? State::Connected : State::Idle;
            if (!socket)
                continue;
        }
        problem = transferPackets(socket, attempt);
        const std::lock_guard lock(mutex);
        if (ending)
            return;
        if (latestAttempt != attempt)
            continue;
        state = State::Lost;
        unsent.clear();
        // Added last, so that the game first reads all texts that arrived before the loss, and
        // then the reason for it.
        received.push_back(base::writeJson(base::Value::record({{"_sys_recvsize", 0}, {"_sys_error", problem}})));
    }
}

// Tries the server's addresses in turn and returns the first socket that connects, or an empty
// descriptor.
Descriptor CClient::Shared::connect(const std::string& toHost, int toPort, unsigned attempt, std::string& problem) const
{
    addrinfo hints{}, *found = nullptr;
    hints.ai_socktype = SOCK_STREAM;
    if (const int error = ::getaddrinfo(toHost.c_str(), std::to_string(toPort).c_str(), &hints, &found); error != 0) {
        problem = ::gai_strerror(error);
        return Descriptor();
    }
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, ::freeaddrinfo);
    for (const addrinfo* address = found; address && !isOutdated(attempt); address = address->ai_next) {
        Descriptor socket(
            ::socket(address->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, address->ai_protocol));
        if (!socket)
            continue;
        // A non-blocking connect normally reports EINPROGRESS, and its result comes later through
        // poll().
        if (::connect(socket.get(), address->ai_addr, address->ai_addrlen) != 0 && errno != EINPROGRESS)
            continue;
        // Waits in steps of 100 ms, at most 100 per address, so that an outdated attempt stops
        // soon.
        for (int waited = 0; waited < connectTimeoutMilliseconds && !isOutdated(attempt); waited += 100) {
            pollfd ready{socket.get(), POLLOUT, 0};
            if (::poll(&ready, 1, 100) <= 0)
                continue;
            // A socket also becomes ready when connecting has failed; only SO_ERROR tells the
            // difference.
            int error = 0;
            socklen_t size = sizeof error;
            ::getsockopt(socket.get(), SOL_SOCKET, SO_ERROR, &error, &size);
            if (error != 0) {
                problem = std::strerror(error);
                break;
            }
            // Sends small packets at once instead of collecting them.
            const int on = 1;
            ::setsockopt(socket.get(), IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
            return socket;
        }
    }
    return Descriptor();
}

// Reads and writes until the connection ends. Returns the reason for its end.
std::string CClient::Shared::transferPackets(const Descriptor& socket, unsigned attempt)
{
    // Belongs to one connection, so that half a packet left from an old one cannot mix with new
    // bytes.
    PacketReader reader;
    std::string outgoing;
    while (true) {
        const bool isAwaited = transfers.isAwaited();
        {
            const std::lock_guard lock(mutex);
            if (ending || latestAttempt != attempt)
                return "closed";
            // Moves the packets out of the shared string, so that sending needs no lock.
            outgoing += std::exchange(unsent, {});
        }
        // Asks for POLLOUT only if there is something to send. An idle socket is nearly always
        // writable, so the loop would otherwise run without pause.
        pollfd ready[] = {{socket.get(), static_cast<short>(POLLIN | (outgoing.empty() ? 0 : POLLOUT)), 0},
            {wakeEvent.get(), POLLIN, 0}};
        const int readyCount = ::poll(ready, 2, isAwaited ? 0 : -1);
        if (readyCount < 0 && errno != EINTR)
            return std::strerror(errno);
        // Only possible with the time limit 0: neither the socket nor the event has anything to
        // handle right now.
        if (readyCount == 0)
            transfers.setFinished();
        if (ready[1].revents)
            clearWakeEvent();
        // Reads first, because writing to a broken connection fails, and the last packets from the server would then be
        // lost.
        if (ready[0].revents & (POLLIN | POLLHUP | POLLERR)) {
            char bytes[1 << 16];
            const ssize_t count = ::recv(socket.get(), bytes, sizeof bytes, 0);
            if (count == 0)
                return "the server closed the connection";
            if (count < 0 && errno != EAGAIN && errno != EINTR)
                return std::strerror(errno);
            if (count > 0)
                reader.feed({bytes, static_cast<std::size_t>(count)});
            // One read can bring several packets or only a part of one.
            while (auto text = reader.next()) {
                const std::lock_guard lock(mutex);
                // Checked under the same lock as the push, so that no old text enters a queue that
                // ConnectToS() or Disconnect() has just cleared.
                if (latestAttempt != attempt)
                    return "closed";
                if (!text->empty()) // skips empty texts, because PopPackS() returns "" if there is no text
                    received.push_back(*std::move(text));
            }
            if (reader.isBroken())
                return "the server sent a packet that is too long";
        }
        if (ready[0].revents & POLLOUT) {
            // MSG_NOSIGNAL turns a broken connection into an error code; otherwise, SIGPIPE would
            // by default end the program.
            const ssize_t written = ::send(socket.get(), outgoing.data(), outgoing.size(), MSG_NOSIGNAL);
            if (written < 0 && errno != EAGAIN && errno != EINTR)
                return std::strerror(errno);
            // The socket may accept only a part. If 4 of 10 bytes were written, the other 6 stay
            // and are sent in a later round.
            if (written > 0)
                outgoing.erase(0, static_cast<std::size_t>(written));
        }
    }
}

} // namespace native
