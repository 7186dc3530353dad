/*
 * Turns cells of the configuration tables into numbers, texts, lists and effects, and hands out
 * whole rows as shared objects. Several readers accept a single value as well as a list. Rows of
 * skills, buffs and triggers are built on first request and kept in one cache until clearRowCache
 * empties it.
 */
#include "scene/battle/rows.h"

#include "data/cfgloader.h"

#include <algorithm>
#include <unordered_map>

namespace battle {

// A list such as [100, 20] gives base 100 and step 20. A plain cell has step 0, and `missing`
// applies to this form alone.
ScaledValue::ScaledValue(const Value& cell, double missing)
    : base(cell.isList() ? cell[0].number() : number(cell, missing)), step(cell.isList() ? cell[1].number() : 0)
{
}

// createHitEffect adds the result to the fighter's z: at 300, order -1 gives 298, just behind the
// fighter, and order 2 gives 1300.
double zOf(int order, double other)
{
    switch (order) {
    case -2: return -1000;
    case -1: return -2;
    case 0:
    case 1: return 2;
    case 2: return 1000;
    default: return other;
    }
}

int toInteger(const Value& cell) { return static_cast<int>(number(cell)); }

double number(const Value& cell, double missing) { return cell.number(missing); }

std::string textOf(const Value& cell)
{
    const std::string text = cell.isText() ? cell.text() : "";
    // These texts mark an empty cell, so callers need to test for "" alone.
    return text == "0" || text == "#" || text == "-1" ? "" : text;
}

namespace {

template <class T, class F> std::vector<T> listOf(const Value& cell, F read)
{
    std::vector<T> items;
    for (const Value& one : cell.items())
        items.push_back(read(one));
    return items;
}

// Bones may be given as numbers; -1 becomes the "-1" that createHitEffect compares with.
std::string bone(const Value& cell) { return cell.isNumber() ? std::to_string(cell.integer()) : cell.text(); }

template <class Row>
std::shared_ptr<Row> read(std::unordered_map<std::int64_t, std::shared_ptr<Row>>& rows, const char* table,
    std::int64_t id)
{
    if (const auto found = rows.find(id); found != rows.end())
        return found->second;
    const Value row = id ? cfg(table, id) : Value();
    // A missing row is stored as null too, so the table is asked once per id. Id 0 gives null
    // without a lookup.
    return rows[id] = row.isRecord() ? std::make_shared<Row>(row) : nullptr;
}

struct RowCache {
    std::unordered_map<std::int64_t, std::shared_ptr<SkillRow>> skills;
    std::unordered_map<std::int64_t, std::shared_ptr<BuffRow>> buffs;
    std::vector<TriggerRef> triggers;
} cache;

} // namespace

std::vector<int> toIntegers(const Value& cell)
{
    // A single 0 means no entry, but zeros inside a list are kept: 0 gives {}, and [0, 7] gives
    // {0, 7}.
    if (!cell.isList())
        return toInteger(cell) ? std::vector<int>{toInteger(cell)} : std::vector<int>{};
    return listOf<int>(cell, toInteger);
}

std::vector<double> numbers(const Value& cell)
{
    if (!cell.isList())
        return cell.isNumber() ? std::vector<double>{cell.number()} : std::vector<double>{};
    return listOf<double>(cell, [](const Value& one) { return number(one); });
}

std::vector<std::string> texts(const Value& cell) { return listOf<std::string>(cell, textOf); }

std::vector<std::pair<int, double>> groups(const Value& cell)
{
    // A plain value becomes one group with key 0: 50 gives {{0, 50}}.
    if (!cell.isList())
        return {{0, number(cell)}};
    return listOf<std::pair<int, double>>(cell,
        [](const Value& pair) { return std::pair(toInteger(pair[0]), number(pair[1])); });
}

std::vector<Effect> effects(const Value& row, const EffectColumns& columns)
{
    std::vector<Effect> result;
    const auto at = [&row](const char* column, std::size_t i) {
        return *column ? row[column][static_cast<int>(i)] : Value();
    };
    for (std::size_t i = 0; i < row[columns.res].size(); ++i) {
        Effect effect;
        const Value res = at(columns.res, i);
        // -1 is tested first, because textOf would make it empty and an empty resource ends the
        // whole list.
        effect.res = toInteger(res) == -1 ? "-1" : textOf(res);
        if (effect.res.empty())
            break;
        effect.animation = textOf(at(columns.animation, i));
        // Without a bones cell the list stays empty and the user of the effect picks the bone, as
        // createHitEffect does with "shang".
        if (const Value bones = at(columns.bones, i); bones.isList())
            effect.bones = listOf<std::string>(bones, bone);
        else if (!bones.isNull())
            effect.bones = {bone(bones)};
        effect.scale = number(at(columns.scale, i), 1);
        effect.order = toInteger(at(columns.order, i));
        effect.time = number(at(columns.time, i));
        effect.follow = toInteger(at(columns.follow, i)) != 0;
        effect.loop = toInteger(at(columns.loop, i)) != 0;
        effect.clip = toInteger(at(columns.clip, i)) != 0;
        effect.tail = textOf(at(columns.tail, i));
        effect.tailAnimation = textOf(at(columns.tailAnimation, i));
        result.push_back(std::move(effect));
    }
    return result;
}

SkillRow::SkillRow(const Value& from) : row(from) {}
BuffRow::BuffRow(const Value& from) : row(from) {}
TriggerRow::TriggerRow(const Value& from) : row(from) {}

SkillRef skillRow(std::int64_t id) { return read(cache.skills, "skill", id); }
BuffRef buffRow(std::int64_t id) { return read(cache.buffs, "buff", id); }

const std::vector<TriggerRef>& triggerRows()
{
    if (cache.triggers.empty()) {
        for (const auto& [key, row] : cfg("cflist").fields())
            cache.triggers.push_back(std::make_shared<TriggerRow>(row));
        // Sorted by id, so the order does not depend on that of the table's fields.
        std::ranges::sort(cache.triggers, {}, [](const TriggerRef& one) { return one->id; });
    }
    return cache.triggers;
}

// Rows still held through a shared pointer survive this, but the list returned by triggerRows is
// emptied, so it must not be cleared while someone walks it.
void clearRowCache() { cache = {}; }

} // namespace battle
