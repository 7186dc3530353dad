/*
 * Runs a complete game server and talks to it through real sockets, to test what happens with a
 * full disk, broken connections, wrong clocks and clients that misbehave. The server does its
 * network work only while a test calls `serve`, mostly through `until`, so client and server take
 * turns in one thread while another thread saves the data. `TestClient` logs in and matches
 * replies to requests by serial number, and `FullDisk` makes writing to files fail for as long as
 * it exists. Timeouts of the game follow the manual clock, but `until` measures real time.
 */
#include "server/server.h"

#include "base/clock.h"
#include "base/json.h"
#include "base/log.h"
#include "native/client.h"
#include "native/packet.h"
#include "rules/commands.h"
#include "tests/temporaryfolder.h"

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <filesystem>

#include <arpa/inet.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

namespace server {

namespace {

// Fixture for tests of a whole server with real connections. As in the real program, the server saves its data in a
// separate thread.
struct RunningServer : testing::Test {
    // The server must be gone before its folder is removed, because its thread may still be saving
    // files there.
    ~RunningServer() override
    {
        game.reset();
        std::filesystem::remove_all(folder);
    }
    // Serves the game until the condition holds or a minute has passed. The condition is evaluated
    // once more for the result, so one that has held must also hold at the next call, even if it
    // takes data from a socket.
    template <class F> bool until(F condition)
    {
        // Limits the real time and not the number of calls of serve(), because a busy machine needs more calls.
        using Clock = std::chrono::steady_clock;
        for (const auto end = Clock::now() + std::chrono::minutes(1); Clock::now() < end && !condition();)
            game->serve(1);
        return condition();
    }
    int connect() { return connectTo(game->port()); }
    // Works although the server is not being served at this moment, because the system completes
    // connections to a listening socket by itself. The server notices the new client at a later
    // `serve`.
    int connectTo(int port)
    {
        const int socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        address.sin_port = htons(static_cast<std::uint16_t>(port));
        EXPECT_EQ(::connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        return socket;
    }
    // `recv` returns 0 only when the other side has closed the connection and no data is left. An
    // open connection without data gives -1, and MSG_PEEK leaves waiting data in place for later
    // reads.
    static bool isClosed(int socket)
    {
        char byte = 0;
        return ::recv(socket, &byte, 1, MSG_DONTWAIT | MSG_PEEK) == 0;
    }

    std::string folder = temporaryFolder("served");
    // Declared before `game`, so the clock exists when the server starts and is destroyed after
    // it.
    base::clock::ManualClock time{1'766'400'000};
    std::unique_ptr<GameServer> game = std::make_unique<GameServer>(GameServer::Options{
        .folder = folder, .tables = "cfg/", .usesThreads = true});
};

// A client that is logged in with a role as soon as it is constructed. A second client with the
// same name uses the same account and role, which is how the tests imitate a reconnect.
struct TestClient {
    explicit TestClient(RunningServer& fixture, const std::string& name) : test(fixture)
    {
        const Value existing = test.game->accounts().byName(name);
        const Value account = existing.isRecord() ? existing : test.game->accounts().create(name, "secret");
        const auto id = account["id"].integer(), now = static_cast<std::int64_t>(base::clock::wall());
        // Needs `until`, because the server must be served between the attempts to connect.
        EXPECT_TRUE(test.until([&] { return connection.ConnectToS("127.0.0.1", test.game->port()) == 0; }));
        ask(CLI_AUTH, {{"accountId", id}, {"time", now}, {"sign", test.game->accounts().sign(id, now)}});
        if (account["roles"].empty())
            ask(CLI_CREATE_USER, {{"RoleName", "勇" + name}, {"RoleType", 400}});
        else
            ask(CLI_SELECT_USER, {{"playerId", account["roles"][0]["UserID"]}});
        // `account` refers to the server's own record and is not a copy, so a role that was
        // created just now is already visible here.
        role = account["roles"][0]["UserID"];
    }
    // Does not wait for the reply. The returned serial number is for `answer`, so a test can have
    // several requests under way at the same time.
    int send(Command command, std::initializer_list<Value::Entry> fields = {})
    {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        request.set("serialNum", ++serial);
        connection.SendJsonS(base::writeJson(request));
        return serial;
    }
    // Reads packets until the one with this serial number arrives. Pushes and replies to other
    // requests are dropped on the way, so replies of one client must be awaited in the order of
    // the requests.
    Value answer(int serialNumber)
    {
        Value reply;
        EXPECT_TRUE(test.until([&] {
            if (const std::string text = connection.PopPackS(); !text.empty())
                reply = base::readJson(text).value;
            return reply["serialNum"].integer(-1) == serialNumber;
        }));
        return reply;
    }
    Value ask(Command command, std::initializer_list<Value::Entry> fields = {}) { return answer(send(command, fields)); }

    RunningServer& test;
    native::CClient connection;
    int serial = 0;
    Value role;
};

// Lets all attempts to write to the disk fail as long as this object exists.
struct FullDisk {
    // With 0 seconds, a request whose data cannot be written is answered with NOT_SAVED. With 60,
    // the reply waits while the store tries again.
    explicit FullDisk(double retrySeconds = 0)
    {
        Store::retrySeconds = retrySeconds;
        // A write beyond the size limit raises this signal, which would end the whole test program
        // by default. When it is ignored, the write just returns an error.
        std::signal(SIGXFSZ, SIG_IGN);
        ::getrlimit(RLIMIT_FSIZE, &previousLimit);
        // Files can't grow beyond 64 bytes now, while sockets are not affected. The hard limit
        // stays as it was, because without special rights a process could not raise it again
        // afterwards.
        const rlimit full{64, previousLimit.rlim_max};
        ::setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk()
    {
        ::setrlimit(RLIMIT_FSIZE, &previousLimit);
        Store::retrySeconds = previousRetrySeconds;
    }
    // Initialized before the body of the constructor sets the new value, so it holds the old one.
    const double previousRetrySeconds = Store::retrySeconds;
    base::LogCapture log;
    rlimit previousLimit{};
};

TEST_F(RunningServer, AFullDiskUndoesRequestsThatWereNotAnswered)
{
    TestClient first(*this, "one"), second(*this, "two");
    ASSERT_EQ(first.ask(CLI_REQUEST_TRADE_NO, {{"id", 101001}})["result"].integer(), 0);
    // A clone, because the record itself would change along with the orders.
    const Value before = game->accounts().byName("one")["orders"].clone();
    auto full = std::make_unique<FullDisk>();
    // Both requests are sent before either reply is awaited, so the failure has to be reported to
    // two clients.
    const int firstSerial = first.send(CLI_REQUEST_TRADE_NO, {{"id", 101001}});
    const int secondSerial = second.send(CLI_REQUEST_TRADE_NO, {{"id", 101001}});
    const auto results = std::pair{
        first.answer(firstSerial)["result"].integer(), second.answer(secondSerial)["result"].integer()};
    full.reset();
    EXPECT_EQ(results, std::pair(std::int64_t{NOT_SAVED}, std::int64_t{NOT_SAVED}));
    EXPECT_EQ(game->accounts().byName("one")["orders"], before);
    // `send` increases the number first, so the next request carries `firstSerial` again. It must
    // be carried out like a new one and add exactly one order, since the failed attempt was
    // undone.
    first.serial = firstSerial - 1; // sends the same request again, now that the disk has space
    EXPECT_EQ(first.ask(CLI_REQUEST_TRADE_NO, {{"id", 101001}})["result"].integer(), 0);
    EXPECT_EQ(game->accounts().byName("one")["orders"].size(), before.size() + 1);
}

TEST_F(RunningServer, AShortlyFullDiskOnlyDelaysTheReply)
{
    TestClient player(*this, "one");
    auto full = std::make_unique<FullDisk>(60);
    const int order = player.send(CLI_REQUEST_TRADE_NO, {{"id", 101001}});
    // Waits until a write has really failed. If the disk had space again before that, the test
    // would not show any delay.
    ASSERT_TRUE(until([&] { return full->log.contains("cannot write to the database"); }));
    full.reset();
    EXPECT_EQ(player.answer(order)["result"].integer(), 0);
}

TEST_F(RunningServer, AFullDiskIsReportedAfterALoginButNotAfterAReconnect)
{
    // The client lives only inside this lambda, so it is gone before the raw connections below log
    // in to the same account.
    const std::int64_t flag = [this] {
        TestClient player(*this, "one");
        return game->accounts().byName("one")["session"]["flag"].integer();
    }();
    const auto id = game->accounts().byName("one")["id"].integer();
    const auto now = static_cast<std::int64_t>(base::clock::wall());
    // The value 0 stands for a new login, and the flag of the saved session for a reconnect.
    for (const std::int64_t reconnect : {std::int64_t{0}, flag}) {
        const int socket = connect();
        game->accounts().markChanged(game->accounts().byId(id));
        // Changes the account, because otherwise the server would have nothing to save.
        game->accounts().byId(id).set("unwritten", reconnect + 1);
        const FullDisk full;
        const std::string packet = native::toPacket(base::writeJson(Value::record(
            {{"cmd", CLI_AUTH}, {"serialNum", 0}, {"reconnect", reconnect}, {"accountId", id}, {"time", now}, {"sign", game->accounts().sign(id, now)}})));
        ASSERT_GT(::send(socket, packet.data(), packet.size(), 0), 0);
        // The first bytes that arrive are examined as raw text, whichever packet they belong to.
        char bytes[1000];
        ssize_t count = -1;
        ASSERT_TRUE(
            until([&] { return count >= 0 || (count = ::recv(socket, bytes, sizeof bytes, MSG_DONTWAIT)) >= 0; }));
        EXPECT_EQ(std::string_view(bytes, static_cast<std::size_t>(count)).find("9998") != std::string_view::npos,
            reconnect == 0);
        ::close(socket);
    }
}

TEST_F(RunningServer, WebPagesAreServedWhileTheDiskIsFull)
{
    game->accounts().create("one", "secret");
    const FullDisk full(60);
    // Gives the store something that it can't write, so it is still busy with its attempts while
    // the pages are requested.
    game->accounts().store.change("shared/people").set("unwritten", 1);
    game->accounts().store.save();
    for (const std::string path : {"/updates/index.json", "/serverinfo/0/server_list.php"}) {
        const int socket = connectTo(game->webPort());
        const std::string request = "GET " + path + " HTTP/1.1\r\n\r\n";
        ASSERT_GT(::send(socket, request.data(), request.size(), 0), 0);
        char byte = 0;
        // One byte is enough to show that the server has answered.
        EXPECT_TRUE(until([&] { return ::recv(socket, &byte, 1, MSG_DONTWAIT) > 0; })) << path;
        ::close(socket);
    }
}

TEST_F(RunningServer, AFirstDayFromAWrongClockIsCorrected)
{
    constexpr double now = 1'766'400'000, year = 365 * 86400;
    // In the second and the last case the saved day lies about five years after the clock's time,
    // yet only the second is corrected. The difference between the two times is therefore not
    // enough to decide: the server must also notice that the clock itself is wrong.
    const struct {
        double clock, savedDay, expected;
    } cases[] = {
        {now, now - 86400, now - 86400},
        {now, now + 5 * year, now},
        {now, 1000, now},
        {now - 5 * year, now - 86400, now - 86400}, // the clock is wrong, so the saved day must stay
    };
    // This temporary client creates the account and its role, so that the logins in the loop find
    // an existing record.
    TestClient(*this, "one");
    for (const auto& [clock, savedDay, expected] : cases) {
        time.setWall(clock);
        game->accounts().byName("one").set("firstDay", savedDay);
        TestClient(*this, "one");
        // The tolerance of 100 seconds is tiny compared with the day or more between the right and
        // wrong values.
        EXPECT_NEAR(game->accounts().byName("one")["firstDay"].number(), expected, 100) << clock << " " << savedDay;
    }
}

TEST_F(RunningServer, MessagesLostInABrokenConnectionComeAgain)
{
    // The client `gone` no longer receives anything, but the server has not noticed it yet.
    TestClient writer(*this, "one"), gone(*this, "two");
    const auto write = [&](const char* text) {
        return writer.ask(CLI_CHAT_PRIVATE, {{"playerId", gone.role}, {"mess", text}})["result"].integer();
    };
    // `gone` never reads this message, because a `TestClient` takes packets from its connection
    // only while it waits for an answer.
    ASSERT_EQ(write("6/还在吗/"), 0);
    TestClient reconnected(*this, "two");
    EXPECT_EQ(reconnected.ask(CLI_CHAT_PRIVATE_LIST)["data"][0]["content"].text(), "6/还在吗/");
    ASSERT_EQ(write("6/回来了/"), 0);
    // After some further requests, the server knows that the client has received the earlier messages.
    for (int request = 0; request < 3; ++request)
        reconnected.ask(CLI_SERVERTIME_UPDATE);
    // Both messages have reached `reconnected`, so neither may be listed again for the next login.
    TestClient later(*this, "two");
    EXPECT_TRUE(later.ask(CLI_CHAT_PRIVATE_LIST)["data"].empty());
}

TEST_F(RunningServer, GuessingPasswordsDelaysNoOtherRequest)
{
    TestClient player(*this, "one");
    std::vector<int> strangers;
    // Looks at the received text without removing it, so the same reply can be examined several
    // times. `recv` gives -1 while nothing has arrived, which counts as an empty text.
    const auto receivedText = [&](int socket) {
        char bytes[1000];
        const ssize_t count = ::recv(socket, bytes, sizeof bytes, MSG_DONTWAIT | MSG_PEEK);
        return std::string(bytes, static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
    };
    // One of the ten passwords is right, so the test also shows that a correct login among wrong
    // ones gets its own reply. All requests are sent before the server is served again, so they
    // wait together.
    for (const std::string password :
        {"guess", "secret", "guess", "guess", "guess", "guess", "guess", "guess", "guess", "guess"}) {
        strangers.push_back(connectTo(game->webPort()));
        const std::string body = R"({"password":")" + password + "\"}";
        const std::string request = "POST /serverinfo/0/login.php?user=one HTTP/1.1\r\nContent-Length: "
            + std::to_string(body.size()) + "\r\n\r\n" + body;
        ASSERT_GT(::send(strangers.back(), request.data(), request.size(), 0), 0);
    }
    // From here on a password is being checked, so the player's request really competes with the
    // guesses.
    ASSERT_TRUE(until([&] { return game->web().isCheckingPasswords(); }));
    EXPECT_EQ(player.ask(CLI_SERVERTIME_UPDATE)["result"].integer(), 0);
    EXPECT_EQ(receivedText(strangers.back()), "") << "the player's request is answered before the guesses";
    ::close(strangers[2]); // this client does not wait for the reply
    EXPECT_TRUE(until([&] { return !receivedText(strangers.back()).empty(); }));
    EXPECT_NE(receivedText(strangers[0]).find(R"("QRB_status":false)"), std::string::npos);
    EXPECT_NE(receivedText(strangers[1]).find("sdk_token"), std::string::npos);
    // Its socket is closed already. Closing the same number again could hit another file that has
    // received it in the meantime.
    strangers.erase(strangers.begin() + 2);
    for (const int socket : strangers)
        ::close(socket);
}

TEST_F(RunningServer, DeeplyNestedRequestsDoNotDamageSavedRecords)
{
    // The server may either accept such a request or reject the packet. The test allows both, as
    // long as the player's record can be loaded afterwards.
    for (const int depth : {25, 99}) {
        const std::string name = "deep" + std::to_string(depth);
        Value nested;
        for (int left = depth; left > 0; --left)
            nested = Value::list({nested});
        {
            TestClient client(*this, name);
            const base::LogCapture log;
            // Sends the nested value as `taskId`, because the server saves this field until the fight ends.
            client.send(CLI_MISSION_START,
                {{"missionId", 10101}, {"mercenaryList", Value::list()}, {"taskId", nested}});
            // Remembers the result, because a reply that was taken from the connection would be
            // missing when `until` evaluates the condition again.
            bool handled = false;
            EXPECT_TRUE(until([&] {
                return handled = handled || log.contains("a client's packet") || !client.connection.PopPackS().empty();
            }));
        }
        // The old server must finish before the new one opens the same folder. Assigning directly
        // would construct the second while the first still runs.
        game.reset();
        game = std::make_unique<GameServer>(GameServer::Options{
            .folder = folder, .tables = "cfg/", .usesThreads = true});
        // The role is now read from the disk, so a damaged record would show up here.
        EXPECT_EQ(game->accounts().byName(name)["roles"].size(), 1u);
    }
}

TEST_F(RunningServer, StrangersAndClientsThatNeverReadAreDisconnected)
{
    TestClient player(*this, "one");
    // The first connection never sends anything. The second logs in and keeps sending requests,
    // but never takes a reply from its socket.
    const int notLoggedIn = connect(), neverReads = connect();
    const auto id = game->accounts().create("deaf", "secret")["id"].integer(), now = std::int64_t{1'766'400'000};
    // Must not block, because the server is served by this same thread and could then never empty
    // the socket. MSG_NOSIGNAL turns a write to a closed connection into an error instead of a
    // signal that ends the program.
    const auto send = [&](std::initializer_list<Value::Entry> fields) {
        const std::string packet = native::toPacket(base::writeJson(Value::record(fields)));
        return ::send(neverReads, packet.data(), packet.size(), MSG_DONTWAIT | MSG_NOSIGNAL) > 0;
    };
    send({{"cmd", CLI_AUTH}, {"serialNum", 1}, {"accountId", id}, {"time", now},
        {"sign", game->accounts().sign(id, now)}});
    send({{"cmd", CLI_CREATE_USER}, {"serialNum", 2}, {"RoleName", "聋子"}, {"RoleType", 400}});
    ASSERT_TRUE(until([&] { return game->currentPlayer(id); }));
    const Value role = game->currentPlayer(id)->record["UserID"];
    // The numbers 1 and 2 were used for the login. The loop below stops after 50 failed attempts
    // in a row, and each success sets the count back to 0, so a short pause of the server does not
    // end it.
    int serial = 2;
    // Sends until the server no longer reads this client's requests.
    for (int failures = 0; failures < 50; game->serve(0))
        failures = send({{"cmd", CLI_SELECT_USER}, {"serialNum", ++serial}, {"playerId", role}}) ? 0 : failures + 1;
    // Moves the manual clock past the time limits for both connections without really waiting.
    time.advance(31);
    EXPECT_TRUE(until([&] { return isClosed(notLoggedIn) && !game->currentPlayer(id); }));
    // This player was idle for the same time but is logged in and reads its replies, so it must
    // stay connected.
    EXPECT_EQ(player.ask(CLI_SERVERTIME_UPDATE)["result"].integer(), 0);
    ::close(notLoggedIn);
    ::close(neverReads);
}

TEST_F(RunningServer, AClientWithTooMuchUnreadDataIsDisconnected)
{
    // Uses a `TcpServer` of its own, without the game, so the test decides exactly how much data
    // is waiting.
    TcpServer wire(0);
    TcpServer::ConnectionId connection = 0, closed = 0;
    wire.onOpen = [&](TcpServer::ConnectionId number) { connection = number; };
    wire.onClose = [&](TcpServer::ConnectionId number) { closed = number; };
    const int socket = connectTo(wire.port());
    // Lets the server accept the connection, which sets `connection` through `onOpen`.
    TcpServer::wait({&wire}, 1000);
    // These are 32 MiB, or 33,554,432 bytes. The client never reads, so most of them stay in the
    // server's memory once the system's buffers are full.
    wire.send(connection, std::string(32 << 20, 'x'));
    for (int full = 0; full < 20; ++full)
        TcpServer::wait({&wire}, 1);
    // A single large message does not close the connection, even if the client is slow. Only a
    // further one, sent while too much is still unread, does.
    EXPECT_EQ(closed, 0);
    wire.send(connection, "x");
    EXPECT_TRUE(TcpServer::wait({&wire}, 1)) << "closing a connection counts as work";
    EXPECT_EQ(closed, connection);
    ::close(socket);
}

} // namespace

} // namespace server
