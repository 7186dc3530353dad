#include "progress/goals.h"

#include "common/systems.h"
#include "common/userdata.h"
#include "data/cfgloader.h"
#include "progress/vip.h"
#include "rules/cells.h"
#include "rules/dungeon.h"
#include "rules/gameconfigdata.h"
#include "rules/growthbook.h"
#include "rules/roleattribute.h"
#include "scene/scenefun.h"

#include "base/number.h"

#include <map>
#include <numeric>
#include <stdexcept>

// --- goals ---

GoalState checkState(const Value& goal)
{
    const growthBook::PlayerData reader{
        gROLEDATA, [](std::string_view table) { return cfg(table); }, [] { return sceneFun.getCurrFight(); }};
    return {growthBook::isGoalReached(goal, reader), growthBook::isClaimed(goal, gROLEDATA)};
}

Value getAchDataByKey(const Value& id) { return gROLEDATA["DataBuff"]["ChengJiu"][id]; }

Value getOpenSysFunList(std::int64_t level)
{
    const Value open = Value::record();
    for (const auto& [id, row] : cfg("systemFunction").fields())
        if (row["unLockLevel"].integer() <= level && hasScreen(static_cast<int>(id.id())))
            open.set(id, id.id());
    return open;
}

// --- stars ---

namespace {

constexpr int lastStage = 9;

Value starRow(const Value& roleId)
{
    return cfg("newstargrow", cfg("roleattribute", cfg("rolelist", roleId)["attribute"])["newStarGrowId"]);
}

} // namespace

int getRoleMaxNum(const Value& roleId)
{
    const Value row = starRow(roleId);
    return !row.isRecord() ? 0 : row["star7IdSet"].id() != 0 ? 7 : 6;
}

std::optional<StarStage> getNextStarAndStarStage(const Value& roleId, StarStage now)
{
    if (now.stage < lastStage)
        return StarStage{now.star, now.stage + 1};
    return now.star >= getRoleMaxNum(roleId) ? std::nullopt : std::optional(StarStage{now.star + 1, 0});
}

std::optional<StarStage> getPreStarAndStarStage(StarStage now)
{
    if (now.stage > 0)
        return StarStage{now.star, now.stage - 1};
    return now.star == 0 ? std::nullopt : std::optional(StarStage{now.star - 1, lastStage});
}

Value getUpStarDataBy(const Value& roleId, StarStage at)
{
    const Value set = cfg("newstargrowset", starRow(roleId)[format("star%dIdSet", at.star)]);
    if (!set.isRecord())
        return {};
    const auto column = [&](const char* name) { return set[format("%s_%d", name, at.stage)]; };
    return Value::record({{"initAttri", column("initAttri")}, {"equip", column("equip")},
        {"resourceNum", column("resourceNum")}, {"resourceGold", column("gold")}});
}

Value getEquipset(const Value& roleId, StarStage at) { return cfg("suitEquip", getUpStarDataBy(roleId, at)["equip"]); }
Value getStageGrowItem(const Value& roleId, const Value& rarity)
{
    return cfg("newstagegrow",
        cfg("roleattribute", cfg("rolelist", roleId)["attribute"])[format("newStageGrowId%d", rarity.integer())]);
}

Value getSkillInfo(const Value& roleId, bool fiveSkills)
{
    const Value row = cfg("rolelist", roleId);
    if (!row.isRecord())
        return {};
    const Value last = row[fiveSkills ? "skill5" : "coreskill"];
    return Value::list({row["skill1"], row["skill2"], row["skill3"], row["skill4"], last});
}

std::vector<std::int64_t> getHeroListCanUseEqu(const Value& propId)
{
    std::vector<std::int64_t> list;
    const auto checkRole = [&](const Value& record, const Value& roleId) {
        const Value set = getEquipset(roleId,
            {static_cast<int>(record["Star"].integer()), static_cast<int>(record["StarStage"].integer())});
        for (int slot = 1; slot <= gCon.Equipset_num; ++slot)
            if (set[format("equip%d", slot)].id() == propId.id() && propId.id() != 0) {
                if (cell(record["UpStageEquip"], slot).id() == 0)
                    list.push_back(roleId.id());
                return;
            }
    };
    for (const Value& hero : sMercenaryData.value().items())
        checkRole(hero, hero["id"]);
    checkRole(gROLEDATA["RoleData"], gROLEDATA["RoleData"]["RoleType"]);
    return list;
}

