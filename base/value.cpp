/*
 * Implements a value whose texts, lists and records are counted by references, so that several
 * values can hold the same list or record. The functions that change a container are const,
 * because they change the shared content and not the value itself. A record keeps its field names
 * in a Shape and its values in a vector, where equal positions belong together. Clones share the
 * Shape until one of them adds or removes a field. Running loops register as a Walk in their
 * container, and the handle functions correct their positions after insertions and removals.
 */
#include "base/value.h"

#include "base/number.h"
#include "base/value_data.h"

#include <algorithm>
#include <cassert>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace base {

namespace {

constexpr int maxDepth = 200; // limits the recursion of clone() and comparisons, because a list can contain itself

// Records with at most this number of fields have no index: they are searched by comparing the hash of each key.
constexpr std::size_t maxFieldsWithoutIndex = 8;

// Converts a whole number to decimal text without allocating memory.
struct Digits {
    // Writes the digits backwards from the end of `text`. `view` points into the object, so it
    // must not be used after the object is gone.
    explicit Digits(std::int64_t n)
    {
        char* at = text + sizeof text;
        // Negating as unsigned also works for the lowest std::int64_t, whose positive counterpart
        // doesn't fit.
        std::uint64_t rest = n < 0 ? 0 - static_cast<std::uint64_t>(n) : static_cast<std::uint64_t>(n);
        do
            *--at = static_cast<char>('0' + rest % 10);
        while (rest /= 10);
        if (n < 0)
            *--at = '-';
        view = {at, static_cast<std::size_t>(text + sizeof text - at)};
    }
    char text[24];
    std::string_view view;
};

bool isWhole(double n) { return std::abs(n) < 9.2e18 && n == std::trunc(n); }

} // namespace

std::uint32_t hashOf(std::string_view text)
{
    // The length takes part, because the bytes left over at the end are packed into one number:
    // "a" and "\0a" would both give 0x61.
    std::uint64_t hash = 0x9e3779b97f4a7c15u ^ text.size();
    const char* at = text.data();
    std::size_t left = text.size();
    // Combines both halves of the product, because the last characters of a text mainly affect its upper half.
    const auto mix = [&hash](std::uint64_t part) {
        const auto product = static_cast<unsigned __int128>(hash ^ part) * 0xd6e8feb86659fd93u;
        hash = static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64);
    };
    for (; left >= 8; at += 8, left -= 8) {
        std::uint64_t part;
        std::memcpy(&part, at, 8);
        mix(part);
    }
    std::uint64_t part = 0;
    for (std::size_t byte = 0; byte < left; ++byte)
        part = part << 8 | static_cast<unsigned char>(at[byte]);
    mix(part);
    const auto folded = static_cast<std::uint32_t>(hash ^ hash >> 32);
    return folded ? folded : 1;
}

Value::Text* Value::Text::make(std::string_view from, std::uint32_t hash)
{
    if (from.size() > UINT32_MAX)
        throw ValueError("a text must not be larger than 4 GiB");
    // Header and characters share one block, so release() frees both at once. The characters have
    // no terminating zero.
    void* memory = std::malloc(sizeof(Text) + from.size());
    if (!memory)
        throw std::bad_alloc();
    Text* text = new (memory) Text{1, static_cast<std::uint32_t>(from.size()), hash};
    if (!from.empty())
        std::memcpy(text->characters(), from.data(), from.size());
    return text;
}

void Value::Text::release()
{
    if (--references == 0)
        std::free(this);
}

Value::Shape::Shape(const Shape& other) : keys(other.keys)
{
    for (Text* key : keys)
        ++key->references;
}

Value::Shape::~Shape()
{
    for (Text* key : keys)
        key->release();
}

