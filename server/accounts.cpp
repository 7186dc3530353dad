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

constexpr std::size_t longestName = 32;

} // namespace

Accounts::Accounts(std::string folder) : store(std::move(folder))
{
    if (sodium_init() < 0)
        throw std::runtime_error("no random numbers for the server");
    for (const std::string& name : store.names()) // a damaged file must not pass for another's
        if (name.starts_with("accounts/"))
            store.read(name).set("id", Value(name.substr(9)).id());
    const std::string keyFile = store.folder() + "key";
    if (const auto key = base::readFile(keyFile); key && key->size() == crypto_auth_KEYBYTES) {
        key_ = *key;
        return;
    }
    key_.resize(crypto_auth_KEYBYTES);
    randombytes_buf(key_.data(), key_.size());
    base::writeFile(keyFile, key_, true);
}

std::vector<Value> Accounts::all() const
{
    std::vector<Value> accounts;
    for (const std::string& name : store.names())
        if (name.starts_with("accounts/"))
            accounts.push_back(store.read(name));
    return accounts;
}

Value Accounts::byName(std::string_view name) const
{
    for (const Value& account : all())
        if (account["name"].view() == name)
            return account;
    return {};
}

std::string Accounts::fileOf(std::int64_t id)
{
    return id >= firstMadeUp ? "people/person" + std::to_string(id - firstMadeUp + 1) : "accounts/" + std::to_string(id);
}
Value Accounts::byId(std::int64_t id) const { return store.read(fileOf(id)); }
void Accounts::changed(const Value& account) { store.change(fileOf(account["id"].integer())); }

Value Accounts::create(std::string_view name, std::string_view password)
{
    if (name.empty() || password.empty() || base::utf8::length(name) > longestName || !base::utf8::allVisible(name) || !byName(name).missing())
        return {};
    char hash[crypto_pwhash_STRBYTES];
    if (crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE, crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0)
        return {};
    const auto id = nextNumber();
    const Value account = store.change("accounts/" + std::to_string(id));
    for (const auto& [field, value] : {Value::Entry{"id", id}, {"name", name}, {"password", hash}, {"roles", Value::list()}})
        account.set(field, value);
    return store.keep() ? account : Value();
}

bool Accounts::passwordFits(const Value& account, std::string_view password) const
{
    const std::string hash = account["password"].text();
    return !hash.empty() && crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}

Value Accounts::examiner(std::int64_t number)
{
    if (number <= 0)
        return {};
    const std::string name = "qavo" + std::to_string(number);
    Value account = byName(name);
    if (account.missing() && (account = create(name, freshName() + key_)).isRecord()) {
        changed(account);
        account.set("examiner", true);
    }
    return account["examiner"].boolean() ? account : Value(); // or a player has chosen this name
}

std::string Accounts::freshName() const
{
    for (;;)
        if (std::string name = "player" + std::to_string(100000 + randombytes_uniform(900000)); byName(name).missing())
            return name;
}

namespace {

std::string sessionText(std::int64_t id, std::int64_t time) { return std::to_string(id) + "/" + std::to_string(time); }

} // namespace

std::string Accounts::sign(std::int64_t id, std::int64_t time) const { return native::sealOf(sessionText(id, time), key_); }

bool Accounts::signed_(std::int64_t id, std::int64_t time, std::string_view sign) const
{
    return native::isSealed(sessionText(id, time), key_, sign);
}

std::string Accounts::storeKey() const { return native::sealOf("store", key_); }

std::optional<bool> Accounts::orderPaid(std::string_view tradeNumber, std::string_view storeNumber)
{
    for (const Value& account : all())
        if (const Value order = account["orders"][tradeNumber]; order.isRecord()) {
            if (order["paid"].boolean())
                return true;
            changed(account);
            order.set("paid", true);
            order.set("storeNumber", storeNumber);
            if (!store.keep())
                return {};
            if (onPaid)
                onPaid(account, Value::record({{"trade_no", tradeNumber}, {"out_trade_no", storeNumber}}));
            return true;
        }
    return false;
}

std::vector<Value> Accounts::roles() const
{
    std::vector<Value> roles;
    for (const Value& account : all())
        for (const Value& role : account["roles"].items())
            roles.push_back(role);
    return roles;
}

bool Accounts::nameIsTaken(std::string_view roleName) const
{
    return std::ranges::any_of(roles(), [&](const Value& role) { return role["RoleData"]["RoleName"].view() == roleName; });
}

} // namespace server
