// The SQLite database that holds a server's records, with one row for each record. An object of this class belongs to
// one thread, so each thread that uses the database opens it for itself.
#pragma once

#include "server/sqlite.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace server {

class Database {
public:
    struct Row {
        std::string name;
        std::int64_t number = 0; // the last number that Store::nextNumber() had returned when the row was written
        // These are JSON texts. `indexEntry` is the record's entry in the index (see StoreIndex in store.h).
        // `lastField` is the field `last` of an account. `text` is the rest of the record.
        std::string indexEntry, lastField, text;
    };

    // Opens the database, and creates the file if needed. SQLite first writes changes to a log beside the file, and
    // copies them into the file later. With `SingleThread`, SQLite does this by itself. With `ManyThreads`, call
    // copyLogToFile() regularly.
    enum Threading { SingleThread, ManyThreads };
    explicit Database(const std::string& file, Threading threading = SingleThread);
    bool isNew() const; // whether the database is still empty
    void createTable(int version) const;
    int version() const;

    void runInTransaction(const std::function<void()>& writes) const; // if `writes` throws, nothing is changed
    // Inserts the rows, or replaces those with the same names. Must be called inside runInTransaction().
    void put(const std::vector<Row>& rows) const;
    Row read(std::string_view name) const; // `text` is "" if there is no such record
    // Calls `handleRow` for each record. Only reads the index entries, so `lastField` and `text` of the rows are empty.
    void forEachIndexEntry(const std::function<void(Row&&)>& handleRow) const;

    void copyLogToFile() const;  // copies as much of the log as possible; other threads can write meanwhile
    void keepLogOnClose() const; // for a damaged file: nothing more is written into it when the database is closed
    void emptyLog() const;       // copies all of the log into the file and empties it; throws if the disk is full

private:
    void run(const char* sql) const;
    const sqlite::Connection database_;
};

} // namespace server
