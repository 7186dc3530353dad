#include "common/baselocalfile.h"

#include "core/modules.h"

#include "base/file.h"
#include "base/json.h"
#include "engine/files.h"

#include <filesystem>

void baseLocalFile::setDefaultData(const Value& data) { defaultData = data.isRecord() ? data : Value::record(); }

void baseLocalFile::setDefaultRequire(std::string_view module)
{
    if (module == defaultRequireStr)
        return;
    defaultRequireStr = module;
    setDefaultData(modules::load(module));
}

void baseLocalFile::setupFileNameByAccount(std::string_view name, const Value& key, const Value& of)
{
    serverKey = key.shown();
    account = of.shown();
    if (serverKey.empty() || account.empty())
        logError("the %s file cannot be named: server \"%s\", account \"%s\"", optName, serverKey, account);
    fileName = serverKey.empty() || account.empty() ? "" : format(name, serverKey, account);
}

void baseLocalFile::setupFileNameByID(std::string_view name, const Value& key, const Value& of, const Value& roleId)
{
    serverKey = key.shown();
    account = of.shown();
    ID = roleId.shown();
    const bool whole = !serverKey.empty() && !account.empty() && !ID.empty();
    if (!whole)
        logError("the %s file cannot be named: server \"%s\", account \"%s\", role \"%s\"", optName, serverKey, account, ID);
    fileName = whole ? format(name, serverKey, account, ID) : "";
}

std::string baseLocalFile::fullName() const { return files::writableFolder() + fileName; }

void baseLocalFile::read()
{
    isInitStatus = !fileName.empty();
    localInfoData = Value::record();
    if (fileName.empty() || !staysInside(fileName)) {
        isInitStatus = false;
        fileName.clear(); // nothing is written or deleted there either
        logError(" _baseLocalFile:read file not exist self.fileName optName:%s", optName);
        return;
    }
    const auto text = readFile(fullName());
    if (text && !text->empty()) {
        const Value stored = readJson(*text, fileName);
        if (stored.isRecord()) {
            localInfoData = stored;
            return;
        }
    }
    std::error_code ignored;
    if (text ? !text->empty() : std::filesystem::exists(fullName(), ignored))
        setAside(fullName());
    clean();
    save();
}

void baseLocalFile::save() const
{
    if (fileName.empty())
        logError("the %s file has no name and is not saved", optName);
    else if (!writeFile(fullName(), writeJson(localInfoData), true))
        logError("saveWriteScript failed!  erro = %s", fileName);
}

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
    if (above[last].isRecord() && above[last].empty()) // files of earlier versions write empty lists like this
        above.set(last, Value::list());
    const Value level = above[last];
    if (!level.isList())
        return false;
    level.push(std::move(value));
    return true;
}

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

void baseLocalFile::setData(const Value& data)
{
    if (isInit())
        localInfoData = data.isNull() ? defaultData.clone() : data;
}
