// What rules read by themselves: the tables, and the role that plays. The client has both; the server lends its own for
// the time of a question.
#pragma once

#include "rules/house.h"

#include <functional>

Value cfg(std::string_view name);                  // the table; missing where there is none
Value cfg(std::string_view name, const Value& id); // its row
double rule(std::string_view name);                // a number of commondata

inline Value gROLEDATA = Value::record(); // the selected role, as the server sends it

using TableSource = std::function<Value(std::string_view name)>;
TableSource& clientTables();

class LentRole {
public:
    LentRole(const Value& record, TableSource tables); // a whole role: UserID, RoleData, DataBuff
    ~LentRole();
    LentRole(const LentRole&) = delete;
    LentRole& operator=(const LentRole&) = delete;

private:
    Value record_;
    TableSource tables_;
};