bool isSuitForRole(const Value& role, const Value& suit)
{
    const Value wanted = cfg("object", suit["eq1"].toText() + "01")["Screening"];
    return !wanted.isNull() && role["Screening"].indexOf(wanted) >= 0;
}

std::string getAttrValueStringById(std::int64_t attribute, double value)
{
    // Rounds before truncating, because a number such as 0.29 is stored as a little less, and would be shown as 28%.
    return gCon.AttrPercentTab(attribute)
        ? format("%d%%", static_cast<std::int64_t>(std::trunc(std::round(value * 1e8) / 1e6)))
        : numberText(value);
}

// --- old gods ---

std::int64_t getOldGodSkill(std::int64_t god)
{
    if (god == 0)
        return 0;
    if (god < 1 || god > 6)
        throw std::runtime_error("id is invalid" + std::to_string(god));
    const Value row = cfg("godmain", god), owned = gROLEDATA["RoleData"]["GuShen"][god];
    int skill = 1;
    for (int at = 1; at <= 4; ++at)
        if (owned.isRecord() && row[format("unlock%d", at)].integer() <= owned["star"].integer())
            skill = at + 1;
    return row[format("skill%dID", skill)].id();
}

double getOldSkillAttack()
{
    std::vector<double> party;
    const auto add = [&party](const RoleAttributeCalc& attributes) {
        party.push_back(std::max(attributes.value(101), attributes.value(102)));
    };
    add(RoleAttribute({}, gCon.role_attributeCalculate_mainRole));
    for (const Value& uid : sPVEEmbattle.items())
        add(RoleAttribute(uid, gCon.role_attributeCalculate_grow));
    return oldGodAttack(party);
}

double oldGodAttack(const std::vector<double>& party)
{
    const auto members = static_cast<int>(party.size());
    if (members == 0)
        return 0;
    const double average = std::accumulate(party.begin(), party.end(), 0.0) / members;
    return average * cell(cfg("commondata", "godSkillDamageMultiply")["value"], members).number();
}

// --- descriptions of skills ---

namespace {

double shownDamage(const Value& skill, int place, double attack, double spell, double level = 1)
{
    const double power = skill["atkType"].integer() == 1 ? attack : skill["atkType"].integer() == 2 ? spell : 0;
    const double base = numberAt(skill["text_num1"], place), share = numberAt(skill["text_num2"], place);
    const double more = numberAt(skill["text_num3"], place);
    if (base != -1)
        return base * level + share * power + more;
    // The value -1 in `text_num1` means that the text shows the damage that the skill really does. This damage is
    // calculated here, and added up over all hits.
    const double channel = skill["ydtime"].number(), interval = skill["interval"].number();
    const bool hitsOnce = channel == 0 || interval <= 0;
    const double ticks = hitsOnce ? 1 : std::floor((channel - skill["firstefttime"].number()) / interval + 1e-6) + 1;
    const double hit = skill["atkType"].integer() == 1 || skill["atkType"].integer() == 2
        ? skill["add_step"].number() * level + skill["damageadd"].number() + skill["damageby"].number() * power
        : 0;
    return std::max(1, valueCount(skill["delaytime"])) * ticks * hit;
}

std::vector<std::string> numbersOf(const Value& skill, std::string_view text, double attack, double spell)
{
    std::vector<std::string> numbers;
    const int digits = static_cast<int>(skill["pointnum"].integer());
    for (std::size_t at = 0; (at = text.find('@', at)) != text.npos; ++at) {
        const double value = shownDamage(skill, static_cast<int>(numbers.size()) + 1, attack, spell);
        numbers.push_back(digits == 0 ? format("%d", static_cast<std::int64_t>(std::trunc(value + 1e-9)))
                                      : format("%." + std::to_string(digits) + "f", value));
    }
    return numbers;
}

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
    for (int place = 1; numbers.size() < places; ++place) {
        const double value = shownDamage(row, place, attack, spell, level) * share;
        numbers.push_back(digits == 0 ? whole(value) : format("%." + std::to_string(digits) + "f", value));
        if (digits == 0) // after each number without decimals, the text also shows the damage with all skill points
            numbers.push_back(whole(value * (1 + (maxPoints - row["cutPoint"].number()) * row["exraspdamagerate"].number())));
    }
    numbers.resize(places);
    return numbers;
}

std::string skillCoolDown(const Value& skill, double level) { return coolDown(skill, level); }

const richText::Keywords& colouredWords(std::string_view table)
{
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
    box->adaptHeight();
    return box;
}
