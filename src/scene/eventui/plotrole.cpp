#include "scene/eventui/plotrole.h"

#include "scene/battle/battlebase.h"

void plotRole::setRoleId(std::int64_t roleId)
{
    if (role_)
        role_->remove();
    role_ = roleBase::create(roleId);
    add(role_);
    role_->play(role_->daijiName, true);
}

void plotRole::useSkill(std::int64_t skillId, plotRole& target, std::function<void()> done)
{
    role_->setTarget(target.role_.get());
    const bool casts = role_->roleAction(skillId, true);
    if (!casts && done)
        return done();
    if (BattleBase* const battle = battleScene(); battle && done)
        battle->setSkillFinishedCallBack([skillId, done = std::move(done)](std::int64_t finished) {
            if (finished == skillId)
                done();
        });
}
