#include "server/store.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/number.h"
#include "native/updates.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <thread>

#include <fcntl.h>
#include <sys/eventfd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace server {

namespace {

constexpr const char* indexFile = "index";
constexpr const char* parts[] = {"accounts", "people", "shared"};
// What a file that is lost may have held: numbers are given anew from beyond there.
constexpr std::int64_t unknownNumbers = 1'000'000;

// "accounts/1001.json.broken-1" is of 1001.
std::int64_t numberIn(std::string_view name)
{
    name.remove_prefix(name.find('/') + 1);
    return base::parseInteger(name.substr(0, name.find('.'))).value_or(0);
}

Value withoutLast(const Value& record)
{
    const Value shown = Value::record();
    for (const auto& [key, field] : record.fields())
        if (key.view() != "last")
            shown.set(key, field);
    return shown;
}

std::size_t roughly(const std::string& text) { return std::hash<std::string>{}(text); }

} // namespace

// --- the thread that writes ---

struct Store::Writer {
    struct Job {
        std::uint64_t ticket;
        std::vector<Disk::State> states;
        bool rests; // it is its record's last one for now
    };

    explicit Writer(Disk& itsDisk) : disk(itsDisk), awaited(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), thread([this] { run(); }) {}
    ~Writer()
    {
        {
            const std::lock_guard lock(mutex);
            ending = true;
        }
        wake.notify_all();
        thread.join();
        ::close(awaited);
    }

    void hand(Job job)
    {
        {
            const std::lock_guard lock(mutex);
            jobs.push_back(std::move(job));
        }
        wake.notify_all();
    }

    void run()
    {
        using Time = std::chrono::steady_clock;
        constexpr auto syncEach = std::chrono::seconds(1);
        Time::time_point synced = Time::now();
        bool syncing = false;
        std::unique_lock lock(mutex);
        while (true) {
            if (!syncing)
                wake.wait_until(lock, synced + syncEach, [this] { return ending || (!jobs.empty() && !lost); });
            if (ending && (jobs.empty() || lost))
                return;
            std::vector<Job> mine;
            if (!lost)
                mine.swap(jobs);
            lock.unlock();
            const bool good = write(mine);
            // One record at a time, so that nobody waits long.
            if (!syncing && Time::now() >= synced + syncEach) {
                syncing = true;
                synced = Time::now();
            }
            syncing = syncing && disk.sync();
            lock.lock();
            if (mine.empty())
                continue;
            lost = !good;
            if (good)
                written = mine.back().ticket;
            constexpr std::uint64_t once = 1;
            if (::write(awaited, &once, sizeof once) < 0 && errno != EAGAIN)
                base::logError("nobody hears what was written: %s", std::strerror(errno));
            wake.notify_all();
        }
    }

    // Of several states of a record only the last one counts.
    bool write(const std::vector<Job>& all)
    {
        std::map<std::string_view, const Disk::State*> newest;
        const auto add = [&] {
            std::vector<Disk::State> states;
            for (const auto& [name, state] : newest)
                states.push_back(*state);
            newest.clear();
            return disk.add(states);
        };
        for (const Job& job : all)
            if (!job.rests)
                for (const Disk::State& state : job.states)
                    newest[state.name] = &state;
            else if (!add())
                return false;
            else
                disk.rest(job.states[0]); // where it cannot, its lines stay
        return add();
    }

    Disk& disk;
    const int awaited;
    std::mutex mutex;
    std::condition_variable wake;
    std::vector<Job> jobs;
    std::uint64_t written = 0;
    bool lost = false, ending = false; // while it is lost, nothing is written
    std::thread thread;                // the last one: it uses the others
};

// --- the folder ---

Store::Store(std::string folder, StoreIndex index) : folder_(std::move(folder)), index_(std::move(index)), disk_(folder_)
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
    for (const char* part : parts)
        for (const auto& entry : std::filesystem::directory_iterator(folder_ + part, error)) {
            const std::string name = entry.path().filename(), ending = name.substr(std::min(name.find('.'), name.size()));
            if (ending == ".json" || ending == ".json.new")
                names.insert(part + ("/" + name.substr(0, name.find('.'))));
            else if (ending.starts_with(".json.broken"))
                lastNumber_ = std::max(lastNumber_, numberIn(name) + unknownNumbers);
            else // half written
                std::filesystem::remove(entry.path(), error);
        }
    readAll(names);
}

// The index of the last server that ended well tells what is in files that have not changed since: thousands need not be
// read. It begins with its digest.
void Store::readAll(const std::set<std::string>& names)
{
    const std::string text = base::readFile(folder_ + indexFile).value_or("");
    const std::size_t begin = std::min(text.find('\n'), text.size() - 1) + 1;
    Value known;
    if (const std::string content = text.substr(begin); text.substr(0, begin) == native::digestOf(content) + "\n")
        known = base::readJson(content).value;
    lastNumber_ = std::max(lastNumber_, known["number"].integer());
    std::size_t read = 0;
    for (const std::string& name : names) {
        Kept& kept = all_[name];
        const Value entry = known["records"][name];
        lastNumber_ = std::max(lastNumber_, numberIn(name));
        if (known["version"].integer(-1) == index_.version && entry["stamp"].view() == stampOf(name)) {
            know(name, kept, entry["about"]);
            continue;
        }
        ++read;
        if (!load(name, kept)) {
            all_.erase(name);
            continue;
        }
        know(name, kept, index_.about ? index_.about(kept.record) : Value());
        forget(kept);
    }
    constexpr std::size_t many = 100;
    if (read > many)
        writeIndex();
}

