#include "server/sqlite.h"

#include <algorithm>
#include <cstring>

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

namespace server::sqlite {

namespace {

[[noreturn]] void fail(sqlite3* database)
{
    constexpr int externalErrors[] = {SQLITE_FULL, SQLITE_IOERR, SQLITE_BUSY, SQLITE_LOCKED, SQLITE_CANTOPEN,
        SQLITE_READONLY, SQLITE_PERM, SQLITE_NOMEM};
    const int code = sqlite3_extended_errcode(database);
    const int systemError = (code & 0xff) == SQLITE_IOERR ? sqlite3_system_errno(database) : 0;
    throw DatabaseError(sqlite3_errmsg(database)
            + (systemError != 0 ? std::string(": ") + std::strerror(systemError) : ""),
        code == SQLITE_IOERR_READ || std::ranges::find(externalErrors, code & 0xff) == std::end(externalErrors));
}

} // namespace

void Close::operator()(sqlite3* database) const { sqlite3_close(database); }

Connection connect(const std::string& file)
{
    constexpr int busyTimeout = 60'000; // milliseconds to wait while another thread writes
    // Creates the file before SQLite does, because SQLite would make it readable for other users of the computer.
    if (const int created = ::open(file.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600); created >= 0)
        ::close(created);
    sqlite3* opened = nullptr;
    const int code = sqlite3_open_v2(file.c_str(), &opened,
        SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    Connection database(opened);
    if (code != SQLITE_OK)
        fail(opened);
    sqlite3_busy_timeout(opened, busyTimeout);
    return database;
}

void run(const Connection& database, const char* sql)
{
    if (sqlite3_exec(database.get(), sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        fail(database.get());
}

Query::Query(const Connection& database, const char* sql) : database_(database.get())
{
    if (sqlite3_prepare_v2(database_, sql, -1, &query_, nullptr) != SQLITE_OK)
        fail(database_);
}

Query::~Query() { sqlite3_finalize(query_); }

void Query::bind(int parameter, std::string_view text)
{
    sqlite3_bind_text(query_, parameter, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
}
void Query::bind(int parameter, std::int64_t number) { sqlite3_bind_int64(query_, parameter, number); }

bool Query::next()
{
    const int code = sqlite3_step(query_);
    if (code != SQLITE_ROW && code != SQLITE_DONE)
        fail(database_);
    return code == SQLITE_ROW;
}

void Query::reset() { sqlite3_reset(query_); }

std::int64_t Query::number(int column) const { return sqlite3_column_int64(query_, column); }

std::string Query::text(int column) const
{
    const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(query_, column));
    return text ? std::string(text, static_cast<std::size_t>(sqlite3_column_bytes(query_, column))) : std::string();
}

} // namespace server::sqlite
