/*
 * Looks up tables in the lent source while one is set, and otherwise in the client's.
 */
#include "rules/lenttables.h"

namespace {

TableSource& lentTables()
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

Value cfg(std::string_view name) { return lentTables() ? lentTables()(name) : clientTables()(name); }
Value cfg(std::string_view name, const Value& id) { return cfg(name)[id]; }
double rule(std::string_view name) { return cfg("commondata", name)["value"].number(); }

// The previous role and source are kept, so LentRoles can be nested, provided that the last one
// created is destroyed first.
LentRole::LentRole(const Value& record, TableSource tables)
    : record_(std::exchange(gROLEDATA, record)), tables_(std::exchange(lentTables(), std::move(tables)))
{
}

LentRole::~LentRole()
{
    gROLEDATA = record_;
    lentTables() = std::move(tables_);
}
