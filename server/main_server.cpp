// The game server for this machine:
//
//   game-server <folder for accounts> [<file for its addresses>]
//
// Once it is ready, the file tells the client where its services are. Files in the folder updates/
// beside the accounts go to every player before the game begins.

#include "server/server.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/number.h"

#include <atomic>
#include <csignal>
#include <cstdio>
#include <filesystem>

namespace {

std::atomic<bool> ending = false;

std::string tablesFolder()
{
    auto at = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    for (int up = 0; up < 4 && !at.empty(); ++up, at = at.parent_path())
        if (std::filesystem::exists(at / "cfg/rolelist.json"))
            return (at / "cfg/").string();
    throw std::runtime_error("the folder cfg/ is not beside this program");
}

// This port, or another where somebody has it.
int free(int port)
{
    try {
        return server::Wire(port > 0 && port < 65536 ? port : 0).port();
    } catch (const std::runtime_error&) {
        return 0;
    }
}

} // namespace

int main(int count, char** words)
{
    if (count < 2) {
        std::fprintf(stderr, "game-server <folder for accounts> [<file for its addresses>]\n");
        return 1;
    }
    for (const int signal : {SIGINT, SIGTERM, SIGHUP})
        std::signal(signal, [](int) { ending = true; });
    try {
        base::switchLog("", true);
        // Clients name the files of a server's players by its address, so it keeps its port for as long as that is free.
        const std::string folder = std::string(words[1]) + "/", portFile = folder + "port";
        const auto port = static_cast<int>(base::parseInteger(base::readFile(portFile).value_or("")).value_or(0));
        server::GameServer game({.folder = folder, .tables = tablesFolder(), .port = free(port)});
        if (game.port() != port)
            base::writeFile(portFile, std::to_string(game.port()));
        const base::Value services = game.services();
        std::printf("the game server is ready: %s\n", services["web"].text().c_str());
        std::fflush(stdout);
        if (count > 2)
            base::writeFile(words[2], base::writeJson(services));
        while (!ending)
            game.serve(100);
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
