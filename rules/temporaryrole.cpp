/*
 * Sends each table lookup to the temporary tables if they are set, and otherwise to the client's.
 */
#include "rules/temporaryrole.h"

namespace {

TableSource& temporaryTables()
{
    static TableSource tables;
    return tables;
}

} // namespace

TableSource& clientTables()
{
    static TableSource tables;
    return tables;
}

Value cfg(std::string_view name) { return temporaryTables() ? temporaryTables()(name) : clientTables()(name); }
Value cfg(std::string_view name, const Value& id) { return cfg(name)[id]; }
double rule(std::string_view name) { return cfg("commondata", name)["value"].number(); }

TemporaryRole::TemporaryRole(const Value& record, TableSource tables)
    : record_(std::exchange(gROLEDATA, record)), tables_(std::exchange(temporaryTables(), std::move(tables)))
{
}

// Each object holds what was set before it, so nested objects must be destroyed in the reverse
// order of their creation.
TemporaryRole::~TemporaryRole()
{
    gROLEDATA = record_;
    temporaryTables() = std::move(tables_);
}
