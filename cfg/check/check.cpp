/*
 * Loads JSON tables together with the declarations of their columns, and reports what doesn't fit.
 * readTables() fills a Tables, and check() passes it to a Checker, which collects the problems in
 * one Findings. In a table of rows, each value is first compared with the declared kind of its
 * column, a small expression that fault() evaluates recursively, and then the declared rules are
 * applied. Checks across all tables follow at the end.
 */
#include "cfg/check/check.h"

#include "base/file.h"
#include "base/format.h"
#include "base/json.h"
#include "cfg/check/promises.h"
#include "cfg/check/rules.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <set>

namespace tables {

using base::Value;

// Replaces the first group in braces, and calls itself for the rest of the name, so that several
// groups give all combinations: "a{1..2}_{1..2}" becomes a1_1, a1_2, a2_1 and a2_2. A name without
// a group is returned unchanged. An unknown word in the braces, or a range like 3..1, gives no
// names at all.
std::vector<std::string> columnsOf(const std::string& name)
{
    static const std::vector<std::string> stages = {"white1", "green1", "green2", "blue1", "blue2", "blue3", "purple1",
        "purple2", "purple3", "purple4", "golden1", "golden2", "golden3", "golden4", "golden5"};
    static const std::vector<std::string> attributes = {"1", "2", "3", "4", "5", "10", "11", "20", "21", "30", "31",
        "40", "50", "51", "60", "70", "80", "100", "101", "102", "110", "120", "130", "201", "202", "203"};
    const auto open = name.find('{');
    const auto close = name.find('}', open);
    if (open == std::string::npos || close == std::string::npos)
        return {name};
    const auto inside = name.substr(open + 1, close - open - 1);
    std::vector<std::string> members;
    if (inside == "stage") {
        members = stages;
    } else if (inside == "attribute") {
        members = attributes;
    } else if (const auto dots = inside.find(".."); dots != std::string::npos) {
        const long last = std::strtol(inside.c_str() + dots + 2, nullptr, 10);
        for (long i = std::strtol(inside.c_str(), nullptr, 10); i <= last; ++i)
            members.push_back(std::to_string(i));
    }
    std::vector<std::string> names;
    for (const auto& member : members)
        for (const auto& tail : columnsOf(name.substr(close + 1)))
            names.push_back(name.substr(0, open) + member + tail);
    return names;
}

namespace {

// Returns the kind of a column without its explanation: "whole" for "whole: length in seconds".
std::string kindOf(const std::string& declaration) { return declaration.substr(0, declaration.find(": ")); }

// Returns "" for a correct number. Both ends of `range` are allowed values, and without ".." there
// are no limits. For "0..1", the first strtod() reads "0." as 0 and stops at the second dot.
std::string numberFault(const Value& value, bool whole, std::string_view range)
{
    if (!value.isNumber())
        return "is not a number";
    if (whole && value.number() != std::floor(value.number()))
        return "is not a whole number";
    const std::string text(range);
    const auto dots = text.find("..");
    if (dots != std::string::npos &&
        (value.number() < std::strtod(text.c_str(), nullptr) ||
            value.number() > std::strtod(text.c_str() + dots + 2, nullptr)))
        return "is not in the range " + text;
    return {};
}

// Keeps only a reference to the tables, so they must outlive it. run() moves the findings out, so
// a Checker can be used for one run only.
class Checker {
public:
    explicit Checker(const Tables& tables) : tables_(tables) {}

