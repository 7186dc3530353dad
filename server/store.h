// The server's saved records. They are in a database and are loaded when they are first used. All changes of a request
// are saved together or undone together, even if the server is killed meanwhile. They are saved before any client is
// notified of them. Only one server at a time can use a folder.
#pragma once

#include "server/database.h"

#include "base/value.h"

#include <atomic>
#include <cstdint>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

namespace server {

using base::Value;

struct FolderInUse : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// An index with a short entry for each record. It is kept in memory, so that a ranking, for example, can be made
// without loading all records.
struct StoreIndex {
    int version = 0; // raise it when makeEntry() returns other data than before, so that all saved entries are replaced
    // Returns the index entry of a record, or a missing value if the record needs none.
    std::function<Value(std::string_view name, const Value& record)> makeEntry = {};
    // Called with each entry at the start and after each change. `entry` is missing if the record has no entry, or no
    // longer exists.
    std::function<void(const std::string& name, const Value& entry)> updateEntry = {};
};

class Store {
public:
    // `folder` ends with "/". Throws FolderInUse if another server uses the folder, and a runtime_error if it can't be
    // written or its database can't be repaired.
    explicit Store(std::string folder, StoreIndex index = {});
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    const std::string& folder() const { return folder_; }
    bool afterCrash() const { return hadCrashed_; } // whether the last server on this folder was killed or crashed
    // Whether a part of the database can't be read. Functions that need this part throw a DatabaseError. The next Store
    // on this folder repairs the database. Accounts that have lost a part of their data then have a field `torn`.
    bool damaged() const { return damaged_; }

    // Names of records are like "accounts/1001", "people/person5" and "shared/guilds".
    Value read(std::string_view name); // returns a record for reading only, or a missing value if there is none
    Value change(std::string_view name); // returns a record to change it; creates the record if needed
    std::vector<std::string> namesWithPrefix(std::string_view prefix) const; // sorted

    // Saves all records that were changed since the last save() or undo(). If this fails, it undoes the changes and
    // returns false. An account's field `last` (its last request and reply) changes with every request. If nothing else
    // has changed, the account is not saved.
    bool save();
    void undo();

    // How long the writing thread tries again while the disk is full.
    static inline std::atomic<double> retrySeconds = 10;

    // Starts a thread that does all writing from now on. save() then returns before the changes are on the disk. So
    // code that notifies a client of a change must be a callback that is passed to whenSaved().
    void startWritingThread();
    // Stores a callback. handleFinishedWrites() calls it with true when all changes that were saved before are on the
    // disk. If writing fails, all changes that are not yet on the disk are undone. handleFinishedWrites() then calls
    // onChangesLost, and after it the stored callbacks with false.
    void whenSaved(std::function<void(bool saved)> callback);
    void handleFinishedWrites();
    // Returns a file descriptor that is readable when handleFinishedWrites() has work to do, or -1 before
    // startWritingThread().
    int eventDescriptor() const;
    void waitUntilWritten(); // also calls handleFinishedWrites()
    std::function<void()> onChangesLost;

    // Unloads the accounts that were not used since the previous call, so that they take no memory. They are loaded
    // again when they are needed. Records in `except` stay loaded.
    void unloadIdle(const std::set<std::string>& except);

    std::int64_t nextNumber() { return ++lastNumber_; } // returns a number that nothing else on this server has

private:
    struct StoredRecord {
        Value record;                  // missing while the record is not loaded
        std::string text;              // the database's text of the record, which does not contain the field `last`
        std::size_t lastFieldHash = 0; // a hash of the saved field `last`, to see whether it has changed
        std::uint64_t writeNumber = 0; // the number of the last write that contains the record
        int lastUsed = 0;              // the value of `unloadRound_` when the record was last used
    };
    struct EarlierState {
        std::string name, text; // a record before a change; `text` is "" if the record did not exist
    };
    struct PendingWrite { // a write that the writing thread has not finished
        std::uint64_t writeNumber;
        std::vector<EarlierState> earlierStates; // the earlier states of the records, to undo the write
    };
    struct Writer;

    void lock();
    void open();
    void importOldFolder();
    void repair();
    void installRepaired();
    std::size_t writeReadable(const std::string& damaged, const std::string& repaired);
    void load(const std::string& name, StoredRecord& stored);
    StoredRecord* loadIfNeeded(std::string_view name); // loads the record if needed; returns null if there is none
    void updateEntry(const std::string& name, const Value& record);
    Database::Row rowOf(const std::string& name, const Value& record, std::string text) const;
    bool write(const std::vector<Database::Row>& rows);
    void revertSavedTexts(const std::vector<EarlierState>& earlierStates);

    std::string folder_, file_;
    int lock_ = -1;
    bool hadCrashed_ = false;
    std::atomic<bool> damaged_ = false;
    StoreIndex index_;
    std::unique_ptr<Database> database_;
    std::map<std::string, StoredRecord, std::less<>> records_;
    std::vector<std::string> changed_;
    std::int64_t lastNumber_ = 1000;
    int unloadRound_ = 0;

    std::unique_ptr<Writer> writer_;
    std::uint64_t lastWriteNumber_ = 0;
    std::deque<PendingWrite> pendingWrites_;
    // The functions that were passed to whenSaved(), each with the number of the write for which it waits.
    std::deque<std::pair<std::uint64_t, std::function<void(bool)>>> savedCallbacks_;
};

} // namespace server
