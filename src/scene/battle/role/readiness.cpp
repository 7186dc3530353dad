#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

SlotRef roleBase::getReadySkill() { return {}; }
SlotRef roleBase::isCoreSkillReady(bool force) { return {}; }
SlotRef roleBase::isSkillReady(std::int64_t skillId, bool ignoreCD) { return {}; }
bool roleBase::isSPEnought(const SlotRef& slot) const { return {}; }
int roleBase::getReduceSP(const SlotRef& slot) const { return {}; }
bool roleBase::useSkillHPCheck(const SkillRow& row) const { return {}; }
bool roleBase::checkSkillSilence(const SkillRow& row) const { return {}; }
void roleBase::usedSkillEffectGCD(const SlotRef& slot) {}
void roleBase::timeMornitor(double dt) {}
void roleBase::skillTimeMornitor(double dt) {}
void roleBase::cfBuffListCheck(double dt) {}
void roleBase::yindaoBegin(const SlotRef& slot) {}
void roleBase::yindaoRefresh() {}
void roleBase::yindaoCancel() {}
void roleBase::yindaoEnd() {}
void roleBase::yinchangBegin(const SlotRef& slot) {}
void roleBase::yinchangCancel() {}
void roleBase::yinchangEnd() {}
void roleBase::prepareReplaceMent() {}
void roleBase::skillMix(const SkillRow& row, std::int64_t replacement) {}
double getSkillValueByKey(const roleBase*, const SkillRow&, const battle::Scaled&) { return {}; }
