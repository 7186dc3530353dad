// The server's saved records. They are in a database and are loaded when they are first used. All changes of a request are
// saved together or undone together, also if the server is killed meanwhile. They are saved before any client is notified.
// Only one server at a time can use a folder.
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

// An index over all records that is kept in memory, so that the records need not be loaded for it.
struct StoreIndex {
    int version = 0; // raise it when `about` returns other data than before, so that all saved entries are replaced
    // Returns the index entry of a record, or a missing value if the record needs none.
    std::function<Value(std::string_view name, const Value& record)> about = {};
    // Called with each entry at the start and after each change. `about` is missing if the record has no entry, or no
    // longer exists.
    std::function<void(const std::string& name, const Value& about)> know = {};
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
    bool hadCrashed() const { return hadCrashed_; } // whether the last server on this folder was killed or crashed
    // Whether a part of the database can't be read. Functions that need this part throw a DatabaseError. The next Store on
    // this folder repairs the database. Accounts that have lost a part of their data then have a field `torn`.
    bool damaged() const { return damaged_; }

    // Names of records are like "accounts/1001", "people/person5" and "shared/guilds".
    Value read(std::string_view name);   // returns a record that must not be changed; missing if there is none
    Value change(std::string_view name); // returns a record to change it; creates the record if needed
    std::vector<std::string> namesFrom(std::string_view start) const; // the names of all records that begin with `start`

    // Saves all records that were changed since the last keep() or undo(). If this fails, it undoes the changes and returns
    // false. An account's field `last` (its last request and reply) changes with every request. If nothing else has
    // changed, the account is not saved.
    bool keep();
    void undo();

    static inline double patience = 10; // seconds for which the writing thread tries again while the disk is full

    // Starts a thread that does all writing from now on. keep() then returns before the changes are on the disk. So
    // code that notifies a client of a change must be passed to whenKept(). settle() calls these functions in their
    // order, each as soon as all earlier changes are on the disk. If writing fails, all changes that are not yet on the
    // disk are undone. Then onLost is called, and after it the waiting functions with `false`.
    void writeAside();
    void whenKept(std::function<void(bool kept)> tell);
    void settle();
    int awaited() const;     // a file descriptor that is readable when settle() has work to do; -1 before writeAside()
    void waitUntilWritten(); // also calls settle()
    std::function<void()> onLost;

    // Unloads the accounts that were not used since the previous call, so that they take no memory. They are loaded
    // again when they are needed. Records in `except` stay loaded.
    void rest(const std::set<std::string>& except);

    std::int64_t nextNumber() { return ++lastNumber_; } // returns a number that nothing else on this server has

private:
    struct Kept {
        Value record;             // missing while the record is not loaded
        std::string text;         // the record as it was last saved, without the field `last`
        std::size_t said = 0;     // a hash of the saved field `last`, to see whether it has changed
        std::uint64_t ticket = 0; // the number of the last write that contains the record
        int asked = 0;            // the value of `round_` when the record was last used
    };
    struct Before {
        std::string name, text; // a record before a change; `text` is "" if the record did not exist
    };
    struct Unsure { // a write that the thread has not finished
        std::uint64_t ticket;
        std::vector<Before> before; // the earlier states of the records, to undo the write
    };
    struct Writer;

    void lock();
    void open();
    void takeOver();
    void mend();
    void putInPlace();
    std::size_t writeAllOf(const std::string& damaged, const std::string& mended);
    void load(const std::string& name, Kept& kept);
    Kept* awake(std::string_view name); // loads the record if needed; returns null if there is none
    void know(const std::string& name, const Value& record);
    Database::Row rowOf(const std::string& name, const Value& record, std::string text) const;
    bool write(const std::vector<Database::Row>& rows);
    void takeBack(const std::vector<Before>& before);

    std::string folder_, file_;
    int lock_ = -1;
    bool hadCrashed_ = false;
    std::atomic<bool> damaged_ = false;
    StoreIndex index_;
    std::unique_ptr<Database> database_;
    std::map<std::string, Kept, std::less<>> all_;
    std::vector<std::string> touched_;
    std::int64_t lastNumber_ = 1000;
    int round_ = 0;

    std::unique_ptr<Writer> writer_;
    std::uint64_t ticket_ = 0;
    std::deque<Unsure> unsure_;
    // The functions of whenKept(), each with the number of the write for which it waits.
    std::deque<std::pair<std::uint64_t, std::function<void(bool)>>> waiting_;
};

} // namespace server
