/*
 * Keeps four local JSON stores behind the single object gLocal and moves values between them,
 * their files and the credential store. open() has to come first, because it names and reads the
 * shared file and the activity file; the account and role stores get their file names in
 * readAccount() and readRole(), which need data from the login. The entries of known accounts are
 * in the list LoginedList of the shared store, while their passwords go through passwords().
 */
#include "common/glocal.h"

#include "engine/files.h"

LocalFiles gLocal;

namespace {

// The server key is part of the name, so equal account IDs on two servers have separate files. A
// changed path would leave the files already on devices unread.
constexpr const char* accountFile = "localcache/gameLocalAccout_%s_%s.json";
constexpr const char* roleFile = "localcache/gameLocalRole_%s_%s_%s.json";

} // namespace

std::string getServerKey(const Value& accountData)
{
    std::string key = accountData["IP"].toText() + accountData["Port"].toText();
    std::erase(key, '.');
    return key;
}

void LocalFiles::open()
{
    common = baseLocalFile("common");
    common.setDefaultRequire("data/defaultLocalInfo");
    common.setFileName("localcache/gameLocalInfo.json");
    common.read();
    account = baseLocalFile("account");
    role = baseLocalFile("role");
    activity = baseLocalFile("activity");
    activity.setDefaultRequire("data/defaultActivityConfigData");
    activity.setFileName("localcache/gameLocalInfo_activit_config.json");
    activity.read();
    // Makes the next passwords() call build the store again.
    passwords_.reset();
    // Older versions of the game saved passwords in the common file. Moves them to the credential store.
    bool moved = false;
    // An entry without the field is skipped, and a null password is dropped without being stored.
    // If the credential store refuses a password, it stays in the entry, so the next open() tries
    // again.
    for (const Value& entry : getCommParam({"LoginedList"}).items())
        if (const Value old = entry["Password"];
            !old.missing() && (old.isNull() || passwords().set(entry["Account"].view(), old.toText()))) {
            entry.remove("Password");
            moved = true;
        }
    if (moved)
        common.save();
}

void LocalFiles::setCommParam(Value value, Keys keys)
{
    common.setParam(std::move(value), keys);
    common.save();
}
void LocalFiles::insertToComm(Value value, Keys keys)
{
    common.insertTo(std::move(value), keys);
    common.save();
}
void LocalFiles::setCommData(const Value& data)
{
    common.setData(data);
    common.save();
}

void LocalFiles::setAccountParam(Value value, Keys keys)
{
    account.setParam(std::move(value), keys);
    account.save();
}
void LocalFiles::insertToAccount(Value value, Keys keys)
{
    account.insertTo(std::move(value), keys);
    account.save();
}
void LocalFiles::setAccountData(const Value& data)
{
    account.setData(data);
    account.save();
}

void LocalFiles::readAccount(const Value& accountData)
{
    account.setupFileNameByAccount(accountFile, getServerKey(accountData), accountData["AccountID"]);
    account.setDefaultRequire("data/defaultAccoutLocalInfo");
    account.read();
}

void LocalFiles::setRoleParam(Value value, Keys keys)
{
    role.setParam(std::move(value), keys);
    role.save();
}
void LocalFiles::insertToRole(Value value, Keys keys)
{
    role.insertTo(std::move(value), keys);
    role.save();
}
void LocalFiles::setRoleData(const Value& data)
{
    role.setData(data);
    role.save();
}

void LocalFiles::readRole(const Value& accountData, const Value& roleId)
{
    role.setupFileNameByID(roleFile, getServerKey(accountData), accountData["AccountID"], roleId);
    role.setDefaultRequire("data/defaultRoleLocalInfo");
    role.read();
}

void LocalFiles::setActivityConfigDataByKey(std::string_view key, Value value)
{
    activity.setParam(std::move(value), {"activityConfigData", key});
}
void LocalFiles::setActivityHashTab(Value table) { activity.setParam(std::move(table), {"activityHashTab"}); }

void LocalFiles::saveAll()
{
    for (baseLocalFile* file : {&role, &account, &common, &activity})
        file->save();
}

void LocalFiles::delAll()
{
    for (baseLocalFile* file : {&common, &account, &role, &activity})
        file->del();
}

// --- accounts ---

native::CredentialStore& LocalFiles::passwords()
{
    // Created at the first use. The returned reference is valid only until open() resets the
    // pointer.
    if (!passwords_)
        passwords_ = std::make_unique<native::CredentialStore>(files::writableFolder() + "credentials");
    return *passwords_;
}

Value LocalFiles::entryOf(std::string_view name) const
{
    // The entry found still belongs to the list, so a caller that sets a field changes the shared
    // store. The first match wins.
    for (const Value& entry : getCommParam({"LoginedList"}).items())
        if (entry["Account"].view() == name)
            return entry;
    return {};
}

Value LocalFiles::getLocalInfoByAccount(std::string_view name)
{
    const Value entry = entryOf(name);
    if (entry.missing())
        return {};
    // The clone keeps the password out of the list; otherwise the next save would write it to the
    // shared file.
    const Value copy = entry.clone();
    copy.set("Password", passwords().get(name));
    return copy;
}

void LocalFiles::addLocalInfoOfAccount(std::string_view name, const Value& id, const Value& password,
    const Value& lastServerId)
{
    // push() below needs a list, so anything else under this key is replaced by an empty one.
    if (!getCommParam({"LoginedList"}).isList())
        common.setParam(Value::list(), {"LoginedList"});
    Value entry = entryOf(name);
    if (entry.missing()) {
        entry = Value::record({{"Account", name}});
        // The list and `entry` refer to the same record, so the fields set after this push are
        // saved too.
        getCommParam({"LoginedList"}).push(entry);
    }
    if (!id.missing())
        entry.set("ID", id);
    if (!lastServerId.missing())
        entry.set("LastServerId", lastServerId);
    if (!password.missing())
        passwords().set(name, password.toText());
    common.save();
}

void LocalFiles::setIdOfAccount(std::string_view name, const Value& id)
{
    // An unknown account is ignored; no entry is created for it.
    if (const Value entry = entryOf(name); !entry.missing())
        entry.set("ID", id);
}
