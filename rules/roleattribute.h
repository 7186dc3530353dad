// RoleAttributeCalc calculates the strength of a hero, the main role, a monster or an old god from its record and the
// tables. The results are its attributes, such as health and attack, and its power, a single number for the total
// strength.
//
//   const RoleAttributeCalc hero = RoleAttribute(uid, gCon.role_attributeCalculate_grow);
//   hero.value(101); hero.getForceValue();
#pragma once

#include "rules/basenames.h"

#include <array>

constexpr double CRIT_PARAM = 2; // damage factor of a critical hit
constexpr int attributeCount = 26;
int attributeIndex(std::int64_t id); // index in arrays of all attributes; -1 if there is no such attribute

// A fighter in a battle, with the data from which its attributes are calculated. The virtual functions apply the
// fighter's buffs to an attribute. A fighter without buffs uses the functions below unchanged.
struct BattleUnit {
    virtual ~BattleUnit() = default;
    Value value;                 // the fighter's row of `rolelist`
    Value data;                  // the fighter's record, with its level, stars, skills and so on
    bool forceAttribute = false; // true: `data` already contains the final attributes
    BattleUnit* owner = nullptr; // the fighter that summoned this one; the code that sets it must keep the owner alive
    class RoleAttributeCalc* calc = nullptr;

    struct Change {
        double add = 0, rate = 0;
    };
    virtual Change critChange() const { return {0, 1}; } // new chance = (chance + add) * rate
    virtual double haste(double bonus) const { return std::max(0.1, 1 + bonus); } // speed factor; 1 is normal
    virtual double multistrike(double chance) const { return chance; }
    // The new chance is add * rate, because the returned `add` already includes `chance`.
    virtual Change block(double chance) const { return {chance, 1}; }
    virtual Change ignoresArmor() const { return {}; } // how much of the target's armour this fighter's hits ignore
    virtual Change ignoresSpellArmor() const { return {}; }
    virtual Change armorChange() const { return {}; }
    virtual Change spellArmorChange() const { return {}; }
};

// Changes to the attributes of both fighters that apply only to a single hit or heal. A heal is critical with the
// chance (chance + `critadd`) * `critby`. A hit ignores a part of the target's armour: the share `armorIgnoreRate`, and
// the amount `armorIgnoreNum`.
struct BlowModifier {
    double critadd = 0, critby = 1, armorIgnoreNum = 0, armorIgnoreRate = 0;
};

class RoleAttributeCalc {
public:
    struct Primary {
        double baseValue = 0, growValue = 0, value = 0;
    };
    struct Rating {
        double value = 0, basePro = 0, param = 0, triggerPro = 0, effectPro = 0, outputParam = 0;
    };
    struct Total {
        double baseValue = 0, param = 0, value = 0, outputValue = 0;
        struct {
            int id = 0;
            double value = 0;
        } usedAttri;
    };

    RoleAttributeCalc() = default;
    RoleAttributeCalc(const Value& first, int kind, const Value& third, BattleUnit* unit);

    void calculate(); // calculates everything again from the current record and tables
    // Increases attributes by the amounts in {attribute id: amount}. The change takes effect at the next call of
    // calculate().
    void addAttribute(const Value& amounts);

    double value(std::int64_t id) const;
    Value getAllAttribute() const; // all attributes, by id
    const std::array<Primary, 5>& getMainAttribute() const { return primaries; }
    Value getBaseAttribute() const;                 // health, attack and spell power, by attribute id
    Value getStrengthenAttribute() const;           // by attribute id: {value: the rating, param: its effect}
    std::array<double, 5> getToPoAttribute() const; // health and four primary attributes, which a breakthrough raises
    double getForceValue() const;                   // the power, a single number for the total strength
    bool saveAllAttribute() const;                  // writes all attributes to a file, for developers

