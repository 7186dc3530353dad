#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

void roleBase::speak(std::string_view text, double delay , double duration , std::string_view bone , int bubbleType , double fontSize) {}
void roleBase::removeBubblingFromList(Node& bubble) {}
void roleBase::speakFollow() {}
void roleBase::addBuffEffectList(roleBase* owner, const BuffRow& row) {}
void roleBase::buffFontFollow() {}
void roleBase::displayDamage(roleBase* source, const SkillRef& row, bool blocked, bool extraHit, double amount, bool fromBuff) {}
void roleBase::createHitEffect(const SkillRef& row, roleBase* source) {}
void roleBase::addDamageEffect(SP& effect) {}
void roleBase::removeDamageEffectList(SP& effect) {}
void roleBase::pauseDamageEffect() {}
void roleBase::resumeDamageEffect() {}
void roleBase::hideBuffText() {}
void roleBase::updateSKillPoint(int lit) {}
void roleBase::fadeRemove() {}
Vec2 roleBase::getBoneWorldPosition(std::string_view bone) const { return {}; }
Vec2 roleBase::getBoneWorldPositionWithDirectionAndScale(std::string_view bone) const { return {}; }
Vec2 roleBase::getWorldPosOfBone(std::string_view bone) const { return {}; }
Rect roleBase::getBoundBox() const { return {}; }
void roleBase::setSkin(std::string_view name) {}
Vec2 roleBase::findEnemyCenterPos() const { return {}; }
void roleBase::createBars() {}
