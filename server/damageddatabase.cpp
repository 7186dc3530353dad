#include "server/damageddatabase.h"

#include "server/sqlite.h"

#include "base/file.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <vector>

#include <sqlite3.h>

namespace server {

namespace {

constexpr std::size_t pageSize = 4096;

// Replaces a lost first page, because SQLite can't read the other pages without it. The first page is the same in all
// databases of the server, so this copies the one of a new, empty database.
void replaceFirstPage(const std::string& file)
{
    // The first page also contains the number of pages in the file. The four bytes at this offset tell SQLite whether
    // that number is still valid. A wrong value in them makes SQLite use the file's real size instead.
    constexpr std::size_t versionValidFor = 92;
    const std::string emptyDatabase = file + ".empty";
    Database(emptyDatabase).createTable(0);
    std::string head = base::readStart(emptyDatabase, pageSize);
    std::filesystem::remove(emptyDatabase);
    head.replace(versionValidFor, 4, 4, '\xff');
    std::fstream(file, std::ios::binary | std::ios::in | std::ios::out)
        .write(head.data(), static_cast<std::streamsize>(head.size()));
}

sqlite::Connection connectToDamaged(const std::string& file)
{
    sqlite::Connection database = sqlite::connect(file);
    // Without this setting, SQLite refuses to read a file that has lost its end.
    sqlite::run(database, "PRAGMA writable_schema = ON");
    return database;
}

// Calls `function` and ignores errors that come from damaged data. Other errors, such as a full disk, are thrown,
// because the repair would otherwise skip data that could be read.
template <class F> void ignoringDamage(const F& function)
{
    try {
        function();
    } catch (const DatabaseError& error) {
        if (!error.damaged)
            throw;
    }
}

// Restores the length of a file that has lost its end, because SQLite refuses to read it otherwise. SQLite's log beside
// the file has the number of pages that the file should have. The log can also have copies of the lost pages: SQLite
// overwrites it from its beginning, so old pages remain behind the current ones. Each page in the log has a header with
// 8 bytes that SQLite calls the salt. Current pages have the same salt as the header of the log.
void restoreLength(const std::string& file)
{
    constexpr std::size_t logHeaderSize = 32, saltOffset = 16, saltSize = 8, pageHeaderSize = 24;
    constexpr std::uintmax_t maxPages = 1 << 20; // a higher page number must be damaged
    const std::string log = base::readFile(file + "-wal", std::size_t{1} << 32).value_or("");
    const auto number = [&log](std::size_t at) {
        std::uintmax_t result = 0;
        for (std::size_t byte = 0; byte < 4; ++byte)
            result = result << 8 | static_cast<unsigned char>(log[at + byte]);
        return result <= maxPages ? result : 0;
    };
    const std::uintmax_t fileSize = std::filesystem::file_size(file);
    std::uintmax_t pages = 1;
    std::vector<std::size_t> older;
    for (std::size_t at = logHeaderSize; at + pageHeaderSize + pageSize <= log.size(); at += pageHeaderSize + pageSize)
        if (log.compare(at + 8, saltSize, log, saltOffset, saltSize) == 0)
            pages = std::max(pages, number(at + 4));
        else if (number(at) * pageSize > fileSize)
            older.push_back(at);
    // Sorts the oldest pages first, so that newer ones overwrite them. Each page has a header with the field `salt`,
    // which begins with a higher number on newer pages.
    std::ranges::stable_sort(older, {}, [&log](std::size_t at) { return log.substr(at + 8, 4); });
    std::fstream out(file, std::ios::binary | std::ios::in | std::ios::out);
    for (const std::size_t at : older)
        out.seekp(static_cast<std::streamoff>((number(at) - 1) * pageSize))
            .write(log.data() + at + pageHeaderSize, pageSize);
    out.close();
    std::filesystem::resize_file(file, std::max(std::filesystem::file_size(file), pages * pageSize));
}

bool hasReadableTable(const std::string& file)
{
    try {
        sqlite::Query(connectToDamaged(file), "SELECT name FROM records");
        return true;
    } catch (const DatabaseError&) {
        return false;
    }
}

// Returns the beginning of a row's text, up to the first part that can't be read.
std::string startOfText(const sqlite::Connection& database, std::int64_t rowId)
{
    constexpr int blockSize = 512;
    sqlite3_blob* opened = nullptr;
    if (sqlite3_blob_open(database.get(), "main", "records", "text", rowId, 0, &opened) != SQLITE_OK)
        return "";
    const std::unique_ptr<sqlite3_blob, decltype(&sqlite3_blob_close)> text(opened, sqlite3_blob_close);
    const int size = sqlite3_blob_bytes(opened);
    std::string start;
    for (char bytes[blockSize]; static_cast<int>(start.size()) < size;) {
        const int at = static_cast<int>(start.size()), count = std::min(blockSize, size - at);
        if (sqlite3_blob_read(opened, bytes, count, at) != SQLITE_OK)
            break;
        start.append(bytes, static_cast<std::size_t>(count));
    }
    return start;
}

// Reads the rows of a damaged database. The constructor does everything.
class Salvage {
public:
    Salvage(const std::string& file, const std::function<bool(const Database::Row&)>& useRow)
        : database_(connectToDamaged(file)), useRow_(useRow)
    {
        overwriteFreePages();
        readTable();
        // Copies SQLite's log into the database file, because the loop below reads the pages directly from the file.
        ignoringDamage([&] { sqlite::run(database_, "PRAGMA wal_checkpoint(TRUNCATE)"); });
        std::ifstream pages(file, std::ios::binary);
        sqlite::run(database_, "BEGIN");
        for (std::size_t page = 2; pages.seekg(static_cast<std::streamoff>((page - 1) * pageSize)); ++page) {
            constexpr int leafOfTable = 13;
            const int kind = pages.get();
            if (kind == leafOfTable)
                readLeaf(page);
        }
    }

private:
    // Overwrites all pages that the database no longer uses, because they can contain old states of rows. To do this,
    // it creates a table of zeros that takes up all these pages.
    void overwriteFreePages() const
    {
        ignoringDamage([&] {
            sqlite::run(database_,
                "CREATE TABLE freed AS SELECT zeroblob(4096 * freelist_count) FROM pragma_freelist_count");
        });
    }

