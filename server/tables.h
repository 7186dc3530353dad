// The game's tables, as the client has them, with what updates have changed: costs and limits are checked with the same rows. Everybody shares
// them: clone() what a role's record is to keep.
#pragma once

#include "base/random.h"
#include "base/value.h"

#include <string>
#include <unordered_map>
#include <vector>

namespace server {

using base::Value;

class Tables {
public:
    // `updates` is what clients get before the game begins, "" for nothing; both end with "/".
    explicit Tables(std::string folder, std::string updates = "") : folder_(std::move(folder)), updates_(std::move(updates)) {}
    void reload() { loaded_.clear(); } // each is read anew when it is next asked for
    Value operator()(std::string_view table); // missing, and named in the log once, where there is none
    Value operator()(std::string_view table, const Value& id) { return (*this)(table)[id.shown()]; }
    double rule(std::string_view name, double none = 0); // of the table `commondata`

private:
    std::string folder_, updates_;
    std::unordered_map<std::string, Value> loaded_;
};

// One of some rows, as likely as its column says among theirs; missing where there are none.
Value drawn(base::Random& random, const std::vector<Value>& rows, std::string_view weight);

// A text of a table with its {words}: each stands for the field of that name.
std::string filled(std::string text, const Value& words);

} // namespace server
