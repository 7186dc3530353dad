// Goals of the growth book (a list of goals that give rewards to new players), and functions about the growth of heroes
// that several screens use.
#pragma once

#include "common/richtext.h"

#include <optional>

struct GoalState {
    bool reached = false, claimed = false;
};
GoalState checkState(const Value& goal); // `goal`: a row of the table `target`

// --- stars of heroes; several stages lead from one star to the next ---
struct StarStage {
    int star = 0, stage = 0;
    friend bool operator==(const StarStage&, const StarStage&) = default;
};
std::optional<StarStage> getNextStarAndStarStage(const Value& roleId, StarStage now);
std::optional<StarStage> getPreStarAndStarStage(StarStage now);
int getRoleMaxNum(const Value& roleId);                     // returns the highest star that this hero can reach
Value getUpStarDataBy(const Value& roleId, StarStage at);   // returns {initAttri, equip, resourceNum, resourceGold}
Value getEquipset(const Value& roleId, StarStage at); // returns the equipment of this stage, a row of `suitEquip`
Value getStageGrowItem(const Value& roleId, const Value& rarity);
Value getSkillInfo(const Value& roleId, bool fiveSkills = false);
std::vector<std::int64_t> getHeroListCanUseEqu(const Value& propId); // returns ids of heroes who need this item
// Returns whether a hero can wear a gear set. Takes their rows in the tables `rolelist` and `suit`.
bool isSuitForRole(const Value& role, const Value& suit);

Value getOpenSysFunList(std::int64_t level);
Value getAchDataByKey(const Value& id);
std::string getAttrValueStringById(std::int64_t attribute, double value); // returns a text such as "15%" or "1520"

std::int64_t getOldGodSkill(std::int64_t god); // returns the skill's id; 0 for god 0; throws if there is no such god
// The skills of an old god hit harder if the party that the god helps is strong. getOldSkillAttack() returns their
// attack value for the player's own party, oldGodAttack() for a party whose members have the attack values `party`.
double getOldSkillAttack();
double oldGodAttack(const std::vector<double>& party);

// Returns the words in this table, with the colours in which texts show them.
const richText::Keywords& colouredWords(std::string_view table);
Ref<richText> getSkillDescById(const Value& skillId, double attack, double spell, double fontSize, Size size,
    const richText::Keywords& keywords = {}, bool shortText = false);
// Returns the skill's description with all numbers filled in.
std::string skillText(const Value& skill, double attack, double spell, bool shortText = false);
// Returns the numbers that replace each "@" in a skill's text, for a hero who has learnt the skill up to `level`. For
// the text of an additional effect, `share` is the effect's part of the skill's damage.
std::vector<std::string> learntSkillNumbers(const Value& skill, std::string_view text, double level, double attack,
    double spell, double share = 1);
std::string skillCoolDown(const Value& skill, double level);
