#include "rules/roleattribute.h"

#include "rules/gameconfigdata.h"
#include "rules/temporaryrole.h"

// Converts ratings to the numbers that battles use. For example, the crit rating of a role becomes its chance of a
// critical hit. At higher levels, the same result needs a higher rating.

namespace {

// Stored in the ratings for extra strikes and blocks (`effectPro`). Battles use MS_PARAM and DANG_PARAM instead.
constexpr double extraDamage = 0.3;

} // namespace

double RoleAttributeCalc::levelParameter(const char* parameter, const Value& record) const
{
    return cfg("roleLevel", record["Lev"])[parameter].number();
}

// Returns the final health, attack or spell power: the attribute's own amount, plus an amount that depends on a primary
// attribute. The sum is then increased by a percentage. `total` is the attribute's id, and `bonus` the id of the
// attribute with the percentage. `scaledBy` is the column of `specializationlist` that names the primary attribute; for
// health, this is always endurance. `parameter` is the column of `roleLevel` with the factor for the primary attribute.
double RoleAttributeCalc::totalWithPrimary(int total, int bonus, const char* scaledBy, const char* parameter) const
{
    const double primary = total == 100 ? value(5) : value(specialization_[scaledBy].id());
    return (value(total) + primary * levelParameter(parameter, data)) * (1 + value(bonus));
}

// --- outside battles: called once, after the attributes from all sources have been added ---

void RoleAttributeCalc::computeTotals()
{
    const Value row = cfg("roleLevel", data["Lev"]);
    struct Chance {
        Rating& rating;
        int number, chance;
        const char* parameter;
        double effect;
    };
    for (const auto& [rating, number, chance, parameter, effect] :
        {Chance{crit, 10, 11, "critParam", CRIT_PARAM}, {haste, 20, 21, "hasteParam", 0}, {multistrike, 30, 31, "multistrikeParam", extraDamage},
            {block, 50, 51, "blockParam", extraDamage}}) {
        const double param = 100 * row[parameter].number(), base = value(chance);
        const double result = base + (param > 0 ? value(number) / param : 0);
        const bool isHaste = number == 20;
        rating = {value(number), base, param, isHaste ? 1 : result, isHaste ? result : effect, result};
        at(chance) = result;
    }
    struct Share {
        Rating& rating;
        int number;
        const char* parameter;
    };
    for (const auto& [rating, number, parameter] :
        {Share{armor, 40, "defParam"}, {spellarmor, 60, "spellDefParam"}, {ignorearmor, 70, "defParam"}, {ignorespellarmor, 80, "spellDefParam"}}) {
        const double param = 100 * row[parameter].number();
        const double share = param + value(number) > 0 ? 1 - param / (param + value(number)) : 0;
        rating = {value(number), 0, param, 1, share, share};
    }
    struct Sum {
        Total& total;
        int number, bonus;
        const char *scaledBy, *parameter;
    };
    for (const auto& [total, number, bonus, scaledBy, parameter] :
        {Sum{life, 100, 110, "", "lifeParam"},
            {attack, 101, 120, "affectAPAttriId", "attackParam"},
            {spell, 102, 130, "affectSPAttriId", "spellParam"}}) {
        const int primary = number == 100 ? 5 : static_cast<int>(specialization_[scaledBy].id());
        const double result = totalWithPrimary(number, bonus, scaledBy, parameter);
        total = {value(number), row[parameter].number(), result, result, {primary, value(primary)}};
        at(number) = result;
    }
}

// --- in battle ---

bool RoleAttributeCalc::hasFixedValues() const
{
    return (config["heroDeal"].integer() == 0 && data.isRecord()) || (unit_ && unit_->forceAttribute);
}

template <class F> double RoleAttributeCalc::shareFromOwner(const char* rate, const F& ofOwner) const
{
    const double share = jcValue[rate].number();
    return share != 0 && unit_ && unit_->owner && unit_->owner->calc ? share * ofOwner(*unit_->owner->calc) : 0;
}

double RoleAttributeCalc::battle_getCritInfo(const BlowModifier* blow) const
{
    double chance = hasFixedValues() ? fixedValue("initcritical")
                                     : value(11) + value(10) / std::max(1e-9, 100 * levelParameter("critParam", data));
    const BattleUnit::Change change = unit_ ? unit_->critChange() : BattleUnit::Change{0, 1};
    chance = (chance + change.add) * change.rate;
    if (blow)
        chance = (chance + blow->critadd) * blow->critby;
    return chance + shareFromOwner("critrate", [](const auto& owner) { return owner.battle_getCritInfo(); });
}