// Returns the position of the key, or the number of keys if it isn't there. May build the index,
// so even reading a field can change the shape.
std::size_t Value::Shape::find(std::string_view key, std::uint32_t hash)
{
    if (keys.size() <= maxFieldsWithoutIndex) {
        std::size_t at = 0;
        while (at < keys.size() && !(keys[at]->hash == hash && keys[at]->view() == key))
            ++at;
        return at;
    }
    if (index_.empty())
        buildIndex();
    const std::size_t mask = index_.size() - 1;
    // A slot holds a position plus 1, and 0 means free. A slot taken by another key sends the
    // search to the next one, and a free one ends it. At least half of the slots are free, so the
    // loop comes to an end.
    for (std::size_t slot = hash & mask;; slot = (slot + 1) & mask) {
        const std::uint32_t at = index_[slot];
        if (!at)
            return keys.size();
        if (keys[at - 1]->hash == hash && keys[at - 1]->view() == key)
            return at - 1;
    }
}

void Value::Shape::buildIndex()
{
    // The number of slots is a power of two, so that `hash & mask` gives a valid slot. 9 keys need
    // 18 slots and get 32.
    std::size_t slots = 16;
    while (slots < keys.size() * 2)
        slots *= 2;
    index_.assign(slots, 0);
    for (std::size_t at = 0; at < keys.size(); ++at)
        addToIndex(at);
}

void Value::Shape::addToIndex(std::size_t at)
{
    const std::size_t mask = index_.size() - 1;
    std::size_t slot = keys[at]->hash & mask;
    while (index_[slot])
        slot = (slot + 1) & mask;
    index_[slot] = static_cast<std::uint32_t>(at + 1);
}

// Takes over the caller's reference to the key. The key must not be in the shape yet.
void Value::Shape::append(Text* key)
{
    keys.push_back(key);
    if (index_.empty())
        return;
    // Too full now, so the next search builds a larger index. With 32 slots, this happens at the
    // 17th key.
    if (index_.size() < keys.size() * 2)
        index_.clear();
    else
        addToIndex(keys.size() - 1);
}

void Value::Shape::erase(std::size_t at)
{
    keys[at]->release();
    keys.erase(keys.begin() + static_cast<std::ptrdiff_t>(at));
    // The keys behind the erased one have moved up, so the positions in the index no longer fit.
    index_.clear();
}

// Must be called before the keys are changed, because clones may use the same shape. The copy has
// the same order, so the positions of the values still fit.
Value::Shape& Value::RecordData::unsharedShape()
{
    if (shape->references > 1) {
        Shape* own = new Shape(*shape);
        shape->release();
        shape = own;
    }
    return *shape;
}

Value::Value(std::string_view text) : type_(Type::Text) { content_.text = Text::make(text, 0); }

Value Value::list()
{
    Value result;
    result.content_.list = new ListData;
    result.type_ = Type::List;
    return result;
}

Value Value::list(std::initializer_list<Value> items)
{
    Value result = list();
    result.content_.list->items = items;
    return result;
}

Value Value::record()
{
    Value result;
    result.content_.record = new RecordData;
    result.type_ = Type::Record;
    return result;
}

Value Value::record(std::initializer_list<Entry> fields)
{
    Value result = record();
    // A field given twice keeps the last value, and a missing value leaves the field out.
    for (const Entry& field : fields)
        result.set(field.key, field.value);
    return result;
}

void Value::retain() const
{
    switch (type_) {
    case Type::Text: ++content_.text->references; break;
    case Type::List: ++content_.list->references; break;
    case Type::Record: ++content_.record->references; break;
    default: break;
    }
}

void Value::release()
{
    switch (std::exchange(type_, Type::Missing)) {
    case Type::Text: content_.text->release(); break;
    case Type::List:
        if (--content_.list->references == 0)
            delete content_.list;
        break;
    case Type::Record:
        if (--content_.record->references == 0)
            delete content_.record;
        break;
    default: break;
    }
}

std::int64_t Value::integer(std::int64_t fallback) const
{
    return type_ == Type::Number ? truncated(content_.number, fallback) : fallback;
}

std::string Value::text(std::string_view fallback) const { return std::string(view(fallback)); }

std::string_view Value::view(std::string_view fallback) const
{
    return type_ == Type::Text ? content_.text->view() : fallback;
}

