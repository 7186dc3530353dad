// The program `game-server`, the game server for this computer:
//
//   game-server <folder for accounts> [<file for its addresses>]
//
// When the server is ready, it writes the addresses of its services to the file, where the client reads them. Clients
// download the files in <folder for accounts>/updates/ before the game starts.

#include "server/server.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/number.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

#include <sys/resource.h>

namespace {

std::atomic<bool> shouldEnd = false;

std::string tablesFolder()
{
    if (const auto folder = base::findFolderWith("cfg/rolelist.json"))
        return *folder + "cfg/";
    throw std::runtime_error("cannot find the folder cfg/ beside this program or in the folders above it");
}

// Writes the file, unless it already has this content. So a server that starts again after it was killed needs no space
// on a full disk. The time of the file shows waitForTurn() that the server is ready.
bool updateFile(const std::string& file, const std::string& content)
{
    if (base::readFile(file) != content)
        return base::writeFile(file, content, true);
    std::error_code error;
    std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now(), error);
    return !error;
}

// Runs the server until the program receives a signal to end. Throws FolderInUse if another server uses the folder.
void serve(const std::string& folder, const std::string& addresses)
{
    // Clients save data in files whose names contain the server's port, and would not find them if the port changed. So
    // the server saves its ports in the file `services`, and uses them again if they are free. waitForTurn() reads the
    // same file to connect the client of a second game to this server.
    const std::string servicesFile = folder + "services";
    const base::Value saved = base::readJson(base::readFile(servicesFile).value_or("{}")).value;
    const auto port = [&](const char* name) { return static_cast<int>(saved[name].integer()); };
    server::GameServer game({.folder = folder, .tables = tablesFolder(), .port = port("port"),
        .webPort = port("webPort"), .usesThreads = true});
    const base::Value services = game.services();
    services.set("port", game.port());
    services.set("webPort", game.webPort());
    const std::string content = base::writeJson(services);
    if (!updateFile(servicesFile, content) || (!addresses.empty() && !updateFile(addresses, content)))
        throw std::runtime_error("cannot write its addresses to " + servicesFile
            + (addresses.empty() ? "" : " or " + addresses));
    std::printf("the game server is ready: %s\n", services["web"].text().c_str());
    std::fflush(stdout);
    while (!shouldEnd)
        try {
            game.serve(100);
        } catch (const server::DatabaseError&) {
            throw; // main() then starts a new GameServer, which repairs the database
        } catch (const std::exception& error) {
            // Ends like any other crash, so that `./play` starts the server again. The destructor of `game` must not
            // run, because it would save changes that are only half done.
            base::logError("the game server has crashed: %s", error.what());
            std::abort();
        }
}

// Called repeatedly while the server of another running game uses the folder. Gives that server's addresses to this
// game's client, so that both games share one server. This game's own server starts when the other one has ended.
void waitForTurn(const std::string& folder, const std::string& addresses)
{
    std::error_code ignored;
    const bool isReady = std::filesystem::last_write_time(folder + "services", ignored)
        >= std::filesystem::last_write_time(folder + "lock", ignored);
    if (isReady && !addresses.empty() && !base::readFile(addresses))
        base::writeFile(addresses, base::readFile(folder + "services").value_or(""), true);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
}

} // namespace

int main(int count, char** arguments)
{
    if (count < 2 || arguments[1][0] == '-') {
        std::fprintf(stderr,
            "usage: game-server <folder for accounts> [<file for its addresses>]\n"
            "Runs the game server for this computer. "
            "When it is ready, it writes the addresses of its services to the file.\n");
        return 1;
    }
    // A signal that was ignored when the server started stays ignored. `./play` starts the server with SIGINT ignored,
    // because Ctrl+C must not end the server before the game has closed.
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        if (std::signal(signal, SIG_IGN) != SIG_IGN)
            std::signal(signal, [](int) { shouldEnd = true; });
    // Allows as many open files as possible, because each connection needs one.
    rlimit files{};
    if (::getrlimit(RLIMIT_NOFILE, &files) == 0) {
        files.rlim_cur = files.rlim_max;
        ::setrlimit(RLIMIT_NOFILE, &files);
    }
    base::setLogChannelEnabled("", true);
    const std::string folder = std::string(arguments[1]) + "/", addresses = count > 2 ? arguments[2] : "";
    while (!shouldEnd)
        try {
            serve(folder, addresses);
        } catch (const server::FolderInUse&) {
            waitForTurn(folder, addresses);
        } catch (const server::DatabaseError& error) { // the next GameServer repairs the database
            base::logError("the game server restarts to repair its database: %s", error.what());
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        } catch (const std::exception& error) {
            std::fprintf(stderr, "the game server cannot start: %s\n", error.what());
            return 1;
        }
    return 0;
}
