// Gives the rules access to the tables and to the current role. On the client, these are the client's tables and the
// player's role. The server has many roles. So it sets its tables and one of the roles temporarily when it calls a
// rule.
#pragma once

#include "rules/basenames.h"

#include <functional>

Value cfg(std::string_view name);                  // a table, or a missing value if there is no such table
Value cfg(std::string_view name, const Value& id); // a row of the table
double rule(std::string_view name);                // a number from the table `commondata`

inline Value gROLEDATA = Value::record(); // the record of the selected role, as the server has sent it

using TableSource = std::function<Value(std::string_view name)>;
TableSource& clientTables(); // returns the tables when no TemporaryRole exists; set by the client

class TemporaryRole {
public:
    // Replaces gROLEDATA and the tables, until this object is destroyed. `record` is the whole record of a role, with
    // UserID, RoleData and DataBuff.
    TemporaryRole(const Value& record, TableSource tables);
    ~TemporaryRole();
    TemporaryRole(const TemporaryRole&) = delete;
    TemporaryRole& operator=(const TemporaryRole&) = delete;

private:
    Value record_;
    TableSource tables_;
};
