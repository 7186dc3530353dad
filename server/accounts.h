// Who may play, and with which roles.
#pragma once

#include "server/store.h"

#include <functional>
#include <map>
#include <optional>
#include <unordered_map>

namespace server {

constexpr std::int64_t firstMadeUp = 900'000'001; // accounts of the population, each with one role of the same number

class Accounts {
public:
    static std::string fileOf(std::int64_t id);
    explicit Accounts(std::string folder); // ends with "/"

    // Missing when the name is taken or unfit, or when it cannot be kept.
    Value create(std::string_view name, std::string_view password);
    Value createHashed(std::string_view name, const std::string& hash); // by hashOf()
    Value byName(std::string_view name);
    Value byId(std::int64_t id);
    Value ofRole(std::int64_t userId);
    void changed(const Value& account); // it is written with the next store.keep()
    // These take a while, whoever guesses is to feel it. Any thread may do them.
    static std::string hashOf(std::string_view password); // "" when there is none
    static bool passwordFits(const std::string& hash, std::string_view password);
    std::string freshName() const;
    // Whoever examines the game for a store signs in by a number alone, to accounts that nobody else has.
    Value examiner(std::int64_t number);

    // A token that the account service gives to whoever signed in, and that the game server tests.
    std::string sign(std::int64_t id, std::int64_t time) const;
    bool signed_(std::int64_t id, std::int64_t time, std::string_view sign) const;

    std::string storeKey() const; // by which a store seals what it says
    std::string orderNumber(const Value& account); // for a purchase
    // A store has the money, and gives the payment a number of its own. False for an order that nobody made,
    // nothing when it cannot be kept: then the store says it again.
    std::optional<bool> orderPaid(std::string_view tradeNumber, std::string_view storeNumber);
    std::function<void(const Value& account, const Value& numbers)> onPaid; // {trade_no, out_trade_no}

    // Everybody's, to be read, without their records: {UserID, AccountID, RoleData: {RoleName, RoleType, Lev}, Board}.
    // A feature that lists or ranks players keeps what it needs of them in the role's own field `Board`.
    std::vector<Value> roles() const;
    bool nameIsTaken(std::string_view roleName) const;
    std::int64_t nextNumber() { return store.nextNumber(); }

private:
    void know(const std::string& file, const Value& about);

    std::map<std::int64_t, Value> known_; // {id, name, roles}
    std::unordered_map<std::string, std::int64_t> names_, roleNames_;
    std::unordered_map<std::int64_t, std::int64_t> owners_; // of roles
    std::string key_;

public:
    Store store; // it tells the index above, so it comes after that
};

} // namespace server
