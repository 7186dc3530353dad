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

constexpr std::string_view accountFiles = "accounts/";

Value aboutRole(const Value& role)
{
    const Value shown = Value::record();
    for (const char* field : {"RoleName", "RoleType", "Lev"})
        shown.set(field, role["RoleData"][field]);
    return Value::record({{"UserID", role["UserID"]}, {"AccountID", role["AccountID"]}, {"RoleData", shown}, {"Board", role["Board"].clone()}});
}

Value aboutAccount(std::string_view file, const Value& account)
{
    if (!file.starts_with(accountFiles))
        return {};
    const Value roles = Value::list();
    for (const Value& role : account["roles"].items())
        roles.push(aboutRole(role));
    return Value::record({{"name", account["name"]}, {"roles", roles}});
}

} // namespace

Accounts::Accounts(std::string folder)
    : store(std::move(folder), {.version = 1, .about = aboutAccount, .know = [this](const std::string& file, const Value& about) { know(file, about); }})
{
    if (sodium_init() < 0)
        throw std::runtime_error("no random numbers for the server");
    const std::string keyFile = store.folder() + "key";
    if (const auto key = base::readFile(keyFile); key && key->size() == crypto_auth_KEYBYTES) {
        key_ = *key;
        return;
    }
    key_.resize(crypto_auth_KEYBYTES);
    randombytes_buf(key_.data(), key_.size());
    base::writeFile(keyFile, key_, true);
}

void Accounts::know(const std::string& file, const Value& about)
{
    if (!file.starts_with(accountFiles))
        return;
    const auto id = Value(file.substr(accountFiles.size())).id();
    if (const auto before = known_.find(id); before != known_.end()) {
        names_.erase(before->second["name"].text());
        for (const Value& role : before->second["roles"].items()) {
            roleNames_.erase(role["RoleData"]["RoleName"].text());
            owners_.erase(role["UserID"].id());
        }
        known_.erase(before);
    }
    if (!about.isRecord())
        return;
    known_.emplace(id, about);
    names_[about["name"].text()] = id;
    for (const Value& role : about["roles"].items()) {
        roleNames_[role["RoleData"]["RoleName"].text()] = id;
        owners_[role["UserID"].id()] = id;
    }
}

Value Accounts::byName(std::string_view name)
{
    const auto found = names_.find(std::string(name));
    return found == names_.end() ? Value() : byId(found->second);
}

Value Accounts::ofRole(std::int64_t userId)
{
    const auto found = owners_.find(userId);
    return found == owners_.end() ? Value() : byId(found->second);
}

std::string Accounts::fileOf(std::int64_t id)
{
    return id >= firstMadeUp ? "people/person" + std::to_string(id - firstMadeUp + 1) : "accounts/" + std::to_string(id);
}
Value Accounts::byId(std::int64_t id)
{
    const Value account = store.read(fileOf(id));
    if (account.isRecord() && account["id"].integer() != id) // damaged data can contain another account's id
        account.set("id", id);
    return account;
}
void Accounts::changed(const Value& account) { store.change(fileOf(account["id"].integer())); }

std::string Accounts::hashOf(std::string_view password)
{
    char hash[crypto_pwhash_STRBYTES];
    const bool made = !password.empty()
        && crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE, crypto_pwhash_MEMLIMIT_INTERACTIVE) == 0;
    return made ? hash : "";
}

bool Accounts::passwordFits(const std::string& hash, std::string_view password)
{
    return !hash.empty() && crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}

Value Accounts::create(std::string_view name, std::string_view password) { return createHashed(name, hashOf(password)); }

Value Accounts::createHashed(std::string_view name, const std::string& hash)
{
    if (name.empty() || hash.empty() || base::utf8::length(name) > longestName || !base::utf8::allVisible(name) || names_.contains(std::string(name)))
        return {};
    const auto id = nextNumber();
    const Value account = store.change("accounts/" + std::to_string(id));
    for (const auto& [field, value] : {Value::Entry{"id", id}, {"name", name}, {"password", hash}, {"roles", Value::list()}})
        account.set(field, value);
    return store.keep() ? account : Value();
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
    return account["examiner"].boolean() ? account : Value(); // missing if the account belongs to a player
}

std::string Accounts::freshName() const
{
    for (;;)
        if (std::string name = "player" + std::to_string(100000 + randombytes_uniform(900000)); !names_.contains(name))
            return name;
}

namespace {

std::string sessionText(std::int64_t id, std::int64_t time) { return std::to_string(id) + "/" + std::to_string(time); }

} // namespace

std::string Accounts::sign(std::int64_t id, std::int64_t time) const { return native::hmacOf(sessionText(id, time), key_); }

bool Accounts::signed_(std::int64_t id, std::int64_t time, std::string_view sign) const
{
    return native::hmacMatches(sessionText(id, time), key_, sign);
}

std::string Accounts::storeKey() const { return native::hmacOf("store", key_); }

std::string Accounts::orderNumber(const Value& account) { return "T" + account["id"].toText() + "-" + std::to_string(nextNumber()); }

std::optional<bool> Accounts::orderPaid(std::string_view tradeNumber, std::string_view storeNumber)
{
    const std::string_view owner = tradeNumber.substr(0, tradeNumber.find('-')); // "T" and the account's id, see orderNumber()
    const Value account = byId(owner.starts_with('T') ? Value(owner.substr(1)).id() : 0), order = account["orders"][tradeNumber];
    if (!order.isRecord())
        return false;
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

std::vector<Value> Accounts::roles() const
{
    std::vector<Value> roles;
    for (const auto& [id, about] : known_)
        for (const Value& role : about["roles"].items())
            roles.push_back(role);
    return roles;
}

bool Accounts::nameIsTaken(std::string_view roleName) const { return roleNames_.contains(std::string(roleName)); }

} // namespace server