    Findings run()
    {
        findings_.faults = tables_.unreadableFiles;
        for (const auto& [name, rows] : tables_.rows) {
            const auto declared = tables_.declarations.find(name);
            if (declared == tables_.declarations.end())
                findings_.faults.push_back(name + ": has no declaration in cfg/columns");
            else
                checkTable(name, rows, declared->second);
        }
        checkObtainable();
        checkForbiddenWords();
        checkPromises(tables_, findings_.faults);
        return std::move(findings_);
    }

private:
    // Reports items that players can never get. Each item must be in a reward, a shop or a recipe. The only exceptions
    // are items that the server's code gives directly. They are listed in the field `granted` of the declaration.
    void checkObtainable()
    {
        const auto items = tables_.declarations.find("object");
        // Without rows for "object", at() below would throw.
        if (items == tables_.declarations.end() || items->second["open"].boolean() || !tables_.rows.count("object"))
            return;
        // Ids are stored as texts, because the keys of records are texts: the number 17 and the
        // key "17" both become "17".
        std::set<std::string> obtainable;
        collectItemIds(items->second["granted"], obtainable);
        for (const auto& [name, declared] : tables_.declarations)
            if (const auto rows = tables_.rows.find(name); rows != tables_.rows.end())
                for (const char* fieldName : {"gives", "sells"})
                    for (const auto& columns : declared[fieldName].items())
                        for (const auto& column : columnsOf(columns.text()))
                            for (const auto& row : rows->second.fields())
                                collectItemIds(row.value[column], obtainable);
        for (const auto& item : tables_.rows.at("object").fields())
            if (!obtainable.count(item.key.toText()) && !hasNoUse(items->second, item.value))
                findings_.faults.push_back("object " + item.key.toText() + " " + item.value["name"].text()
                    + ": players cannot get it");
    }

    // Reports texts of the game that contain forbidden words. These are words for insults and fraud, which players
    // can't use in names and chat messages either.
    void checkForbiddenWords()
    {
        std::map<std::string, std::vector<std::string>> words; // the forbidden words, by their first character
        if (const auto list = tables_.rows.find("forbidden"); list != tables_.rows.end())
            for (const auto& word : list->second.items())
                words[firstCharacter(word.view())].push_back(word.text());
        // The list of forbidden words is left out, because each word in it would report itself.
        for (const auto& [name, rows] : tables_.rows)
            if (name != "forbidden")
                checkTexts(name, rows, words);
    }

    // Searches records and lists recursively. `where` grows with each field name, e.g. to "object
    // 17 name", but not with positions in lists.
    void checkTexts(const std::string& where, const Value& value,
        const std::map<std::string, std::vector<std::string>>& words)
    {
        if (value.isRecord())
            for (const auto& field : value.fields())
                checkTexts(where + " " + field.key.text(), field.value, words);
        for (std::size_t at = 0; value.isList() && at < value.size(); ++at)
            checkTexts(where, value[at], words);
        // Tries the words at every character, so that they are also found inside longer words.
        // Upper and lower case are different here. For a value that is not a text, view() returns
        // "" and the loop ends at once.
        for (std::string_view text = value.view(); !text.empty(); text.remove_prefix(firstCharacter(text).size()))
            if (const auto begin = words.find(firstCharacter(text)); begin != words.end())
                for (const std::string& word : begin->second)
                    if (text.starts_with(word))
                        findings_.faults.push_back(where + ": contains the forbidden word " + word);
    }

    static std::string firstCharacter(std::string_view text)
    {
        // Bytes of the form 10xxxxxx continue a UTF-8 character, so "é" (c3 a9) has length 2.
        // Counting starts at 1, so that the loop in checkTexts() always moves on, even if the text
        // begins with such a byte.
        std::size_t length = 1;
        while (length < text.size() && (static_cast<unsigned char>(text[length]) & 0xc0) == 0x80)
            ++length;
        return std::string(text.substr(0, length));
    }

    // Adds all item ids in a value to `ids`. The value can be an id, a pair of id and count, a record that maps ids to
    // counts, or a list of these.
    static void collectItemIds(const Value& value, std::set<std::string>& ids)
    {
        // The order of these cases matters: [17, 5] is item 17 with count 5, and the last case
        // would also add 5 as an item. So a list of two plain numbers is always taken as a pair.
        if (value.isNumber())
            ids.insert(value.toText());
        else if (value.isRecord())
            for (const auto& item : value.fields())
                ids.insert(item.key.toText());
        else if (value.size() == 2 && value[0].isNumber() && value[1].isNumber())
            ids.insert(value[0].toText());
        else
            for (const auto& entry : value.items())
                collectItemIds(entry, ids);
    }

