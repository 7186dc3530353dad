#include "cfg/check/promises.h"

#include "cfg/check/rules.h"

namespace tables {

using base::Value;

namespace {

using Faults = std::vector<std::string>;

Value rowsOf(const Tables& tables, const std::string& name)
{
    const auto found = tables.rows.find(name);
    return found == tables.rows.end() ? Value() : found->second;
}

// Checks that tasks have the right targets. If a task requires a single kill in a stage, the target must be the leader
// of the stage's enemies.
void checkTasks(const Tables& tables, Faults& faults)
{
    for (const char* name : {"zhuxiantask", "zhixiantask"})
        for (const auto& [id, task] : rowsOf(tables, name).fields()) {
            const Value targets = task["killMonster"];
            const Value stage = isNone(task["shiJianDiTu"]) ? task["xiaoGuan"] : task["shiJianDiTu"];
            const Value leader = rowsOf(tables, "mission")[stage.toText()]["boss"];
            for (const auto& [enemy, count] : targets.fields())
                if (count.integer() == 1 && !isNone(leader) && enemy.text() != leader.toText())
                    faults.push_back(std::string(name) + " " + id.text() + " killMonster: must be " + leader.toText()
                        + ", the leader of the stage's enemies");
        }
}

// Checks that no shop sells items that nothing in the game can use. The tables still contain such items, because some
// players may own them.
void checkGoods(const Tables& tables, Faults& faults)
{
    const auto items = tables.declarations.find("object");
    if (items == tables.declarations.end())
        return;
    for (const auto& [name, declared] : tables.declarations)
        for (const Value& sells : declared["sells"].items())
            for (const auto& [id, row] : rowsOf(tables, name).fields())
                if (const Value item = rowsOf(tables, "object")[row[sells.view()].toText()];
                    hasNoUse(items->second, item))
                    faults.push_back(name + " " + id.text() + " " + sells.text() + ": sells " + item["name"].text()
                        + ", which nothing can use");
}

// Checks that shards of heroes and fragments of gear have unique names. Otherwise, players would not know which hero or
// piece of gear they can get with them.
void checkNames(const Tables& tables, Faults& faults)
{
    constexpr int shard = 30, fragment = 63;
    std::map<std::string, std::string> owners;
    for (const auto& [id, item] : rowsOf(tables, "object").fields())
        if (const auto type = item["type"].integer(); type == shard || type == fragment)
            if (const auto [other, free] = owners.emplace(item["name"].text(), id.text()); !free)
                faults.push_back("object " + id.text() + " name: " + item["name"].text() + " is also the name of "
                    + other->second);
}

// Checks that a place in the game, such as a shop, has the same name in the table and on its own screen.
void checkPlaces(const Tables& tables, Faults& faults)
{
    for (const auto& [name, declared] : tables.declarations)
        for (const auto& [id, layout] : declared["screens"].fields()) {
            const std::string called = rowsOf(tables, name)[id][declared["called"].view()].text();
            const auto texts = tables.screens.find(layout.text());
            if (texts == tables.screens.end() || !texts->second.contains(called))
                faults.push_back(name + " " + id.text() + " " + declared["called"].text() + ": " + called
                    + " is not on the layout " + layout.text());
        }
}

} // namespace

bool hasNoUse(const Value& declaration, const Value& item)
{
    for (const Value& kind : declaration["idle"].items())
        if (item["type"].integer(-1) == kind.integer())
            return true;
    return false;
}

void checkPromises(const Tables& tables, Faults& faults)
{
    checkTasks(tables, faults);
    checkGoods(tables, faults);
    checkNames(tables, faults);
    checkPlaces(tables, faults);
}

} // namespace tables