    // Reads the rows of a single page. SQLite can't find them itself if a page that refers to this one is damaged. So
    // this changes the database's schema, as if this page were the whole table.
    void readLeaf(std::size_t page)
    {
        ignoringDamage([&] {
            const std::string setRoot = "UPDATE sqlite_schema SET rootpage = " + std::to_string(page)
                + " WHERE name = 'records'";
            sqlite::run(database_,
                ("PRAGMA writable_schema = ON; " + setRoot + "; PRAGMA writable_schema = RESET").c_str());
            readTable();
        });
    }

    // Reads all rows that SQLite finds, and skips those that are damaged.
    void readTable()
    {
        std::vector<std::int64_t> rowIds;
        ignoringDamage([&] {
            sqlite::Query rows(database_, "SELECT rowid FROM records NOT INDEXED");
            // Stops if the row ids no longer grow, because damaged pages can refer to each other in a circle.
            while (rows.next() && (rowIds.empty() || rows.number(0) > rowIds.back()))
                rowIds.push_back(rows.number(0));
        });
        for (const std::int64_t rowId : rowIds)
            ignoringDamage([&] { readRow(rowId); });
    }

    void readRow(std::int64_t rowId)
    {
        sqlite::Query row(database_, "SELECT name, number, about, said FROM records WHERE rowid = ?1");
        row.bind(1, rowId);
        if (!row.next())
            return;
        const std::string name = row.text(0);
        const std::int64_t number = row.number(1);
        if (const auto known = newest_.find(name); known != newest_.end() && known->second >= number)
            return;
        if (useRow_({name, number, row.text(2), row.text(3), startOfText(database_, rowId)}))
            newest_[name] = number;
    }

    const sqlite::Connection database_;
    const std::function<bool(const Database::Row&)>& useRow_;
    std::map<std::string, std::int64_t> newest_; // for each record's name: the number of its newest row that was used
};

} // namespace

// The rows are read with SQLite. First, the file is changed so that SQLite can open it: it gets its old length, and a
// new first page if the old one is lost. Then the table is read normally. After that, each page that contains rows is
// read separately, to get the rows that SQLite no longer finds.
void readDamagedDatabase(const std::string& file, const std::function<bool(const Database::Row&)>& useRow)
{
    sqlite::connect(file); // creates the file if only its log is left
    restoreLength(file);
    if (!hasReadableTable(file))
        replaceFirstPage(file);
    Salvage(file, useRow);
}

} // namespace server
