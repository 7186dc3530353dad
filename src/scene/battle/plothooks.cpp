#include "scene/battle/battlebase.h"

// What plot scripts do to a battle. Whoever or whatever is not there is left out.

void BattleBase::NBclearSkillCD(std::int64_t rolelistId, std::int64_t skillId, bool clearGCD, int team)
{
    roleBase* role = findRole(team, rolelistId);
    if (!role)
        return;
    if (const auto slot = std::ranges::find(role->skillInfo, skillId, [](const SlotRef& one) { return one->id; }); slot != role->skillInfo.end()) {
        (*slot)->curCD = 0;
        if (clearGCD)
            role->GCD[(*slot)->value->gcdg] = 0;
    }
    if (mainRole && mainRole->id == rolelistId && !mainRole->dead())
        mainUI->ClearSkillCD(skillId);
}

void BattleBase::NBsetSkillCD(std::int64_t rolelistId, std::int64_t skillId, double seconds, int team)
{
    roleBase* role = findRole(team, rolelistId);
    if (!role)
        return;
    const auto slot = std::ranges::find(role->skillInfo, skillId, [](const SlotRef& one) { return one->id; });
    if (slot == role->skillInfo.end())
        return;
    (*slot)->curCD = seconds;
    role->curSkill = *slot;
    if (role != mainRole.get())
        return;
    mainUI->skillCoodDown(*role);
    mainUI->updateSkillEnable(*role, skillId);
    mainUI->RoleHeadSkillPointUpdate();
}

// It sleeps until NBroleBeginFight().
roleBase* BattleBase::NBAddRoleToBattle(std::int64_t rolelistId, std::int64_t monsterAttrId, double x, double y, int team)
{
    const auto role = roleBase::create(rolelistId, {}, monsterAttrId);
    role->standPri = role->value["standpri"].number();
    role->setTeam(team);
    getTeamList(team).push_back(role);
    role->setPosition(pMap->getCameraPos().left + x, y);
    pMap->layout->add(role, pMap->zAt(y));
    return role.get();
}

void BattleBase::NBroleBeginFight(roleBase& role) { role.setState(SOILDER_STATE::STATE_ACTIVE); }
void BattleBase::NBroleMoveTo(roleBase& role, double x, double y) { role.moveTo({pMap->getCameraPos().left + x, y}); }

void BattleBase::NBsetRage(std::int64_t rolelistId, double value)
{
    roleBase* role = findRole(SOILDER_TEAM::RED_TEAM, rolelistId);
    if (!role)
        return;
    role->anger = value;
    angerUpdate(*role);
}

void BattleBase::speak(int team, std::int64_t rolelistId, std::string_view text, double delay, double duration, std::string_view bone)
{
    if (roleBase* role = findRole(team, rolelistId))
        role->speak(text, delay, duration, bone);
}