std::string Store::stampOf(const std::string& name) const
{
    std::string stamp;
    for (const std::string& path : {disk_.pathOf(name), disk_.newerThan(name)}) {
        struct stat status {};
        if (::stat(path.c_str(), &status) == 0)
            stamp += std::to_string(status.st_size) + "/" + std::to_string(status.st_mtim.tv_sec) + "." + std::to_string(status.st_mtim.tv_nsec);
        stamp += ";";
    }
    return stamp;
}

void Store::writeIndex() const
{
    const Value records = Value::record();
    for (const auto& [name, kept] : all_)
        records.set(name, Value::record({{"stamp", stampOf(name)}, {"about", kept.about}}));
    const std::string text = base::writeJson(Value::record({{"version", index_.version}, {"number", lastNumber_}, {"records", records}}));
    base::writeFile(folder_ + indexFile, native::digestOf(text) + "\n" + text, true);
}

// Its own file, or the last line beside it that can be read, whichever is newer. What is broken is set aside.
bool Store::load(const std::string& name, Kept& kept)
{
    const std::string path = disk_.pathOf(name), lines = disk_.newerThan(name);
    const auto number = numberIn(name);
    const auto isNewer = [](const Value& one, const Value& other) { return other.missing() || one["upTo"].integer() > other["upTo"].integer(); };
    Value found;
    bool broken = false;
    const auto setAside = [&](const std::string& file) {
        base::setAside(file);
        lastNumber_ = std::max(lastNumber_, number + unknownNumbers);
        broken = true;
    };
    if (const auto text = base::readFile(path); text)
        if (found = base::readJson(*text, path); !found.isRecord()) {
            found = {};
            setAside(path);
        }
    if (auto text = base::readFile(lines); text) {
        const std::size_t whole = text->rfind('\n') + 1; // a kill may have ended in the middle of a line
        if (whole < text->size())
            std::filesystem::resize_file(lines, whole);
        text->resize(whole);
        for (bool last = true; !text->empty(); last = false) {
            text->pop_back();
            const std::size_t begin = text->rfind('\n') + 1;
            if (const Value line = base::readJson(std::string_view(*text).substr(begin), lines); line.isRecord()) {
                found = isNewer(line, found) ? line : found;
                break;
            }
            if (last)
                setAside(lines);
            text->resize(begin);
        }
    }
    if (found.missing())
        return false;
    if (broken)
        base::writeFile(path, base::writeJson(found), true);
    lastNumber_ = std::max(lastNumber_, found["upTo"].integer(number + unknownNumbers));
    found.remove("upTo");
    kept.record = found;
    kept.text = base::writeJson(withoutLast(found));
    kept.last = roughly(base::writeJson(found["last"]));
    return true;
}

Store::~Store()
{
    onLost = {}; // whoever wanted to hear of it has gone
    waiting_.clear();
    waitUntilWritten();
    writer_.reset();
    bool all = keep();
    for (auto& [name, kept] : all_)
        if (needsRest(kept))
            all = disk_.rest({name, whole(kept)}) && all;
    writeIndex();
    if (!all || ::ftruncate(lock_, 0) != 0)
        base::logWarning("%s: not everything is kept", folder_);
    ::close(lock_);
}

// --- records ---

void Store::know(const std::string& name, Kept& kept, const Value& about)
{
    kept.about = about;
    if (index_.know)
        index_.know(name, about);
}

void Store::forget(Kept& kept)
{
    kept.record = {};
    std::string().swap(kept.text);
}

Store::Kept* Store::awake(std::string_view name)
{
    const auto found = all_.find(name);
    if (found == all_.end())
        return nullptr;
    Kept& kept = found->second;
    kept.asked = round_;
    if (kept.record.missing() && !load(found->first, kept)) { // somebody has broken it meanwhile
        know(found->first, kept, {});
        all_.erase(found);
        return nullptr;
    }
    return &kept;
}

Value Store::read(std::string_view name)
{
    const Kept* kept = awake(name);
    return kept ? kept->record : Value();
}

Value Store::change(std::string_view name)
{
    if (std::ranges::find(touched_, name) == touched_.end())
        touched_.emplace_back(name);
    if (const Kept* kept = awake(name))
        return kept->record;
    Kept& kept = all_[std::string(name)];
    kept.record = Value::record();
    kept.asked = round_;
    std::error_code none;
    std::filesystem::create_directories(std::filesystem::path(disk_.pathOf(name)).parent_path(), none);
    return kept.record;
}

