// The file in which a server's records lie: an SQLite database with a row for each. Every thread that uses it has one of
// these for itself.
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
        std::int64_t number = 0; // what it holds was numbered up to here
        std::string about, said, text; // see store.h
    };

    // Made where there is none. What is written goes to a log beside the file, and from there into it: by itself, or for
    // ManyThreads when somebody calls writeBack().
    enum Use { Alone, ManyThreads };
    explicit Database(const std::string& file, Use use = Alone);
    bool isNew() const; // there is nothing in it yet
    void begin(int version) const;
    int version() const;

    void together(const std::function<void()>& writes) const; // all of them or none, when they throw
    void put(const std::vector<Row>& rows) const;             // in together()
    Row read(std::string_view name) const;                    // its text is "" for what is not there
    void eachAbout(const std::function<void(Row&&)>& take) const; // without `said` and `text`

    void writeBack() const; // other threads go on writing meanwhile
    void leaveLog() const;  // at the end, as a crash would
    void endLog() const;    // the file has everything; throws when there is no room for that

private:
    void run(const char* sql) const;
    const sqlite::Connection database_;
};

} // namespace server
