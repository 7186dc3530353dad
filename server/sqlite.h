// A thin layer over SQLite. Connections and queries are freed by their destructors, and errors are thrown as
// DatabaseError.
#pragma once

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

struct sqlite3;
struct sqlite3_stmt;

namespace server {

struct DatabaseError : std::runtime_error {
    DatabaseError(const std::string& what, bool isDamaged) : std::runtime_error(what), damaged(isDamaged) {}
    bool damaged; // false if the data is fine, but the disk is full or the file can't be accessed
};

namespace sqlite {

struct Close {
    void operator()(sqlite3* database) const;
};
using Connection = std::unique_ptr<sqlite3, Close>; // each connection must be used by only one thread

Connection connect(const std::string& file); // opens the database, and creates the file if needed
void run(const Connection& database, const char* sql); // runs one or more statements and ignores their rows

class Query {
public:
    Query(const Connection& database, const char* sql);
    ~Query();
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    // Sets a parameter of the statement, counted from 1. The text is not copied, so it must exist until the last
    // next().
    void bind(int parameter, std::string_view text);
    void bind(int parameter, std::int64_t number);
    bool next();  // goes to the next row; returns false if there is none
    void reset(); // lets next() run the query again; parameters can be bound anew before that

    std::int64_t number(int column) const;
    std::string text(int column) const;

private:
    sqlite3* database_;
    sqlite3_stmt* query_ = nullptr;
};

} // namespace sqlite

} // namespace server
