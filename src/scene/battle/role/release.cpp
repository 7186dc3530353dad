#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

void roleBase::shifangLogic(const SlotRef& slot, SkillRef row , bool tick) {}
void roleBase::instantHit(const SkillRef& row, roleBase* victim, double extraSP , std::optional<Vec2> srcPos , bool tick) {}
void roleBase::delayHitMornitor(double dt, std::vector<DelayedHitRecord>& list) {}
std::vector<RoleWeak> roleBase::findSkillTarget(const SkillRow& row, roleBase* victim, const DelayedHitRecord& hit) { return {}; }
roleBase* roleBase::findHPLowestRole() { return {}; }