// Takes an id as a number or as a text such as "17", which is what a field name gives. The text
// "17.5" gives the fallback, but the number 17.5 gives 17.
std::int64_t Value::id(std::int64_t fallback) const
{
    if (type_ == Type::Text)
        return parseInteger(content_.text->view()).value_or(fallback);
    return integer(fallback);
}

std::string Value::toText() const
{
    switch (type_) {
    case Type::Text: return text();
    case Type::Number: return numberText(content_.number);
    case Type::Boolean: return content_.boolean ? "true" : "false";
    default: return {};
    }
}

Value Value::operator[](std::string_view field) const
{
    if (type_ != Type::Record)
        return {};
    const RecordData& record = *content_.record;
    const std::size_t at = record.shape->find(field, hashOf(field));
    if (at < record.values.size())
        return record.values[at];
    if (onMissingField)
        onMissingField(*this, field);
    return {};
}

Value Value::operator[](const Value& key) const
{
    if (key.type_ == Type::Text)
        return (*this)[key.content_.text->view()];
    return key.type_ == Type::Number && isWhole(key.content_.number) ? at(key.integer()) : Value();
}

Value Value::at(std::int64_t position) const
{
    // A record is asked for the field with the position as its name: at(17) reads "17".
    if (type_ == Type::Record)
        return (*this)[Digits(position).view];
    if (type_ != Type::List || position < 0 || static_cast<std::size_t>(position) >= content_.list->items.size())
        return {};
    return content_.list->items[static_cast<std::size_t>(position)];
}

Value::ListData& Value::requireList(const char* function) const
{
    if (type_ != Type::List)
        throw ValueError(std::string(function) + "(): the value is not a list");
    return *content_.list;
}

void Value::set(std::string_view field, Value value) const
{
    if (type_ != Type::Record)
        throw ValueError("cannot set the field \"" + std::string(field) + "\": the value is not a record");
    RecordData& record = *content_.record;
    const std::uint32_t hash = hashOf(field);
    const std::size_t at = record.shape->find(field, hash);
    if (at == record.values.size()) {
        // set() stores no missing value in a record: it removes the field, or does nothing if
        // there is none. equal() relies on this.
        if (value.missing())
            return;
        record.unsharedShape().append(Text::make(field, hash));
        record.values.push_back(std::move(value));
    } else {
        // After the swap, `value` contains the old value. So the old value is released at the end of the function, when
        // the record is complete again.
        record.values[at].swap(value);
        if (!record.values[at].missing())
            return;
        record.unsharedShape().erase(at);
        record.values.erase(record.values.begin() + static_cast<std::ptrdiff_t>(at));
        record.handleRemoval(at);
    }
}

void Value::set(const Value& key, Value value) const
{
    if (key.type_ == Type::Text)
        set(key.content_.text->view(), std::move(value));
    else if (key.type_ == Type::Number && isWhole(key.content_.number))
        setAt(key.integer(), std::move(value));
    else
        throw ValueError("set(): the key must be a text or a whole number");
}

// In a list, the position right behind the last item appends. Unlike in a record, a missing value
// is stored there like any other.
void Value::setAt(std::int64_t position, Value value) const
{
    if (type_ == Type::Record)
        return set(Digits(position).view, std::move(value));
    auto& items = requireList("set").items;
    if (position < 0 || static_cast<std::size_t>(position) > items.size())
        throw ValueError("set(): the list has no such position");
    if (static_cast<std::size_t>(position) == items.size())
        items.push_back(std::move(value));
    else
        items[static_cast<std::size_t>(position)].swap(value);
}

double Value::add(std::string_view field, double amount) const
{
    const double sum = (*this)[field].number() + amount;
    set(field, sum);
    return sum;
}

// A field that holds something else and is not empty stays as it is and is returned, so the result
// need not be a record.
Value Value::ensureRecord(std::string_view field) const
{
    Value inner = (*this)[field];
    if (!inner.isRecord() && inner.empty())
        set(field, inner = record());
    return inner;
}

Value Value::ensureList(std::string_view field) const
{
    Value inner = (*this)[field];
    if (!inner.isList() && inner.empty())
        set(field, inner = list());
    return inner;
}

