#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

Ref<roleBase> roleBase::create(std::int64_t roleId, const Value& data , std::int64_t monsterAttrId , std::optional<double> hue , bool forceAttribute) { return {}; }
Ref<roleBase> roleBase::create3StageRole(std::int64_t roleId, const Value& data , std::int64_t monsterAttrId , std::optional<double> hue , int huanhua) { return {}; }
roleBase::roleBase() = default;
roleBase::~roleBase() = default;
void roleBase::dispose() {}
std::optional<double> roleBase::standPriFromTalent() const { return {}; }
bool roleBase::CheckTalentExist(std::int64_t id) const { return {}; }
int roleBase::checkSkillLevel(std::int64_t skillId) const { return {}; }
int roleBase::checkHitSkillLevel(std::int64_t skillId) const { return {}; }
SkillRef roleBase::findSkillValueByID(std::int64_t skillId) const { return {}; }
void roleBase::clearCDAfterOutBattle() {}
void roleBase::checkMyTargetBeforeAttack() {}
void roleBase::setOwner(roleBase& caller) {}
