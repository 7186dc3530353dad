#include "scene/battle/role/rolebase.h"

#include "scene/battle/battlebase.h"

void roleBase::addBuff(std::int64_t buffId, double seconds, double dotDamage , roleBase* owner , const SkillRef& skill , std::optional<double> layers , double hotRate , int byLevel) {}
std::pair<bool, bool> roleBase::buffShow(ActiveBuffRecord& coming) { return {}; }
bool roleBase::checkBuffImmunity(const BuffRow& row) const { return {}; }
bool roleBase::checkbuffdispel(const BuffRow& row) { return {}; }
bool roleBase::checkSilence() const { return {}; }
void roleBase::addBuffUIcheck(const BuffRow& row) {}
void roleBase::updateFullhp() {}
double roleBase::getRoleScale() const { return {}; }
void roleBase::udpateRoleEffectScale() {}
void roleBase::updateRoleEffectColor() {}
void roleBase::buffMornitor(double dt) {}
void roleBase::buffRemoveMornitor() {}
void roleBase::removeBuffById(std::int64_t buffId, double count , bool dispel) {}
ActiveBuff roleBase::checkBuffIdExist(std::int64_t buffId, double minLayers) const { return {}; }
double roleBase::dotquickEffect(const roleBase& owner, int damageType) const { return {}; }
void roleBase::skillUsedRemoveBuff(const SlotRef& slot) {}
void roleBase::HurtCutMornitor() {}
void roleBase::clearAllBuff() {}
void roleBase::buffinfect(const ActiveBuffRecord& buff, roleBase& from, std::string_view effect, double effectScale) {}
void roleBase::buffEffectFollow(double dt) {}
void roleBase::clearBuffAnimation() {}
void roleBase::hideAllBuff() {}
void roleBase::showAllBuff() {}
double getBuffValueByKey(const roleBase*, const BuffRow&, const battle::Scaled&) { return {}; }
