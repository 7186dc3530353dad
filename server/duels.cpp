#include "server/duels.h"

#include "base/file.h"
#include "base/format.h"
#include "base/json.h"
#include "base/log.h"

#include <chrono>
#include <csignal>
#include <filesystem>
#include <thread>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace server {

namespace {

namespace fs = std::filesystem;

struct Folder {
    fs::path path;
    Folder()
    {
        std::string name = (fs::temp_directory_path() / "duelsXXXXXX").string();
        if (!::mkdtemp(name.data()))
            throw std::runtime_error("there is no place for duels");
        path = name;
    }
    ~Folder()
    {
        std::error_code none;
        fs::remove_all(path, none);
    }
};

// False when it fails or takes too long.
bool run(const fs::path& program, const std::string& task, const std::string& result)
{
    constexpr auto longest = std::chrono::seconds(20);
    std::string name = program.string(), in = task, out = result;
    char* words[] = {name.data(), in.data(), out.data(), nullptr};
    pid_t process = 0;
    if (::posix_spawn(&process, name.c_str(), nullptr, nullptr, words, environ) != 0)
        return false;
    int how = 0;
    for (const auto end = std::chrono::steady_clock::now() + longest; ::waitpid(process, &how, WNOHANG) == 0;) {
        if (std::chrono::steady_clock::now() > end) {
            ::kill(process, SIGKILL);
            ::waitpid(process, &how, 0);
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return WIFEXITED(how) && WEXITSTATUS(how) == 0;
}

} // namespace

std::vector<Value> computeLines(const Value& lines, const Value& teams, double pause)
{
    std::error_code none;
    const fs::path program = fs::read_symlink("/proc/self/exe", none).parent_path() / "duels";
    if (!fs::exists(program, none))
        return {};
    const Folder folder;
    const std::string task = (folder.path / "task").string(), result = (folder.path / "result").string();
    if (!base::writeFile(task, base::writeJson(Value::record({{"lines", lines}, {"teams", teams}, {"pause", pause}})), true) || !run(program, task, result)) {
        base::logError("duels could not be fought");
        return {};
    }
    const Value duels = base::readJson(base::readFile(result).value_or("[]")).value;
    std::vector<Value> all;
    for (const Value& line : duels.items())
        all.push_back(line);
    return all.size() == lines.size() ? all : std::vector<Value>();
}

} // namespace server
