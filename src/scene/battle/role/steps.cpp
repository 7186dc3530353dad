#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

void roleBase::update(double dt) {}
void roleBase::setState(int next, bool force) {}
void roleBase::setTeam(int side) {}
void roleBase::setDirection(int direction) {}
double roleBase::getAtkMaxRadius() const { return {}; }
void roleBase::moveTo(Vec2 point) {}
void roleBase::endMove() {}
void roleBase::moveToEnemy() {}
void roleBase::moveBeforeCastBuff() {}
void roleBase::gotoCheerPos(Vec2 point) {}
void roleBase::play(std::string_view animation, bool loop , double timeScale) {}
void roleBase::onComplete(const std::string& animation) {}
void roleBase::onEnd(const std::string& animation) {}
void roleBase::onEvent(const std::string& name) {}
void roleBase::reset() {}
void roleBase::deadreset() {}
void roleBase::menualReset() {}
void roleBase::stunReset() {}
void roleBase::targetDeadReset() {}
void roleBase::forceStand() {}
void roleBase::resetGCDG() {}
void roleBase::resetGCDWithStaticSecond(double seconds) {}
void roleBase::removeDisengagingBuff() {}
void roleBase::DeadremoveBuff() {}
void roleBase::deform(const ActiveBuff& buff) {}
void roleBase::cancelDeform() {}
void roleBase::interrupt() {}
void roleBase::relive(roleBase* caster, double hpRatio, std::int64_t buffId) {}
void roleBase::Pause() {}
void roleBase::Resume() {}
void roleBase::onEnter() {}
void roleBase::onCleanup() {}
