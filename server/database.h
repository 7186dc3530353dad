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
        // These are JSON texts. `about` is the record's entry in the index (see StoreIndex in store.h). `said` is the
        // field `last` of an account. `text` is the rest of the record.
        std::string about, said, text;
    };

    // Opens the database, and creates the file if needed. SQLite first writes changes to a log beside the file, and
    // copies them into the file later. With `Alone`, it copies them by itself. With `ManyThreads`, call writeBack()
    // regularly.
    enum Use { Alone, ManyThreads };
    explicit Database(const std::string& file, Use use = Alone);
    bool isNew() const; // whether the database is still empty
    void begin(int version) const;
    int version() const;

    void together(const std::function<void()>& writes) const; // one transaction: if `writes` throws, nothing is changed
    void put(const std::vector<Row>& rows) const;             // must be called inside together()
    Row read(std::string_view name) const;                    // `text` is "" if there is no such record
    void eachAbout(const std::function<void(Row&&)>& take) const; // calls `take` for each row; `said` and `text` are empty

    void writeBack() const; // copies the log into the file; other threads can write meanwhile
    void leaveLog() const;  // keeps the log when the database is closed, as if the server had crashed
    void endLog() const;    // copies all of the log into the file and empties it; throws if the disk is full

private:
    void run(const char* sql) const;
    const sqlite::Connection database_;
};

} // namespace server
