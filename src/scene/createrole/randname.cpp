/*
 * Draws a random name for a new role from four lists of texts. The lists are read from the
 * configuration tables once, at the first use, and later calls share them. getRandName() makes
 * sure that no list is empty, then repeats drawName() until the result has an allowed length.
 * drawName() draws the surname first, because its length decides which given names and which forms
 * are possible.
 */
#include "scene/createrole/randname.h"

#include "data/cfgloader.h"

#include "base/utf8.h"

#include <algorithm>

namespace {

std::vector<std::string> loadTexts(std::string_view table)
{
    std::vector<std::string> found;
    for (const Value& row : loadCfgTable(table).items()) {
        // A row is either a record with the text under `name`, or the text itself.
        const std::string text = row.isRecord() ? row["name"].text() : row.text();
        if (!text.empty())
            found.push_back(text);
    }
    return found;
}

// The list must not be empty: its size minus 1 is the upper end of the range.
const std::string& pickOne(const std::vector<std::string>& list, Random& random)
{
    return list[static_cast<std::size_t>(random.integer(0, static_cast<std::int64_t>(list.size()) - 1))];
}

std::string drawName(int sex, const NameLists& lists, Random& random)
{
    constexpr const char* dot = "·";
    const std::vector<std::string>& names = sex == 1 ? lists.male : lists.female;
    const std::string surname = pickOne(lists.surnames, random);
    const std::size_t length = utf8::length(surname);
    std::vector<std::string> fitting; // given names that keep the whole name short
    // A surname of three characters still fits with a given name of two and a single character: 3
    // + 1 + 1 + 1 + 2 = 8, dots included.
    for (const std::string& name : names)
        if (length < 3 || utf8::length(name) <= 2)
            fitting.push_back(name);
    const auto pairs = static_cast<std::int64_t>(std::ranges::count_if(lists.surnames,
        [](const std::string& name) { return utf8::length(name) == 2; }));
    const auto characters = static_cast<std::int64_t>(lists.characters.size());
    const auto given = static_cast<std::int64_t>(fitting.size());

    // Chooses one of the six forms that a name can have, such as the surname alone, or the surname and a given name. A
    // form with more possible names is chosen more often.
    const std::int64_t weights[] = {length >= 2 ? pairs : 0, characters, given, characters * given, given * characters,
        static_cast<std::int64_t>(names.size())};
    std::int64_t sum = 0;
    for (const auto weight : weights)
        sum += weight;
    // Positions start at 1, so a form with weight 0 is never chosen. This keeps forms 2 to 4 from
    // drawing from an empty `fitting`. With weights 0, 5 and 10 at the front, position 7 drops to
    // 2 after form 1 and selects form 2.
    auto position = random.integer(1, std::max<std::int64_t>(1, sum));
    int form = 0;
    while (form < 5 && position > weights[form])
        position -= weights[form++];
    switch (form) {
    case 0: return surname;
    case 1: return surname + dot + pickOne(lists.characters, random);
    case 2: return surname + dot + pickOne(fitting, random);
    case 3: return surname + dot + pickOne(lists.characters, random) + dot + pickOne(fitting, random);
    case 4: return surname + dot + pickOne(fitting, random) + dot + pickOne(lists.characters, random);
    default: return pickOne(names, random);
    }
}

} // namespace

const NameLists& NameLists::get()
{
    static const NameLists lists = [] {
        // The order of the tables must match the order of the members in NameLists.
        NameLists fromTables{loadTexts("randname/xing"), loadTexts("randname/nan"), loadTexts("randname/nv"),
            loadTexts("randname/zhong")};
        return fromTables;
    }();
    return lists;
}

std::string getRandName(int sex, const NameLists& lists, Random& random)
{
    if (lists.surnames.empty() || lists.male.empty() || lists.female.empty() || lists.characters.empty())
        return format("勇者%d", random.integer(100, 9999));
    for (;;) // players must not have names with only one character
        if (std::string name = drawName(sex, lists, random); utf8::length(name) >= 2 && utf8::length(name) <= 8)
            return name;
}
