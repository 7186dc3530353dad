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

// After a repair, nextNumber() continues this much higher, because records that were lost may have used the next
// numbers, and no number may be used twice.
constexpr std::int64_t numberGap = 1'000'000;

// Returns the number in a record's name, such as 1001 for "accounts/1001", or 0 if it has none.
std::int64_t numberIn(std::string_view name) { return base::parseInteger(name.substr(name.find('/') + 1)).value_or(0); }

// An account's field `last` has its last request and reply. It changes with each request, so the database has a
// separate column for it. Shared records have no such field.
constexpr const char* lastFieldName = "last";
bool isShared(std::string_view name) { return name.starts_with("shared/"); }
std::string lastFieldOf(std::string_view name, const Value& record)
{
    return isShared(name) ? std::string() : base::writeJson(record[lastFieldName]);
}

std::string textOf(std::string_view name, const Value& record)
{
    if (isShared(name) || !record.has(lastFieldName))
        return base::writeJson(record);
    const Value others = Value::record();
    for (const auto& [key, field] : record.fields())
        if (key.view() != lastFieldName)
            others.set(key, field);
    return base::writeJson(others);
}

std::size_t textHash(const std::string& text) { return std::hash<std::string>{}(text); }

bool isNotEmpty(const std::string& file)
{
    std::error_code error;
    const auto size = fs::file_size(file, error);
    return !error && size > 0;
}

// Copies a file. copy_file() can report a wrong reason when the disk is full. So if it fails, this function deletes the
// incomplete copy and then looks at the free space to find the real reason.
void copy(const std::string& file, const std::string& destination)
{
    std::error_code error;
    if (fs::copy_file(file, destination, error))
        return;
    fs::remove(destination);
    const bool full = fs::space(fs::path(file).parent_path()).available < fs::file_size(file);
    throw std::runtime_error("cannot copy " + file + ": " + (full ? std::strerror(ENOSPC) : error.message()));
}

} // namespace

// --- the writing threads: one saves changes, the other copies the database's log into its file ---

struct Store::Writer {
    struct Job {
        std::uint64_t writeNumber;
        std::vector<Database::Row> rows;
    };

