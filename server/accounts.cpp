/*
 * Keeps accounts in a record store, together with an index that finds them by account name, role
 * name and role id. The store gets two callbacks: indexEntryOf() extracts the searchable part of a
 * record, and updateEntry() puts it into the maps. A lookup goes from a map to an id, and then
 * through byId() to the record itself. Code that edits an account also reports the change to the
 * store, and calls save() where the result depends on the data being stored. A single key, kept in
 * the store's folder, signs the sessions.
 */
#include "server/accounts.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/utf8.h"
#include "native/updates.h"

#include <sodium.h>

#include <algorithm>

namespace server {

namespace {

constexpr std::size_t maxNameLength = 32;

constexpr std::string_view accountPrefix = "accounts/";

Value roleEntryOf(const Value& role)
{
    const Value roleData = Value::record();
    for (const char* field : {"RoleName", "RoleType", "Lev"})
        roleData.set(field, role["RoleData"][field]);
    // The board is cloned, so that the index entry doesn't change together with the role's record.
    return Value::record({{"UserID", role["UserID"]}, {"AccountID", role["AccountID"]}, {"RoleData", roleData},
        {"Board", role["Board"].clone()}});
}

// Records outside "accounts/", such as those of simulated people, get no entry. So byName(),
// byRole() and roles() don't find them.
Value indexEntryOf(std::string_view recordName, const Value& account)
{
    if (!recordName.starts_with(accountPrefix))
        return {};
    const Value roles = Value::list();
    for (const Value& role : account["roles"].items())
        roles.push(roleEntryOf(role));
    return Value::record({{"name", account["name"]}, {"roles", roles}});
}

} // namespace

// The callback holds `this`, so the object must stay at its address for as long as the store can
// call it.
Accounts::Accounts(std::string folder)
    : store(std::move(folder),
          {.version = 1, .makeEntry = indexEntryOf,
              .updateEntry = [this](const std::string& recordName, const Value& entry) {
                  updateEntry(recordName, entry);
              }})
{
    // sodium_init() returns 1 if the library was already initialized, so only negative results are
    // errors.
    if (sodium_init() < 0)
        throw std::runtime_error("cannot initialize the encryption library");
    const std::string keyFile = store.folder() + "key";
    if (const auto key = base::readFile(keyFile); key && key->size() == crypto_auth_KEYBYTES) {
        key_ = *key;
        return;
    }
    // Reached if the key file is missing or has the wrong size. Signatures made with an earlier
    // key no longer match after this.
    key_.resize(crypto_auth_KEYBYTES);
    randombytes_buf(key_.data(), key_.size());
    base::writeFile(keyFile, key_, true);
}

void Accounts::updateEntry(const std::string& recordName, const Value& entry)
{
    if (!recordName.starts_with(accountPrefix))
        return;
    const auto id = Value(recordName.substr(accountPrefix.size())).id();
    // The old entry tells which names and ids to remove, because a role can have been renamed or
    // deleted since. Without this step, the old names would still lead to the account.
    if (const auto old = indexEntries_.find(id); old != indexEntries_.end()) {
        accountsByName_.erase(old->second["name"].text());
        for (const Value& role : old->second["roles"].items()) {
            accountsByRoleName_.erase(role["RoleData"]["RoleName"].text());
            accountsByRole_.erase(role["UserID"].id());
        }
        indexEntries_.erase(old);
    }
    if (!entry.isRecord())
        return;
    indexEntries_.emplace(id, entry);
    accountsByName_[entry["name"].text()] = id;
    for (const Value& role : entry["roles"].items()) {
        accountsByRoleName_[role["RoleData"]["RoleName"].text()] = id;
        accountsByRole_[role["UserID"].id()] = id;
    }
}

Value Accounts::byName(std::string_view name)
{
    const auto found = accountsByName_.find(std::string(name));
    return found == accountsByName_.end() ? Value() : byId(found->second);
}

Value Accounts::byRole(std::int64_t userId)
{
    const auto found = accountsByRole_.find(userId);
    return found == accountsByRole_.end() ? Value() : byId(found->second);
}

std::string Accounts::recordNameOf(std::int64_t id)
{
    // The id `firstSimulatedId` itself belongs to "people/person1".
    return id >= firstSimulatedId ? "people/person" + std::to_string(id - firstSimulatedId + 1)
                                  : "accounts/" + std::to_string(id);
}
Value Accounts::byId(std::int64_t id)
{
    const Value account = store.read(recordNameOf(id));
    if (account.isRecord() && account["id"].integer() != id) // damaged data can contain another account's id
        account.set("id", id);
    return account;
}
void Accounts::markChanged(const Value& account) { store.change(recordNameOf(account["id"].integer())); }

std::string Accounts::hashOf(std::string_view password)
{
    char hash[crypto_pwhash_STRBYTES];
    if (password.empty())
        return "";
    // The hash contains a random salt, so the same password gives a different text each time, and
    // hashes can't be compared with ==. The call fails if there isn't enough memory. The ""
    // returned then makes createWithHash() refuse the account.
    const int result = crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
        crypto_pwhash_MEMLIMIT_INTERACTIVE);
    return result == 0 ? hash : "";
}

