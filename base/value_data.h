// What stands behind a Value's handle. For value.cpp and the JSON reader and writer alone.
#pragma once

#include "base/value.h"

namespace base {

std::uint32_t hashOf(std::string_view text); // never 0

struct Value::Text {
    std::uint32_t references;
    std::uint32_t length;
    std::uint32_t hash; // of keys; 0 in plain texts

    static Text* make(std::string_view from, std::uint32_t hash);
    void drop();
    char* characters() { return reinterpret_cast<char*>(this + 1); }
    std::string_view view() const { return {reinterpret_cast<const char*>(this + 1), length}; }
};

struct Value::Walked {
    std::uint32_t references = 1;
    Walk* walks = nullptr;

    void itemGone(std::size_t position) const;
    void itemCame(std::size_t position) const;
    void allGone() const;
};

struct Value::ListData : Walked {
    std::vector<Value> items;
};

// The names of a record's fields, in their order. Rows of one table share it: a record
// that gains or loses a field gets its own first.
struct Value::Shape {
    std::uint32_t references = 1;
    std::vector<Text*> keys;

    Shape() = default;
    Shape(const Shape& other);
    ~Shape();
    void drop()
    {
        if (--references == 0)
            delete this;
    }
    std::size_t find(std::string_view key, std::uint32_t hash); // keys.size() where there is none
    void append(Text* key);
    void erase(std::size_t at);

private:
    void buildIndex();
    void enterIndex(std::size_t at);
    std::vector<std::uint32_t> index_; // open addressing, place + 1; empty until a large record is first searched
};

struct Value::RecordData : Walked {
    Shape* shape;
    std::vector<Value> values; // as many as the shape has keys

    explicit RecordData(Shape* of = new Shape) : shape(of) {}
    ~RecordData() { shape->drop(); }
    Shape& ownShape();
};

} // namespace base
