#include "server/accounts.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/utf8.h"
#include "native/updates.h"

#include <sodium.h>

#include <filesystem>

namespace server {

namespace {

constexpr std::size_t longestName = 32;

} // namespace

Accounts::Accounts(std::string folder) : folder_(std::move(folder)), numbers_(Value::record({{"last", 1000}}))
{
    if (sodium_init() < 0)
        throw std::runtime_error("no random numbers for the server");
    const std::string keyFile = folder_ + "key";
    if (const auto key = base::readFile(keyFile); key && key->size() == crypto_auth_KEYBYTES)
        key_ = *key;
    else {
        key_.resize(crypto_auth_KEYBYTES);
        randombytes_buf(key_.data(), key_.size());
        base::writeFile(keyFile, key_, true);
    }
    if (const auto text = base::readFile(folder_ + "numbers.json"))
        if (const Value known = base::readJson(*text, "numbers.json"); known.isRecord())
            numbers_ = known;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder_ + "accounts", error)) {
        if (entry.path().extension() != ".json")
            continue;
        const Value account = base::readJson(base::readFile(entry.path().string()).value_or(""), entry.path().string());
        if (account["id"].isNumber())
            all_[account["id"].integer()] = account;
        else
            base::setAside(entry.path().string());
    }
}

std::string Accounts::fileOf(const Value& account) const { return folder_ + "accounts/" + account["id"].shown() + ".json"; }

std::int64_t Accounts::nextNumber()
{
    const auto number = static_cast<std::int64_t>(numbers_.add("last", 1));
    base::writeFile(folder_ + "numbers.json", base::writeJson(numbers_));
    return number;
}

Value Accounts::byName(std::string_view name) const
{
    for (const auto& [id, account] : all_)
        if (account["name"].view() == name)
            return account;
    return {};
}

Value Accounts::byId(std::int64_t id) const
{
    const auto found = all_.find(id);
    return found == all_.end() ? Value() : found->second;
}

Value Accounts::create(std::string_view name, std::string_view password)
{
    if (name.empty() || password.empty() || base::utf8::length(name) > longestName || !base::utf8::valid(name) || !byName(name).missing())
        return {};
    char hash[crypto_pwhash_STRBYTES];
    if (crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE, crypto_pwhash_MEMLIMIT_INTERACTIVE) != 0)
        return {};
    const Value account = Value::record({{"id", nextNumber()}, {"name", name}, {"password", hash}, {"roles", Value::list()}});
    all_[account["id"].integer()] = account;
    changed(account);
    save();
    return account;
}

bool Accounts::passwordFits(const Value& account, std::string_view password) const
{
    const std::string hash = account["password"].text();
    return !hash.empty() && crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size()) == 0;
}

std::string Accounts::freshName() const
{
    for (;;)
        if (std::string name = "player" + std::to_string(100000 + randombytes_uniform(900000)); byName(name).missing())
            return name;
}

std::string Accounts::sign(std::int64_t id, std::int64_t time) const
{
    const std::string text = std::to_string(id) + "/" + std::to_string(time);
    std::string tag(crypto_auth_BYTES, '\0');
    crypto_auth(reinterpret_cast<unsigned char*>(tag.data()), reinterpret_cast<const unsigned char*>(text.data()), text.size(),
        reinterpret_cast<const unsigned char*>(key_.data()));
    return native::hexadecimal(tag);
}

bool Accounts::signed_(std::int64_t id, std::int64_t time, std::string_view given) const
{
    const std::string right = sign(id, time);
    return right.size() == given.size() && sodium_memcmp(right.data(), given.data(), right.size()) == 0;
}

bool Accounts::orderPaid(std::string_view tradeNumber, std::string_view storeNumber)
{
    for (const auto& [id, account] : all_)
        if (const Value order = account["orders"][tradeNumber]; order.isRecord()) {
            const bool known = order["paid"].boolean();
            order.set("paid", true);
            changed(account);
            if (!known && onPaid)
                onPaid(account, Value::record({{"trade_no", tradeNumber}, {"out_trade_no", storeNumber}}));
            return true;
        }
    return false;
}

bool Accounts::nameIsTaken(std::string_view roleName) const
{
    for (const auto& [id, account] : all_)
        for (const Value& role : account["roles"].items())
            if (role["RoleData"]["RoleName"].view() == roleName)
                return true;
    return false;
}

void Accounts::changed(const Value& account) { changed_.insert(account["id"].integer()); }

void Accounts::save()
{
    for (auto at = changed_.begin(); at != changed_.end();)
        at = base::writeFile(fileOf(all_[*at]), base::writeJson(all_[*at]), true) ? changed_.erase(at) : std::next(at);
}

} // namespace server
