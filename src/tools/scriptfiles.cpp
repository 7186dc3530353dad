/*
 * Reads, writes and removes JSON files by a path relative to the writable folder. Each function
 * first checks that path with `isSafeRelativePath`.
 */
#include "tools/scriptfiles.h"

#include "base/file.h"
#include "base/json.h"
#include "engine/files.h"

#include <cstdio>

Value readWriteScript(std::string_view fileName)
{
    const std::string path = files::writableFolder() + std::string(fileName);
    const auto text = isSafeRelativePath(fileName) ? readFile(path) : std::nullopt;
    // A refused path, an absent file and an empty one all give the same missing value.
    if (!text || text->empty())
        return {};
    const Value value = readJson(*text, fileName);
    // The broken file is moved out of the way, so the next read doesn't meet it again.
    if (value.missing())
        renameBrokenFile(path);
    return value;
}

bool saveWriteScript(std::string_view fileName, const Value& value)
{
    return isSafeRelativePath(fileName) && writeFile(files::writableFolder() + std::string(fileName), writeJson(value));
}

void removeScriptFile(std::string_view fileName)
{
    if (isSafeRelativePath(fileName))
        std::remove((files::writableFolder() + std::string(fileName)).c_str());
}
