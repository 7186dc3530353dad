#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

bool roleBase::roleAction(std::int64_t skillId , bool force) { return {}; }
void roleBase::useSkill(std::int64_t skillId, roleBase* victim, std::function<void()> done) {}
void roleBase::Atkupdate(double dt) {}
void roleBase::specialYindaoMornitor(double dt) {}
void roleBase::checkRandomAtk(const SlotRef& slot) {}
void roleBase::dealYubei(const SlotRef& slot) {}
void roleBase::dealYinchang(const SlotRef& slot) {}
void roleBase::dealYindao(const SlotRef& slot) {}
void roleBase::dealShifang(const SlotRef& slot, bool tick) {}
void roleBase::createYubeEffect(const SkillRef& row) {}
void roleBase::createyinchangEffect(const SlotRef& slot) {}
void roleBase::createyindaoEffect(const SlotRef& slot) {}
void roleBase::createydtailEffect(const SlotRef& slot) {}
void roleBase::createShifangEffect(const SkillRef& row, roleBase* anchor, roleBase* mark) {}
void roleBase::yubeiEffectFollow() {}
void roleBase::yinchangEffectFollow() {}
void roleBase::yindaoEffectFollow() {}
void roleBase::ydtailEffectFollow() {}
void roleBase::shifangEffectFollow() {}
void roleBase::removeyubeiEffect() {}
void roleBase::removeyinchangEffect() {}
void roleBase::removeyindaoEffect() {}
void roleBase::removeshifangEffect() {}
void roleBase::pauseEffects() {}
void roleBase::resumeEffects() {}
void roleBase::hideYinchangEffect() {}
void roleBase::showYinchangEffect() {}
