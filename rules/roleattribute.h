// RoleAttributeCalc works out how strong a hero, the main role, a monster or an old god is: from
// the growth in its record and the tables to its attributes, and to one number for its power.
//
//   const RoleAttributeCalc hero = RoleAttribute(uid, gCon.role_attributeCalculate_grow);
//   hero.value(101); hero.getForceValue();
#pragma once

#include "rules/house.h"

#include <array>

constexpr double CRIT_PARAM = 2; // what a critical blow does of another one
constexpr int attributeCount = 26;
int attributeIndex(std::int64_t id); // -1 for what is none of the 26

// A combatant, as its attributes see it in a battle. The battle's buffs change what comes out.
struct BattleUnit {
    virtual ~BattleUnit() = default;
    Value value;                 // its row of `rolelist`
    Value data;                  // its record
    bool forceAttribute = false; // its record holds the final numbers
    BattleUnit* owner = nullptr; // who summoned it; whoever says so keeps that one
    class RoleAttributeCalc* calc = nullptr;

    struct Change {
        double add = 0, rate = 0;
    };
    virtual Change critChange() const { return {0, 1}; }                     // (x + add) * rate
    virtual double haste(double x) const { return std::max(0.1, 1 + x); }
    virtual double multistrike(double x) const { return x; }
    virtual Change block(double x) const { return {x, 1}; }                  // add * rate
    virtual Change ignoresArmor() const { return {}; }                       // of whom it hits
    virtual Change ignoresSpellArmor() const { return {}; }
    virtual Change armorChange() const { return {}; }
    virtual Change spellArmorChange() const { return {}; }
};

// What a single blow changes.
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

    void calculate(); // anew, from the record and tables as they are now
    // Amounts by attribute id, which stay through every calculation to come.
    void addAttribute(const Value& amounts);

    double value(std::int64_t id) const;
    Value getAllAttribute() const;                                       // by id
    const std::array<Primary, 5>& getMainAttribute() const { return primaries; }
    Value getBaseAttribute() const;                                      // life, attack, spell
    Value getStrengthenAttribute() const;                                // {value, param} by id
    std::array<double, 5> getToPoAttribute() const;                      // before and after a break-through
    double getForceValue() const;                                        // power
    bool saveAllAttribute() const;                                       // for developers

    // --- in battle ---
    double battle_getCritInfo(const BlowModifier* blow = nullptr) const;
    double battle_getHasteInfo() const; // 1 is normal speed
    double battle_getMultistrikeInfo() const;
    double battle_getBlockInfo() const;
    double battle_getLifeInfo() const;
    double battle_getAttackInfo() const;
    double battle_getSpellInfo() const;
    double battle_getArmorInfo(const BattleUnit& attacker, const BlowModifier* blow = nullptr) const; // a factor on damage
    double battle_getspellarmorInfo(const BattleUnit& attacker) const;
    double battle_getBossHurtAdd() const { return value(201); }
    double battle_getPVPHurtAdd() const { return value(202); }
    double battle_quanneng() const { return value(203); }

    int calculateType = 0;
    Value uid, data, config, jcValue; // jcValue: what a summoned one inherits
    std::int64_t id = 0, attriId = 0, gushenId = 0;
    std::array<Primary, 5> primaries;
    Rating crit, haste, multistrike, block, armor, spellarmor, ignorearmor, ignorespellarmor;
    Total life, attack, spell;

private:
    using Values = std::array<double, attributeCount>;

    // sources
    void baseAttributeCalculate();
    void mainRoleAttributeCalculate(); // growth
    void suitEquipAttributeCalculate();
    void gushenAttributeCalculate();
    void glyphsAttributeCalculate();
    void talentAttributeCalculate();
    void skillAttributeCalulate();
    void huanHuaAttributeCalculate();
    void lifeAttributeCalculate(); // creatures that are awake
    void EnchantAttributeCalculate();
    void initFromAttriId();
    void derive();

    void add(std::int64_t attribute, double amount);
    bool addSet(const Value& setId, double times = 1, double Primary::* into = nullptr);
    void addTalent(const Value& talentId, std::string_view complaint);
    double& at(int attribute) { return values_[static_cast<std::size_t>(attributeIndex(attribute))]; }
    const Value& specialization() const { return specialization_; }
    bool fixedValues() const;
    double level(const char* parameter, const Value& of) const;
    double fixed(const char* field) const { return data[field].number(); }
    double scaled(int total, int bonus, const char* scaledBy, const char* parameter) const;
    template <class F> double inherited(const char* rate, const F& ofOwner) const;
    double damageFactor(const BattleUnit& attacker, bool magic, const BlowModifier* blow) const;

    Values values_{}, additional_{};
    Value specialization_; // the row that says which primaries count, and how much everything is worth
    BattleUnit* unit_ = nullptr;
};

// `first` is a hero's uid, or a row of `rolelist`, as the kind wants it; `third` a row of
// `monsterattribute` or an old god.
RoleAttributeCalc RoleAttribute(const Value& first, int kind = 0, const Value& third = {}, BattleUnit* unit = nullptr);
std::int64_t getCurSpecialization(); // the main role's
Value wornOutfit(const Value& record); // its row of `huanhua`; missing for none

double getGushenForceValue(const Value& godId); // of an owned one: its awakening and talents
double getGushenForceValueUI(const Value& godId); // and its attributes
