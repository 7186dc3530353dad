#include "server/store.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/number.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <set>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace server {

namespace {

// Beside a record's own file, this one takes each new state on a line of its own: that takes no time. The last
// whole line counts, until the record's own file is written anew.
constexpr const char* newer = ".new";
// What a file that is lost may have held: numbers are given anew from beyond there.
constexpr std::int64_t unknownNumbers = 1'000'000;

// "accounts/1001.json.broken-1" is of 1001.
std::int64_t numberIn(const std::string& fileName)
{
    return base::parseInteger(fileName.substr(0, fileName.find('.'))).value_or(0);
}

// False when not all of it went there.
bool append(const std::string& path, std::string_view text)
{
    const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    while (file >= 0 && !text.empty()) {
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

void cut(const std::string& path, std::size_t length)
{
    std::error_code none;
    length > 0 ? std::filesystem::resize_file(path, length, none) : static_cast<void>(std::filesystem::remove(path, none));
}

Value withoutLast(const Value& record)
{
    const Value shown = Value::record();
    for (const auto& [key, field] : record.fields())
        if (key.view() != "last")
            shown.set(key, field);
    return shown;
}

} // namespace

Store::Store(std::string folder) : folder_(std::move(folder))
{
    std::error_code error;
    std::filesystem::create_directories(folder_, error);
    const std::string file = folder_ + "lock";
    lock_ = ::open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lock_ < 0)
        throw std::runtime_error(folder_ + " cannot be written: " + (error ? error.message() : std::strerror(errno)));
    if (::flock(lock_, LOCK_EX | LOCK_NB) != 0) {
        ::close(lock_);
        throw FolderInUse(folder_ + " is in use by another server");
    }
    char running = 0;
    hadCrashed_ = ::pread(lock_, &running, 1, 0) == 1;
    if (::pwrite(lock_, "1", 1, 0) != 1) {
        const std::string why = std::strerror(errno);
        ::close(lock_);
        throw std::runtime_error(folder_ + " cannot be written: " + why);
    }

    std::set<std::string> names;
    for (const char* part : {"accounts", "people", "shared"})
        for (const auto& entry : std::filesystem::directory_iterator(folder_ + part, error)) {
            const std::string name = entry.path().filename(), ending = name.substr(std::min(name.find('.'), name.size()));
            if (ending == ".json" || ending == std::string(".json") + newer)
                names.insert(part + ("/" + name.substr(0, name.find('.'))));
            else if (ending.starts_with(".json.broken"))
                lastNumber_ = std::max(lastNumber_, numberIn(name) + unknownNumbers);
            else // half written
                std::filesystem::remove(entry.path(), error);
        }
    for (const std::string& name : names)
        load(name, pathOf(name));
}

void Store::load(const std::string& name, const std::string& path)
{
    std::string lines = base::readFile(path + newer).value_or("");
    lines.resize(lines.rfind('\n') + 1);
    cut(path + newer, lines.size()); // a kill may have ended in the middle of a line
    const std::string lastLine = lines.empty() ? "" : lines.substr(lines.rfind('\n', lines.size() - 2) + 1);
    const auto number = numberIn(std::filesystem::path(name).filename());
    lastNumber_ = std::max(lastNumber_, number);
    Value found;
    for (const auto& [file, text] : {std::pair{path, base::readFile(path).value_or("")}, {path + newer, lastLine}})
        if (const Value record = text.empty() ? Value() : base::readJson(text, file); record.isRecord()) {
            if (found.missing() || record["upTo"].integer() > found["upTo"].integer())
                found = record;
        } else if (std::filesystem::exists(file)) {
            base::setAside(file);
            lines.resize(file == path ? lines.size() : 0);
            lastNumber_ = std::max(lastNumber_, number + unknownNumbers);
        }
    if (found.missing())
        return;
    lastNumber_ = std::max(lastNumber_, found["upTo"].integer(number + unknownNumbers));
    found.remove("upTo");
    all_[name] = {.record = found, .text = base::writeJson(withoutLast(found)), .lines = lines.size()};
}

Store::~Store()
{
    bool all = keep();
    for (auto& [name, kept] : all_)
        if (kept.used)
            all = writeWhole(name, kept) && all;
    if (!all || ::ftruncate(lock_, 0) != 0)
        base::logWarning("%s: not everything is kept", folder_);
    ::close(lock_);
}

std::vector<std::string> Store::names() const
{
    std::vector<std::string> names;
    for (const auto& [name, kept] : all_)
        names.push_back(name);
    return names;
}

Value Store::read(std::string_view name) const
{
    const auto found = all_.find(name);
    return found == all_.end() ? Value() : found->second.record;
}

Value Store::change(std::string_view name)
{
    if (std::ranges::find(touched_, name) == touched_.end())
        touched_.emplace_back(name);
    Kept& kept = all_[std::string(name)];
    kept.used = true;
    if (kept.record.missing()) {
        kept.record = Value::record();
        std::error_code none;
        std::filesystem::create_directories(std::filesystem::path(pathOf(std::string(name))).parent_path(), none);
    }
    return kept.record;
}

std::string Store::whole(const Kept& kept, const std::string& text)
{
    return text.substr(0, text.size() - 1) + (text.size() > 2 ? "," : "") + "\"last\":" + base::writeJson(kept.record["last"])
        + ",\"upTo\":" + std::to_string(nextNumber()) + "}";
}

bool Store::keep()
{
    struct Change {
        Kept& kept;
        std::string path, text, line;
    };
    std::vector<Change> changes;
    for (const std::string& name : touched_) {
        Kept& kept = all_[name];
        if (std::string text = base::writeJson(withoutLast(kept.record)); text != kept.text)
            changes.push_back({kept, pathOf(name) + newer, text, whole(kept, text) + "\n"});
    }
    if (!std::ranges::all_of(changes, [](const Change& change) { return append(change.path, change.line); })) {
        for (const Change& change : changes)
            cut(change.path, change.kept.lines);
        undo();
        return false;
    }
    for (Change& change : changes) {
        change.kept.lines += change.line.size();
        change.kept.text = std::move(change.text);
    }
    touched_.clear();
    return true;
}

void Store::undo()
{
    for (const std::string& name : touched_) {
        const auto found = all_.find(name);
        Kept& kept = found->second;
        if (kept.text.empty()) { // it was never there
            all_.erase(found);
            continue;
        }
        if (base::writeJson(withoutLast(kept.record)) == kept.text)
            continue;
        const Value last = kept.record["last"], before = base::readJson(kept.text).value;
        kept.record.clear(); // others hold it
        for (const auto& [key, field] : before.fields())
            kept.record.set(key, field);
        kept.record.set("last", last);
    }
    touched_.clear();
}

void Store::sync()
{
    for (auto& [name, kept] : all_)
        if (kept.lines > 0)
            writeWhole(name, kept);
}

bool Store::writeWhole(const std::string& name, Kept& kept)
{
    const std::string path = pathOf(name);
    if (!base::writeFile(path, whole(kept, kept.text), true))
        return false;
    std::error_code none;
    std::filesystem::remove(path + newer, none);
    kept.lines = 0;
    return true;
}

} // namespace server
