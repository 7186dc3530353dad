// The file in which a server's records lie: an SQLite database with a row for each. Every thread that uses it has one of
// these for itself.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

struct sqlite3;

namespace server {

struct DatabaseError : std::runtime_error {
    DatabaseError(const std::string& what, bool isDamaged) : std::runtime_error(what), damaged(isDamaged) {}
    bool damaged; // not only full or out of reach
};

class Database {
public:
    struct Row {
        std::string name;
        std::int64_t number = 0; // what it holds was numbered up to here
        std::string about, said, text; // see store.h
    };

    // Made where there is none. What is written goes to a log beside the file, and from there into it: by itself, or for
    // ManyThreads when somebody calls writeBack().
    enum Use { Alone, ManyThreads, Salvage };
    explicit Database(const std::string& file, Use use = Alone);
    bool isNew() const; // there is nothing in it yet
    void begin(int version) const;
    int version() const;

    void together(const std::function<void()>& writes) const; // all of them or none, when they throw
    void put(const std::vector<Row>& rows) const;             // in together()
    Row read(std::string_view name) const;                    // its text is "" for what is not there
    void eachAbout(const std::function<void(Row&&)>& take) const; // without `said` and `text`
    static void giveHead(const std::string& file); // the first page of an empty one, to one that has lost its own
    void salvage(const std::function<void(Row&&)>& take) const;   // whatever can be read of one that is damaged

    void salvageLeaves(const std::function<void(Row&&)>& take) const;

    void writeBack() const; // other threads go on writing meanwhile
    void leaveLog() const;  // at the end, as a crash would

private:
    struct Close {
        void operator()(sqlite3* database) const;
    };
    bool takeRow(std::int64_t place, const std::function<void(Row&&)>& take) const;
    void run(const char* sql) const;
    std::unique_ptr<sqlite3, Close> database_;
};

} // namespace server
