// The server's records, each in a file of its own. What has changed is written together, before anybody is told
// of it; what must not count is undone. They rest on the disk until somebody asks for them. One server at a time
// owns a folder.
#pragma once

#include "server/disk.h"

#include "base/value.h"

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

// What is to be known of all records without reading them: a short record of each, and who hears of it when it
// changes. Missing for a record that is gone.
struct StoreIndex {
    int version = 0; // another one when `about` tells something else of the same record
    std::function<Value(const Value& record)> about = {};
    std::function<void(const std::string& name, const Value& about)> know = {};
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

    // Names are "accounts/1001" and "shared/guilds".
    Value read(std::string_view name);   // missing where there is none
    Value change(std::string_view name); // for whoever may change it; made where there is none

    // Writes what has changed. A field `last` alone is no reason to write: it tells what was said last.
    // When the disk takes something not, everything is undone, and this gives false.
    bool keep();
    void undo();
    void sync(); // what a running machine has kept survives a power cut from here on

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
        Value about, record;      // no record while it rests
        std::string text;         // as it was kept, without `last`
        std::size_t last = 0;     // what `last` was then, roughly
        std::uint64_t ticket = 0; // of the write that holds it
        bool hasLines = false;    // beside its own file
        int asked = 0;            // the round of rest() in which somebody did
    };
    struct Unsure {
        std::uint64_t ticket;
        std::vector<Disk::State> before; // what was kept until then; "" for what was not there
    };
    struct Writer;

    void readAll(const std::set<std::string>& names);
    bool load(const std::string& name, Kept& kept);
    Kept* awake(std::string_view name); // null for what is not there
    void forget(Kept& kept);
    void know(const std::string& name, Kept& kept, const Value& about);
    std::string whole(Kept& kept); // as a file has it
    void takeBack(const std::vector<Disk::State>& before);
    bool needsRest(const Kept& kept) const; // its own file does not tell everything
    std::string stampOf(const std::string& name) const;
    void writeIndex() const;

    std::string folder_;
    int lock_ = -1;
    bool hadCrashed_ = false;
    StoreIndex index_;
    Disk disk_;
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
