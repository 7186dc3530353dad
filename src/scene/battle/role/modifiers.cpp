// Calculates how buffs change a fighter's attributes. The same buff can be on a fighter several times (`layers`). A
// buff that has ended early has 0 layers until it is removed by the next update. Until then, it still changes the
// fighter's attributes. Only buffForSkill(), which finds buffs for one skill, ignores it.
#include "scene/battle/battlebase.h"

#include "data/cfgloader.h"

#include <algorithm>

namespace {

using Column = battle::ScaledValue BuffRow::*;
using Buffs = std::vector<ActiveBuff>;

// Looks the value up for the buff's owner, not for the fighter who carries the buff. With
// `islayerby`, a value of 0.1 on 3 layers gives 0.3, and on 0 layers it gives 0. Without the flag
// the number of layers does not matter, so a buff that has ended early still counts in full.
double buffAmount(const ActiveBuffRecord& buff, Column column)
{
    const battle::ScaledValue& cell = (*buff.value).*column;
    if (cell.base == 0 && cell.step == 0)
        return 0;
    return getBuffValueByKey(buff.owner.get(), *buff.value, cell) * (buff.value->islayerby ? buff.layers : 1);
}

// Adds effects up, so two buffs of 0.2 give 0.4 and a caller that uses 1 + sum() gets 1.4, where
// factor() would give 1.44. An empty list gives 0.
double sum(const Buffs& buffs, Column column)
{
    double all = 0;
    for (const ActiveBuff& buff : buffs)
        all += buffAmount(*buff, column);
    return all;
}

// Returns the product of 1 + `change` over all buffs. A factor is never below 0, because two negative factors would
// give a positive result.
template <class F> double factor(const Buffs& buffs, F change)
{
    double all = 1;
    // Two changes of -1.5 would give 0.25 without the lower limit. With it the product becomes 0,
    // and no later buff can raise it again.
    for (const ActiveBuff& buff : buffs)
        all *= std::max(0.0, 1 + change(*buff));
    return all;
}

bool any(const Buffs& buffs, bool BuffRow::* flag)
{
    return std::ranges::any_of(buffs, [flag](const ActiveBuff& buff) { return (*buff->value).*flag; });
}

// Returns the buffs that `wanted` accepts as a new list, because their effects may change the fighter's own list.
template <class F> Buffs buffsWhere(const Buffs& buffs, F wanted)
{
    Buffs found;
    // The filter runs to its end before the caller applies the first effect, so a buff that such
    // an effect adds is not visited in the same pass.
    std::ranges::copy_if(buffs, std::back_inserter(found), [&](const ActiveBuff& buff) { return wanted(*buff); });
    return found;
}

} // namespace

double roleBase::perRating(const char* parameter) const
{
    // `levelRow` is filled on first use and then kept. While it is filled, a new value of `Lev`
    // has no effect here.
    if (levelRow.missing())
        levelRow = cfg("roleLevel", data["Lev"]);
    const double worthOfOne = levelRow[parameter].number();
    // The table says how much rating is worth one percent. With 20, one point gives 1 / 2000 =
    // 0.0005, so 20 points give 0.01. Values of 0 or less give 0, which also avoids a division by
    // zero.
    return worthOfOne > 0 ? 1 / (worthOfOne * 100) : 0;
}

double roleBase::ratingOf(battle::ScaledValue BuffRow::* column, const char* parameter) const
{
    const double rating = sum(buffList, column);
    return rating == 0 ? 0 : rating * perRating(parameter);
}

// Fixed amounts are added before the summed rate is applied: a base of 100 with 20 added and rates
// of 0.3 and 0.2 gives 120 * 1.5 = 180. Rates below -1 in total count as -1, so they cannot turn
// the sign.
double roleBase::getAtkUpResult(double base) const
{
    return (base + sum(buffList, &BuffRow::apadd)) * std::max(0.0, 1 + sum(buffList, &BuffRow::aprate));
}

double roleBase::getMagicUpResult(double base) const
{
    return (base + sum(buffList, &BuffRow::spadd)) * std::max(0.0, 1 + sum(buffList, &BuffRow::spkrate));
}

