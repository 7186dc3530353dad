#include "base/json.h"

#include "base/format.h"
#include "base/log.h"
#include "base/number.h"
#include "base/utf8.h"
#include "base/value_data.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/prettywriter.h>
#include <rapidjson/reader.h>
#include <rapidjson/stringbuffer.h>

namespace base {

// Builds a value from the events that the JSON reader sends. `levels_` has one entry for each list or record whose end
// has not been read yet.
//
// Records at the same depth usually have the same keys. So each record first uses the shape (the list of keys) of the
// last record at this depth. It gets its own shape as soon as a key differs.
class JsonBuilder {
public:
    explicit JsonBuilder(int depth) : levels_(static_cast<std::size_t>(depth)) {}
    ~JsonBuilder()
    {
        for (Level& level : levels_)
            if (level.shape)
                level.shape->release();
    }

    Value result;
    bool tooDeep = false;

    bool Null() { return add(nullptr); }
    bool Bool(bool b) { return add(b); }
    bool Int(int n) { return add(n); }
    bool Uint(unsigned n) { return add(n); }
    bool Int64(std::int64_t n) { return add(n); }
    bool Uint64(std::uint64_t n) { return add(n); }
    bool Double(double n) { return add(n); }
    bool RawNumber(const char*, rapidjson::SizeType, bool) { return false; }
    bool String(const char* text, rapidjson::SizeType length, bool) { return add(std::string_view(text, length)); }

    bool StartArray() { return open(false); }
    bool StartObject() { return open(true); }
    bool Key(const char* text, rapidjson::SizeType length, bool)
    {
        const std::string_view key(text, length);
        Level& level = levels_[depth_ - 1];
        const std::size_t at = values_.size() - level.first;
        if (level.sharesShape && at < level.shape->keys.size() && level.shape->keys[at]->view() == key)
            return true;
        if (level.sharesShape)
            startOwnShape(level, at);
        const std::uint32_t hash = hashOf(key);
        level.nextIndex = level.shape->find(key, hash);
        if (level.nextIndex == at)
            level.shape->append(Value::Text::make(key, hash));
        return true;
    }
    bool EndArray(rapidjson::SizeType)
    {
        Value list = Value::list();
        takeValues(list.content_.list->items);
        return add(std::move(list));
    }
    bool EndObject(rapidjson::SizeType)
    {
        Level& level = levels_[depth_ - 1];
        const std::size_t count = values_.size() - level.first;
        if (level.sharesShape && count < level.shape->keys.size())
            startOwnShape(level, count);
        level.sharesShape = true;
        Value record;
        record.content_.record = new Value::RecordData(level.shape);
        record.type_ = Value::Type::Record;
        ++level.shape->references;
        takeValues(record.content_.record->values);
        return add(std::move(record));
    }

private:
    struct Level {
        Value::Shape* shape = nullptr;
        bool sharesShape = false; // true: the shape is from an earlier record, and all keys so far are the same
        bool isRecord = false;    // false: a list
        std::size_t first = 0;    // index in `values_` of this level's first value
        std::size_t nextIndex = 0; // index in the record for the next value; a repeated key keeps its first index
    };

    bool open(bool isRecord)
    {
        if (depth_ == levels_.size()) {
            tooDeep = true;
            return false;
        }
        Level& level = levels_[depth_++];
        level.first = values_.size();
        level.isRecord = isRecord;
        level.sharesShape = isRecord && level.shape;
        if (isRecord && !level.shape)
            level.shape = new Value::Shape;
        return true;
    }

    // Gives the record its own shape (list of keys), because its keys differ from those of the last record. The new
    // shape begins with the first `count` keys of the old one.
    void startOwnShape(Level& level, std::size_t count)
    {
        Value::Shape* ownShape = new Value::Shape;
        for (std::size_t at = 0; at < count; ++at) {
            ++level.shape->keys[at]->references;
            ownShape->append(level.shape->keys[at]);
        }
        level.shape->release();
        level.shape = ownShape;
        level.sharesShape = false;
    }

