// The data to which a Value refers. Only value.cpp and the JSON reader and writer may include this file.
#pragma once

#include "base/value.h"

namespace base {

std::uint32_t hashOf(std::string_view text); // never 0

struct Value::Text {
    std::uint32_t references;
    std::uint32_t length;
    std::uint32_t hash; // hash of the text if it is a key; 0 for other texts

    static Text* make(std::string_view from, std::uint32_t hash);
    void release();
    char* characters() { return reinterpret_cast<char*>(this + 1); }
    std::string_view view() const { return {reinterpret_cast<const char*>(this + 1), length}; }
};

// The common part of lists and records.
struct Value::SharedContainer {
    std::uint32_t references = 1;
    Walk* walks = nullptr; // the loops that are running over this list or record

    // These functions adjust the running loops after a change. `position` is the index of the changed item.
    void handleRemoval(std::size_t position) const;
    void handleInsertion(std::size_t position) const;
    void handleClear() const;
};

struct Value::ListData : SharedContainer {
    std::vector<Value> items;
};

// The names of a record's fields, in their order. All rows of a table share one shape. When a field is added to a
// record or removed from it, the record first gets its own copy of the shape.
struct Value::Shape {
    std::uint32_t references = 1;
    std::vector<Text*> keys;

    Shape() = default;
    Shape(const Shape& other);
    ~Shape();
    void release()
    {
        if (--references == 0)
            delete this;
    }
    std::size_t find(std::string_view key, std::uint32_t hash); // index of a key; keys.size() if it is missing
    void append(Text* key);
    void erase(std::size_t at);

private:
    void buildIndex();
    void addToIndex(std::size_t at);
    // A hash table with open addressing. It contains the index of each key plus 1, or 0 for a free slot. It is only
    // built for large records, when they are first searched.
    std::vector<std::uint32_t> index_;
};

struct Value::RecordData : SharedContainer {
    Shape* shape;
    std::vector<Value> values; // one for each key of the shape

    explicit RecordData(Shape* recordShape = new Shape) : shape(recordShape) {}
    ~RecordData() { shape->release(); }
    Shape& unsharedShape(); // returns the shape, after copying it if other records use it, too
};

} // namespace base
