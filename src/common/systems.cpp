#include "common/systems.h"

#include "common/userdata.h"
#include "data/cfgloader.h"

Value getSystemFunctionValue(int id)
{
    const Value row = cfg("systemFunction", id);
    if (row.missing())
        logError("no system has the number %d", id);
    return row;
}

// A system without a row stays closed.
bool isOpenBySystemType(int id)
{
    const Value row = getSystemFunctionValue(id);
    return row.isRecord() && gPLAYER.getRoleLevel() >= row["unLockLevel"].integer();
}
bool isCanClickSystemByType(int id)
{
    const Value row = getSystemFunctionValue(id);
    return row.isRecord() && gPLAYER.getRoleLevel() >= row["clickLevel"].integer();
}
std::string getClickTextByType(int id) { return getSystemFunctionValue(id)["clickTxt"].shown(); }