double roleBase::haste(double base) const
{
    // The result is a speed, and 1 is normal. A base of 0.1, 0.05 from buffs and 0.05 from rating
    // give 1.2, and a rate of 0.5 then makes it 1.8.
    const double plain = 1 + base + sum(buffList, &BuffRow::hasteadd) + ratingOf(&BuffRow::hastelvladd, "hasteParam");
    // The lower limit keeps the speed above 0, so a duration divided by it is at most ten times as
    // long.
    return std::max(0.1, plain * (1 + sum(buffList, &BuffRow::hasterate)));
}

double roleBase::multistrike(double base) const
{
    // There is no leading 1 as in haste(), so the rate scales only the chance itself: 0.15 with a
    // rate of 1 becomes 0.3.
    const double plain = base + sum(buffList, &BuffRow::msadd) + ratingOf(&BuffRow::mslvladd, "multistrikeParam");
    return plain * std::max(0.0, 1 + sum(buffList, &BuffRow::msrate));
}

BattleUnit::Change roleBase::critChange() const
{
    return {sum(buffList, &BuffRow::critadd) + ratingOf(&BuffRow::critlvladd, "critParam"),
        std::max(0.0, 1 + sum(buffList, &BuffRow::critrate))};
}

// Rating raises the factor here, while in critChange() it is part of the added amount. A rate of
// 0.2 and 0.1 from rating give a factor of 1.3.
BattleUnit::Change roleBase::block(double base) const
{
    return {base + sum(buffList, &BuffRow::blockadd),
        std::max(0.0, 1 + sum(buffList, &BuffRow::blockrate) + ratingOf(&BuffRow::blocklvladd, "blockParam"))};
}

// The second value is the bare sum of the rates, which is 0 without buffs and has no lower limit.
// critChange() and block() return a factor there instead, which is 1 without buffs.
BattleUnit::Change roleBase::armorChange() const
{
    return {sum(buffList, &BuffRow::armoraddnum), sum(buffList, &BuffRow::armoraddrate)};
}

BattleUnit::Change roleBase::ignoresArmor() const
{
    // Each buff ignores a share of the armor that the others have left: two shares of 0.5 give 1 -
    // 0.5 * 0.5 = 0.75. The total therefore cannot exceed 1.
    return {sum(buffList, &BuffRow::ignorearmornum),
        1 - factor(buffList, [](const auto& buff) { return -buffAmount(buff, &BuffRow::ignorearmorrate); })};
}

// Of these six functions, the ones that start at 1 return factors. The others return plain sums,
// which are 0 without buffs.
double roleBase::checkHitRate() const { return 1 + sum(buffList, &BuffRow::hitchanceadd); }
double roleBase::checkDodgeRate() const { return sum(buffList, &BuffRow::dogderateadd); }
double roleBase::checkGetCritiCutRate() const { return sum(buffList, &BuffRow::cutgetcritrate); }
double roleBase::checkRangeAtkCut() const { return sum(buffList, &BuffRow::rangeatkcutrate); }
double roleBase::getBuffCureAddRate() const { return 1 + sum(buffList, &BuffRow::cureAddRate); }
double roleBase::getBuffgetCureAddRate() const { return 1 + sum(buffList, &BuffRow::getCureAddRate); }

double roleBase::getCritParamAdd() const
{
    double all = 0;
    // `critparamadd` is multiplied directly, without the lookup for the buff's owner that sum()
    // makes.
    for (const ActiveBuff& buff : buffList)
        all += buff->value->critparamadd * (buff->value->islayerby ? buff->layers : 1);
    return all;
}

double roleBase::getDamageDvRate(int damageType) const
{
    // Buffs for other damage types contribute 0 and so leave the product unchanged. Two matching
    // reductions of 0.2 leave 0.8 * 0.8 = 0.64 of the damage.
    return factor(buffList, [=](const auto& buff) {
        return battle::contains(buff.value->damagedvtype, damageType) ? -buffAmount(buff, &BuffRow::damagedvrate) : 0;
    });
}

