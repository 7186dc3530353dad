// Accounts with their roles, one file each, written aside and renamed. A file also remembers the
// last answer, so a request that is sent again after a crash or a lost connection counts once.
#pragma once

#include "base/value.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace server {

using base::Value;

class Accounts {
public:
    explicit Accounts(std::string folder); // reads what is there; ends with "/"
    ~Accounts() { save(); }

    // Missing when the name is taken or unfit.
    Value create(std::string_view name, std::string_view password);
    Value byName(std::string_view name) const;
    Value byId(std::int64_t id) const;
    bool passwordFits(const Value& account, std::string_view password) const;
    std::string freshName() const;

    // A token that the account service gives to whoever signed in, and that the game server tests.
    std::string sign(std::int64_t id, std::int64_t time) const;
    bool signed_(std::int64_t id, std::int64_t time, std::string_view sign) const;

    // A store has the money, and gives the payment a number of its own. False for an order that nobody made.
    bool orderPaid(std::string_view tradeNumber, std::string_view storeNumber);
    std::function<void(const Value& account, const Value& numbers)> onPaid; // {trade_no, out_trade_no}

    bool nameIsTaken(std::string_view roleName) const;
    std::int64_t nextNumber(); // for roles and whatever needs a number of its own

    void changed(const Value& account); // written with the next save()
    void save();

private:
    std::string fileOf(const Value& account) const;
    std::string folder_, key_;
    std::map<std::int64_t, Value> all_;
    std::set<std::int64_t> changed_;
    Value numbers_;
};

} // namespace server
