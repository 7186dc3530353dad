// The accounts of this server: names, passwords, roles, sign-in tokens and payments.
#pragma once

#include "server/store.h"

#include <functional>
#include <map>
#include <optional>
#include <unordered_map>

namespace server {

// The id of the first simulated player's account (population.h). Each of these accounts has one role, with the same id.
constexpr std::int64_t firstSimulatedId = 900'000'001;

class Accounts {
public:
    static std::string recordNameOf(std::int64_t id);
    explicit Accounts(std::string folder); // `folder` ends with "/"

    // Creates and saves an account. Returns a missing value if the name is taken or not allowed, if the password is
    // empty, or if the account can't be saved.
    Value create(std::string_view name, std::string_view password);
    // Like create(), but takes a hash from hashOf(), or `noPassword` for an account to which nobody can sign in with a
    // password.
    Value createWithHash(std::string_view name, const std::string& hash);
    static constexpr const char* noPassword = "none";
    // These return the account, or a missing value if there is none.
    Value byName(std::string_view name);
    Value byId(std::int64_t id);
    Value byRole(std::int64_t userId);
    void markChanged(const Value& account); // marks the account, so that the next store.save() saves its changes
    // hashOf() and passwordMatches() are slow on purpose, so that nobody can guess a password by trying many. Any
    // thread can call them.
    static std::string hashOf(std::string_view password); // returns "" for an empty password
    static bool passwordMatches(const std::string& hash, std::string_view password);
    std::string unusedName() const; // returns a random account name that nobody has
    // Returns the account of an app store's tester, and creates it if needed. Testers sign in with a number and without
    // a password. Returns a missing value if the number is not positive, or if a player's account has the same name.
    Value testerAccount(std::int64_t number);

    // sign() creates the signature that proves a sign-in, and hasValidSignature() checks it. The client receives the
    // signature from the web services (web.h) and sends it to the game server. `id` is the account, and `time` the time
    // of the sign-in.
    std::string sign(std::int64_t id, std::int64_t time) const;
    bool hasValidSignature(std::int64_t id, std::int64_t time, std::string_view sign) const;

    std::string appStoreKey() const; // the key with which the app store signs its payment notices
    std::string newOrderNumber(const Value& account); // returns a new number for a purchase
    // Marks an order as paid. `tradeNumber` is from newOrderNumber(), and `storeNumber` is the app store's own number
    // for the payment. Returns false if there is no such order. Returns std::nullopt if the change can't be saved, so
    // that the app store sends its notice again.
    std::optional<bool> markOrderPaid(std::string_view tradeNumber, std::string_view storeNumber);
    // Called once for each paid order. `orderNumbers` is {trade_no: from newOrderNumber(), out_trade_no: the app
    // store's own number}.
    std::function<void(const Value& account, const Value& orderNumbers)> onPaid;

    // Returns a short entry for each role of a real player, without loading the roles: {UserID, AccountID, RoleData:
    // {RoleName, RoleType, Lev}, Board}. The entries must not be changed. A feature that lists or ranks players saves
    // the values that it needs for this in the role's field `Board`.
    std::vector<Value> roles() const;
    bool nameIsTaken(std::string_view roleName) const;
    std::int64_t nextNumber() { return store.nextNumber(); }

private:
    void updateEntry(const std::string& recordName, const Value& entry);

    // {name, roles} for each account, by its id. `roles` has the entries that roles() returns.
    std::map<std::int64_t, Value> indexEntries_;
    std::unordered_map<std::string, std::int64_t> accountsByName_, accountsByRoleName_;
    std::unordered_map<std::int64_t, std::int64_t> accountsByRole_; // the id of the role's account, by role id
    std::string key_;

public:
    Store store; // declared last, because its constructor already fills the maps above
};

} // namespace server
