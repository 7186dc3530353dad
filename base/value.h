// Value holds whatever comes from the server, from tables and from saved files:
// missing, null, boolean, number, text, list or record.
//
// It is a small handle. Copies share the list or record behind them, and `const`
// guards the handle alone, so a row can be edited through any copy of it.
// Reading never fails and never creates: what is not there is missing, and so is
// whatever is asked of it in turn. Writing to something that is no list or record
// throws ValueError.
//
// A value and all that it holds belong to one thread at a time.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

namespace base {

class ValueError : public std::logic_error {
    using std::logic_error::logic_error;
};

class Value {
public:
    enum class Type : std::uint8_t { Missing, Null, Boolean, Number, Text, List, Record };

    Value() = default;
    Value(std::nullptr_t) : type_(Type::Null) {}
    template <class T, std::enable_if_t<std::is_same_v<T, bool>, int> = 0> Value(T b) : type_(Type::Boolean)
    {
        as_.boolean = b;
    }
    template <class T,
        std::enable_if_t<(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) || std::is_enum_v<T>, int> = 0>
    Value(T n) : type_(Type::Number)
    {
        as_.number = static_cast<double>(n);
    }
    Value(std::string_view text);
    Value(const std::string& text) : Value(std::string_view(text)) {}
    Value(const char* text) : Value(std::string_view(text)) {}

    Value(const Value& other) : type_(other.type_), as_(other.as_) { retain(); }
    Value(Value&& other) noexcept : type_(other.type_), as_(other.as_) { other.type_ = Type::Missing; }
    Value& operator=(Value other) noexcept
    {
        swap(other);
        return *this;
    }
    ~Value() { release(); }
    void swap(Value& other) noexcept
    {
        std::swap(type_, other.type_);
        std::swap(as_, other.as_);
    }

    struct Entry;
    static Value list();
    static Value list(std::initializer_list<Value> items);
    static Value record();
    static Value record(std::initializer_list<Entry> fields);

    Type type() const { return type_; }
    bool missing() const { return type_ == Type::Missing; }
    bool isNull() const { return type_ <= Type::Null; } // null or missing
    bool isNumber() const { return type_ == Type::Number; }
    bool isText() const { return type_ == Type::Text; }
    bool isList() const { return type_ == Type::List; }
    bool isRecord() const { return type_ == Type::Record; }

    // Readers give `none` for every other type, null included.
    double number(double none = 0) const { return type_ == Type::Number ? as_.number : none; }
    std::int64_t integer(std::int64_t none = 0) const; // fractions are cut off
    bool boolean(bool none = false) const { return type_ == Type::Boolean ? as_.boolean : none; }
    std::string text(std::string_view none = {}) const;
    // Valid while something still holds this text: for comparing and parsing on the spot.
    std::string_view view(std::string_view none = {}) const;
    // An id, given as a number in fields and as decimal text in keys.
    std::int64_t id(std::int64_t none = 0) const;
    // What a person would read: text as it is, numbers as written by hand, "" for the rest.
    std::string shown() const;

    // Of a record: the field. Of a list: the place, counted from 0. A whole number asked
    // of a record means its decimal text.
    Value operator[](std::string_view field) const;
    Value operator[](const char* field) const { return (*this)[std::string_view(field)]; }
    Value operator[](const std::string& field) const { return (*this)[std::string_view(field)]; }
    Value operator[](const Value& key) const;
    template <class T, std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>, int> = 0>
    Value operator[](T position) const
    {
        return at(static_cast<std::int64_t>(position));
    }
    bool has(std::string_view field) const { return !(*this)[field].missing(); }