    // --- in battle ---
    double battle_getCritInfo(const BlowModifier* blow = nullptr) const;
    double battle_getHasteInfo() const; // speed factor; 1 is normal
    double battle_getMultistrikeInfo() const;
    double battle_getBlockInfo() const;
    double battle_getLifeInfo() const;
    double battle_getAttackInfo() const;
    double battle_getSpellInfo() const;
    // battle_getArmorInfo() returns the factor for the damage that this fighter takes from physical attacks, and
    // battle_getspellarmorInfo() the factor for damage from spells.
    double battle_getArmorInfo(const BattleUnit& attacker, const BlowModifier* blow = nullptr) const;
    double battle_getspellarmorInfo(const BattleUnit& attacker) const;
    double battle_getBossHurtAdd() const { return value(201); }
    double battle_getPVPHurtAdd() const { return value(202); }
    double battle_quanneng() const { return value(203); } // versatility: deals more damage, takes less

    int calculateType = 0;
    // `data` is the fighter's record, and `config` its row of `rolelist`. `jcValue` is only for summoned fighters:
    // their row of `inherit`, with the share of each attribute that they get from their owner.
    Value uid, data, config, jcValue;
    std::int64_t id = 0, attriId = 0, gushenId = 0;
    std::array<Primary, 5> primaries;
    Rating crit, haste, multistrike, block, armor, spellarmor, ignorearmor, ignorespellarmor;
    Total life, attack, spell;

private:
    using Values = std::array<double, attributeCount>;

    // Each of the functions below adds the attributes from one source.
    void baseAttributeCalculate();
    void mainRoleAttributeCalculate(); // attributes from the role's growth
    void suitEquipAttributeCalculate();
    void gushenAttributeCalculate();
    void glyphsAttributeCalculate();
    void talentAttributeCalculate();
    void skillAttributeCalulate();
    void huanHuaAttributeCalculate();
    void lifeAttributeCalculate(); // attributes from active creatures
    void EnchantAttributeCalculate();
    void initFromAttriId();
    void computeTotals();

    void add(std::int64_t attribute, double amount);
    // Adds the attributes of a row of `attribultSet`, multiplied by `factor`. Returns false if there is no such row.
    // `field` is a member of Primary, such as &Primary::baseValue. If it is given, the amounts of primary attributes
    // are also added to this member in `primaries`, but without the factor.
    bool addSet(const Value& setId, double factor = 1, double Primary::* field = nullptr);
    void addTalent(const Value& talentId, std::string_view warning); // `warning` is logged if there is no such talent
    double& at(int attribute) { return values_[static_cast<std::size_t>(attributeIndex(attribute))]; }
    const Value& specialization() const { return specialization_; }
    bool hasFixedValues() const;
    double levelParameter(const char* parameter, const Value& record) const;
    double fixedValue(const char* field) const { return data[field].number(); }
    double totalWithPrimary(int total, int bonus, const char* scaledBy, const char* parameter) const;
    template <class F> double shareFromOwner(const char* rate, const F& ofOwner) const;
    double damageFactor(const BattleUnit& attacker, bool magic, const BlowModifier* blow) const;

    Values values_{}, additional_{}; // `additional_`: the amounts from addAttribute()
    Value specialization_; // the row with the weight of each attribute for the role's power
    BattleUnit* unit_ = nullptr;
};

// Calculates the attributes of a hero, the main role, a monster or an old god. `kind` is one of the constants
// gCon.role_attributeCalculate_... `first` is the uid of a player's hero, or for other heroes and monsters the id of
// their row of `rolelist`. `third` is only used for monsters (the id of their row of `monsterattribute`) and old gods
// (the god's id).
RoleAttributeCalc RoleAttribute(const Value& first, int kind = 0, const Value& third = {}, BattleUnit* unit = nullptr);
std::int64_t getCurSpecialization(); // the current specialization of the main role
// Returns the row of `huanhua` for the outfit that the role wears, or a missing value if it wears none.
Value wornOutfit(const Value& record);

// getGushenForceValue() returns the power that the role gets from the awakening and the talents of an old god.
// getGushenForceValueUI() also adds the power from the god's attributes. Both return 0 if the god has not been woken.
double getGushenForceValue(const Value& godId);
double getGushenForceValueUI(const Value& godId);
