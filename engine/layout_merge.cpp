#include "engine/layout_merge.h"

#include "base/log.h"
#include "base/number.h"

#include <algorithm>
#include <optional>

namespace engine {

bool isGroup(const Value& node)
{
    const std::string_view type = node["type"].view();
    return type == "row" || type == "column" || type == "grid";
}

namespace {

// Returns a copy of the record. The original must not be changed, because files are read only once and shared by all
// layouts.
Value shallowCopy(const Value& record)
{
    Value copy = Value::record();
    for (const auto& [key, value] : record.fields())
        copy.set(key, value);
    return copy;
}

// If `name` is the name of a repeated child, returns its number. For example, returns 3 for "Star_3" if `pattern` is
// "Star_%d" and the "count" in the description `repeated` is at least 3.
std::optional<std::int64_t> repeatedChildNumber(std::string_view pattern, const Value& repeated, std::string_view name)
{
    const std::size_t mark = pattern.find("%d");
    if (mark == pattern.npos || !repeated.has("count") || name.size() < pattern.size() - 1)
        return {};
    const std::string_view before = pattern.substr(0, mark), after = pattern.substr(mark + 2);
    if (!name.starts_with(before) || !name.ends_with(after))
        return {};
    const auto number = base::parseInteger(name.substr(before.size(), name.size() - before.size() - after.size()));
    const std::int64_t first = repeated["first"].integer(1);
    return number && *number >= first && *number < first + repeated["count"].integer() ? number : std::nullopt;
}

// Merges `changes` into the child with this name. `children` is the record "children" of a node in a layout file.
// Returns false if there is no such child. The child can be in three places:
// - `children` has an entry with this name.
// - An entry is repeated, and the child is one of its copies. For example, "Star_3" is a copy of "Star_%d". The changes
//   are then added to the field "each" of this entry, so that the other copies stay the same.
// - The child is inside a group, that is, a row, column or grid.
bool mergeIntoChild(const Value& children, const Value& name, const Value& changes)
{
    if (children.has(name.view())) {
        children.set(name, merged(children[name], changes));
        return true;
    }
    for (const auto& [other, child] : children.fields()) {
        if (const auto number = repeatedChildNumber(other.view(), child, name.view())) {
            const Value copy = shallowCopy(child), each = shallowCopy(child["each"]);
            each.set(*number, merged(each[*number], changes));
            copy.set("each", each);
            children.set(other, copy);
            return true;
        }
        if (!isGroup(child))
            continue;
        const Value group = shallowCopy(child), inside = shallowCopy(child["children"]);
        if (mergeIntoChild(inside, name, changes)) {
            group.set("children", inside);
            children.set(other, group);
            return true;
        }
    }
    return false;
}

} // namespace

Value mergedChildren(const Value& original, const Value& changes)
{
    const Value result = shallowCopy(original);
    for (const auto& [name, child] : changes.fields())
        if (!mergeIntoChild(result, name, child))
            result.set(name, child);
    return result;
}

Value merged(const Value& original, const Value& changes)
{
    if (!original.isRecord())
        return changes;
    if (!changes.isRecord())
        return original;
    const Value result = shallowCopy(original);
    for (const auto& [key, value] : changes.fields()) {
        const bool mergesChildren = key.view() == "children" && result["children"].isRecord() && value.isRecord();
        result.set(key, mergesChildren ? mergedChildren(result["children"], value) : value);
    }
    return result;
}

std::vector<std::pair<std::string, Value>> inDrawingOrder(const Value& children)
{
    std::vector<std::pair<std::string, Value>> all, behind;
    for (const auto& [name, child] : children.fields())
        (child["below"].isNull() ? all : behind).emplace_back(name.text(), child);
    std::size_t first = 0;
    for (auto& child : behind) {
        const std::string_view other = child.second["below"].view();
        const auto at = std::find_if(all.begin(), all.end(),
            [&](const auto& sibling) { return sibling.first == other; });
        if (at == all.end() && child.second["below"].isText())
            base::logWarning("the node \"%s\" should be drawn below \"%s\", but it has no such sibling", child.first, other);
        all.insert(at == all.end() ? all.begin() + static_cast<std::ptrdiff_t>(first++) : at, std::move(child));
    }
    return all;
}

} // namespace engine
