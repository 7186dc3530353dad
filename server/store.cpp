#include "server/store.h"

#include "server/oldfolder.h"
#include "server/damageddatabase.h"
#include "server/damagedtext.h"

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
constexpr std::int64_t numberGap = 1'000'000;

// Returns the number in a record's name, such as 1001 for "accounts/1001", or 0 if it has none.
std::int64_t numberIn(std::string_view name) { return base::parseInteger(name.substr(name.find('/') + 1)).value_or(0); }

// An account's field `last` has its last request and reply. It changes with each request, so the database has a
// separate column for it. Shared records have no such field.
constexpr const char* lastFieldName = "last";
bool isShared(std::string_view name) { return name.starts_with("shared/"); }
std::string lastFieldOf(std::string_view name, const Value& record) { return isShared(name) ? std::string() : base::writeJson(record[lastFieldName]); }

std::string textOf(std::string_view name, const Value& record)
{
    if (isShared(name) || !record.has(lastFieldName))
        return base::writeJson(record);
    const Value kept = Value::record();
    for (const auto& [key, field] : record.fields())
        if (key.view() != lastFieldName)
            kept.set(key, field);
    return base::writeJson(kept);
}

std::size_t textHash(const std::string& text) { return std::hash<std::string>{}(text); }

bool isNotEmpty(const std::string& file)
{
    std::error_code error;
    const auto size = fs::file_size(file, error);
    return !error && size > 0;
}

