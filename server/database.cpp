#include "server/database.h"

#include "base/file.h"

#include <algorithm>
#include <fstream>

#include <fcntl.h>
#include <sqlite3.h>
#include <unistd.h>

namespace server {

namespace {

[[noreturn]] void fail(sqlite3* database)
{
    constexpr int outside[] = {SQLITE_FULL, SQLITE_IOERR, SQLITE_BUSY, SQLITE_LOCKED, SQLITE_CANTOPEN, SQLITE_READONLY, SQLITE_PERM, SQLITE_NOMEM};
    const int code = sqlite3_extended_errcode(database);
    throw DatabaseError(sqlite3_errmsg(database), code == SQLITE_IOERR_READ || std::ranges::find(outside, code & 0xff) == std::end(outside));
}

class Query {
public:
    Query(sqlite3* database, const char* sql) : database_(database)
    {
        if (sqlite3_prepare_v2(database, sql, -1, &query_, nullptr) != SQLITE_OK)
            fail(database);
    }
    ~Query() { sqlite3_finalize(query_); }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    // Texts must stay until the last next().
    void bind(int place, std::string_view text) { sqlite3_bind_text(query_, place, text.data(), static_cast<int>(text.size()), SQLITE_STATIC); }
    void bind(int place, std::int64_t number) { sqlite3_bind_int64(query_, place, number); }
    bool next()
    {
        const int code = sqlite3_step(query_);
        if (code != SQLITE_ROW && code != SQLITE_DONE)
            fail(database_);
        return code == SQLITE_ROW;
    }
    void again() { sqlite3_reset(query_); }