double roleBase::getDamageAddRate(int damageType) const
{
    return factor(buffList, [=](const auto& buff) {
        return battle::contains(buff.value->damageaddtype, damageType) ? buffAmount(buff, &BuffRow::damageaddrate) : 0;
    });
}

// The next two functions return how much faster normal attacks and chants are because of buffs: 2 halves their
// duration.
double roleBase::getNormalAtkHaste() const
{
    // A single buff of -1 makes the product 0, so the lower limit is needed to keep the duration
    // finite.
    return std::max(0.1, factor(buffList, [](const auto& buff) { return buffAmount(buff, &BuffRow::natkhasterate); }));
}

double roleBase::getChantHaster() const
{
    // The value is looked up for this fighter instead of the buff's owner, which is why
    // buffAmount() is not used.
    return std::max(0.1, factor(buffList, [this](const auto& buff) {
        return getBuffValueByKey(this, *buff.value, buff.value->chataddrate)
            * (buff.value->islayerby ? buff.layers : 1);
    }));
}

// --- buffs for a single skill ---

template <class F> const BuffRow* roleBase::buffForSkill(std::int64_t skillId, F helps) const
{
    // The first match in the order of the list decides; several matching buffs are not combined.
    // The returned row belongs to the buff, so use it before the list changes.
    for (const ActiveBuff& buff : buffList)
        if (buff->layers > 0 && buff->value->effectskillid == skillId && helps(*buff->value))
            return buff->value.get();
    return nullptr;
}

bool roleBase::CheckSPFree(std::int64_t skillId) const
{
    return buffForSkill(skillId, std::mem_fn(&BuffRow::freeskillsp));
}
bool roleBase::checkignoreCD(std::int64_t skillId) const
{
    return buffForSkill(skillId, std::mem_fn(&BuffRow::useskillnocd));
}

bool roleBase::checkChantFaster(std::int64_t skillId) const
{
    // A value of 1 means no change, so such a row is passed over and the search goes on with the
    // next buff.
    return buffForSkill(skillId,
        [this](const BuffRow& row) { return getBuffValueByKey(this, row, row.chatbyrate) != 1; });
}

double roleBase::checkgcdresult(std::int64_t skillId) const
{
    // Accepts the first active buff for the skill, whatever its `useskillgcd` is. A result of 0
    // can therefore mean a value of 0 as well as no buff.
    const BuffRow* row = buffForSkill(skillId, [](const BuffRow&) { return true; });
    return row ? getBuffValueByKey(this, *row, row->useskillgcd) : 0;
}

// --- stuns and immunities ---

std::pair<bool, bool> roleBase::checkBuffStun() const
{
    bool stunned = false;
    for (const ActiveBuff& buff : buffList)
        if (buff->value->isstun) {
            // `actionlock` counts only on a buff that also stuns. Once both are found, no further
            // buff can change the result, so the search ends.
            if (buff->value->actionlock)
                return {true, true};
            stunned = true;
        }
    return {stunned, false};
}

bool roleBase::checkIgnoreBeatback() const { return any(buffList, &BuffRow::ignorebback); }
bool roleBase::checkIgnoreinterrupt() const { return any(buffList, &BuffRow::ignoreinterrupt); }

// --- absorbing damage ---

double roleBase::checkBuffAbsorb(double amount)
{
    // Shields are used up in the order of the list. Damage of 100 against shields with 30 and 200
    // left empties the first, takes 70 from the second and returns 0. The filter leaves out buffs
    // that absorb nothing.
    for (const ActiveBuff& shield :
        buffsWhere(buffList, [](const auto& buff) { return buff.absorbTotal > buff.absorbCur; })) {
        if (amount <= 0)
            break;
        const double left = shield->absorbTotal - shield->absorbCur;
        logInfo("battle", "吸收剩余%s", left);
        const double absorbed = std::min(left, amount);
        logInfo("battle", "伤害后吸收剩余%s", left - amount);
        amount -= absorbed;
        if (absorbed < left) {
            shield->absorbCur += absorbed;
        } else {
            // Assigned instead of added, so that no rounding error leaves a tiny remainder that
            // the filter above would accept as a usable shield.
            shield->absorbCur = shield->absorbTotal;
            shield->layers = 0; // the shield is used up
        }
        // Also happens when the shield is not used up. The enemy's buff gets the amount that this
        // one shield absorbed, not the whole hit.
        if (const BuffRow& row = *shield->value; row.cfdotId != 0)
            if (BattleBase* scene = battleScene())
                if (roleBase* enemy = scene->findClosestEnemy(*this))
                    enemy->addBuff(row.cfdotId, row.cfdotTime, absorbed, this);
    }
    return amount;
}