    void checkTable(const std::string& name, const Value& rows, const Value& declared)
    {
        if (declared["about"].text().empty())
            findings_.faults.push_back(name + ": \"about\" is missing in its declaration, which says what each row is");
        // A table that is a list has no columns or row keys, so only its entries are checked,
        // against the kind in `entries`.
        if (rows.isList()) {
            if (const auto problem = listFault(declared["entries"].text(), rows); !problem.empty())
                findings_.faults.push_back(name + ": " + problem);
            return;
        }
        const Report report = [&](const std::string& row, const std::string& column, const std::string& problem) {
            findings_.faults.push_back(name + " " + row + " " + column + ": " + problem);
        };
        // Maps each column to its kind, after groups in braces are expanded. "cost{1..2}" with
        // "whole 0..9: price" gives both cost1 and cost2 the kind "whole 0..9".
        std::map<std::string, std::string> kinds;
        for (const auto& column : declared["columns"].fields())
            for (const auto& columnName : columnsOf(column.key.text()))
                kinds[columnName] = kindOf(column.value.text());
        const auto key = declared["key"].text("id");
        for (const auto& row : rows.fields()) {
            // Compares texts, because the row usually contains its id as a number, while the key
            // is a text.
            if (row.value[key].toText() != row.key.toText())
                report(row.key.toText(), key, "differs from the row's key");
            checkRow(row.key.toText(), row.value, kinds, report);
            if (declared["complete"].boolean())
                for (const auto& [column, kind] : kinds)
                    if (row.value[column].missing())
                        report(row.key.toText(), column, "is missing, but this table must also contain zeros");
        }
        for (const auto& rule : declared["rules"].items())
            applyRule(rule, rows, report);
    }

    void checkRow(const std::string& key, const Value& row, const std::map<std::string, std::string>& kinds,
        const Report& report)
    {
        for (const auto& field : row.fields())
            if (!kinds.count(field.key.text()))
                report(key, field.key.text(), "is not declared");
        for (const auto& [column, declared] : kinds) {
            std::string_view kind = declared;
            // fault() doesn't know this prefix, so it must be removed first: "needed whole 1..9"
            // becomes "whole 1..9". The length of the prefix is 7.
            const bool needed = kind.starts_with("needed ");
            if (needed)
                kind.remove_prefix(7);
            const Value value = row[column];
            const auto problem = !isNone(value) ? fault(kind, value) : needed ? "must not be empty" : "";
            if (!problem.empty())
                report(key, column, problem);
        }
    }

    // A rule is a list of its name and its columns, which can contain groups in braces. A rule
    // with the column "cost{1..2}" gets the arguments cost1 and cost2. Mistakes in the rule itself
    // belong to no row, so they are reported with an empty one.
    void applyRule(const Value& rule, const Value& rows, const Report& report)
    {
        std::vector<std::string> arguments;
        for (std::size_t i = 1; i < rule.size(); ++i)
            for (const auto& columnName : columnsOf(rule[i].toText()))
                arguments.push_back(columnName);
        const Rule apply = findRule(rule[0].text());
        if (apply && !arguments.empty())
            apply(rows, arguments, report);
        else
            report("", rule[0].text(), "is not a known rule, or has no columns");
    }

    // Returns what is wrong with a value, or "" if it is correct. `kind` is the kind of values that the column's
    // declaration allows, such as "text" or "number".
    std::string fault(std::string_view kind, const Value& value)
    {
        // One fitting alternative is enough; if none fits, the fault of the last one is returned.
        // The kind is split before its first word is read. So "list whole | text" means a list of
        // whole numbers or a text, not a list that contains both.
        if (const auto bar = kind.find(" | "); bar != std::string_view::npos)
            return fault(kind.substr(0, bar), value).empty() ? "" : fault(kind.substr(bar + 3), value);
        const auto space = kind.find(' ');
        const auto word = kind.substr(0, space);
        const std::string rest(space == std::string_view::npos ? "" : kind.substr(space + 1));
        if (word == "any")
            return {};
        if (word == "whole" || word == "number")
            return numberFault(value, word == "whole", rest);
        if (word == "switch")
            return numberFault(value, true, "0..1");
        if (word == "text")
            return value.isText() ? "" : "is not a text";
        if (word == "picture") // the file needn't exist, because the game paints missing pictures
            return value.isText() && (value.view().ends_with(".png") || value.view().ends_with(".jpg"))
                ? ""
                : "is not the name of a picture";
        if (word == "format")
            return value.isText() && base::formatTakes(value.view(), rest)
                ? ""
                : "does not have placeholders for '" + rest + "'";
        if (word == "to")
            return referenceFault(rest, value);
        // number() returns 0 for a count that is missing or not a number, so the comparison
        // rejects these as well as 0 and negative counts. For [17, 3], the item 17 is looked up in
        // "object".
        if (word == "reward")
            return value.size() == 2 && value[1].number() > 0 ? referenceFault("object", value[0])
                                                              : "is not a pair of item and count";
        // Texts and booleans have size 0 and pass the comparison of sizes. The check as "list
        // number" rejects them.
        if (word == "scaled")
            return value.isNumber() || (value.size() <= 2 && fault("list number", value).empty())
                ? ""
                : "is neither a number nor [base, step]";
        if (word == "list")
            return listFault(rest, value);
        return "is declared as '" + std::string(kind) + "', which is not a known kind";
    }

