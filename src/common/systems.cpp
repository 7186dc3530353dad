/*
 * Compares the main role's level with the level columns in the rows of the table systemFunction.
 * An id without a row is logged on each lookup.
 */
#include "common/systems.h"

#include "common/userdata.h"
#include "data/cfgloader.h"
#include "rules/gameconfigdata.h"

namespace {

bool isLevelReached(int id, std::string_view column)
{
    const Value row = getSystemFunctionValue(id);
    return row.isRecord() && gPLAYER.getRoleLevel() >= row[column].integer();
}

} // namespace

Value getSystemFunctionValue(int id)
{
    const Value row = cfg("systemFunction", id);
    if (row.missing())
        logError("the table systemFunction has no system %d", id);
    return row;
}

// A feature without a row in the table systemFunction stays locked.
bool isOpenBySystemType(int id) { return isLevelReached(id, "unLockLevel"); }
bool isCanClickSystemByType(int id) { return isLevelReached(id, "clickLevel"); }
std::string getClickTextByType(int id) { return getSystemFunctionValue(id)["clickTxt"].toText(); }

// Takes the level as a parameter and doesn't read the current role's. The limit is inclusive: at
// level 10, a row with `unLockLevel` 10 is in the result and one with 11 isn't.
Value getOpenSysFunList(std::int64_t level)
{
    const Value open = Value::record();
    for (const auto& [id, row] : cfg("systemFunction").fields())
        if (row["unLockLevel"].integer() <= level)
            open.set(id, id.id());
    return open;
}
