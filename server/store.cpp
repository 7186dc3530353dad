#include "server/store.h"

#include "server/oldfolder.h"
#include "server/salvage.h"
#include "server/torntext.h"

#include "base/json.h"
#include "base/log.h"
#include "base/number.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <filesystem>
#include <mutex>
#include <optional>
#include <thread>

#include <fcntl.h>
#include <sys/eventfd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace server {

namespace fs = std::filesystem;

namespace {

// After a repair, new numbers start this much higher, because lost records may have used some numbers. No number may be
// used twice.
constexpr std::int64_t unknownNumbers = 1'000'000;

// Returns the number in a record's name, such as 1001 for "accounts/1001", or 0 if it has none.
std::int64_t numberIn(std::string_view name) { return base::parseInteger(name.substr(name.find('/') + 1)).value_or(0); }

// An account's field `last` has its last request and reply. It changes with each request, so the database has a separate
// column for it. Shared records have no such field.
constexpr const char* saidLast = "last";
bool isShared(std::string_view name) { return name.starts_with("shared/"); }
std::string saidTo(std::string_view name, const Value& record) { return isShared(name) ? std::string() : base::writeJson(record[saidLast]); }

std::string textOf(std::string_view name, const Value& record)
{
    if (isShared(name) || !record.has(saidLast))
        return base::writeJson(record);
    const Value kept = Value::record();
    for (const auto& [key, field] : record.fields())
        if (key.view() != saidLast)
            kept.set(key, field);
    return base::writeJson(kept);
}

std::size_t roughly(const std::string& text) { return std::hash<std::string>{}(text); }

bool holdsAnything(const std::string& file)
{
    std::error_code error;
    const auto size = fs::file_size(file, error);
    return !error && size > 0;
}

// Copies a file. copy_file() can report a full disk as a broken one. So if it fails, this function deletes the incomplete
// copy and then looks at the free space to find the real reason.
void copy(const std::string& file, const std::string& other)
{
    std::error_code error;
    if (fs::copy_file(file, other, error))
        return;
    fs::remove(other);
    const bool full = fs::space(fs::path(file).parent_path()).available < fs::file_size(file);
    throw std::runtime_error("no copy of " + file + ": " + (full ? std::strerror(ENOSPC) : error.message()));
}

} // namespace

// --- the writing threads: one saves changes, the other copies the database's log into its file ---

struct Store::Writer {
    struct Job {
        std::uint64_t ticket;
        std::vector<Database::Row> rows;
    };

    Writer(const std::string& file, std::atomic<bool>& itIsDamaged)
        : database(file, Database::ManyThreads), isDamaged(itIsDamaged), awaited(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), thread([this] { run(); }),
          back([log = std::make_unique<Database>(file, Database::ManyThreads)](const std::stop_token& stop) {
              constexpr auto each = std::chrono::seconds(1); // a power cut loses at most this much
              std::mutex nobodys;
              std::condition_variable_any pause;
              for (std::unique_lock lock(nobodys); !stop.stop_requested(); pause.wait_for(lock, stop, each, [] { return false; }))
                  log->writeBack();
          })
    {
    }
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
        std::unique_lock lock(mutex);
        while (true) {
            wake.wait(lock, [this] { return ending || (!jobs.empty() && !lost); });
            if (jobs.empty() || lost)
                return;
            const std::vector<Job> mine = std::exchange(jobs, {});
            lock.unlock();
            const bool good = write(mine);
            lock.lock();
            lost = !good;
            if (good)
                written = mine.back().ticket;
            constexpr std::uint64_t once = 1;
            if (::write(awaited, &once, sizeof once) < 0 && errno != EAGAIN)
                base::logError("nobody hears what was written: %s", std::strerror(errno));
            wake.notify_all();
        }
    }

    // Writes all jobs in one transaction. If a record is in several of them, only its last state is written.
    bool write(const std::vector<Job>& all)
    {
        std::map<std::string_view, const Database::Row*> newest;
        for (const Job& job : all)
            for (const Database::Row& row : job.rows)
                newest[row.name] = &row;
        std::vector<Database::Row> rows;
        for (const auto& [name, row] : newest)
            rows.push_back(*row);
        return writeOrWait(rows);
    }

    // Tries again for some seconds if the disk is full. If it has been full for longer, each write is tried only once, so
    // that players don't wait for every request. Returns whether the rows are written.
    bool writeOrWait(const std::vector<Database::Row>& rows)
    {
        using Clock = std::chrono::steady_clock;
        while (!writeAll(database, rows, isDamaged)) {
            fullSince = fullSince.value_or(Clock::now());
            if (isDamaged)
                return false;
            // Also waits before it gives up. Otherwise, clients that repeat their requests would make it try without a pause.
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
            if (Clock::now() - *fullSince >= std::chrono::duration<double>(patience))
                return false;
        }
        fullSince.reset();
        return true;
    }

    static bool writeAll(const Database& database, const std::vector<Database::Row>& rows, std::atomic<bool>& isDamaged)
    {
        try {
            database.together([&] { database.put(rows); });
            return true;
        } catch (const DatabaseError& error) {
            base::logError("the database takes nothing: %s", error.what());
            if (error.damaged)
                isDamaged = true;
            return false;
        }
    }

    const Database database;
    std::atomic<bool>& isDamaged;
    const int awaited;
    std::mutex mutex;
    std::condition_variable wake;
    std::vector<Job> jobs;
    std::uint64_t written = 0;
    std::optional<std::chrono::steady_clock::time_point> fullSince;
    bool lost = false, ending = false; // `lost`: a write has failed; nothing is written until settle() has undone it
    std::thread thread;                // runs run(); declared after all members that it uses
    std::jthread back;                 // copies the log into the database file
};

