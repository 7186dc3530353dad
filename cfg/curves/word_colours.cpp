// The words that are highlighted in the descriptions of skills and talents, with their colours. These are numbers and
// names of skills.
#include "cfg/curves/calculatedtables.h"

#include <algorithm>
#include <map>

namespace tables {

namespace {

void addColour(const base::Value& rows, const std::string& word, const base::Value& rgb)
{
    rows.set(word, base::Value::record({{"id", word}, {"color", rgb}}));
}

base::Value numberColours(int seconds, int percents, const std::vector<std::string>& digits)
{
    const auto yellow = base::Value::list({255, 255, 0}), green = base::Value::list({0, 255, 0});
    const auto rows = base::Value::record();
    for (const auto& digit : digits)
        addColour(rows, digit, yellow);
    for (int n = 1; n <= seconds; ++n)
        addColour(rows, std::to_string(n) + "秒", yellow);
    for (int n = 1; n <= percents; ++n)
        addColour(rows, std::to_string(n) + "%%", green); // the words are used as patterns, in which %% stands for %
    return rows;
}

// Adds the names of skills to `rows`, the words that are shown in colour. A skill's name is only added if the text of a
// talent of the same hero mentions the skill. Its colour is the colour of the hero's rarity.
void addSkillNames(const base::Value& rows)
{
    const base::Value rarities[] = {
        base::Value::list({11, 195, 11}), base::Value::list({0, 92, 229}), base::Value::list({168, 0, 255})};
    const auto roles = readTableFile("rolelist"), skills = readTableFile("skill"), talents = readTableFile("talent");
    std::map<std::int64_t, std::string> talentTexts;
    for (const auto& talent : talents.fields())
        talentTexts[talent.value["id"].integer() / 1000] += talent.value["des"].text() + talent.value["minides"].text();
    for (const auto& key : skills.keysById()) {
        const auto id = skills[key]["id"].integer();
        const auto role = roles[std::to_string(id / 100)];
        const auto name = skills[key]["name"].text();
        const bool isNormalAttack = role["atkId"].integer() == id; // skipped, because its name is also a common word
        if (!role.missing() && !isNormalAttack && !name.empty()
            && talentTexts[id / 100].find(name) != std::string::npos)
            addColour(rows, name, rarities[std::clamp<std::int64_t>(role["rarity"].integer(), 1, 3) - 1]);
    }
}

} // namespace

base::Value skillDescColor()
{
    const auto rows = numberColours(240, 360, {"0", "1", "2", "4", "8"});
    addColour(rows, "@", base::Value::list({248, 82, 0})); // stands for a number that the game calculates
    addSkillNames(rows);
    return rows;
}

base::Value talentDesColor()
{
    const auto rows = numberColours(20, 60, {"1", "2", "3", "4", "5", "6", "7", "8", "9"});
    addSkillNames(rows);
    return rows;
}

} // namespace tables
