/*
 * Runs one external process for each line of a guild war and gathers their results. The
 * constructor starts all of them at once, each with its own folder for the files `task` and
 * `result`. The caller then polls result(), which does not wait for them: it returns a missing
 * value until all processes have ended or the common deadline has passed, then stores the final
 * list in `result_` and cleans up.
 */
#include "server/duels.h"

#include "base/file.h"
#include "base/format.h"
#include "base/json.h"
#include "base/log.h"

#include <cerrno>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <utility>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace server {

namespace fs = std::filesystem;

struct Duels::TemporaryFolder {
    fs::path path;
    TemporaryFolder()
    {
        // mkdtemp() replaces the X characters in this string, so the final path is known only
        // after the call.
        std::string name = (fs::temp_directory_path() / "duelsXXXXXX").string();
        if (!::mkdtemp(name.data()))
            throw std::runtime_error("cannot create the temporary folder " + name + ": " + std::strerror(errno));
        path = name;
    }
    ~TemporaryFolder()
    {
        std::error_code ignored;
        fs::remove_all(path, ignored);
    }
};

struct Duels::Program {
    Program(const fs::path& program, const fs::path& folder, const Value& line, const Value& teams, double pause)
        : result((folder / "result").string())
    {
        // Passes on only the teams that fight on this line: with reds [1, 2] and blues [3], these
        // are the teams 1, 2 and 3.
        const Value teamsOfLine = Value::record();
        for (const char* side : {"reds", "blues"})
            for (const Value& id : line[side].items())
                teamsOfLine.set(id.toText(), teams[id.toText()]);
        std::string name = program.string(), task = (folder / "task").string();
        char* arguments[] = {name.data(), task.data(), result.data(), nullptr};
        std::ofstream taskFile(task);
        const Value content = Value::record({{"lines", Value::list({line})}, {"teams", teamsOfLine}, {"pause", pause}});
        // The flush puts the whole task on the disk before the new process can read it, and lets
        // the check below notice a failed write.
        taskFile << base::writeJson(content) << std::flush;
        if (!taskFile || ::posix_spawn(&process, name.c_str(), nullptr, nullptr, arguments, environ) != 0)
            process = 0, failure = "it could not be started";
    }
    ~Program()
    {
        if (process != 0) {
            ::kill(process, SIGKILL);
            ::waitpid(process, nullptr, 0);
        }
    }
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    bool isRunning()
    {
        int status = 0;
        if (process != 0 && ::waitpid(process, &status, WNOHANG) == 0)
            return true;
        // Once waitpid() has collected the process, its id can be given to another one. Setting it
        // to 0 keeps the destructor from killing that one, and lets later calls keep `failure`.
        if (std::exchange(process, 0) != 0)
            failure = WIFEXITED(status) && WEXITSTATUS(status) == 0 ? "" : "it ended with an error";
        return false;
    }

    std::string result;
    pid_t process = 0;
    std::string failure = "it took too long"; // why there is no result; empty after the program has succeeded
};

Duels::Duels(const Value& lines, const Value& teams, double pause)
{
    constexpr auto maxTime = std::chrono::minutes(5);
    deadline_ = std::chrono::steady_clock::now() + maxTime;
    std::error_code ignored;
    const fs::path program = fs::read_symlink("/proc/self/exe", ignored).parent_path() / "duels";
    if (!fs::exists(program, ignored)) {
        result_ = Value::list();
        return;
    }
    folder_ = std::make_unique<TemporaryFolder>();
    for (const Value& line : lines.items()) {
        const fs::path lineFolder = folder_->path / std::to_string(programs_.size());
        // An error here shows up later, when the task file cannot be written into the folder.
        fs::create_directory(lineFolder, ignored);
        programs_.emplace_back(program, lineFolder, line, teams, pause);
    }
}

Duels::~Duels() = default;

Value Duels::result()
{
    if (!result_.missing())
        return result_;
    bool isAnyRunning = false;
    for (Program& program : programs_)
        isAnyRunning |= program.isRunning();
    if (isAnyRunning && std::chrono::steady_clock::now() < deadline_)
        return {};
    result_ = Value::list();
    std::string failure;
    for (const Program& program : programs_) {
        // A program still running at the deadline has kept its initial `failure`. The text "[]"
        // has no element 0, so it counts as failed below.
        const std::string text = program.failure.empty() ? base::readFile(program.result).value_or("[]") : "[]";
        if (const Value duels = base::readJson(text).value[0]; duels.isList())
            result_.push(duels);
        else
            failure = program.failure.empty() ? "its result cannot be read" : program.failure;
    }
    // One failed line discards all: with 3 programs and 2 readable results, the list becomes
    // empty.
    if (result_.size() < programs_.size()) {
        base::logError("the program duels could not compute the fights of a guild war: %s", failure);
        result_ = Value::list();
    }
    // Destroying the programs first kills those still running, so that they no longer use the
    // folder when it is deleted.
    programs_.clear();
    folder_ = nullptr;
    return result_;
}

} // namespace server