double RoleAttributeCalc::battle_getHasteInfo() const
{
    const double bonus = hasFixedValues()
        ? fixedValue("inithaste")
        : value(21) + value(20) / std::max(1e-9, 100 * levelParameter("hasteParam", data));
    return (unit_ ? unit_->haste(bonus) : 1 + bonus)
        + shareFromOwner("hasterate", [](const auto& owner) { return owner.battle_getHasteInfo(); });
}

double RoleAttributeCalc::battle_getMultistrikeInfo() const
{
    const double chance = hasFixedValues()
        ? fixedValue("initmultistrike")
        : value(31) + value(30) / std::max(1e-9, 100 * levelParameter("multistrikeParam", data));
    return (unit_ ? unit_->multistrike(chance) : chance)
        + shareFromOwner("multirate", [](const auto& owner) { return owner.battle_getMultistrikeInfo(); });
}

double RoleAttributeCalc::battle_getBlockInfo() const
{
    const double chance = hasFixedValues()
        ? fixedValue("initblock")
        : value(51) + value(50) / std::max(1e-9, 100 * levelParameter("blockParam", data));
    const BattleUnit::Change change = unit_ ? unit_->block(chance) : BattleUnit::Change{chance, 1};
    return change.add * change.rate
        + shareFromOwner("blockrate", [](const auto& owner) { return owner.battle_getBlockInfo(); });
}

double RoleAttributeCalc::battle_getLifeInfo() const
{
    return (hasFixedValues() ? fixedValue("hp") : totalWithPrimary(100, 110, "", "lifeParam"))
        + shareFromOwner("hprate", [](const auto& owner) { return owner.battle_getLifeInfo(); });
}
double RoleAttributeCalc::battle_getAttackInfo() const
{
    return (hasFixedValues() ? fixedValue("atk") : totalWithPrimary(101, 120, "affectAPAttriId", "attackParam"))
        + shareFromOwner("atkrate", [](const auto& owner) { return owner.battle_getAttackInfo(); });
}
double RoleAttributeCalc::battle_getSpellInfo() const
{
    return (hasFixedValues() ? fixedValue("magic") : totalWithPrimary(102, 130, "affectSPAttriId", "spellParam"))
        + shareFromOwner("spellrate", [](const auto& owner) { return owner.battle_getSpellInfo(); });
}

// Returns the factor for the damage that this fighter takes. Without armour, it is 1, and armour lowers it. It is above
// 1, up to 10, if the attacker ignores more armour than the fighter has.
double RoleAttributeCalc::damageFactor(const BattleUnit& attacker, bool magic, const BlowModifier* blow) const
{
    const double param = 100 * levelParameter(magic ? "spellDefParam" : "defParam", attacker.data);
    if (param <= 0)
        return 1;
    BattleUnit::Change ignored = magic ? attacker.ignoresSpellArmor() : attacker.ignoresArmor();
    if (blow) {
        ignored.add += blow->armorIgnoreNum;
        ignored.rate = 1 - (1 - ignored.rate) * (1 - blow->armorIgnoreRate);
    }
    BattleUnit::Change change;
    if (unit_)
        change = magic ? unit_->spellArmorChange() : unit_->armorChange();
    const double base = hasFixedValues() ? fixedValue(magic ? "spellDef" : "pdef") : value(magic ? 60 : 40);
    const double armour = (base + change.add) * (1 + change.rate);
    return param / std::max(param / 10, param + armour * (1 - ignored.rate) - ignored.add);
}

double RoleAttributeCalc::battle_getArmorInfo(const BattleUnit& attacker, const BlowModifier* blow) const
{
    return damageFactor(attacker, false, blow)
        + shareFromOwner("armorrate", [&](const auto& owner) { return owner.battle_getArmorInfo(attacker); });
}

double RoleAttributeCalc::battle_getspellarmorInfo(const BattleUnit& attacker) const
{
    return damageFactor(attacker, true, nullptr)
        + shareFromOwner("spellarmorrate", [&](const auto& owner) { return owner.battle_getspellarmorInfo(attacker); });
}
