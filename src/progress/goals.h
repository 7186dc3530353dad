// Goals of the growth book, and small questions about growth that several screens ask.
#pragma once

#include "common/richtext.h"

#include <optional>

struct GoalState {
    bool reached = false, claimed = false;
};
GoalState checkState(const Value& goal); // a row of the table `target`

// --- stars and stages; nothing where there is no next or former one ---
struct StarStage {
    int star = 0, stage = 0;
    friend bool operator==(const StarStage&, const StarStage&) = default;
};
std::optional<StarStage> getNextStarAndStarStage(const Value& roleId, StarStage now);
std::optional<StarStage> getPreStarAndStarStage(StarStage now);
int getRoleMaxNum(const Value& roleId);                     // its highest star
Value getUpStarDataBy(const Value& roleId, StarStage at);   // {initAttri, equip, resourceNum, resourceGold}
Value getEquipset(const Value& roleId, StarStage at);       // a row of `suitEquip`
Value getStageGrowItem(const Value& roleId, const Value& rarity);
Value getSkillInfo(const Value& roleId, bool fiveSkills = false);
std::vector<std::int64_t> getHeroListCanUseEqu(const Value& propId); // who still needs it
bool isSuitForRole(const Value& role, const Value& suit);            // rows

Value getOpenSysFunList(std::int64_t level);
Value getAchDataByKey(const Value& id);
std::string getAttrValueStringById(std::int64_t attribute, double value); // "15%" or "1520"

std::int64_t getOldGodSkill(std::int64_t god); // throws for what is no god
double getOldSkillAttack();                    // what its damage is counted from
double oldGodAttack(const std::vector<double>& party); // the same of any party, by what each of them strikes with

const richText::Keywords& colouredWords(std::string_view table); // "skilldesccolor": what descriptions set apart
Ref<richText> getSkillDescById(const Value& skillId, double attack, double spell, double fontSize, Size size, const richText::Keywords& keywords = {},
    bool shortText = false);
std::string skillText(const Value& skill, double attack, double spell, bool shortText = false); // with its numbers
// Of somebody who has learnt it so far: what stands for each "@" and for "#" in its text. `share` is what an
// additional effect does of a blow.
std::vector<std::string> learntSkillNumbers(const Value& skill, std::string_view text, double level, double attack, double spell, double share = 1);
std::string skillCoolDown(const Value& skill, double level);