std::string Store::whole(Kept& kept)
{
    const std::string last = base::writeJson(kept.record["last"]);
    kept.last = roughly(last);
    return kept.text.substr(0, kept.text.size() - 1) + (kept.text.size() > 2 ? "," : "") + "\"last\":" + last + ",\"upTo\":" + std::to_string(nextNumber()) + "}";
}

bool Store::keep()
{
    std::vector<Disk::State> states, before;
    for (const std::string& name : touched_) {
        Kept& kept = all_[name];
        if (std::string text = base::writeJson(withoutLast(kept.record)); text != kept.text) {
            before.push_back({name, std::exchange(kept.text, std::move(text))});
            states.push_back({name, whole(kept)});
        }
    }
    if (!states.empty() && !writer_ && !disk_.add(states)) {
        takeBack(before);
        undo();
        return false;
    }
    touched_.clear();
    if (states.empty())
        return true;
    ++ticket_;
    for (const Disk::State& state : states) {
        Kept& kept = all_[state.name];
        kept.ticket = ticket_;
        kept.hasLines = true;
        know(state.name, kept, index_.about ? index_.about(kept.record) : Value());
    }
    if (writer_) {
        unsure_.push_back({ticket_, std::move(before)});
        writer_->hand({ticket_, std::move(states), false});
    }
    return true;
}

void Store::takeBack(const std::vector<Disk::State>& before)
{
    for (const Disk::State& state : before)
        all_[state.name].text = state.text;
}

void Store::undo()
{
    for (const std::string& name : touched_) {
        const auto found = all_.find(name);
        if (found == all_.end())
            continue;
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
    while (!writer_ && disk_.sync()) {
    }
}

// --- resting ---

bool Store::needsRest(const Kept& kept) const
{
    return kept.record.isRecord() && (kept.hasLines || roughly(base::writeJson(kept.record["last"])) != kept.last);
}

void Store::rest(const std::set<std::string>& except)
{
    constexpr int rounds = 2;
    ++round_;
    for (auto& [name, kept] : all_) {
        const bool sure = unsure_.empty() || kept.ticket < unsure_.front().ticket;
        if (kept.record.missing() || kept.asked > round_ - rounds || !sure || name.starts_with("shared/") || except.contains(name)
            || std::ranges::find(touched_, name) != touched_.end())
            continue;
        if (!needsRest(kept)) {
            forget(kept);
            continue;
        }
        Disk::State state{name, whole(kept)};
        kept.hasLines = false;
        if (!writer_) {
            disk_.rest(state);
            forget(kept);
            continue;
        }
        kept.ticket = ++ticket_; // and forgotten in the next round
        unsure_.push_back({ticket_, {}});
        writer_->hand({ticket_, {std::move(state)}, true});
    }
}

// --- written aside ---

void Store::writeAside() { writer_ = std::make_unique<Writer>(disk_); }
int Store::awaited() const { return writer_ ? writer_->awaited : -1; }

void Store::whenKept(std::function<void(bool)> tell)
{
    if (unsure_.empty() && waiting_.empty())
        tell(true);
    else
        waiting_.emplace_back(ticket_, std::move(tell));
}

void Store::settle()
{
    if (!writer_)
        return;
    std::uint64_t heard = 0, written = 0;
    if (::read(writer_->awaited, &heard, sizeof heard) < 0 && errno == EAGAIN && unsure_.empty())
        return;
    bool lost = false;
    {
        const std::lock_guard lock(writer_->mutex);
        written = writer_->written;
        if ((lost = std::exchange(writer_->lost, false)))
            writer_->jobs.clear();
    }
    while (!unsure_.empty() && unsure_.front().ticket <= written)
        unsure_.pop_front();
    const auto tellAll = [this](std::uint64_t upTo, bool kept) {
        while (!waiting_.empty() && waiting_.front().first <= upTo) {
            const auto tell = std::move(waiting_.front().second);
            waiting_.pop_front();
            tell(kept);
        }
    };
    tellAll(written, true);
    if (!lost)
        return;
    // What came after it may stand on it, so everything since then has not happened.
    std::set<std::string> changed;
    for (auto one = unsure_.rbegin(); one != unsure_.rend(); ++one) {
        takeBack(one->before);
        for (const Disk::State& state : one->before)
            changed.insert(state.name);
    }
    unsure_.clear();
    touched_.insert(touched_.end(), changed.begin(), changed.end());
    undo();
    for (const std::string& name : changed)
        if (const auto found = all_.find(name); found != all_.end())
            know(name, found->second, index_.about ? index_.about(found->second.record) : Value());
        else if (index_.know)
            index_.know(name, {});
    if (onLost)
        onLost();
    tellAll(ticket_, false);
}

void Store::waitUntilWritten()
{
    while (writer_ && !unsure_.empty()) {
        {
            std::unique_lock lock(writer_->mutex);
            writer_->wake.wait(lock, [this] { return writer_->lost || writer_->written >= unsure_.back().ticket; });
        }
        settle();
    }
}

} // namespace server
