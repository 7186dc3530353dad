// The rules of heroes' strength read the signed-in role and the tables where the client has them.
// The server lends them its own for the time of a question.
#pragma once

#include "base/value.h"

#include <functional>

using TableSource = std::function<base::Value(std::string_view name)>;
TableSource& clientTables();

class LentRole {
public:
    LentRole(const base::Value& record, TableSource tables); // a whole role: UserID, RoleData, DataBuff
    ~LentRole();
    LentRole(const LentRole&) = delete;
    LentRole& operator=(const LentRole&) = delete;

private:
    base::Value record_, heroes_;
    TableSource tables_;
};
