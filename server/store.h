// The server's records, each in a file of its own. What has changed is written together, before anybody
// is told of it; what must not count is undone. One server at a time owns a folder.
#pragma once

#include "base/value.h"

#include <map>
#include <stdexcept>
#include <string>
#include <vector>

namespace server {

using base::Value;

struct FolderInUse : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Store {
public:
    // Ends with "/". Throws FolderInUse, or says why nothing can be written there.
    explicit Store(std::string folder);
    ~Store();
    Store(const Store&) = delete;
    Store& operator=(const Store&) = delete;

    const std::string& folder() const { return folder_; }
    bool hadCrashed() const { return hadCrashed_; } // the last server on this folder

    // Names are "accounts/1001" and "shared/guilds".
    std::vector<std::string> names() const;
    Value read(std::string_view name) const; // missing where there is none
    Value change(std::string_view name);     // for whoever may change it; made where there is none

    // Writes what has changed. A field `last` alone is no reason to write: it tells what was said last.
    // When the disk takes something not, everything is undone, and this gives false.
    bool keep();
    void undo();
    void sync(); // what a running machine has kept survives a power cut from here on

    std::int64_t nextNumber() { return ++lastNumber_; } // for whatever needs a number of its own

private:
    struct Kept {
        Value record;
        std::string text;      // as it was written, without `last`
        std::size_t lines = 0; // bytes of them, see store.cpp
        bool used = false;
    };
    std::string whole(const Kept& kept, const std::string& text); // as a file has it
    bool writeWhole(const std::string& name, Kept& kept);
    void load(const std::string& name, const std::string& path);
    std::string pathOf(const std::string& name) const { return folder_ + name + ".json"; }

    std::string folder_;
    int lock_ = -1;
    bool hadCrashed_ = false;
    std::map<std::string, Kept, std::less<>> all_;
    std::vector<std::string> touched_;
    std::int64_t lastNumber_ = 1000;
};

} // namespace server