// Lets other members of the team take shares of the damage, and returns the rest. Their shares add up to the whole
// damage at most.
double roleBase::getTeamBuffAbsorb(roleBase* source, const SkillRef& skill, double amount)
{
    BattleBase* scene = battleScene();
    if (!scene || dead())
        return amount;
    double rest = 1;
    std::vector<std::pair<Ref<roleBase>, double>> guards;
    // All shares are fixed before anyone is hurt, because hurt() may change the buffs and the team
    // that this loop reads.
    for (const Ref<roleBase>& guard : scene->getRoleTeamList(*this)) {
        if (guard == this || guard->dead())
            continue;
        double share = 0;
        for (const ActiveBuff& buff : guard->buffList)
            if (buff->value->isteamabsorb)
                share += getBuffValueByKey(buff->owner.get(), *buff->value, buff->value->teamabsorbrate);
        // With shares of 0.6 and 0.7, the second guard takes only the remaining 0.4. Further
        // guards then get 0 and are left out.
        share = std::min(share, rest);
        if (share > 0) {
            rest -= share;
            guards.emplace_back(guard, share);
        }
    }
    for (const auto& [guard, share] : guards) {
        HitRecord hit{.num = amount * share, .src = source, .id = skill ? skill->id : 0, .value = skill};
        guard->hurt(hit);
    }
    return amount * rest;
}

// --- effects of being hit ---

void roleBase::reciveCureFromOwner()
{
    // The skill stored in the buff heals the carrier as if the buff's owner had cast it. A buff
    // whose owner no longer exists is skipped.
    for (const ActiveBuff& active :
        buffsWhere(buffList, [](const auto& buff) { return buff.value->hurtrecivecure && buff.skillvalue; })) {
        roleBase* healer = active->owner.get();
        if (!healer)
            continue;
        HitRecord heal = getCure(active->skillvalue, *healer);
        for (HitRecord& extra : heal.msList)
            roleCure(extra);
        roleCure(heal);
    }
}

void roleBase::reciveHurtFromOwner(const HitRecord& hit)
{
    if (hit.isbuffct) // the hit was caused by this function itself, and must not cause another one
        return;
    const auto strike = [](roleBase* victim, const ActiveBuffRecord& buff) {
        roleBase* attacker = buff.owner.get();
        // Checked for each strike, because an earlier one may have killed the victim, and the
        // source of the hit may no longer exist.
        if (!attacker || !victim || victim->dead())
            return;
        HitRecord counterHit = victim->getDamage(buff.skillvalue, *attacker);
        for (HitRecord& extra : counterHit.msList) {
            // Each record needs its own mark before roleHurt() gets it, or the counter hit could
            // cause further counter hits without end.
            extra.isbuffct = true;
            victim->roleHurt(extra);
        }
        counterHit.isbuffct = true;
        victim->roleHurt(counterHit);
    };
    const auto answers = [](const auto& buff) {
        return (buff.value->hurtrecivedamage || buff.value->hurtreflectdamage) && buff.skillvalue;
    };
    // A buff with both flags strikes twice: first its carrier, then the source of the hit. In both
    // cases the buff's owner is the attacker.
    for (const ActiveBuff& active : buffsWhere(buffList, answers)) {
        if (active->value->hurtrecivedamage)
            strike(this, *active);
        if (active->value->hurtreflectdamage)
            strike(hit.src.get(), *active);
    }
}
