#include "server/tables.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"

namespace server {

Value Tables::operator()(std::string_view table)
{
    const auto [found, isNew] = loaded_.try_emplace(std::string(table));
    if (isNew && base::staysInside(table)) {
        const std::string path = folder_ + std::string(table) + ".json";
        if (const auto text = base::readFile(path))
            found->second = base::readJson(*text, path);
        else
            base::logWarning("the server has no table %s", table);
    }
    return found->second;
}

double Tables::rule(std::string_view name, double none)
{
    const Value row = (*this)("commondata")[name];
    return (row.isRecord() ? row["value"] : row).number(none);
}

} // namespace server