    std::int64_t number(int column) const { return sqlite3_column_int64(query_, column); }
    std::string text(int column) const
    {
        const auto* const text = reinterpret_cast<const char*>(sqlite3_column_text(query_, column));
        return text ? std::string(text, static_cast<std::size_t>(sqlite3_column_bytes(query_, column))) : std::string();
    }

private:
    sqlite3* database_;
    sqlite3_stmt* query_ = nullptr;
};

} // namespace

void Database::Close::operator()(sqlite3* database) const { sqlite3_close(database); }

Database::Database(const std::string& file, Use use)
{
    constexpr int patience = 60'000; // ms, while another thread writes
    if (const int made = ::open(file.c_str(), O_CREAT | O_EXCL | O_WRONLY | O_CLOEXEC, 0600); made >= 0) // nobody else's to read
        ::close(made);
    sqlite3* opened = nullptr;
    const int code = sqlite3_open_v2(file.c_str(), &opened, SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_NOMUTEX, nullptr);
    database_.reset(opened);
    if (code != SQLITE_OK)
        fail(opened);
    sqlite3_busy_timeout(opened, patience);
    if (use == Salvage) {
        leaveLog();
        run("PRAGMA writable_schema = ON"); // or one that has lost its end gives nothing
        return;
    }
    run("PRAGMA journal_mode = WAL");
    run(base::syncsFiles ? "PRAGMA synchronous = NORMAL" : "PRAGMA synchronous = OFF");
    run("PRAGMA secure_delete = OFF");
    if (use == ManyThreads)
        run("PRAGMA wal_autocheckpoint = 0");
}

void Database::run(const char* sql) const
{
    if (sqlite3_exec(database_.get(), sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        fail(database_.get());
}

bool Database::isNew() const
{
    Query pages(database_.get(), "PRAGMA page_count");
    return !pages.next() || pages.number(0) <= 1;
}

// `about` stands before what is long, so that it is found without reading that.
void Database::begin(int version) const
{
    run("CREATE TABLE IF NOT EXISTS records (name TEXT PRIMARY KEY, number INTEGER NOT NULL, about TEXT NOT NULL, said TEXT NOT NULL, text TEXT NOT NULL)");
    run(("PRAGMA user_version = " + std::to_string(version)).c_str());
}

int Database::version() const
{
    Query version(database_.get(), "PRAGMA user_version");
    return version.next() ? static_cast<int>(version.number(0)) : 0;
}

void Database::together(const std::function<void()>& writes) const
{
    run("BEGIN IMMEDIATE");
    try {
        writes();
        run("COMMIT");
    } catch (...) {
        sqlite3_exec(database_.get(), "ROLLBACK", nullptr, nullptr, nullptr); // some errors have done it already
        throw;
    }
}

void Database::put(const std::vector<Row>& rows) const
{
    Query put(database_.get(), "INSERT INTO records VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET number = ?2, about = ?3, said = ?4, text = ?5");
    for (const Row& row : rows) {
        put.bind(1, row.name);
        put.bind(2, row.number);
        put.bind(3, row.about);
        put.bind(4, row.said);
        put.bind(5, row.text);
        put.next();
        put.again();
    }
}

Database::Row Database::read(std::string_view name) const
{
    Query row(database_.get(), "SELECT number, about, said, text FROM records WHERE name = ?1");
    row.bind(1, name);
    return row.next() ? Row{std::string(name), row.number(0), row.text(1), row.text(2), row.text(3)} : Row{std::string(name)};
}

void Database::eachAbout(const std::function<void(Row&&)>& take) const
{
    Query rows(database_.get(), "SELECT name, number, about FROM records");
    while (rows.next())
        take({rows.text(0), rows.number(1), rows.text(2), "", ""});
}

void Database::giveHead(const std::string& file)
{
    constexpr std::size_t page = 4096, sizeIsOf = 92; // where it says for which change its size counts: for none, so the file's own does
    const std::string empty = file + ".empty";
    {
        const Database made(empty);
        made.begin(0);
    }
    std::string head = base::readStart(empty, page);
    head.replace(sizeIsOf, 4, 4, '\xff');
    std::fstream(file, std::ios::binary | std::ios::in | std::ios::out).write(head.data(), static_cast<std::streamsize>(head.size()));
}

// Asked for one by one, since whatever leads from one to the next ends at the first that cannot be read.
void Database::salvage(const std::function<void(Row&&)>& take) const
{
    constexpr std::int64_t widestGap = 20'000; // more than were ever deleted or lost side by side
    std::int64_t last = 0;
    for (std::int64_t place = 1; place <= last + widestGap; ++place)
        if (takeRow(place, take))
            last = place;
}

bool Database::takeRow(std::int64_t place, const std::function<void(Row&&)>& take) const
{
    try {
        Query row(database_.get(), "SELECT name, number, about, said, text FROM records WHERE rowid = ?1");
        row.bind(1, place);
        if (!row.next())
            return false;
        take({row.text(0), row.number(1), row.text(2), row.text(3), row.text(4)});
        return true;
    } catch (const DatabaseError&) {
        return false;
    }
}

// A table is as good as its root, but each leaf can be read as a table of its own. This is for copies: it changes them.
void Database::salvageLeaves(const std::function<void(Row&&)>& take) const
{
    std::int64_t pages = 0;
    {
        Query count(database_.get(), "PRAGMA page_count");
        pages = count.next() ? count.number(0) : 0;
    }
    for (std::int64_t page = 2; page <= pages; ++page)
        try {
            run(("UPDATE sqlite_schema SET rootpage = " + std::to_string(page) + " WHERE name = 'records'").c_str());
            run("PRAGMA writable_schema = RESET");
            run("PRAGMA writable_schema = ON");
            std::vector<std::int64_t> places;
            try {
                Query rows(database_.get(), "SELECT rowid FROM records NOT INDEXED");
                while (rows.next())
                    places.push_back(rows.number(0));
            } catch (const DatabaseError&) {
            }
            for (const std::int64_t place : places)
                takeRow(place, take);
        } catch (const DatabaseError&) {
        }
}

// Under a steady load there is always something new in the log, and it would grow for ever: once it is long, writers
// wait for the little that has come meanwhile, and then begin it anew.
void Database::writeBack() const
{
    constexpr int longest = 32'000; // pages of 4 kB
    int pages = 0;
    sqlite3_wal_checkpoint_v2(database_.get(), nullptr, SQLITE_CHECKPOINT_PASSIVE, &pages, nullptr);
    if (pages > longest)
        sqlite3_wal_checkpoint_v2(database_.get(), nullptr, SQLITE_CHECKPOINT_RESTART, nullptr, nullptr);
}

void Database::leaveLog() const { sqlite3_db_config(database_.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr); }

} // namespace server