// --- the folder ---

Store::Store(std::string folder, StoreIndex index) : folder_(std::move(folder)), file_(folder_ + "world.db"), index_(std::move(index))
{
    lock();
    try {
        hadCrashed_ = std::filesystem::exists(file_ + "-wal"); // the log is deleted when a server ends normally
        putInPlace();
        try {
            open();
        } catch (const DatabaseError& error) {
            if (!error.damaged)
                throw;
            base::logError("%s is damaged: %s", file_, error.what());
            mend();
            open();
        }
    } catch (const std::exception& error) {
        ::close(lock_);
        throw std::runtime_error(folder_ + " cannot be used: " + error.what());
    }
}

void Store::lock()
{
    std::error_code error;
    std::filesystem::create_directories(folder_, error);
    lock_ = ::open((folder_ + "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (lock_ < 0)
        throw std::runtime_error(folder_ + " cannot be written: " + (error ? error.message() : std::strerror(errno)));
    if (::flock(lock_, LOCK_EX | LOCK_NB) != 0) {
        ::close(lock_);
        throw FolderInUse(folder_ + " is in use by another server");
    }
    ::futimens(lock_, nullptr); // the file's time tells other servers when this one started
}

void Store::open()
{
    all_.clear();
    if (!holdsAnything(file_) && holdsAnything(file_ + "-wal")) // SQLite would delete the log, which still has data
        throw DatabaseError("only its log is left", true);
    database_ = std::make_unique<Database>(file_);
    if (database_->isNew())
        takeOver();
    // Reads all index entries as one JSON text, because records from the same text share the names of their fields, which
    // saves memory.
    std::vector<std::string> names;
    std::string abouts = "[";
    database_->eachAbout([&](Database::Row&& row) {
        all_[row.name];
        lastNumber_ = std::max({lastNumber_, row.number, numberIn(row.name)});
        abouts += (names.empty() ? "" : ",") + row.about;
        names.push_back(std::move(row.name));
    });
    const bool known = database_->version() == index_.version;
    const Value read = known ? base::readJson(abouts + "]", file_) : Value();
    if (known && read.size() != names.size())
        throw DatabaseError("what is known of its records cannot be read", true);
    for (std::size_t at = 0; known && index_.know && at < names.size(); ++at)
        index_.know(names[at], read[at]);
    if (known)
        return;
    database_->together([&] {
        for (const std::string& name : names) {
            Kept& kept = all_[name];
            load(name, kept);
            know(name, kept.record);
            database_->put({rowOf(name, kept.record, std::move(kept.text))});
            kept = {};
        }
        database_->begin(index_.version);
    });
}

// Fills a new database with the records of an older server version, which saved them in files, if the folder has such
// files.
void Store::takeOver()
{
    int count = 0;
    database_->together([&] {
        database_->begin(index_.version);
        readOldFolder(folder_, [&](const std::string& name, const Value& record, std::int64_t number) {
            ++count;
            hadCrashed_ = true; // older servers left no trace of a crash, so this assumes one
            lastNumber_ = std::max(lastNumber_, number);
            database_->put({rowOf(name, record, textOf(name, record))});
        });
    });
    if (count > 0)
        base::logWarning("%s was not there: %d records go on as the files of an older server have them", file_, count);
    else
        base::logInfo("server", "%s is new", file_);
}

// Repairs a damaged database: writes everything that can still be read into a new database, which then replaces the
// damaged one. The damaged files are moved to another folder.
void Store::mend()
{
    if (database_)
        database_->leaveLog(); // nothing must be written into the damaged file
    database_.reset();
    const std::string damaged = file_ + ".copy", mended = file_ + ".mended";
    const auto clear = [&] {
        for (const std::string& file : {damaged, mended})
            for (const char* part : {"", "-wal", "-shm"})
                fs::remove(file + part);
    };
    clear();
    lastNumber_ += unknownNumbers;
    std::size_t count = 0;
    try {
        for (const std::string part : {"", "-wal"})
            if (fs::exists(file_ + part))
                copy(file_ + part, damaged + part);
        count = writeAllOf(damaged, mended);
    } catch (const std::exception& error) {
        clear(); // frees the space, because the disk may be full
        throw std::runtime_error("it is damaged, and mending takes room for three more like it: " + std::string(error.what()));
    }
    fs::remove(damaged);
    fs::rename(mended, file_ + ".whole");
    putInPlace();
    damaged_ = false;
    base::logError("%d records could be read and go on", count);
}

// Replaces the damaged database with the repaired one, if there is a repaired one. A repaired database gets the name
// "world.db.whole" as soon as it is complete. So if the server is killed in this function, its next start continues
// here. The old log is moved first, because SQLite would use it for the new database.
void Store::putInPlace()
{
    const std::string whole = file_ + ".whole";
    if (!fs::exists(whole))
        return;
    fs::path aside;
    for (int number = 1; !fs::create_directory(aside = file_ + ".broken-" + std::to_string(number)); ++number) {
    }
    for (const std::string part : {"-wal", ""})
        if (fs::exists(file_ + part))
            fs::rename(file_ + part, aside / fs::path(file_ + part).filename());
    fs::remove(file_ + "-shm");
    fs::rename(whole, file_);
    hadCrashed_ = true;
    base::logError("what was there instead of %s is kept in %s", file_, aside.string());
}

// Writes all records that can be read from the damaged copy into a new database, and returns their number. Records that
// are loaded are written in their current state. If there are no records at all, the new database stays empty, and
// open() treats it like one that was just created.
std::size_t Store::writeAllOf(const std::string& damaged, const std::string& mended)
{
    std::set<std::string> names;
    const Database into(mended);
    const auto write = [&](const std::string& name, const Value& record) {
        if (names.empty())
            into.begin(index_.version);
        names.insert(name);
        into.put({rowOf(name, record, textOf(name, record))});
    };
    into.together([&] {
        salvage(damaged, [&](const Database::Row& row) {
            lastNumber_ = std::max(lastNumber_, std::max(row.number, numberIn(row.name)) + unknownNumbers);
            const base::JsonResult whole = base::readJson(row.text);
            const Value record = whole ? whole.value : readTornJson(row.text);
            if (!record.isRecord())
                return false;
            if (!whole && !isShared(row.name))
                record.set("torn", true);
            if (!isShared(row.name))
                record.set(saidLast, base::readJson(row.said).value);
            write(row.name, record);
            return true;
        });
        for (const auto& [name, kept] : all_)
            if (kept.record.isRecord())
                write(name, kept.record);
    });
    into.endLog();
    return names.size();
}

Store::~Store()
{
    onLost = {}; // not called any more, because its owner is being destroyed, too
    waiting_.clear();
    waitUntilWritten();
    writer_.reset();
    bool all = keep();
    std::vector<Database::Row> said;
    for (const auto& [name, kept] : all_)
        if (kept.record.isRecord() && roughly(saidTo(name, kept.record)) != kept.said)
            said.push_back(rowOf(name, kept.record, kept.text));
    all = write(said) && all;
    if (!all) {
        base::logWarning("%s: not everything is kept", folder_);
        database_->leaveLog();
    }
    try {
        if (damaged_)
            mend();
    } catch (const std::exception& error) {
        base::logError("%s cannot be mended: %s", file_, error.what());
    }
    database_.reset();
    ::close(lock_);
}

// --- records ---

void Store::know(const std::string& name, const Value& record)
{
    if (index_.know)
        index_.know(name, index_.about && record.isRecord() ? index_.about(name, record) : Value());
}

Database::Row Store::rowOf(const std::string& name, const Value& record, std::string text) const
{
    return {name, lastNumber_, index_.about ? base::writeJson(index_.about(name, record)) : "null", saidTo(name, record), std::move(text)};
}

void Store::load(const std::string& name, Kept& kept)
{
    Database::Row row;
    try {
        row = database_->read(name);
        kept.record = base::readJson(row.text, name);
    } catch (const DatabaseError& error) {
        base::logError("%s: %s", name, error.what());
    }
    if (!kept.record.isRecord()) {
        damaged_ = true;
        kept.record = {};
        throw DatabaseError(name + " cannot be read", true);
    }
    if (!row.said.empty())
        kept.record.set(saidLast, base::readJson(row.said).value);
    kept.text = std::move(row.text);
    kept.said = roughly(row.said);
}

Store::Kept* Store::awake(std::string_view name)
{
    const auto found = all_.find(name);
    if (found == all_.end())
        return nullptr;
    Kept& kept = found->second;
    if (kept.record.missing())
        load(found->first, kept);
    kept.asked = round_;
    return &kept;
}

Value Store::read(std::string_view name)
{
    const Kept* kept = awake(name);
    return kept ? kept->record : Value();
}

std::vector<std::string> Store::namesFrom(std::string_view start) const
{
    std::vector<std::string> names;
    for (auto at = all_.lower_bound(start); at != all_.end() && at->first.starts_with(start); ++at)
        names.push_back(at->first);
    return names;
}

Value Store::change(std::string_view name)
{
    if (const Kept* kept = awake(name)) {
        if (std::ranges::find(touched_, name) == touched_.end())
            touched_.emplace_back(name);
        return kept->record;
    }
    touched_.emplace_back(name);
    Kept& kept = all_[std::string(name)];
    kept.record = Value::record();
    kept.asked = round_;
    return kept.record;
}

bool Store::write(const std::vector<Database::Row>& rows) { return rows.empty() || Writer::writeAll(*database_, rows, damaged_); }

bool Store::keep()
{
    std::vector<Database::Row> rows;
    std::vector<Before> before;
    for (const std::string& name : touched_) {
        Kept& kept = all_[name];
        std::string text = textOf(name, kept.record);
        if (text == kept.text)
            continue;
        before.push_back({name, std::exchange(kept.text, text)});
        rows.push_back(rowOf(name, kept.record, std::move(text)));
    }
    if (!writer_ && !write(rows)) {
        takeBack(before);
        undo();
        return false;
    }
    touched_.clear();
    if (rows.empty())
        return true;
    ++ticket_;
    for (const Database::Row& row : rows) {
        Kept& kept = all_[row.name];
        kept.ticket = ticket_;
        kept.said = roughly(row.said);
        know(row.name, kept.record);
    }
    if (writer_) {
        unsure_.push_back({ticket_, std::move(before)});
        writer_->hand({ticket_, std::move(rows)});
    }
    return true;
}

void Store::takeBack(const std::vector<Before>& before)
{
    for (const Before& state : before)
        all_[state.name].text = state.text;
}

void Store::undo()
{
    for (const std::string& name : touched_) {
        const auto found = all_.find(name);
        if (found == all_.end())
            continue;
        Kept& kept = found->second;
        if (kept.text.empty()) { // the record is new, so it is removed
            all_.erase(found);
            continue;
        }
        if (textOf(name, kept.record) == kept.text)
            continue;
        const Value said = isShared(name) ? Value() : kept.record[saidLast], before = base::readJson(kept.text).value;
        kept.record.clear(); // changes the record in place, because other objects have references to it
        for (const auto& [key, field] : before.fields())
            kept.record.set(key, field);
        if (!said.missing())
            kept.record.set(saidLast, said);
    }
    touched_.clear();
}

// If only the field `last` of an account has changed, this call saves the account, and a later call unloads it.
void Store::rest(const std::set<std::string>& except)
{
    constexpr int rounds = 2;
    ++round_;
    std::vector<Database::Row> said;
    for (auto& [name, kept] : all_) {
        const bool sure = unsure_.empty() || kept.ticket < unsure_.front().ticket;
        if (kept.record.missing() || kept.asked > round_ - rounds || !sure || isShared(name) || except.contains(name)
            || std::ranges::find(touched_, name) != touched_.end())
            continue;
        if (roughly(saidTo(name, kept.record)) != kept.said) {
            said.push_back(rowOf(name, kept.record, kept.text));
            continue;
        }
        kept.record = {};
        std::string().swap(kept.text);
    }
    if (said.empty() || (!writer_ && !write(said)))
        return;
    ++ticket_;
    for (const Database::Row& row : said) {
        all_[row.name].said = roughly(row.said);
        all_[row.name].ticket = ticket_;
    }
    if (writer_) {
        unsure_.push_back({ticket_, {}});
        writer_->hand({ticket_, std::move(said)});
    }
}

// --- writing in a thread ---

void Store::writeAside() { writer_ = std::make_unique<Writer>(file_, damaged_); }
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
    // Changes that were made after the lost ones may depend on them, so all of them are undone.
    std::set<std::string> changed;
    for (auto one = unsure_.rbegin(); one != unsure_.rend(); ++one) {
        takeBack(one->before);
        for (const Before& state : one->before)
            changed.insert(state.name);
    }
    unsure_.clear();
    touched_.insert(touched_.end(), changed.begin(), changed.end());
    undo();
    for (const std::string& name : changed)
        if (const auto found = all_.find(name); found != all_.end())
            know(name, found->second.record);
        else
            know(name, {});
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