std::size_t Value::size() const
{
    if (type_ == Type::List)
        return content_.list->items.size();
    return type_ == Type::Record ? content_.record->values.size() : 0;
}

void Value::clear() const
{
    // Holds the old items until the function returns. Destroying them can release further
    // containers, and by then this one is empty and its loops have ended.
    std::vector<Value> emptied;
    if (type_ == Type::Record) {
        emptied.swap(content_.record->values);
        content_.record->shape->release();
        content_.record->shape = new Shape;
        content_.record->handleClear();
        return;
    }
    emptied.swap(requireList("clear").items);
    content_.list->handleClear();
}

void Value::push(Value value) const { requireList("push").items.push_back(std::move(value)); }

void Value::insert(std::size_t position, Value value) const
{
    ListData& list = requireList("insert");
    position = std::min(position, list.items.size());
    list.items.insert(list.items.begin() + static_cast<std::ptrdiff_t>(position), std::move(value));
    list.handleInsertion(position);
}

void Value::removeAt(std::size_t position) const
{
    ListData& list = requireList("removeAt");
    if (position >= list.items.size())
        throw ValueError("removeAt(): the list has no such position");
    // Kept until the end of the function, so that its content is released only after the list and
    // its loops are up to date.
    const Value removed = std::move(list.items[position]);
    list.items.erase(list.items.begin() + static_cast<std::ptrdiff_t>(position));
    list.handleRemoval(position);
}

// Items that `before` treats as equal keep their order. Running loops are not told: they go on at
// the same position in the new order.
void Value::sort(const std::function<bool(const Value&, const Value&)>& before) const
{
    // Sorts a copy, so that the list stays complete if `before` throws an exception or reads the list.
    std::vector<Value> sorted = requireList("sort").items;
    std::stable_sort(sorted.begin(), sorted.end(), before);
    content_.list->items.swap(sorted);
}

int Value::indexOf(const Value& value) const
{
    if (type_ == Type::List)
        for (std::size_t at = 0; at < content_.list->items.size(); ++at)
            if (content_.list->items[at] == value)
                return static_cast<int>(at);
    return -1;
}

Value::Items Value::items() const { return Items(*this); }

// Anything but a record becomes a missing value without fields, because takeEntry() reads the
// content as a record without checking.
Value::Fields Value::fields() const { return Fields(type_ == Type::Record ? *this : Value()); }

std::vector<Value> Value::keysById() const
{
    std::vector<Value> keys;
    for (const auto& [key, value] : fields())
        keys.push_back(key);
    // Whole numbers come first, by value, then the other names in byte order: "b", "10", "9", "a"
    // becomes "9", "10", "a", "b".
    std::stable_sort(keys.begin(), keys.end(), [](const Value& a, const Value& b) {
        const auto idA = parseInteger(a.view()), idB = parseInteger(b.view());
        if (idA && idB)
            return *idA < *idB;
        return idA.has_value() != idB.has_value() ? idA.has_value() : a.view() < b.view();
    });
    return keys;
}

Value Value::clone() const { return cloneAt(0); }

// Copies lists and records at each level, but shares texts. A list or record that is reached in
// two ways becomes two separate copies.
Value Value::cloneAt(int depth) const
{
    if (type_ < Type::List)
        return *this;
    if (depth > maxDepth)
        throw ValueError("clone(): the value is nested too deeply, or contains itself");
    if (type_ == Type::List) {
        Value copy = list();
        copy.content_.list->items.reserve(size());
        for (const Value& item : content_.list->items)
            copy.content_.list->items.push_back(item.cloneAt(depth + 1));
        return copy;
    }
    Value copy;
    copy.content_.record = new RecordData(content_.record->shape);
    copy.type_ = Type::Record;
    ++content_.record->shape->references;
    copy.content_.record->values.reserve(size());
    for (const Value& field : content_.record->values)
        copy.content_.record->values.push_back(field.cloneAt(depth + 1));
    return copy;
}

bool Value::isSameObject(const Value& other) const
{
    if (type_ != other.type_)
        return false;
    switch (type_) {
    case Type::List: return content_.list == other.content_.list;
    case Type::Record: return content_.record == other.content_.record;
    default: return equal(*this, other, 0);
    }
}

