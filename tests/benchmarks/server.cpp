// Measures how long clients wait for replies while many of them play, and how fast a server with many accounts starts.
#include "server/commands.h"
#include "server/server.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "native/packet.h"
#include "rules/commands.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <filesystem>
#include <thread>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace server;

namespace {

// Ends the benchmark with a message. `error` is the system's error number, whose description is added, or 0 if there is
// none.
[[noreturn]] void fail(const char* message, int error = errno)
{
    std::fprintf(stderr, "%s%s%s\n", message, error != 0 ? ": " : "", error != 0 ? std::strerror(error) : "");
    std::abort();
}

double now() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

// A temporary folder with the data of a server that has this number of accounts. Each account has a role like that of a
// player after some weeks.
struct Folder {
    explicit Folder(int accounts)
    {
        std::filesystem::remove_all(path);
        Value grown;
        {
            Realm realm(path + "one/", "cfg/");
            Player player(realm, realm.accounts.create("one", "secret"));
            realm.handleRequest(player,
                Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", "测试勇者"},
                    {"RoleType", 400}}));
            realm.handleRequest(player,
                Value::record({{"cmd", CLI_SELECT_USER}, {"serialNum", 2}, {"playerId", player.record["UserID"]}}));
            player.addExp(player.tables("roleLevel", 45)["exp"].number());
            for (int hero = 31001; hero <= 31015; ++hero)
                player.addHero(hero);
            int itemCount = 0;
            for (const Value& item : player.tables("object").items())
                if (item["type"].integer() != 16 && ++itemCount <= 150)
                    player.give(item["id"], 3);
            for (const Value& stage : player.tables("mission").items())
                if (stage["id"].integer() < 100000)
                    player.role()["MissionData"].set(stage["id"].toText(),
                        Value::record({{"id", stage["id"]}, {"getStarNum", 3}, {"count", 0}, {"VipBuyBossCount", 0},
                            {"baoXiang", 1}, {"boss", 0}}));
            realm.accounts.markChanged(player.account);
            realm.saveChanges();
            grown = player.account.clone();
        }
        grown.remove("last");
        for (int at = 0; at < accounts; ++at) {
            const int id = 1001 + 2 * at;
            grown.set("id", id);
            grown.set("name", "player" + std::to_string(id));
            const Value role = grown["roles"][0];
            role.set("AccountID", id);
            role.set("UserID", id + 1);
            role["RoleData"].set("RoleName", "勇" + std::to_string(id));
            grown.set("upTo", 1001 + 2 * accounts);
            const std::string text = base::writeJson(grown);
            const std::string file = path + "many/accounts/" + std::to_string(id) + ".json";
            if (at == 0)
                std::filesystem::create_directories(path + "many/accounts"), size = text.size();
            // Unlike base::writeFile(), this does not wait until each file is on the disk.
            std::FILE* out = std::fopen(file.c_str(), "w");
            std::fwrite(text.data(), 1, text.size(), out);
            std::fclose(out);
        }
        ::sync();
    }
    ~Folder() { std::filesystem::remove_all(path); }
    std::string path = std::filesystem::temp_directory_path().string() + "/bench-server" + std::to_string(::getpid()) + "/";
    std::size_t size = 0;
};

double residentMegabytes()
{
    std::FILE* file = std::fopen("/proc/self/statm", "r");
    long all = 0, resident = 0;
    if (!file || std::fscanf(file, "%ld %ld", &all, &resident) != 2)
        resident = 0;
    if (file)
        std::fclose(file);
    return static_cast<double>(resident) * static_cast<double>(::sysconf(_SC_PAGESIZE)) / 1e6;
}

struct Client {
    int socket = -1;
    native::PacketReader reader;
    int serial = 0;
    double sentAt = 0, nextRequestAt = 0;
    std::int64_t id = 0;

    void ask(const Value& request)
    {
        request.set("serialNum", ++serial);
        const std::string packet = native::toPacket(base::writeJson(request));
        sentAt = now();
        if (::send(socket, packet.data(), packet.size(), 0) != static_cast<ssize_t>(packet.size()))
            fail("cannot send a request to the server");
    }
};

int connectedTo(int port)
{
    const int socket = ::socket(AF_INET, SOCK_STREAM, 0), yes = 1;
    ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &yes, sizeof yes);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(static_cast<std::uint16_t>(port));
    if (::connect(socket, reinterpret_cast<sockaddr*>(&address), sizeof address) != 0)
        fail("cannot connect to the server");
    return socket;
}

// Tries one wrong password after another until `stopped` is true.
void guessPasswords(int port, const std::atomic<bool>& stopped)
{
    while (!stopped) {
        const int socket = connectedTo(port);
        constexpr std::string_view request
            = "POST /serverinfo/0/login.php?user=one HTTP/1.1\r\nContent-Length: 20\r\n\r\n{\"password\":\"guess\"}";
        char bytes[1000];
        if (::send(socket, request.data(), request.size(), 0) > 0)
            while (::recv(socket, bytes, sizeof bytes, 0) > 0) {
            }
        ::close(socket);
    }
}