    bool add(Value value)
    {
        if (depth_ == 0) {
            result = std::move(value);
            return true;
        }
        Level& level = levels_[depth_ - 1];
        // If the text contains the same key twice, the second value replaces the first one, at the same position.
        if (level.isRecord && !level.sharesShape && level.first + level.nextIndex < values_.size())
            values_[level.first + level.nextIndex] = std::move(value);
        else
            values_.push_back(std::move(value));
        return true;
    }

    void takeValues(std::vector<Value>& target)
    {
        const auto first = values_.begin() + static_cast<std::ptrdiff_t>(levels_[--depth_].first);
        target.assign(std::make_move_iterator(first), std::make_move_iterator(values_.end()));
        values_.erase(first, values_.end());
    }

    std::vector<Level> levels_;
    std::size_t depth_ = 0;
    std::vector<Value> values_; // the values of all lists and records whose end has not been read yet
};

JsonResult readJson(std::string_view text, const JsonLimits& limits)
{
    if (text.size() > limits.maxBytes)
        return {{}, "the text is larger than " + std::to_string(limits.maxBytes) + " bytes"};
    std::string repaired;
    if (!utf8::valid(text))
        text = repaired = utf8::toValidUtf8(text);
    if (text.starts_with("\xEF\xBB\xBF"))
        text.remove_prefix(3);

    JsonBuilder builder(limits.maxDepth);
    rapidjson::MemoryStream stream(text.data(), text.size());
    rapidjson::Reader reader;
    const auto parsed = reader.Parse<rapidjson::kParseIterativeFlag | rapidjson::kParseFullPrecisionFlag>(stream, builder);
    if (!parsed) {
        std::string_view reason = builder.tooDeep ? "nested too deeply" : rapidjson::GetParseError_En(parsed.Code());
        if (reason.ends_with('.'))
            reason.remove_suffix(1);
        const std::string_view before = text.substr(0, parsed.Offset());
        const std::size_t lineStart = before.rfind('\n') + 1; // 0 in the first line, because npos + 1 is 0
        const auto line = std::ranges::count(before, '\n') + 1;
        return {{}, format("%s (line %d, byte %d)", reason, line, before.size() - lineStart + 1), parsed.Offset()};
    }
    return {std::move(builder.result), {}};
}

Value readJson(std::string_view text, std::string_view source, const JsonLimits& limits)
{
    JsonResult read = readJson(text, limits);
    if (!read)
        logError("cannot read %s as JSON: %s", source, read.error);
    return read.value;
}

namespace {

template <class Writer> void write(Writer& writer, const Value& value, int depth)
{
    if (depth > 200)
        throw ValueError("writeJson(): the value is nested too deeply, or contains itself");
    const auto raw = [&writer](const std::string& text) {
        writer.RawValue(text.data(), text.size(), rapidjson::kNumberType);
    };
    switch (value.type()) {
    case Value::Type::Boolean: writer.Bool(value.boolean()); break;
    case Value::Type::Number:
        if (std::isfinite(value.number()))
            raw(exactNumberText(value.number()));
        else
            writer.Null();
        break;
    case Value::Type::Text: writer.String(value.view().data(), static_cast<unsigned>(value.view().size())); break;
    case Value::Type::List:
        writer.StartArray();
        for (const Value& item : value.items())
            write(writer, item, depth + 1);
        writer.EndArray();
        break;
    case Value::Type::Record:
        writer.StartObject();
        for (const auto& [key, field] : value.fields()) {
            writer.Key(key.view().data(), static_cast<unsigned>(key.view().size()));
            write(writer, field, depth + 1);
        }
        writer.EndObject();
        break;
    default: writer.Null();
    }
}

} // namespace

std::string writeJson(const Value& value, bool pretty)
{
    rapidjson::StringBuffer buffer;
    if (pretty) {
        rapidjson::PrettyWriter<rapidjson::StringBuffer> writer(buffer);
        writer.SetIndent(' ', 2);
        writer.SetFormatOptions(rapidjson::kFormatSingleLineArray);
        write(writer, value, 0);
    } else {
        rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
        write(writer, value, 0);
    }
    return {buffer.GetString(), buffer.GetSize()};
}

} // namespace base
