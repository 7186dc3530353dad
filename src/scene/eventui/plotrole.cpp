/*
 * Builds a story figure around a battle role, and plays a skill's animations by timers or hands
 * the skill to the battle code.
 */
#include "scene/eventui/plotrole.h"

#include "rules/gameconfigdata.h"
#include "scene/battle/battlebase.h"

void plotRole::setRoleId(std::int64_t roleId)
{
    // A later call swaps the figure, so the old one has to leave this node first.
    if (role_)
        role_->remove();
    // The figure gets the highest level, so that it has all its skills.
    role_ = roleBase::create(roleId,
        Value::record({{"Lev", gCon.Role_Level_Max}, {"QualityLv", 5}, {"Stage", 1}, {"Star", 0}, {"Rarity", 3}}));
    add(role_);
    role_->play(role_->daijiName, true);
}

void plotRole::useSkill(std::int64_t skillId, plotRole& target, std::function<void()> done)
{
    constexpr double minSeconds = 0.6; // a skill is shown at least this long
    const SkillRef row = role_->findSkillValueByID(skillId);
    if (battleScene() || !row)
        return role_->useSkill(skillId, target.role_.get(), std::move(done));
    role_->setDirection(target.role_->x() < role_->x() ? -1 : 1);
    role_->play(row->yubeiAction.empty() ? row->actionName : row->yubeiAction);
    after(row->yubeiTime, [this, row] { role_->play(row->actionName); });
    // With yubeiTime 0.5 and locktime 0.2, the `daijiName` animation and `done` come after 0.5 +
    // 0.6 = 1.1 seconds.
    after(row->yubeiTime + std::max(row->locktime, minSeconds), [this, done = std::move(done)] {
        role_->play(role_->daijiName, true);
        if (done)
            done();
    });
}
