/*
 * Computes the numbers for the placeholders in skill descriptions from the skill's row.
 * shownDamage() gives the value for one "@" by its position, and numbersOf() collects these values
 * in the order of the text. skillText() puts them into a plain string and getSkillDescById() into
 * a text box, both for level 1. learntSkillNumbers() takes a level and leaves the replacing to its
 * caller.
 */
#include "progress/skilltexts.h"

#include "data/cfgloader.h"
#include "rules/cells.h"

#include "base/number.h"

#include <map>

namespace {

// `place` counts the "@" from 1. With base 100, share 0.5, more 20, level 2 and a power of 300,
// the result is 100 * 2 + 0.5 * 300 + 20 = 370.
double shownDamage(const Value& skill, int place, double attack, double spell, double level = 1)
{
    // For other attack types the power is 0, so the share adds nothing.
    const double power = skill["atkType"].integer() == 1 ? attack : skill["atkType"].integer() == 2 ? spell : 0;
    const double base = numberAt(skill["text_num1"], place), share = numberAt(skill["text_num2"], place);
    const double more = numberAt(skill["text_num3"], place);
    if (base != -1)
        return base * level + share * power + more;
    // The value -1 in `text_num1` means that the text shows the damage that the skill really does. This damage is
    // calculated here, and added up over all hits.
    const double channel = skill["ydtime"].number(), interval = skill["interval"].number();
    // This also keeps the division below from getting an interval of 0.
    const bool hitsOnce = channel == 0 || interval <= 0;
    // The first hit comes at `firstefttime`, the others follow at each interval. With channel 3,
    // first hit 0.5 and interval 0.5, this gives floor(2.5 / 0.5) + 1 = 6. The small 1e-6 keeps a
    // rounding error just below a whole number from losing a hit.
    const double ticks = hitsOnce ? 1 : std::floor((channel - skill["firstefttime"].number()) / interval + 1e-6) + 1;
    const double hit = skill["atkType"].integer() == 1 || skill["atkType"].integer() == 2
        ? skill["add_step"].number() * level + skill["damageadd"].number() + skill["damageby"].number() * power
        : 0;
    // Each value in `delaytime` counts as a hit of its own within a tick. Without values, one hit
    // remains.
    return std::max(1, valueCount(skill["delaytime"])) * ticks * hit;
}

std::vector<std::string> numbersOf(const Value& skill, std::string_view text, double attack, double spell)
{
    std::vector<std::string> numbers;
    const int digits = static_cast<int>(skill["pointnum"].integer());
    for (std::size_t at = 0; (at = text.find('@', at)) != text.npos; ++at) {
        const double value = shownDamage(skill, static_cast<int>(numbers.size()) + 1, attack, spell);
        // Decimals are cut off, not rounded. Adding 1e-9 first makes 119.9999999999 appear as 120
        // instead of 119.
        numbers.push_back(digits == 0 ? format("%d", static_cast<std::int64_t>(std::trunc(value + 1e-9)))
                                      : format("%." + std::to_string(digits) + "f", value));
    }
    return numbers;
}

// `cd` is either a plain number or a pair of base and change per level. The pair 20 and -0.5 gives
// 20 - 0.5 * 4 = 18 at level 4.
std::string coolDown(const Value& skill, double level = 1)
{
    const Value cd = skill["cd"];
    return numberText(cd.isNumber() ? cd.number() : cell(cd, 1).number() + cell(cd, 2).number() * level);
}

std::string descriptionOf(const Value& skill, bool shortText)
{
    return skill[shortText && skill.has("desc_short") ? "desc_short" : "desc"].text();
}

} // namespace

std::string skillText(const Value& skill, double attack, double spell, bool shortText)
{
    std::string text = descriptionOf(skill, shortText);
    // Each pass replaces the first "@" that is left, so the numbers must be in the order of the
    // text.
    for (const std::string& number : numbersOf(skill, text, attack, spell))
        text.replace(text.find('@'), 1, number);
    if (const std::size_t at = text.find('#'); at != text.npos)
        text.replace(at, 1, coolDown(skill));
    return text;
}

std::vector<std::string> learntSkillNumbers(const Value& skill, std::string_view text, double level, double attack,
    double spell, double share)
{
    // The text of skill 88030 shows the numbers of skill 88031.
    constexpr int skillWithPoints = 88030, rowWithNumbers = 88031;
    constexpr double maxPoints = 5;
    const Value row = skill["id"].id() == skillWithPoints ? cfg("skill", rowWithNumbers) : skill;
    const int digits = static_cast<int>(row["pointnum"].integer());
    const auto whole = [](double value) { return format("%d", static_cast<std::int64_t>(std::trunc(value + 1e-9))); };
    const auto places = static_cast<std::size_t>(std::ranges::count(text, '@'));
    std::vector<std::string> numbers;
    // Without decimals, a pass adds two numbers but `place` rises by one. A text with four "@"
    // then uses only the places 1 and 2 of the row.
    for (int place = 1; numbers.size() < places; ++place) {
        const double value = shownDamage(row, place, attack, spell, level) * share;
        numbers.push_back(digits == 0 ? whole(value) : format("%." + std::to_string(digits) + "f", value));
        // With value 200, `cutPoint` 2 and a rate of 0.1, this is 200 * (1 + (5 - 2) * 0.1) = 260.
        if (digits == 0) // after each number without decimals, the text also shows the damage with all skill points
            numbers.push_back(whole(value * (1 + (maxPoints - row["cutPoint"].number()) * row["exraspdamagerate"].number())));
    }
    // If the number of "@" is odd, the last pass may have added one number too many.
    numbers.resize(places);
    return numbers;
}

std::string skillCoolDown(const Value& skill, double level) { return coolDown(skill, level); }

const richText::Keywords& colouredWords(std::string_view table)
{
    // Keeps the words of each table after its first use, so later changes to the table have no
    // effect here. Returned references stay valid, because a std::map does not move its entries
    // when others are added.
    static std::map<std::string, richText::Keywords, std::less<>> all;
    const auto found = all.find(table);
    if (found != all.end())
        return found->second;
    richText::Keywords& words = all[std::string(table)];
    for (const auto& [word, row] : cfg(table).fields()) {
        const Value colour = row["color"];
        words.emplace_back(word.text(),
            Colour(static_cast<int>(colour[0].integer()), static_cast<int>(colour[1].integer()),
                static_cast<int>(colour[2].integer())));
    }
    return words;
}

Ref<richText> getSkillDescById(const Value& skillId, double attack, double spell, double fontSize, Size size,
    const richText::Keywords& keywords, bool shortText)
{
    const Value skill = cfg("skill", skillId);
    const std::string text = descriptionOf(skill, shortText);
    const auto box = richText::create(fontSize, {}, size, std::floor(fontSize * 0.3));
    box->setStringWithKeyword(text, keywords);
    for (const std::string& number : numbersOf(skill, text, attack, spell))
        box->replace("@", number);
    box->replace("#", coolDown(skill));
    // The height comes last, because the inserted numbers can change the length of the text.
    box->adaptHeight();
    return box;
}
