#include "server/database.h"

#include "base/file.h"

#include <sqlite3.h>

namespace server {

using sqlite::Query;

Database::Database(const std::string& file, Threading threading) : database_(sqlite::connect(file))
{
    run("PRAGMA journal_mode = WAL");
    run(base::syncsFiles ? "PRAGMA synchronous = NORMAL" : "PRAGMA synchronous = OFF");
    run("PRAGMA secure_delete = OFF");
    if (threading == ManyThreads)
        run("PRAGMA wal_autocheckpoint = 0");
}

void Database::run(const char* sql) const { sqlite::run(database_, sql); }

bool Database::isNew() const
{
    Query pages(database_, "PRAGMA page_count");
    return !pages.next() || pages.number(0) <= 1;
}

// The column `about` has the record's index entry. `said` has the field `last` of an account (its last request and
// reply), and `text` the rest of the record. `about` comes before these long columns, so that forEachIndexEntry() does
// not have to read them.
void Database::createTable(int version) const
{
    run("CREATE TABLE IF NOT EXISTS records (name TEXT PRIMARY KEY, number INTEGER NOT NULL, "
        "about TEXT NOT NULL, said TEXT NOT NULL, text TEXT NOT NULL)");
    run(("PRAGMA user_version = " + std::to_string(version)).c_str());
}

int Database::version() const
{
    Query version(database_, "PRAGMA user_version");
    return version.next() ? static_cast<int>(version.number(0)) : 0;
}

void Database::runInTransaction(const std::function<void()>& writes) const
{
    run("BEGIN IMMEDIATE");
    try {
        writes();
        run("COMMIT");
    } catch (...) {
        // Errors of this statement are ignored, because SQLite may already have rolled back by itself.
        sqlite3_exec(database_.get(), "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

void Database::put(const std::vector<Row>& rows) const
{
    Query put(database_,
        "INSERT INTO records VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET number = ?2, about = ?3, said = ?4, text = ?5");
    for (const Row& row : rows) {
        put.bind(1, row.name);
        put.bind(2, row.number);
        put.bind(3, row.indexEntry);
        put.bind(4, row.lastField);
        put.bind(5, row.text);
        put.next();
        put.reset();
    }
}

Database::Row Database::read(std::string_view name) const
{
    Query row(database_, "SELECT number, about, said, text FROM records WHERE name = ?1");
    row.bind(1, name);
    return row.next() ? Row{std::string(name), row.number(0), row.text(1), row.text(2), row.text(3)}
                      : Row{std::string(name)};
}

void Database::forEachIndexEntry(const std::function<void(Row&&)>& handleRow) const
{
    Query rows(database_, "SELECT name, number, about FROM records");
    while (rows.next())
        handleRow({rows.text(0), rows.number(1), rows.text(2), "", ""});
}

// SQLite only reuses the log's space when all of the log has been copied. Under a steady load, new changes arrive
// during each copy, so the log would grow forever. When it is too long, writers therefore have to wait until the rest
// is copied.
void Database::copyLogToFile() const
{
    constexpr int maxPages = 32'000; // 128 MB
    int pages = 0;
    sqlite3_wal_checkpoint_v2(database_.get(), nullptr, SQLITE_CHECKPOINT_PASSIVE, &pages, nullptr);
    if (pages > maxPages)
        sqlite3_wal_checkpoint_v2(database_.get(), nullptr, SQLITE_CHECKPOINT_RESTART, nullptr, nullptr);
}

void Database::emptyLog() const { run("PRAGMA wal_checkpoint(TRUNCATE)"); }
void Database::keepLogOnClose() const { sqlite3_db_config(database_.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr); }

} // namespace server
