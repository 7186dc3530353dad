// SQLite, with statements that clean up after themselves and errors that are thrown as DatabaseError.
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
    bool damaged; // not only full or out of reach
};

namespace sqlite {

struct Close {
    void operator()(sqlite3* database) const;
};
using Connection = std::unique_ptr<sqlite3, Close>; // for one thread

Connection connect(const std::string& file); // made where there is none
void run(const Connection& database, const char* sql); // one statement or several, which give nothing

class Query {
public:
    Query(const Connection& database, const char* sql);
    ~Query();
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    void bind(int place, std::string_view text); // it must stay until the last next()
    void bind(int place, std::int64_t number);
    bool next();
    void again();

    std::int64_t number(int column) const;
    std::string text(int column) const;

private:
    sqlite3* database_;
    sqlite3_stmt* query_ = nullptr;
};

} // namespace sqlite

} // namespace server
