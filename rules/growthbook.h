// The growth book: what each of its goals asks of a role. Several are counted by the server, under their type in
// the record's `CZBDRecode`.
#pragma once

#include "base/value.h"

#include <functional>

namespace growthBook {

using base::Value;

constexpr int days = 7;
enum Type : int { Stars = 11, Floor, Fights, Pieces, Glyphs, Carvings, Packs, Payments = 19, Purchase };

struct Reader {
    Value record; // the whole role
    std::function<Value(std::string_view)> table;
    std::function<double()> force; // of the main role and his line-up
};
// Stars are those of whoever the rules of dungeons are about. A purchase can be made as long as some are left.
bool reached(const Value& goal, const Reader& reader);
bool claimed(const Value& goal, const Value& record); // never a purchase
double left(const Value& goal, const Value& record);  // of a purchase

} // namespace growthBook
