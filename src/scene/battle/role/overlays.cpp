#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

double roleBase::createFont(const HitRecord& hit, bool damage) { return {}; }
void roleBase::myDeadRemoveFontCallback() {}
void roleBase::showCritical(double jitter) {}
void roleBase::showOverKill() {}
void roleBase::angerAddFont(double amount) {}
void roleBase::addShowSkillNameToList(const SkillRef& row) {}
void roleBase::showSkillName(const SkillRef& row) {}
void roleBase::skillNameFollow() {}
void roleBase::onDark() {}
void roleBase::underDark() {}
void roleBase::particleFollow() {}
void roleBase::particleFree() {}
void roleBase::particleLock() {}
void roleBase::hideAllParticle() {}
void roleBase::createOverlays() {}
