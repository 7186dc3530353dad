#include "scene/battle/battlebase.h"

#include "scene/battle/battlebase.h"

void BattleBase::NBclearSkillCD(std::int64_t rolelistId, std::int64_t skillId, bool clearGCD, int team) {}
void BattleBase::NBsetSkillCD(std::int64_t rolelistId, std::int64_t skillId, double seconds, int team) {}
roleBase* BattleBase::NBAddRoleToBattle(std::int64_t rolelistId, std::int64_t monsterAttrId, double x, double y, int team) { return {}; }
void BattleBase::NBroleBeginFight(roleBase& role) {}
void BattleBase::NBroleMoveTo(roleBase& role, double x, double y) {}
void BattleBase::NBsetRage(std::int64_t rolelistId, double value) {}
void BattleBase::speak(int team, std::int64_t rolelistId, std::string_view text, double delay , double duration , std::string_view bone) {}
