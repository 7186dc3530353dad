#include "server/duels.h"

#include "base/file.h"
#include "base/format.h"
#include "base/json.h"
#include "base/log.h"

#include <chrono>
#include <csignal>
#include <filesystem>
#include <list>
#include <thread>
#include <utility>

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

// The program, at work on one line; it ends with this at the latest.
class Fought {
public:
    Fought(const fs::path& program, const fs::path& folder, const Value& line, const Value& teams, double pause) : result_((folder / "result").string())
    {
        const Value own = Value::record();
        for (const char* side : {"reds", "blues"})
            for (const Value& id : line[side].items())
                own.set(id.shown(), teams[id.shown()]);
        std::string name = program.string(), task = (folder / "task").string();
        char* words[] = {name.data(), task.data(), result_.data(), nullptr};
        if (!base::writeFile(task, base::writeJson(Value::record({{"lines", Value::list({line})}, {"teams", own}, {"pause", pause}})), true)
            || ::posix_spawn(&process_, name.c_str(), nullptr, nullptr, words, environ) != 0)
            process_ = 0;
    }
    ~Fought()
    {
        if (process_ != 0) {
            ::kill(process_, SIGKILL);
            ::waitpid(process_, nullptr, 0);
        }
    }
    Fought(const Fought&) = delete;
    Fought& operator=(const Fought&) = delete;

    // Missing when it has failed or takes too long.
    Value duels(std::chrono::steady_clock::time_point end)
    {
        int how = 0;
        while (process_ != 0 && ::waitpid(process_, &how, WNOHANG) == 0) {
            if (std::chrono::steady_clock::now() > end)
                return {};
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        if (std::exchange(process_, 0) == 0 || !WIFEXITED(how) || WEXITSTATUS(how) != 0)
            return {};
        return base::readJson(base::readFile(result_).value_or("[]")).value[0];
    }

private:
    std::string result_;
    pid_t process_ = 0;
};

} // namespace

std::vector<Value> computeLines(const Value& lines, const Value& teams, double pause)
{
    std::error_code none;
    const fs::path program = fs::read_symlink("/proc/self/exe", none).parent_path() / "duels";
    if (!fs::exists(program, none))
        return {};
    constexpr auto longest = std::chrono::seconds(20);
    const auto end = std::chrono::steady_clock::now() + longest;
    const Folder folder;
    std::list<Fought> fought; // all at once: everybody waits for the longest of them
    for (const Value& line : lines.items()) {
        const fs::path own = folder.path / std::to_string(fought.size());
        fs::create_directory(own, none);
        fought.emplace_back(program, own, line, teams, pause);
    }
    std::vector<Value> all;
    for (Fought& line : fought) {
        all.push_back(line.duels(end));
        if (!all.back().isList()) {
            base::logError("duels could not be fought");
            return {};
        }
    }
    return all;
}

} // namespace server