    // Stops at the first wrong entry. Entries are counted from 1 in the result, and lists can be
    // nested: for "list list number", the value [[1], ["a"]] gives "entry 2 entry 1 is not a
    // number".
    std::string listFault(const std::string& kind, const Value& value)
    {
        if (!value.isList())
            return "is not a list";
        for (std::size_t i = 0; i < value.size(); ++i)
            if (const auto problem = fault(kind, value[i]); !problem.empty())
                return "entry " + std::to_string(i + 1) + " " + problem;
        return {};
    }

    std::string referenceFault(const std::string& table, const Value& value)
    {
        if (!value.isNumber() && !value.isText())
            return "is not an id";
        const auto rows = tables_.rows.find(table);
        const auto declared = tables_.declarations.find(table);
        if (isNone(value) || (rows != tables_.rows.end() && rows->second.has(value.toText())))
            return {};
        if (rows == tables_.rows.end()
            || (declared != tables_.declarations.end() && declared->second["open"].boolean())) {
            // A table that is open or was not loaded can lack rows, so this is counted instead of
            // reported as a fault. The count is of references, not of different ids: three
            // references to the same absent row add 3.
            ++findings_.missingRows[table];
            return {};
        }
        return "refers to " + table + " " + value.toText() + ", which does not exist";
    }

    const Tables& tables_;
    Findings findings_;
};

} // namespace

namespace {

// Collects the field `text` of a node and of everything below it. items() returns the values of a
// record as well as the items of a list, so child nodes are found in whichever field they are
// stored.
void addTexts(const Value& node, std::set<std::string>& texts)
{
    if (const Value text = node["text"]; text.isText())
        texts.insert(text.text());
    for (const auto& child : node.items())
        addTexts(child, texts);
}

} // namespace

Tables readTables(const std::string& folder)
{
    Tables tables;
    // The order of the files is unspecified, and the iterator throws if the folder doesn't exist.
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        if (entry.path().extension() != ".json")
            continue;
        // generic_string() uses "/" on every platform, which the comparison with "columns/" needs.
        // That prefix has 8 characters, so "columns/object.json" becomes the declaration of
        // "object".
        auto name = std::filesystem::relative(entry.path(), folder).replace_extension().generic_string();
        const auto read = base::readJson(base::readFile(entry.path().string()).value_or(""));
        if (!read)
            tables.unreadableFiles.push_back(name + ": " + read.error);
        else if (name.starts_with("columns/"))
            tables.declarations[name.substr(8)] = read.value;
        else
            tables.rows[name] = read.value;
    }
    // This needs the complete declarations, so it can't be part of the loop above. Tables that
    // name the same screen share one set of texts.
    for (const auto& table : tables.declarations)
        for (const auto& screen : table.second["screens"].items())
            addTexts(
                base::readJson(base::readFile(folder + "/../res/layout/" + screen.text() + ".json").value_or("")).value,
                tables.screens[screen.text()]);
    return tables;
}

// Each call uses a new Checker, so no findings of an earlier check are left in the result.
Findings check(const Tables& tables) { return Checker(tables).run(); }

} // namespace tables