bool Accounts::passwordMatches(const std::string& hash, std::string_view password)
{
    return !hash.empty() && crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}

Value Accounts::create(std::string_view name, std::string_view password) { return createWithHash(name, hashOf(password)); }

Value Accounts::createWithHash(std::string_view name, const std::string& hash)
{
    if (name.empty() || hash.empty() || base::utf8::length(name) > maxNameLength || !base::utf8::allVisible(name)
        || accountsByName_.contains(std::string(name)))
        return {};
    const auto id = nextNumber();
    const Value account = store.change("accounts/" + std::to_string(id));
    for (const auto& [field, value] :
        {Value::Entry{"id", id}, {"name", name}, {"password", hash}, {"roles", Value::list()}})
        account.set(field, value);
    return store.save() ? account : Value();
}

Value Accounts::testerAccount(std::int64_t number)
{
    if (number <= 0)
        return {};
    const std::string name = "qavo" + std::to_string(number);
    Value account = byName(name);
    // Creates the account only if the name isn't in use. createWithHash() has already saved it
    // without `examiner`, so it is marked as changed once more.
    if (account.missing() && (account = createWithHash(name, noPassword)).isRecord()) {
        markChanged(account);
        account.set("examiner", true);
    }
    // A player may have created an account with this name. Testers must not get it, because they sign in without a
    // password.
    return account["examiner"].boolean() ? account : Value();
}

// Tries random six-digit numbers until a name is free. The name isn't reserved, so create() can
// still find it taken later.
std::string Accounts::unusedName() const
{
    for (;;)
        if (std::string name = "player" + std::to_string(100000 + randombytes_uniform(900000));
            !accountsByName_.contains(name))
            return name;
}

namespace {

// The slash keeps the parts apart. Without it, id 1 with time 23 and id 12 with time 3 would both
// give "123".
std::string sessionText(std::int64_t id, std::int64_t time) { return std::to_string(id) + "/" + std::to_string(time); }

} // namespace

std::string Accounts::sign(std::int64_t id, std::int64_t time) const { return native::hmacOf(sessionText(id, time), key_); }

bool Accounts::hasValidSignature(std::int64_t id, std::int64_t time, std::string_view sign) const
{
    return native::hmacMatches(sessionText(id, time), key_, sign);
}

// Derived from the stored key, so it stays the same after a restart. The text has no slash, so it
// can't equal a session text.
std::string Accounts::appStoreKey() const { return native::hmacOf("store", key_); }

std::string Accounts::newOrderNumber(const Value& account)
{
    return "T" + account["id"].toText() + "-" + std::to_string(nextNumber());
}

// Returns false if there is no such order, true if it is paid, and an empty value if saving
// failed.
std::optional<bool> Accounts::markOrderPaid(std::string_view tradeNumber, std::string_view storeNumber)
{
    // A trade number begins with "T" and the account's id, see newOrderNumber().
    const std::string_view accountPart = tradeNumber.substr(0, tradeNumber.find('-'));
    // "T12-57" leads to account 12. A number that doesn't begin with "T" gives id 0.
    const Value account = byId(accountPart.starts_with('T') ? Value(accountPart.substr(1)).id() : 0);
    const Value order = account["orders"][tradeNumber];
    if (!order.isRecord())
        return false;
    // A repeated report of the same payment ends here, so that onPaid() isn't called again for it.
    if (order["paid"].boolean())
        return true;
    markChanged(account);
    order.set("paid", true);
    order.set("storeNumber", storeNumber);
    if (!store.save())
        return {};
    // Called only after saving has succeeded, so that nobody is told of a payment that isn't
    // stored.
    if (onPaid)
        onPaid(account, Value::record({{"trade_no", tradeNumber}, {"out_trade_no", storeNumber}}));
    return true;
}

// Reads only the index, not the account records, so the roles have just the fields that
// roleEntryOf() copies.
std::vector<Value> Accounts::roles() const
{
    std::vector<Value> roles;
    for (const auto& [id, entry] : indexEntries_)
        for (const Value& role : entry["roles"].items())
            roles.push_back(role);
    return roles;
}

bool Accounts::nameIsTaken(std::string_view roleName) const { return accountsByRoleName_.contains(std::string(roleName)); }

} // namespace server
