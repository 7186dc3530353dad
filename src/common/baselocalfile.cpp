/*
 * Keeps one JSON record in memory and writes it to a file that another instance of the game may
 * also write. A file name must be set before read(), which loads and migrates the record and keeps
 * a copy in `contentOnDisk`. save() compares the file with this copy to find the other instance's
 * changes, merges them into the record and then writes it. Setters and getters of single values do
 * nothing but log an error until read() has succeeded.
 */
#include "common/baselocalfile.h"

#include "core/modules.h"

#include "base/file.h"
#include "base/json.h"
#include "base/migrations.h"
#include "engine/files.h"

#include <filesystem>

namespace {

// The map is created at first use, because migrations are static variables of other files and may
// register before this file's own statics exist.
base::Migrations<const Value&>& migrationsOf(std::string_view label)
{
    static std::map<std::string, base::Migrations<const Value&>, std::less<>> all;
    return all[std::string(label)];
}

Value accountIn(const Value& list, const Value& account)
{
    for (const Value& entry : list.items())
        if (!account.missing() && entry["Account"] == account)
            return entry;
    return {};
}

// Another instance of the game has changed the file from `before` to `theirs`. Applies these changes to `mine`. A value
// that was changed in both stays as it is in `mine`. Records are changed in place, because callers hold references to
// them.
void mergeChanges(const Value& mine, const Value& before, const Value& theirs)
{
    // Goes through both records, so that keys which the other instance removed are visited too.
    for (const Value& from : {theirs, before})
        for (const auto& [key, unused] : from.fields()) {
            const Value oldValue = before[key], newValue = theirs[key], ownValue = mine[key];
            // For example, if `before` has 1 and `theirs` 2, a 1 in `mine` becomes 2, but a 3 in
            // `mine` stays 3.
            if (newValue == oldValue)
                continue;
            // Must come before the comparison with `oldValue`: an unchanged record would otherwise
            // be replaced by a clone, and callers would hold the old one.
            if (newValue.isRecord() && ownValue.isRecord())
                mergeChanges(ownValue, oldValue, newValue);
            else if (ownValue == oldValue)
                mine.set(key, newValue.clone());
            else if (newValue.isList() && ownValue.isList()) { // the accounts: both instances may have added some
                // Entries are matched by "Account". One that is in `before` but no longer in
                // `mine` was removed here, so it is not added again.
                for (const Value& entry : newValue.items()) {
                    if (const Value known = accountIn(ownValue, entry["Account"]); known.isRecord())
                        mergeChanges(known, accountIn(oldValue, entry["Account"]), entry);
                    else if (entry.has("Account") && accountIn(oldValue, entry["Account"]).missing())
                        ownValue.push(entry.clone());
                }
            }
        }
}

} // namespace

LocalMigration::LocalMigration(std::string_view label, int version, std::function<void(const Value&)> migrate)
{
    migrationsOf(label).add(version, std::move(migrate));
}

void baseLocalFile::setDefaultData(const Value& data) { defaultData = data.isRecord() ? data : Value::record(); }

// Asking for the same module again keeps the current defaults, even if setDefaultData() has
// replaced them meanwhile.
void baseLocalFile::setDefaultRequire(std::string_view module)
{
    if (module == defaultRequireStr)
        return;
    defaultRequireStr = module;
    setDefaultData(modules::load(module));
}

// Only sets the name. The data in memory stay those of the previous file until read() is called.
void baseLocalFile::setupFileNameByAccount(std::string_view name, const Value& key, const Value& accountId)
{
    serverKey = key.toText();
    account = accountId.toText();
    if (serverKey.empty() || account.empty())
        logError("cannot open the %s file: the server \"%s\" or the account \"%s\" is missing", optName, serverKey, account);
    fileName = serverKey.empty() || account.empty() ? "" : format(name, serverKey, account);
}

void baseLocalFile::setupFileNameByID(std::string_view name, const Value& key, const Value& accountId, const Value& roleId)
{
    serverKey = key.toText();
    account = accountId.toText();
    ID = roleId.toText();
    const bool complete = !serverKey.empty() && !account.empty() && !ID.empty();
    if (!complete)
        logError("cannot open the %s file: the server \"%s\", the account \"%s\" or the role \"%s\" is missing",
            optName, serverKey, account, ID);
    fileName = complete ? format(name, serverKey, account, ID) : "";
}

std::string baseLocalFile::fullName() const { return files::writableFolder() + fileName; }

