#include "server/salvage.h"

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

// The first page leads to all others. Each of our databases begins with the same, so an empty one's does as well.
void giveHead(const std::string& file)
{
    constexpr std::size_t sizeIsOf = 92; // where it says for which change its size counts: for none, so the file's own does
    const std::string empty = file + ".empty";
    Database(empty).begin(0);
    std::string head = base::readStart(empty, pageSize);
    std::filesystem::remove(empty);
    head.replace(sizeIsOf, 4, 4, '\xff');
    std::fstream(file, std::ios::binary | std::ios::in | std::ios::out).write(head.data(), static_cast<std::streamsize>(head.size()));
}

sqlite::Connection connectAnyway(const std::string& file)
{
    sqlite::Connection database = sqlite::connect(file);
    sqlite::run(database, "PRAGMA writable_schema = ON"); // or one that has lost its end gives nothing
    return database;
}

// What cannot be read is passed over. But a disk that is full must not cost what could be.
template <class F> void asFarAsItGoes(const F& reads)
{
    try {
        reads();
    } catch (const DatabaseError& error) {
        if (!error.damaged)
            throw;
    }
}

// Pages in the log say how many the file has, and SQLite wants to find that many. What it has lost of them may still lie in
// the log, from before that was begun anew: those pages don't have its mark.
void givePages(const std::string& file)
{
    constexpr std::size_t logHead = 32, mark = 16, markSize = 8, pageHead = 24;
    constexpr std::uintmax_t most = 1 << 20; // what tells of more is damaged itself
    const std::string log = base::readFile(file + "-wal", std::size_t{1} << 32).value_or("");
    const auto number = [&log](std::size_t at) {
        std::uintmax_t told = 0;
        for (std::size_t byte = 0; byte < 4; ++byte)
            told = told << 8 | static_cast<unsigned char>(log[at + byte]);
        return told <= most ? told : 0;
    };
    const std::uintmax_t there = std::filesystem::file_size(file);
    std::uintmax_t pages = 1;
    std::vector<std::size_t> older;
    for (std::size_t at = logHead; at + pageHead + pageSize <= log.size(); at += pageHead + pageSize)
        if (log.compare(at + 8, markSize, log, mark, markSize) == 0)
            pages = std::max(pages, number(at + 4));
        else if (number(at) * pageSize > there)
            older.push_back(at);
    std::ranges::stable_sort(older, {}, [&log](std::size_t at) { return log.substr(at + 8, 4); }); // each mark begins with a higher number
    std::fstream into(file, std::ios::binary | std::ios::in | std::ios::out);
    for (const std::size_t at : older)
        into.seekp(static_cast<std::streamoff>((number(at) - 1) * pageSize)).write(log.data() + at + pageHead, pageSize);
    into.close();
    std::filesystem::resize_file(file, std::max(std::filesystem::file_size(file), pages * pageSize));
}

bool hasHead(const std::string& file)
{
    try {
        sqlite::Query(connectAnyway(file), "SELECT name FROM records");
        return true;
    } catch (const DatabaseError&) {
        return false;
    }
}

// The text of a row up to the first of its pages that cannot be read.
std::string startOfText(const sqlite::Connection& database, std::int64_t place)
{
    constexpr int piece = 512;
    sqlite3_blob* opened = nullptr;
    if (sqlite3_blob_open(database.get(), "main", "records", "text", place, 0, &opened) != SQLITE_OK)
        return "";
    const std::unique_ptr<sqlite3_blob, decltype(&sqlite3_blob_close)> text(opened, sqlite3_blob_close);
    const int size = sqlite3_blob_bytes(opened);
    std::string start;
    for (char bytes[piece]; static_cast<int>(start.size()) < size;) {
        const int at = static_cast<int>(start.size()), count = std::min(piece, size - at);
        if (sqlite3_blob_read(opened, bytes, count, at) != SQLITE_OK)
            break;
        start.append(bytes, static_cast<std::size_t>(count));
    }
    return start;
}

class Salvage {
public:
    Salvage(const std::string& file, const std::function<bool(const Database::Row&)>& take) : database_(connectAnyway(file)), take_(take)
    {
        forgetFreed();
        readTable();
        asFarAsItGoes([&] { sqlite::run(database_, "PRAGMA wal_checkpoint(TRUNCATE)"); }); // so that the file has everything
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
    // Pages that are not in use any more may hold rows as they once were. A table of zeros takes them all.
    void forgetFreed() const
    {
        asFarAsItGoes([&] { sqlite::run(database_, "CREATE TABLE freed AS SELECT zeroblob(4096 * freelist_count) FROM pragma_freelist_count"); });
    }

    // A table is as good as the pages that lead to its rows. But each page of rows passes for a table of its own.
    void readLeaf(std::size_t page)
    {
        asFarAsItGoes([&] {
            const std::string lead = "UPDATE sqlite_schema SET rootpage = " + std::to_string(page) + " WHERE name = 'records'";
            sqlite::run(database_, ("PRAGMA writable_schema = ON; " + lead + "; PRAGMA writable_schema = RESET").c_str());
            readTable();
        });
    }

    // As far as it holds together, and without the rows that don't.
    void readTable()
    {
        std::vector<std::int64_t> places;
        asFarAsItGoes([&] {
            sqlite::Query rows(database_, "SELECT rowid FROM records NOT INDEXED");
            while (rows.next() && (places.empty() || rows.number(0) > places.back())) // damaged pages may lead in circles
                places.push_back(rows.number(0));
        });
        for (const std::int64_t place : places)
            asFarAsItGoes([&] { readRow(place); });
    }

    void readRow(std::int64_t place)
    {
        sqlite::Query row(database_, "SELECT name, number, about, said FROM records WHERE rowid = ?1");
        row.bind(1, place);
        if (!row.next())
            return;
        const std::string name = row.text(0);
        const std::int64_t number = row.number(1);
        if (const auto known = newest_.find(name); known != newest_.end() && known->second >= number)
            return;
        if (take_({name, number, row.text(2), row.text(3), startOfText(database_, place)}))
            newest_[name] = number;
    }

    const sqlite::Connection database_;
    const std::function<bool(const Database::Row&)>& take_;
    std::map<std::string, std::int64_t> newest_; // the numbers of what was taken
};

} // namespace

// SQLite does the reading, and the file is changed until it can. A lost first page is replaced. Then the table is read as
// far as SQLite finds its rows, and after that each page of rows by itself, for those to which no way leads any more.
void salvage(const std::string& file, const std::function<bool(const Database::Row&)>& take)
{
    sqlite::connect(file); // which makes it, where only its log is left
    givePages(file);
    if (!hasHead(file))
        giveHead(file);
    Salvage(file, take);
}

} // namespace server