// Copies a file. copy_file() can report a full disk as a broken one. So if it fails, this function deletes the
// incomplete copy and then looks at the free space to find the real reason.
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
        std::uint64_t writeNumber;
        std::vector<Database::Row> rows;
    };

    Writer(const std::string& file, std::atomic<bool>& itIsDamaged)
        : database(file, Database::ManyThreads), isDamaged(itIsDamaged), eventDescriptor(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), thread([this] { run(); }),
          logCopier([log = std::make_unique<Database>(file, Database::ManyThreads)](const std::stop_token& stop) {
              constexpr auto each = std::chrono::seconds(1); // a power cut loses at most this much
              std::mutex nobodys;
              std::condition_variable_any pause;
              for (std::unique_lock lock(nobodys); !stop.stop_requested(); pause.wait_for(lock, stop, each, [] { return false; }))
                  log->copyLogToFile();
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
        ::close(eventDescriptor);
    }

    void addJob(Job job)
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
            wake.wait(lock, [this] { return ending || (!jobs.empty() && !writeFailed); });
            if (jobs.empty() || writeFailed)
                return;
            const std::vector<Job> mine = std::exchange(jobs, {});
            lock.unlock();
            const bool good = write(mine);
            lock.lock();
            writeFailed = !good;
            if (good)
                lastWritten = mine.back().writeNumber;
            constexpr std::uint64_t once = 1;
            if (::write(eventDescriptor, &once, sizeof once) < 0 && errno != EAGAIN)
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

    // Tries again for some seconds if the disk is full. If it has been full for longer, each write is tried only once,
    // so that players don't wait for every request. Returns whether the rows are written.
    bool writeOrWait(const std::vector<Database::Row>& rows)
    {
        using Clock = std::chrono::steady_clock;
        while (!writeAll(database, rows, isDamaged)) {
            fullSince = fullSince.value_or(Clock::now());
            if (isDamaged)
                return false;
            // Also waits before it gives up. Otherwise, clients that repeat their requests would make it try without a
            // pause.
            std::this_thread::sleep_for(std::chrono::milliseconds(300));
            if (Clock::now() - *fullSince >= std::chrono::duration<double>(retrySeconds))
                return false;
        }
        fullSince.reset();
        return true;
    }

    static bool writeAll(const Database& database, const std::vector<Database::Row>& rows, std::atomic<bool>& isDamaged)
    {
        try {
            database.runInTransaction([&] { database.put(rows); });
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
    const int eventDescriptor;
    std::mutex mutex;
    std::condition_variable wake;
    std::vector<Job> jobs;
    std::uint64_t lastWritten = 0;
    std::optional<std::chrono::steady_clock::time_point> fullSince;
    bool writeFailed = false, ending = false; // `lost`: a write has failed; nothing is written until handleFinishedWrites() has undone it
    std::thread thread;                // runs run(); declared after all members that it uses
    std::jthread logCopier;                 // copies the log into the database file
};

// --- the folder ---

Store::Store(std::string folder, StoreIndex index) : folder_(std::move(folder)), file_(folder_ + "world.db"), index_(std::move(index))
{
    lock();
    try {
        hadCrashed_ = std::filesystem::exists(file_ + "-wal"); // the log is deleted when a server ends normally
        installRepaired();
        try {
            open();
        } catch (const DatabaseError& error) {
            if (!error.damaged)
                throw;
            base::logError("%s is damaged: %s", file_, error.what());
            repair();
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
    records_.clear();
    if (!isNotEmpty(file_) && isNotEmpty(file_ + "-wal")) // SQLite would delete the log, which still has data
        throw DatabaseError("only its log is left", true);
    database_ = std::make_unique<Database>(file_);
    if (database_->isNew())
        importOldFolder();
    // Reads all index entries as one JSON text, because records from the same text share the names of their fields,
    // which saves memory.
    std::vector<std::string> names;
    std::string abouts = "[";
    database_->forEachIndexEntry([&](Database::Row&& row) {
        records_[row.name];
        lastNumber_ = std::max({lastNumber_, row.number, numberIn(row.name)});
        abouts += (names.empty() ? "" : ",") + row.indexEntry;
        names.push_back(std::move(row.name));
    });
    const bool known = database_->version() == index_.version;
    const Value read = known ? base::readJson(abouts + "]", file_) : Value();
    if (known && read.size() != names.size())
        throw DatabaseError("what is known of its records cannot be read", true);
    for (std::size_t at = 0; known && index_.updateEntry && at < names.size(); ++at)
        index_.updateEntry(names[at], read[at]);
    if (known)
        return;
    database_->runInTransaction([&] {
        for (const std::string& name : names) {
            StoredRecord& kept = records_[name];
            load(name, kept);
            updateEntry(name, kept.record);
            database_->put({rowOf(name, kept.record, std::move(kept.text))});
            kept = {};
        }
        database_->createTable(index_.version);
    });
}

// Fills a new database with the records of an older server version, which saved them in files, if the folder has such
// files.
void Store::importOldFolder()
{
    int count = 0;
    database_->runInTransaction([&] {
        database_->createTable(index_.version);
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
void Store::repair()
{
    if (database_)
        database_->keepLogOnClose(); // nothing must be written into the damaged file
    database_.reset();
    const std::string damaged = file_ + ".copy", mended = file_ + ".mended";
    const auto clear = [&] {
        for (const std::string& file : {damaged, mended})
            for (const char* part : {"", "-wal", "-shm"})
                fs::remove(file + part);
    };
    clear();
    lastNumber_ += numberGap;
    std::size_t count = 0;
    try {
        for (const std::string part : {"", "-wal"})
            if (fs::exists(file_ + part))
                copy(file_ + part, damaged + part);
        count = writeReadable(damaged, mended);
    } catch (const std::exception& error) {
        clear(); // frees the space, because the disk may be full
        throw std::runtime_error("it is damaged, and mending takes room for three more like it: " + std::string(error.what()));
    }
    fs::remove(damaged);
    fs::rename(mended, file_ + ".whole");
    installRepaired();
    damaged_ = false;
    base::logError("%d records could be read and go on", count);
}

// Replaces the damaged database with the repaired one, if there is a repaired one. A repaired database gets the name
// "world.db.whole" as soon as it is complete. So if the server is killed in this function, its next start continues
// here. The old log is moved first, because SQLite would use it for the new database.
void Store::installRepaired()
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
std::size_t Store::writeReadable(const std::string& damaged, const std::string& mended)
{
    std::set<std::string> names;
    const Database into(mended);
    const auto write = [&](const std::string& name, const Value& record) {
        if (names.empty())
            into.createTable(index_.version);
        names.insert(name);
        into.put({rowOf(name, record, textOf(name, record))});
    };
    into.runInTransaction([&] {
        readDamagedDatabase(damaged, [&](const Database::Row& row) {
            lastNumber_ = std::max(lastNumber_, std::max(row.number, numberIn(row.name)) + numberGap);
            const base::JsonResult whole = base::readJson(row.text);
            const Value record = whole ? whole.value : readDamagedJson(row.text);
            if (!record.isRecord())
                return false;
            if (!whole && !isShared(row.name))
                record.set("torn", true);
            if (!isShared(row.name))
                record.set(lastFieldName, base::readJson(row.lastField).value);
            write(row.name, record);
            return true;
        });
        for (const auto& [name, kept] : records_)
            if (kept.record.isRecord())
                write(name, kept.record);
    });
    into.emptyLog();
    return names.size();
}

Store::~Store()
{
    onChangesLost = {}; // not called any more, because its owner is being destroyed, too
    savedCallbacks_.clear();
    waitUntilWritten();
    writer_.reset();
    bool all = save();
    std::vector<Database::Row> said;
    for (const auto& [name, kept] : records_)
        if (kept.record.isRecord() && textHash(lastFieldOf(name, kept.record)) != kept.lastFieldHash)
            said.push_back(rowOf(name, kept.record, kept.text));
    all = write(said) && all;
    if (!all) {
        base::logWarning("%s: not everything is kept", folder_);
        database_->keepLogOnClose();
    }
    try {
        if (damaged_)
            repair();
    } catch (const std::exception& error) {
        base::logError("%s cannot be mended: %s", file_, error.what());
    }
    database_.reset();
    ::close(lock_);
}

// --- records ---

void Store::updateEntry(const std::string& name, const Value& record)
{
    if (index_.updateEntry)
        index_.updateEntry(name, index_.makeEntry && record.isRecord() ? index_.makeEntry(name, record) : Value());
}

Database::Row Store::rowOf(const std::string& name, const Value& record, std::string text) const
{
    return {name, lastNumber_, index_.makeEntry ? base::writeJson(index_.makeEntry(name, record)) : "null", lastFieldOf(name, record), std::move(text)};
}

void Store::load(const std::string& name, StoredRecord& kept)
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
    if (!row.lastField.empty())
        kept.record.set(lastFieldName, base::readJson(row.lastField).value);
    kept.text = std::move(row.text);
    kept.lastFieldHash = textHash(row.lastField);
}

Store::StoredRecord* Store::loadIfNeeded(std::string_view name)
{
    const auto found = records_.find(name);
    if (found == records_.end())
        return nullptr;
    StoredRecord& kept = found->second;
    if (kept.record.missing())
        load(found->first, kept);
    kept.lastUsed = unloadRound_;
    return &kept;
}

Value Store::read(std::string_view name)
{
    const StoredRecord* kept = loadIfNeeded(name);
    return kept ? kept->record : Value();
}

std::vector<std::string> Store::namesWithPrefix(std::string_view start) const
{
    std::vector<std::string> names;
    for (auto at = records_.lower_bound(start); at != records_.end() && at->first.starts_with(start); ++at)
        names.push_back(at->first);
    return names;
}

Value Store::change(std::string_view name)
{
    if (const StoredRecord* kept = loadIfNeeded(name)) {
        if (std::ranges::find(changed_, name) == changed_.end())
            changed_.emplace_back(name);
        return kept->record;
    }
    changed_.emplace_back(name);
    StoredRecord& kept = records_[std::string(name)];
    kept.record = Value::record();
    kept.lastUsed = unloadRound_;
    return kept.record;
}

bool Store::write(const std::vector<Database::Row>& rows) { return rows.empty() || Writer::writeAll(*database_, rows, damaged_); }

bool Store::save()
{
    std::vector<Database::Row> rows;
    std::vector<EarlierState> before;
    for (const std::string& name : changed_) {
        StoredRecord& kept = records_[name];
        std::string text = textOf(name, kept.record);
        if (text == kept.text)
            continue;
        before.push_back({name, std::exchange(kept.text, text)});
        rows.push_back(rowOf(name, kept.record, std::move(text)));
    }
    if (!writer_ && !write(rows)) {
        revertSavedTexts(before);
        undo();
        return false;
    }
    changed_.clear();
    if (rows.empty())
        return true;
    ++lastWriteNumber_;
    for (const Database::Row& row : rows) {
        StoredRecord& kept = records_[row.name];
        kept.writeNumber = lastWriteNumber_;
        kept.lastFieldHash = textHash(row.lastField);
        updateEntry(row.name, kept.record);
    }
    if (writer_) {
        pendingWrites_.push_back({lastWriteNumber_, std::move(before)});
        writer_->addJob({lastWriteNumber_, std::move(rows)});
    }
    return true;
}

void Store::revertSavedTexts(const std::vector<EarlierState>& before)
{
    for (const EarlierState& state : before)
        records_[state.name].text = state.text;
}

void Store::undo()
{
    for (const std::string& name : changed_) {
        const auto found = records_.find(name);
        if (found == records_.end())
            continue;
        StoredRecord& kept = found->second;
        if (kept.text.empty()) { // the record is new, so it is removed
            records_.erase(found);
            continue;
        }
        if (textOf(name, kept.record) == kept.text)
            continue;
        const Value said = isShared(name) ? Value() : kept.record[lastFieldName], before = base::readJson(kept.text).value;
        kept.record.clear(); // changes the record in place, because other objects have references to it
        for (const auto& [key, field] : before.fields())
            kept.record.set(key, field);
        if (!said.missing())
            kept.record.set(lastFieldName, said);
    }
    changed_.clear();
}

// If only the field `last` of an account has changed, this call saves the account, and a later call unloads it.
void Store::unloadIdle(const std::set<std::string>& except)
{
    constexpr int rounds = 2;
    ++unloadRound_;
    std::vector<Database::Row> said;
    for (auto& [name, kept] : records_) {
        const bool sure = pendingWrites_.empty() || kept.writeNumber < pendingWrites_.front().writeNumber;
        if (kept.record.missing() || kept.lastUsed > unloadRound_ - rounds || !sure || isShared(name) || except.contains(name)
            || std::ranges::find(changed_, name) != changed_.end())
            continue;
        if (textHash(lastFieldOf(name, kept.record)) != kept.lastFieldHash) {
            said.push_back(rowOf(name, kept.record, kept.text));
            continue;
        }
        kept.record = {};
        std::string().swap(kept.text);
    }
    if (said.empty() || (!writer_ && !write(said)))
        return;
    ++lastWriteNumber_;
    for (const Database::Row& row : said) {
        records_[row.name].lastFieldHash = textHash(row.lastField);
        records_[row.name].writeNumber = lastWriteNumber_;
    }
    if (writer_) {
        pendingWrites_.push_back({lastWriteNumber_, {}});
        writer_->addJob({lastWriteNumber_, std::move(said)});
    }
}

// --- writing in a thread ---

void Store::startWritingThread() { writer_ = std::make_unique<Writer>(file_, damaged_); }
int Store::eventDescriptor() const { return writer_ ? writer_->eventDescriptor : -1; }

void Store::whenSaved(std::function<void(bool)> callback)
{
    if (pendingWrites_.empty() && savedCallbacks_.empty())
        callback(true);
    else
        savedCallbacks_.emplace_back(lastWriteNumber_, std::move(callback));
}

void Store::handleFinishedWrites()
{
    if (!writer_)
        return;
    std::uint64_t heard = 0, written = 0;
    if (::read(writer_->eventDescriptor, &heard, sizeof heard) < 0 && errno == EAGAIN && pendingWrites_.empty())
        return;
    bool lost = false;
    {
        const std::lock_guard lock(writer_->mutex);
        written = writer_->lastWritten;
        if ((lost = std::exchange(writer_->writeFailed, false)))
            writer_->jobs.clear();
    }
    while (!pendingWrites_.empty() && pendingWrites_.front().writeNumber <= written)
        pendingWrites_.pop_front();
    const auto tellAll = [this](std::uint64_t upTo, bool kept) {
        while (!savedCallbacks_.empty() && savedCallbacks_.front().first <= upTo) {
            const auto tell = std::move(savedCallbacks_.front().second);
            savedCallbacks_.pop_front();
            tell(kept);
        }
    };
    tellAll(written, true);
    if (!lost)
        return;
    // Changes that were made after the lost ones may depend on them, so all of them are undone.
    std::set<std::string> changed;
    for (auto one = pendingWrites_.rbegin(); one != pendingWrites_.rend(); ++one) {
        revertSavedTexts(one->earlierStates);
        for (const EarlierState& state : one->earlierStates)
            changed.insert(state.name);
    }
    pendingWrites_.clear();
    changed_.insert(changed_.end(), changed.begin(), changed.end());
    undo();
    for (const std::string& name : changed)
        if (const auto found = records_.find(name); found != records_.end())
            updateEntry(name, found->second.record);
        else
            updateEntry(name, {});
    if (onChangesLost)
        onChangesLost();
    tellAll(lastWriteNumber_, false);
}

void Store::waitUntilWritten()
{
    while (writer_ && !pendingWrites_.empty()) {
        {
            std::unique_lock lock(writer_->mutex);
            writer_->wake.wait(lock, [this] { return writer_->writeFailed || writer_->lastWritten >= pendingWrites_.back().writeNumber; });
        }
        handleFinishedWrites();
    }
}

} // namespace server