void baseLocalFile::read()
{
    isInitStatus = !fileName.empty();
    // Set before the checks, so that a failed read() does not leave another role's data in memory.
    localInfoData = Value::record();
    if (fileName.empty() || !isSafeRelativePath(fileName)) {
        isInitStatus = false;
        fileName.clear(); // save() and del() must not touch this path either
        logError(" _baseLocalFile:read file not exist self.fileName optName:%s", optName);
        return;
    }
    const auto text = readFile(fullName());
    if (text && !text->empty()) {
        const Value stored = readJson(*text, fileName);
        if (stored.isRecord()) {
            localInfoData = stored;
            migrate(localInfoData);
            // Copied after the migration, because mergeOtherInstance() also migrates the other
            // content before it compares single values.
            contentOnDisk = localInfoData.clone();
            return;
        }
    }
    std::error_code ignored;
    // Content that is not a record, or a file that exists but cannot be read, is renamed before
    // save() writes a new one. An empty file has nothing to keep.
    if (text ? !text->empty() : std::filesystem::exists(fullName(), ignored))
        renameBrokenFile(fullName());
    clean();
    // With the defaults as the common base, save() takes over values that another instance has
    // written since, if it has just created the file.
    contentOnDisk = localInfoData.clone();
    save();
}

void baseLocalFile::migrate(const Value& data) const
{
    migrationsOf(optName).run(static_cast<int>(data["version"].integer()), data);
    // A file from a newer game keeps its higher number: version 5 stays 5 even if the newest
    // migration here is 3.
    data.set("version", std::max<std::int64_t>(migrationsOf(optName).newestVersion(), data["version"].integer()));
}

void baseLocalFile::mergeOtherInstance()
{
    // A missing or damaged file gives no record, and then there is nothing to merge.
    const Value theirs = readJson(readFile(fullName()).value_or("")).value;
    if (!theirs.isRecord() || theirs == contentOnDisk)
        return;
    migrate(theirs);
    mergeChanges(localInfoData, contentOnDisk, theirs);
}

void baseLocalFile::save()
{
    if (fileName.empty() || !localInfoData.isRecord())
        return logError("cannot save the %s file: it has no name", optName);
    // Held until the function returns, so that it covers reading, merging and writing as one step.
    const FolderLock lock(fullName());
    mergeOtherInstance();
    localInfoData.set("version",
        std::max<std::int64_t>(migrationsOf(optName).newestVersion(), localInfoData["version"].integer()));
    if (!writeFile(fullName(), writeJson(localInfoData), true))
        return logError("saveWriteScript failed!  erro = %s", fileName);
    // Only updated after a successful write. After a failure, the next save() still compares with
    // the older content.
    contentOnDisk = localInfoData.clone();
}

// Clones, so that later changes do not reach the defaults. The file keeps its content until
// save().
void baseLocalFile::clean() { localInfoData = defaultData.clone(); }

void baseLocalFile::del()
{
    clean();
    std::error_code ignored;
    if (!fileName.empty())
        std::filesystem::remove(fullName(), ignored);
}

bool baseLocalFile::isInit() const
{
    if (!isInitStatus)
        logError("localFile not Init,please checkou using  call read() method");
    return isInitStatus;
}

void baseLocalFile::setParam(Value value, Keys keys)
{
    if (!isInit())
        return;
    if (keys.size() == 0)
        return logError("_baseLocalFile setParam optName:%s params must >0", optName);
    Value level = localInfoData;
    for (auto key = keys.begin(); key + 1 != keys.end(); ++key) {
        const Value next = level[*key];
        // A list or plain value on the path is replaced by an empty record too, and its content is
        // lost. For {"a", "b"}, "a" becomes a record if it isn't one, and "b" is set in it.
        if (!next.isRecord())
            level.set(*key, Value::record());
        level = level[*key];
    }
    level.set(*(keys.end() - 1), std::move(value));
}

bool baseLocalFile::insertTo(Value value, Keys keys)
{
    if (!isInit())
        return false;
    if (keys.size() == 0) {
        logError("_baseLocalFile insertTo optName:%s params must >0", optName);
        return false;
    }
    Value above = localInfoData;
    for (auto key = keys.begin(); key + 1 != keys.end(); ++key)
        above = above[*key];
    const std::string_view last = *(keys.end() - 1);
    if (above[last].isRecord() && above[last].empty()) // older versions of the game saved empty lists as {}
        above.set(last, Value::list());
    const Value level = above[last];
    if (!level.isList())
        return false;
    level.push(std::move(value));
    return true;
}

// Without keys, returns the whole record. The message is only logged when the path goes on below a
// value that is neither a record nor a list.
Value baseLocalFile::getParam(Keys keys) const
{
    if (!isInit())
        return {};
    Value level = localInfoData;
    for (auto key = keys.begin(); key != keys.end(); ++key) {
        if (!level.isRecord() && !level.isList()) {
            logInfo("local", "_baseLocalFile:getParam optTable param:%s", *key);
            return {};
        }
        level = level[*key];
    }
    return level;
}

// Anything but a record resets the data to the defaults. Changes memory only.
void baseLocalFile::setData(const Value& data)
{
    if (isInit())
        localInfoData = data.isRecord() ? data : defaultData.clone();
}
