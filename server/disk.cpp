/*
 * Appends new states of records to a file beside each record's own file, and makes them durable
 * later. add() writes a batch and marks its records in `written_`. Each call of sync() then takes
 * one marked record, and either flushes its lines or, when they have become too long, has rest()
 * move the last state into the record's own file.
 */
#include "server/disk.h"

#include "base/file.h"
#include "base/log.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>

#include <fcntl.h>
#include <unistd.h>

namespace server {

namespace {

constexpr std::size_t longestLines = 4 << 20; // then the record's own file is written anew

// False when the file did not take everything. `before` is the length that it had, -1 when it was not opened.
bool append(const std::string& path, std::string_view text, off_t& before)
{
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    before = file < 0 ? -1 : ::lseek(file, 0, SEEK_END);
    // write() may take only a part of the text, so the loop continues with the remainder. Whatever
    // is left at the end means failure.
    while (before >= 0 && !text.empty()) {
        const ssize_t written = ::write(file, text.data(), text.size());
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            break;
        text.remove_prefix(static_cast<std::size_t>(written));
    }
    if (!text.empty())
        base::logError("%s: cannot be written: %s", path, std::strerror(errno));
    if (file >= 0)
        ::close(file);
    return text.empty();
}

void flush(const std::string& path)
{
    if (!base::syncsFiles)
        return;
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0 || ::fdatasync(file) != 0)
        base::logError("%s: a power cut may take it: %s", path, std::strerror(errno));
    if (file >= 0)
        ::close(file);
}

} // namespace

bool Disk::add(const std::vector<State>& states)
{
    std::vector<off_t> before;
    std::error_code none;
    for (const State& state : states) {
        if (append(newerThan(state.name), state.text + "\n", before.emplace_back()))
            continue;
        // Undoes the whole batch, including a line that was only half written. A file that had 100
        // bytes is cut back to 100, one that had 0 is removed, and -1 leaves the path alone.
        for (std::size_t at = 0; at < before.size(); ++at)
            if (const std::string path = newerThan(states[at].name); before[at] > 0)
                std::filesystem::resize_file(path, static_cast<std::uintmax_t>(before[at]), none);
            else if (before[at] == 0)
                std::filesystem::remove(path, none);
        return false;
    }
    for (std::size_t at = 0; at < states.size(); ++at) {
        Written& file = written_[states[at].name];
        file.text = states[at].text;
        // With 100 bytes before and a text of 20, this is 121, because the line break counts too.
        file.lines = static_cast<std::size_t>(before[at]) + file.text.size() + 1;
        file.unsure = true;
        file.isNewFile = file.isNewFile || before[at] == 0;
    }
    return true;
}

bool Disk::rest(const State& state)
{
    // The lines are removed only after this has succeeded, since until then they may be the only
    // copy of the newer states.
    if (!base::writeFile(pathOf(state.name), state.text, true))
        return false;
    std::error_code none;
    std::filesystem::remove(newerThan(state.name), none);
    written_.erase(state.name);
    return true;
}

bool Disk::sync()
{
    const auto unsure = [](const auto& one) { return one.second.unsure; };
    // Starting after the last name keeps a busy record from holding up the others: after "b" comes
    // "c", then "a" again.
    auto next = std::find_if(written_.upper_bound(synced_), written_.end(), unsure); // in turns
    if (next == written_.end())
        next = std::find_if(written_.begin(), written_.end(), unsure);
    if (next == written_.end())
        return false;
    const std::string name = synced_ = next->first;
    // rest() erases the entry, so `next` must not be used after it succeeds. If it fails, the
    // lines are still there and are flushed instead.
    if (next->second.lines > longestLines && rest({name, next->second.text}))
        return true;
    flush(newerThan(name));
    // The name of a new file is stored in its folder, which therefore needs a flush of its own.
    if (std::exchange(next->second.isNewFile, false))
        flush(std::filesystem::path(pathOf(name)).parent_path());
    next->second.unsure = false;
    return true;
}

} // namespace server
