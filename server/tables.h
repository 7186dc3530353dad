// The game's tables. The server reads the same files as the clients, with all updates, so that both use the same costs
// and limits. All callers share the rows, so clone() a value before you store it in a record.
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
    // `folder` has the tables. `updates` is the folder with the updates that clients download before the game starts,
    // or "". Both end with "/".
    explicit Tables(std::string folder, std::string updates = "")
        : folder_(std::move(folder)), updates_(std::move(updates)) {}
    void clearCache() { loaded_.clear(); } // lets each table be read again at its next use
    Value operator()(std::string_view table); // returns a missing value if there is no such table, and logs this once
    // Returns the row with this id, or a missing value.
    Value operator()(std::string_view table, const Value& id) { return (*this)(table)[id.toText()]; }
    double rule(std::string_view name, double defaultValue = 0); // returns a value of the table `commondata`

private:
    std::string folder_, updates_;
    std::unordered_map<std::string, Value> loaded_;
};

// Draws one of the rows at random. A row with twice the `weight` (the name of a column) is drawn twice as often.
// Returns a missing value if `rows` is empty.
Value drawRow(base::Random& random, const std::vector<Value>& rows, std::string_view weight);

// Returns an element of a list, chosen at random. The list must not be empty.
template <class List> auto randomElement(base::Random& random, const List& list)
{
    return list[static_cast<std::size_t>(random.integer(0, static_cast<std::int64_t>(list.size()) - 1))];
}

// Replaces each {name} in a text with the field of this name in `words`.
std::string fillPlaceholders(std::string text, const Value& words);

} // namespace server