// Measures how long players wait for replies. Each of them sends about one request a second, which changes their data.
// Meanwhile, a number of threads (`strangers`) try to log in with wrong passwords.
void answers(benchmark::State& state)
{
    const auto players = static_cast<int>(state.range(0));
    const Folder folder(players);
    for (auto unused : state) {
        GameServer game({.folder = folder.path + "many/", .tables = "cfg/", .usesThreads = true});
        std::vector<Client> clients(static_cast<std::size_t>(players));
        std::vector<Value> logins;
        const auto time = static_cast<std::int64_t>(base::clock::wall());
        for (int at = 0; at < players; ++at)
            logins.push_back(Value::record({{"cmd", CLI_AUTH}, {"accountId", 1001 + 2 * at}, {"time", time},
                {"sign", game.accounts().sign(1001 + 2 * at, time)}}));
        const int port = game.port(), webPort = game.webPort();
        game.accounts().create("one", "secret");
        std::atomic<bool> stopped = false, serving = true;
        std::thread server([&] {
            while (serving)
                game.serve(100);
        });
        std::vector<std::thread> strangers;
        for (std::int64_t left = state.range(1); left > 0; --left)
            strangers.emplace_back(guessPasswords, webPort, std::cref(stopped));
        std::vector<pollfd> watched;
        for (Client& client : clients) {
            client.socket = connectedTo(port);
            client.id = 1002 + 2 * (&client - clients.data());
            watched.push_back({client.socket, POLLIN, 0});
            client.ask(logins[static_cast<std::size_t>(&client - clients.data())]);
        }
        std::vector<double> waitingTimes;
        base::Random dice(1);
        const double begin = now(), measureFrom = begin + 5, end = measureFrom + 20;
        while (now() < end) {
            ::poll(watched.data(), watched.size(), 1);
            for (std::size_t at = 0; at < clients.size(); ++at) {
                Client& client = clients[at];
                if (watched[at].revents != 0) {
                    char bytes[65536];
                    const ssize_t count = ::recv(client.socket, bytes, sizeof bytes, MSG_DONTWAIT);
                    if (count <= 0)
                        count == 0 ? fail("the server has closed a connection", 0)
                                   : fail("cannot receive a reply from the server");
                    client.reader.feed({bytes, static_cast<std::size_t>(count)});
                    while (const auto text = client.reader.next())
                        if (text->find("\"serialNum\":" + std::to_string(client.serial) + ",") != text->npos
                            || text->find("\"serialNum\":" + std::to_string(client.serial) + "}") != text->npos) {
                            if (client.sentAt > measureFrom)
                                waitingTimes.push_back(now() - client.sentAt);
                            client.nextRequestAt = client.serial == 1 ? now() : now() + dice.between(0.5, 1.5);
                        }
                }
                if (client.nextRequestAt != 0 && client.nextRequestAt <= now()) {
                    client.nextRequestAt = 0;
                    client.ask(client.serial == 1 ? Value::record({{"cmd", CLI_SELECT_USER}, {"playerId", client.id}})
                                                  : Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", 101001}}));
                }
            }
        }
        state.counters["MB"] = residentMegabytes();
        stopped = true;
        for (std::thread& stranger : strangers)
            stranger.join();
        serving = false;
        server.join();
        for (const Client& client : clients)
            ::close(client.socket);
        std::ranges::sort(waitingTimes);
        const auto percentile = [&](double share) {
            return waitingTimes.empty()
                ? -1
                : 1000 * waitingTimes[static_cast<std::size_t>(share * static_cast<double>(waitingTimes.size() - 1))];
        };
        state.counters["answers"] = static_cast<double>(waitingTimes.size());
        state.counters["ms50"] = percentile(0.5);
        state.counters["ms95"] = percentile(0.95);
        state.counters["ms99"] = percentile(0.99);
        state.counters["msMost"] = percentile(1);
        state.counters["recordKB"] = static_cast<double>(folder.size) / 1000;
    }
}
BENCHMARK(answers)
    ->Args({1, 0})
    ->Args({200, 0})
    ->Args({200, 20})
    ->ArgNames({"players", "strangers"})
    ->Iterations(1)
    ->Unit(benchmark::kSecond)
    ->UseRealTime();

// Measures how long a server needs to start. If `old` is 0, it has a database. If `old` is 1, it has only the files of
// an older version, and first moves their data into a new database.
void start(benchmark::State& state)
{
    const Folder folder(static_cast<int>(state.range(0)));
    if (state.range(1) == 0) {
        const pid_t before = ::fork();
        if (before == 0) { // in its own process, so that its memory is not counted for the benchmark
            { const GameServer game({.folder = folder.path + "many/", .tables = "cfg/"}); }
            ::_exit(0);
        }
        ::waitpid(before, nullptr, 0);
    }
    for (auto unused : state) {
        const GameServer game({.folder = folder.path + "many/", .tables = "cfg/", .usesThreads = true});
        state.counters["MB"] = residentMegabytes();
    }
}
BENCHMARK(start)
    ->Args({1, 0})
    ->Args({10000, 1})
    ->Args({10000, 0})
    ->ArgNames({"accounts", "old"})
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