    Writer(const std::string& file, std::atomic<bool>& damagedFlag)
        : database(file, Database::ManyThreads), isDamaged(damagedFlag),
          eventDescriptor(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), thread([this] { run(); }),
          logCopier([log = std::make_unique<Database>(file, Database::ManyThreads)](const std::stop_token& stop) {
              constexpr auto interval = std::chrono::seconds(1); // a power cut loses at most the changes of this time
              std::mutex unusedMutex;
              std::condition_variable_any pause;
              for (std::unique_lock lock(unusedMutex); !stop.stop_requested();
                  pause.wait_for(lock, stop, interval, [] { return false; }))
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
            const std::vector<Job> taken = std::exchange(jobs, {});
            lock.unlock();
            const bool isWritten = write(taken);
            lock.lock();
            writeFailed = !isWritten;
            if (isWritten)
                lastWritten = taken.back().writeNumber;
            constexpr std::uint64_t increment = 1;
            if (::write(eventDescriptor, &increment, sizeof increment) < 0 && errno != EAGAIN)
                base::logError("cannot report finished writes: %s", std::strerror(errno));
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

    // Tries again for `retrySeconds` if the rows can't be written. If the disk has been full for longer, each write is
    // tried only once, so that players don't wait for every request. Returns whether the rows are written.
    bool writeOrWait(const std::vector<Database::Row>& rows)
    {
        using Clock = std::chrono::steady_clock;
        while (!writeAll(database, rows, isDamaged)) {
            fullSince = fullSince.value_or(Clock::now());
            if (isDamaged)
                return false;
            // Waits even after the last attempt. Otherwise, clients that repeat their requests would cause attempts
            // without a pause.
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
            base::logError("cannot write to the database: %s", error.what());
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
    // `writeFailed`: a write has failed, and nothing is written until handleFinishedWrites() has undone the failed
    // changes.
    bool writeFailed = false, ending = false;
    std::thread thread; // runs run(); declared after all members that it uses
    std::jthread logCopier; // copies the log into the database file
};

// --- the folder ---

Store::Store(std::string folder, StoreIndex index)
    : folder_(std::move(folder)), file_(folder_ + "world.db"), index_(std::move(index))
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
            base::logError("%s is damaged and will be repaired: %s", file_, error.what());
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
        const int reason = errno;
        ::close(lock_);
        if (reason != EWOULDBLOCK)
            throw std::runtime_error(folder_ + " cannot be locked: " + std::strerror(reason)
                + ". Some network drives cannot lock files. To save the accounts on another drive, start the game with: "
                  "XDG_DATA_HOME=<folder> ./play");
        throw FolderInUse(folder_ + " is in use by another server");
    }
    ::futimens(lock_, nullptr); // the file's time tells other servers when this one started
}

void Store::open()
{
    records_.clear();
    if (!isNotEmpty(file_) && isNotEmpty(file_ + "-wal")) // SQLite would delete the log, which still has data
        throw DatabaseError("the file is missing or empty, and only its log is left", true);
    database_ = std::make_unique<Database>(file_);
    if (database_->isNew())
        importOldFolder();
    // Parses the index entries of all records together as one JSON text, because values from the same text share the
    // names of their fields, which saves memory.
    std::vector<std::string> names;
    std::string entries = "[";
    database_->forEachIndexEntry([&](Database::Row&& row) {
        records_[row.name];
        lastNumber_ = std::max({lastNumber_, row.number, numberIn(row.name)});
        entries += (names.empty() ? "" : ",") + row.indexEntry;
        names.push_back(std::move(row.name));
    });
    const bool isIndexUsable = database_->version() == index_.version;
    const Value index = isIndexUsable ? base::readJson(entries + "]", file_) : Value();
    if (isIndexUsable && index.size() != names.size())
        throw DatabaseError("the index of its records cannot be read", true);
    for (std::size_t at = 0; isIndexUsable && index_.updateEntry && at < names.size(); ++at)
        index_.updateEntry(names[at], index[at]);
    if (isIndexUsable)
        return;
    // Makes all index entries anew, because the saved ones come from another version of makeEntry().
    database_->runInTransaction([&] {
        for (const std::string& name : names) {
            StoredRecord& stored = records_[name];
            load(name, stored);
            updateEntry(name, stored.record);
            database_->put({rowOf(name, stored.record, std::move(stored.text))});
            stored = {};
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
        base::logWarning("%s did not exist: imported %d records from the files of an older server version", file_, count);
    else
        base::logInfo("server", "created the new database %s", file_);
}

// Repairs a damaged database: writes everything that can still be read into a new database, which then replaces the
// damaged one. The damaged files are moved to another folder.
void Store::repair()
{
    if (database_)
        database_->keepLogOnClose(); // nothing must be written into the damaged file
    database_.reset();
    const std::string damaged = file_ + ".copy", repaired = file_ + ".mended";
    const auto clear = [&] {
        for (const std::string& file : {damaged, repaired})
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
        count = writeReadable(damaged, repaired);
    } catch (const std::exception& error) {
        clear(); // frees the space, because the disk may be full
        throw std::runtime_error(
            "it is damaged and could not be repaired (this needs free space for three more files of its size): "
            + std::string(error.what()));
    }
    fs::remove(damaged);
    fs::rename(repaired, file_ + ".whole");
    installRepaired();
    damaged_ = false;
    base::logError("the database is repaired: %d records could be read", count);
}

// Replaces the damaged database with the repaired one, if there is a repaired one. A repaired database gets the name
// "world.db.whole" as soon as it is complete. So if the server is killed in this function, its next start continues
// here. The old log is moved first, because SQLite would use it for the new database.
void Store::installRepaired()
{
    const std::string repaired = file_ + ".whole";
    if (!fs::exists(repaired))
        return;
    fs::path backup;
    for (int number = 1; !fs::create_directory(backup = file_ + ".broken-" + std::to_string(number)); ++number) {
    }
    for (const std::string part : {"-wal", ""})
        if (fs::exists(file_ + part))
            fs::rename(file_ + part, backup / fs::path(file_ + part).filename());
    fs::remove(file_ + "-shm");
    fs::rename(repaired, file_);
    hadCrashed_ = true;
    base::logError("replaced %s with the repaired database; the damaged files are in %s", file_, backup.string());
}

// Writes all records that can be read from the damaged copy into a new database, and returns their number. Records that
// are loaded are written in their current state. If there are no records at all, the new database stays empty, and
// open() treats it like one that was just created.
std::size_t Store::writeReadable(const std::string& damaged, const std::string& repaired)
{
    std::set<std::string> names;
    const Database database(repaired);
    const auto write = [&](const std::string& name, const Value& record) {
        if (names.empty())
            database.createTable(index_.version);
        names.insert(name);
        database.put({rowOf(name, record, textOf(name, record))});
    };
    database.runInTransaction([&] {
        readDamagedDatabase(damaged, [&](const Database::Row& row) {
            lastNumber_ = std::max(lastNumber_, std::max(row.number, numberIn(row.name)) + numberGap);
            const base::JsonResult parsed = base::readJson(row.text);
            const Value record = parsed ? parsed.value : readDamagedJson(row.text);
            if (!record.isRecord())
                return false;
            if (!parsed && !isShared(row.name))
                record.set("torn", true);
            if (!isShared(row.name))
                record.set(lastFieldName, base::readJson(row.lastField).value);
            write(row.name, record);
            return true;
        });
        for (const auto& [name, stored] : records_)
            if (stored.record.isRecord())
                write(name, stored.record);
    });
    database.emptyLog();
    return names.size();
}

Store::~Store()
{
    onChangesLost = {}; // not called any more, because its owner is being destroyed, too
    savedCallbacks_.clear();
    waitUntilWritten();
    writer_.reset();
    bool isComplete = save();
    std::vector<Database::Row> lastFieldRows;
    for (const auto& [name, stored] : records_)
        if (stored.record.isRecord() && textHash(lastFieldOf(name, stored.record)) != stored.lastFieldHash)
            lastFieldRows.push_back(rowOf(name, stored.record, stored.text));
    isComplete = write(lastFieldRows) && isComplete;
    if (!isComplete) {
        base::logWarning("%s: the last changes could not be saved", folder_);
        database_->keepLogOnClose();
    }
    try {
        if (damaged_)
            repair();
    } catch (const std::exception& error) {
        base::logError("cannot repair %s: %s", file_, error.what());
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
    return {name, lastNumber_, index_.makeEntry ? base::writeJson(index_.makeEntry(name, record)) : "null",
        lastFieldOf(name, record), std::move(text)};
}

void Store::load(const std::string& name, StoredRecord& stored)
{
    Database::Row row;
    try {
        row = database_->read(name);
        stored.record = base::readJson(row.text, name);
    } catch (const DatabaseError& error) {
        base::logError("cannot read the record %s: %s", name, error.what());
    }
    if (!stored.record.isRecord()) {
        damaged_ = true;
        stored.record = {};
        throw DatabaseError(name + " cannot be read", true);
    }
    if (!row.lastField.empty())
        stored.record.set(lastFieldName, base::readJson(row.lastField).value);
    stored.text = std::move(row.text);
    stored.lastFieldHash = textHash(row.lastField);
}

Store::StoredRecord* Store::loadIfNeeded(std::string_view name)
{
    const auto found = records_.find(name);
    if (found == records_.end())
        return nullptr;
    StoredRecord& stored = found->second;
    if (stored.record.missing())
        load(found->first, stored);
    stored.lastUsed = unloadRound_;
    return &stored;
}

Value Store::read(std::string_view name)
{
    const StoredRecord* stored = loadIfNeeded(name);
    return stored ? stored->record : Value();
}

std::vector<std::string> Store::namesWithPrefix(std::string_view prefix) const
{
    std::vector<std::string> names;
    for (auto at = records_.lower_bound(prefix); at != records_.end() && at->first.starts_with(prefix); ++at)
        names.push_back(at->first);
    return names;
}

Value Store::change(std::string_view name)
{
    if (const StoredRecord* stored = loadIfNeeded(name)) {
        if (std::ranges::find(changed_, name) == changed_.end())
            changed_.emplace_back(name);
        return stored->record;
    }
    changed_.emplace_back(name);
    StoredRecord& stored = records_[std::string(name)];
    stored.record = Value::record();
    stored.lastUsed = unloadRound_;
    return stored.record;
}

bool Store::write(const std::vector<Database::Row>& rows)
{
    return rows.empty() || Writer::writeAll(*database_, rows, damaged_);
}

bool Store::save()
{
    std::vector<Database::Row> rows;
    std::vector<EarlierState> earlierStates;
    for (const std::string& name : changed_) {
        StoredRecord& stored = records_[name];
        std::string text = textOf(name, stored.record);
        if (text == stored.text)
            continue;
        earlierStates.push_back({name, std::exchange(stored.text, text)});
        rows.push_back(rowOf(name, stored.record, std::move(text)));
    }
    if (!writer_ && !write(rows)) {
        revertSavedTexts(earlierStates);
        undo();
        return false;
    }
    changed_.clear();
    if (rows.empty())
        return true;
    ++lastWriteNumber_;
    for (const Database::Row& row : rows) {
        StoredRecord& stored = records_[row.name];
        stored.writeNumber = lastWriteNumber_;
        stored.lastFieldHash = textHash(row.lastField);
        updateEntry(row.name, stored.record);
    }
    if (writer_) {
        pendingWrites_.push_back({lastWriteNumber_, std::move(earlierStates)});
        writer_->addJob({lastWriteNumber_, std::move(rows)});
    }
    return true;
}

void Store::revertSavedTexts(const std::vector<EarlierState>& earlierStates)
{
    for (const EarlierState& state : earlierStates)
        records_[state.name].text = state.text;
}

void Store::undo()
{
    for (const std::string& name : changed_) {
        const auto found = records_.find(name);
        if (found == records_.end())
            continue;
        StoredRecord& stored = found->second;
        if (stored.text.empty()) { // the record is not in the database yet, so it is removed
            records_.erase(found);
            continue;
        }
        if (textOf(name, stored.record) == stored.text)
            continue;
        const Value lastField = isShared(name) ? Value() : stored.record[lastFieldName];
        const Value earlier = base::readJson(stored.text).value;
        stored.record.clear(); // changes the record in place, because other objects have references to it
        for (const auto& [key, field] : earlier.fields())
            stored.record.set(key, field);
        if (!lastField.missing())
            stored.record.set(lastFieldName, lastField);
    }
    changed_.clear();
}

// If an account's field `last` (its last request and reply) has changed, this call saves the account, but keeps it
// loaded. A later call unloads it.
void Store::unloadIdle(const std::set<std::string>& except)
{
    constexpr int rounds = 2;
    ++unloadRound_;
    std::vector<Database::Row> lastFieldRows;
    for (auto& [name, stored] : records_) {
        const bool isWritten = pendingWrites_.empty() || stored.writeNumber < pendingWrites_.front().writeNumber;
        if (stored.record.missing() || stored.lastUsed > unloadRound_ - rounds || !isWritten || isShared(name)
            || except.contains(name) || std::ranges::find(changed_, name) != changed_.end())
            continue;
        if (textHash(lastFieldOf(name, stored.record)) != stored.lastFieldHash) {
            lastFieldRows.push_back(rowOf(name, stored.record, stored.text));
            continue;
        }
        stored.record = {};
        std::string().swap(stored.text);
    }
    if (lastFieldRows.empty() || (!writer_ && !write(lastFieldRows)))
        return;
    ++lastWriteNumber_;
    for (const Database::Row& row : lastFieldRows) {
        records_[row.name].lastFieldHash = textHash(row.lastField);
        records_[row.name].writeNumber = lastWriteNumber_;
    }
    if (writer_) {
        pendingWrites_.push_back({lastWriteNumber_, {}});
        writer_->addJob({lastWriteNumber_, std::move(lastFieldRows)});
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
    std::uint64_t finishedWrites = 0, written = 0;
    if (::read(writer_->eventDescriptor, &finishedWrites, sizeof finishedWrites) < 0 && errno == EAGAIN
        && pendingWrites_.empty())
        return;
    bool failed = false;
    {
        const std::lock_guard lock(writer_->mutex);
        written = writer_->lastWritten;
        if ((failed = std::exchange(writer_->writeFailed, false)))
            writer_->jobs.clear();
    }
    while (!pendingWrites_.empty() && pendingWrites_.front().writeNumber <= written)
        pendingWrites_.pop_front();
    const auto callAll = [this](std::uint64_t upTo, bool saved) {
        while (!savedCallbacks_.empty() && savedCallbacks_.front().first <= upTo) {
            const auto callback = std::move(savedCallbacks_.front().second);
            savedCallbacks_.pop_front();
            callback(saved);
        }
    };
    callAll(written, true);
    if (!failed)
        return;
    // Changes that were made after the failed ones may depend on them, so all of them are undone.
    std::set<std::string> changed;
    for (auto write = pendingWrites_.rbegin(); write != pendingWrites_.rend(); ++write) {
        revertSavedTexts(write->earlierStates);
        for (const EarlierState& state : write->earlierStates)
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
    callAll(lastWriteNumber_, false);
}

void Store::waitUntilWritten()
{
    while (writer_ && !pendingWrites_.empty()) {
        {
            std::unique_lock lock(writer_->mutex);
            writer_->wake.wait(lock,
                [this] { return writer_->writeFailed || writer_->lastWritten >= pendingWrites_.back().writeNumber; });
        }
        handleFinishedWrites();
    }
}

} // namespace server