// Values nested more deeply than maxDepth count as different, which also ends the comparison of
// lists that contain themselves.
bool Value::equal(const Value& a, const Value& b, int depth)
{
    if (a.type_ != b.type_ || depth > maxDepth)
        return false;
    switch (a.type_) {
    case Type::Boolean: return a.content_.boolean == b.content_.boolean;
    case Type::Number: return a.content_.number == b.content_.number;
    case Type::Text: return a.content_.text->view() == b.content_.text->view();
    case Type::List: {
        const auto &left = a.content_.list->items, &right = b.content_.list->items;
        return std::equal(left.begin(), left.end(), right.begin(), right.end(),
            [depth](const Value& x, const Value& y) { return equal(x, y, depth + 1); });
    }
    case Type::Record: {
        if (a.content_.record == b.content_.record)
            return true;
        if (a.size() != b.size())
            return false;
        // Looks the fields up by name, so their order doesn't matter. With equal sizes and unique
        // names, one direction is enough. A field that `b` lacks comes back as missing and
        // therefore differs.
        for (std::size_t at = 0; at < a.size(); ++at)
            if (!equal(a.content_.record->values[at], b[a.content_.record->shape->keys[at]->view()], depth + 1))
                return false;
        return true;
    }
    default: return true;
    }
}

// --- running loops over lists and records ---

void Value::SharedContainer::handleRemoval(std::size_t position) const
{
    // Both positions go down by 1 if the removed one lies before them. With `next_` 3 and `end_`
    // 5, removing position 1 gives 2 and 4, and removing position 4 gives 3 and 4.
    for (Walk* walk = walks; walk; walk = walk->nextWalk_) {
        walk->next_ -= position < walk->next_;
        walk->end_ -= position < walk->end_;
    }
}

void Value::SharedContainer::handleInsertion(std::size_t position) const
{
    // An item inserted exactly at `next_` is still visited, but one added at `end_` is not. So a
    // loop that appends to its own list comes to an end.
    for (Walk* walk = walks; walk; walk = walk->nextWalk_) {
        walk->next_ += position < walk->next_;
        walk->end_ += position < walk->end_;
    }
}

void Value::SharedContainer::handleClear() const
{
    for (Walk* walk = walks; walk; walk = walk->nextWalk_)
        walk->next_ = walk->end_ = 0;
}

// The container stores the address of the walk, so a walk must not move while it exists.
Value::Walk::Walk(const Value& container) : container_(container), end_(container.size())
{
    if (SharedContainer* data = container_.sharedContainer()) {
        nextWalk_ = data->walks;
        data->walks = this;
    }
}

Value::Walk::~Walk()
{
    if (SharedContainer* data = container_.sharedContainer()) {
        Walk** link = &data->walks;
        // Loops need not end in the reverse order of their start, so the walk can be anywhere in
        // the chain.
        while (*link != this)
            link = &(*link)->nextWalk_;
        *link = nextWalk_;
    }
}

Value::SharedContainer* Value::sharedContainer() const
{
    if (type_ == Type::List)
        return content_.list;
    return type_ == Type::Record ? content_.record : nullptr;
}

Value Value::Walk::takeValue()
{
    // `next_` already points behind the item while the loop body runs. If the body removes this
    // item, handleRemoval() moves `next_` back, and the item that took its place isn't skipped.
    // The caller must make sure that an item is left.
    const std::size_t at = next_++;
    return container_.type_ == Type::List ? container_.content_.list->items[at]
                                          : container_.content_.record->values[at];
}

Value::Entry Value::Walk::takeEntry()
{
    const std::size_t at = next_++;
    Value key;
    // Uses the text of the shape itself instead of a copy. The extra reference keeps the key valid
    // if the loop removes the field. retain() looks at `type_`, which must therefore be set first.
    key.content_.text = container_.content_.record->shape->keys[at];
    key.type_ = Type::Text;
    key.retain();
    return {std::move(key), container_.content_.record->values[at]};
}

} // namespace base
