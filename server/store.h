// The server's records. What has changed is written together, before anybody is told of it: a kill finds all of it or
// nothing. What must not count is undone. Records rest in a database until somebody asks for them. One server at a time
// owns a folder.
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

// What is to be known of all records without reading them: a short record of each, missing where nothing is, and who
// hears of it when it changes.
struct StoreIndex {
    int version = 0; // another one when `about` tells something else of the same record
    std::function<Value(std::string_view name, const Value& record)> about = {};
    std::function<void(const std::string& name, const Value& about)> know = {}; // missing for a record that is gone, too
};

class Store {
public:
    // Ends with "/". Throws FolderInUse, or says why nothing can be written there.
    explicit Store(std::string folder, StoreIndex index = {});
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    const std::string& folder() const { return folder_; }
    bool hadCrashed() const { return hadCrashed_; } // the last server on this folder
    // Some of the database cannot be read, and who asks for that gets a DatabaseError. The next Store on this folder goes
    // on with what can be. An account of which something is missing then has a field `torn`.
    bool damaged() const { return damaged_; }

    // Names are "accounts/1001" and "shared/guilds".
    Value read(std::string_view name);   // missing where there is none
    Value change(std::string_view name); // for whoever may change it; made where there is none
    std::vector<std::string> namesFrom(std::string_view start) const; // of all records that begin so

    // Writes what has changed. An account's field `last` alone is no reason to write: it tells what was said last.
    // When the disk takes something not, everything is undone, and this gives false.
    bool keep();
    void undo();

    static inline double patience = 10; // seconds for which the thread tries again while the disk takes nothing

    // From here on a thread of its own writes, for all who have changed something meanwhile at once. keep() does not
    // wait for it, so whoever tells of what was kept does it in whenKept(); settle() calls it, in the order in which it
    // was asked. `false`: the disk did not take it, and everything since then is undone, which onLost hears first.
    void writeAside();
    void whenKept(std::function<void(bool kept)> tell);
    void settle();
    int awaited() const;      // can be read when there is something to settle; -1 without the thread
    void waitUntilWritten(); // and settles it
    std::function<void()> onLost;

    // Those which nobody has asked for since the last but one call are forgotten until somebody does, except some.
    void rest(const std::set<std::string>& except);

    std::int64_t nextNumber() { return ++lastNumber_; } // for whatever needs a number of its own

private:
    struct Kept {
        Value record;             // missing while it rests
        std::string text;         // as it was kept, without what was said
        std::size_t said = 0;     // what was kept of that, roughly
        std::uint64_t ticket = 0; // of the write that holds it
        int asked = 0;            // the round of rest() in which somebody did
    };
    struct Before {
        std::string name, text; // "" for what was not there
    };
    struct Unsure {
        std::uint64_t ticket;
        std::vector<Before> before; // what was kept until then
    };
    struct Writer;

    void lock();
    void open();
    void takeOver();
    void mend();
    void putInPlace();
    std::size_t writeAllOf(const std::string& damaged, const std::string& mended);
    void load(const std::string& name, Kept& kept);
    Kept* awake(std::string_view name); // null for what is not there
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
    std::deque<Unsure> unsure_; // what the thread has not written yet
    std::deque<std::pair<std::uint64_t, std::function<void(bool)>>> waiting_; // what to tell once that much is written
};

} // namespace server
