// A Value contains any data from the server, from tables or from saved files. It has one of these types: missing, null,
// boolean, number, text, list or record.
//
// A Value is a small handle. Copies of it share the same list or record, and `const` protects only the handle. So a row
// of a table can be changed through any copy. Reading never fails and never creates anything: a field that doesn't
// exist is missing, and so are all fields of a missing value. Writing a field of a value that is neither a list nor a
// record throws ValueError.
//
// A value and everything in it must not be used by several threads at the same time.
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
        content_.boolean = b;
    }
    template <class T,
        std::enable_if_t<(std::is_arithmetic_v<T> && !std::is_same_v<T, bool>) || std::is_enum_v<T>, int> = 0>
    Value(T n) : type_(Type::Number)
    {
        content_.number = static_cast<double>(n);
    }
    Value(std::string_view text);
    Value(const std::string& text) : Value(std::string_view(text)) {}
    Value(const char* text) : Value(std::string_view(text)) {}

    Value(const Value& other) : type_(other.type_), content_(other.content_) { retain(); }
    Value(Value&& other) noexcept : type_(other.type_), content_(other.content_) { other.type_ = Type::Missing; }
    Value& operator=(Value other) noexcept
    {
        swap(other);
        return *this;
    }
    ~Value() { release(); }
    void swap(Value& other) noexcept
    {
        std::swap(type_, other.type_);
        std::swap(content_, other.content_);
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

    // number(), integer(), boolean() and so on return `fallback` if the value is null or has another type.
    double number(double fallback = 0) const { return type_ == Type::Number ? content_.number : fallback; }
    std::int64_t integer(std::int64_t fallback = 0) const; // fractions are cut off
    bool boolean(bool fallback = false) const { return type_ == Type::Boolean ? content_.boolean : fallback; }
    std::string text(std::string_view fallback = {}) const;
    // The result is valid only while a Value contains this text. So use it immediately, e.g. to compare or parse it.
    std::string_view view(std::string_view fallback = {}) const;
    // Returns the value as an id. Fields contain ids as numbers, but keys of records contain them as decimal texts.
    // This function accepts both.
    std::int64_t id(std::int64_t fallback = 0) const;
    // Returns the value as a text for people: texts unchanged, numbers like "17" or "0.3", booleans as "true" or
    // "false", and "" for all other types.
    std::string toText() const;

    // Returns a field of a record, or an item of a list. Items are counted from 0. For a record, a whole number is
    // converted to the name of a field: record[17] is record["17"].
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

    // Sets a field of a record, or an item of a list. Setting a field to a missing value removes it. In a list, the
    // position size() appends an item.
    void set(std::string_view field, Value value) const;
    void set(const char* field, Value value) const { set(std::string_view(field), std::move(value)); }
    void set(const std::string& field, Value value) const { set(std::string_view(field), std::move(value)); }
    void set(const Value& key, Value value) const;
    template <class T, std::enable_if_t<std::is_integral_v<T> || std::is_enum_v<T>, int> = 0>
    void set(T position, Value value) const
    {
        setAt(static_cast<std::int64_t>(position), std::move(value));
    }
    // Adds `amount` to a number in a field, and returns the sum. A missing field counts as 0.
    double add(std::string_view field, double amount) const;
    void remove(std::string_view field) const { set(field, Value()); }
    // ensureRecord() and ensureList() return the record or list in a field. If the field is missing or has another
    // type, an empty record or list is first stored there. A record or list with content is never replaced. An empty
    // list is replaced by a record if needed, and the other way round, because some programs write both as [].
    Value ensureRecord(std::string_view field) const;
    Value ensureList(std::string_view field) const;

    std::size_t size() const; // number of items or fields; 0 for other types
    bool empty() const { return size() == 0; }
    void clear() const;

    void push(Value value) const;
    void insert(std::size_t position, Value value) const;
    void removeAt(std::size_t position) const; // the items after it move up
    // Sorts a list. Equal items keep their order.
    void sort(const std::function<bool(const Value&, const Value&)>& before) const;
    int indexOf(const Value& value) const; // -1 if no item is equal to it

    // For range-based for loops. The list or record may be changed during the loop: items that are added at the end are
    // not visited, and removed items are skipped.
    class Walk;
    class Items;
    class Fields;
    Items items() const;   // the items of a list, or the values of a record
    Fields fields() const; // in the order in which they were added to the record
    std::vector<Value> keysById() const; // numeric keys in ascending order, then the others alphabetically

    Value clone() const; // a deep copy
    // Returns whether both values are the same list or record in memory, not only equal ones. Values of other types are
    // compared by content.
    bool isSameObject(const Value& other) const;
    // Returns the address of a record, which is the same for all copies of this value. Returns null for other types.
    const void* identity() const { return type_ == Type::Record ? content_.record : nullptr; }

    // If set, this function is called when code reads a field that the record doesn't have. Only for development: it
    // finds misspelt columns. Each thread has its own variable, so that records that are loaded in the background are
    // not reported.
    static inline thread_local void (*onMissingField)(const Value& record, std::string_view field) = nullptr;
    // Compares the whole content, including all lists and records inside. The order of fields doesn't matter.
    friend bool operator==(const Value& a, const Value& b) { return equal(a, b, 0); }

private:
    friend class JsonBuilder;
    struct Text;
    struct ListData;
    struct RecordData;
    struct Shape;
    struct SharedContainer;
    union Content {
        bool boolean;
        double number;
        Text* text;
        ListData* list;
        RecordData* record;
    };

    void retain() const;
    void release();
    SharedContainer* sharedContainer() const;
    Value at(std::int64_t position) const;
    void setAt(std::int64_t position, Value value) const;
    ListData& requireList(const char* function) const;
    static bool equal(const Value& a, const Value& b, int depth);
    Value cloneAt(int depth) const;

    Type type_ = Type::Missing;
    Content content_{};
};

struct Value::Entry {
    Value key;
    Value value;
};

// A running loop over a list or record. When items are inserted or removed during the loop, its position is adjusted,
// so that every remaining item is visited exactly once.
class Value::Walk {
public:
    Walk(const Walk&) = delete;
    Walk& operator=(const Walk&) = delete;

protected:
    explicit Walk(const Value& container);
    ~Walk();
    Value takeValue();
    Entry takeEntry();

    friend class Value;
    Value container_;
    std::size_t next_ = 0;
    std::size_t end_ = 0;
    Walk* nextWalk_ = nullptr; // the next running loop over the same list or record

    struct End {};
    bool atEnd() const { return next_ >= end_; }
};

// The iterators are only for range-based for loops, because reading an item also moves to the next one.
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