    // Setting a field to missing takes it away.
    void set(std::string_view field, Value value) const;
    void set(const char* field, Value value) const { set(std::string_view(field), std::move(value)); }
    void set(const std::string& field, Value value) const { set(std::string_view(field), std::move(value)); }
    void set(const Value& key, Value value) const;
    template <class T, std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>, int> = 0>
    void set(T position, Value value) const
    {
        setAt(static_cast<std::int64_t>(position), std::move(value));
    }
    // Adds to a number field (0 where there is none) and gives the new number.
    double add(std::string_view field, double amount) const;
    void remove(std::string_view field) const { set(field, Value()); }
    // The record or list in a field; made and stored there when the field holds nothing of the kind.
    // Some writers of JSON cannot tell [] from {}, so an empty one of the other kind gives way, too.
    Value needRecord(std::string_view field) const;
    Value needList(std::string_view field) const;

    std::size_t size() const; // of a list or record; 0 for the rest
    bool empty() const { return size() == 0; }
    void clear() const;

    void push(Value value) const;
    void insert(std::size_t position, Value value) const;
    void removeAt(std::size_t position) const; // later ones move up
    void sort(const std::function<bool(const Value&, const Value&)>& before) const; // keeps the order of equals
    int indexOf(const Value& value) const; // -1 where no item equals it

    // For loops. What is added at the end during the walk is not visited, what is removed is skipped.
    class Walk;
    class Items;
    class Fields;
    Items items() const;   // of a list, in order; of a record, its values
    Fields fields() const; // of a record, in the order in which fields came
    std::vector<Value> keysById() const; // ascending ids first, then the other keys by text

    Value clone() const; // a copy that shares nothing
    // The same list or record, or equal plain values.
    bool same(const Value& other) const;
    const void* identity() const { return type_ == Type::Record ? as_.record : nullptr; }

    // Told of every field that a record is asked for and lacks. For developers: unset, it costs nothing.
    // Each thread has its own, so that loading in the background does not meet the tables' watch.
    static inline thread_local void (*whenLacking)(const Value& record, std::string_view field) = nullptr;
    // Equal through and through; the order of fields does not count.
    friend bool operator==(const Value& a, const Value& b) { return equal(a, b, 0); }

private:
    friend class JsonBuilder;
    struct Text;
    struct ListData;
    struct RecordData;
    struct Shape;
    struct Walked;
    union Content {
        bool boolean;
        double number;
        Text* text;
        ListData* list;
        RecordData* record;
    };

    void retain() const;
    void release();
    Walked* walked() const;
    Value at(std::int64_t position) const;
    void setAt(std::int64_t position, Value value) const;
    ListData& needsList(const char* what) const;
    static bool equal(const Value& a, const Value& b, int depth);
    Value cloneAt(int depth) const;

    Type type_ = Type::Missing;
    Content as_{};
};

struct Value::Entry {
    Value key;
    Value value;
};

// One walk over a list or record. Changes made meanwhile move its position along, so
// every item that stays is visited once.
class Value::Walk {
public:
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

protected:
    explicit Walk(const Value& of);
    ~Walk();
    Value takeValue();
    Entry takeEntry();

    friend class Value;
    Value of_;
    std::size_t next_ = 0;
    std::size_t end_ = 0;
    Walk* other_ = nullptr; // the container's further walks

    struct End {};
    bool atEnd() const { return next_ >= end_; }
};

// Iterators read each item once, as a for loop does.
class Value::Items : private Walk {
public:
    struct Iterator {
        Items* walk;
        Value operator*() const { return walk->takeValue(); }
        Iterator& operator++() { return *this; }
        bool operator!=(End) const { return !walk->atEnd(); }
    };
    Iterator begin() { return {this}; }
    End end() { return {}; }

private:
    friend class Value;
    using Walk::Walk;
};

class Value::Fields : private Walk {
public:
    struct Iterator {
        Fields* walk;
        Entry operator*() const { return walk->takeEntry(); }
        Iterator& operator++() { return *this; }
        bool operator!=(End) const { return !walk->atEnd(); }
    };
    Iterator begin() { return {this}; }
    End end() { return {}; }

private:
    friend class Value;
    using Walk::Walk;
};

} // namespace base
