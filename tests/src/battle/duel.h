// Fixture for tests of single battle rules. Its fighters have an attack and spell power of 100, a health of 1000, no
// armour, no chance of critical or other special hits, and only the skills that the test gives them.
#pragma once

#include "tests/src/battle/battletest.h"

#include <cmath>

class Duel : public BattleTest {
protected:
    Duel()
    {
        replaceTable("cflist", "{}");
        battle().setState(GAME_STATE::FIGHT);
    }

    static Value json(const std::string& fields) { return readJson("{" + fields + "}", "test"); }
    // Returns a skill that does 100 damage to one enemy near the target. `fields` can change its columns.
    static SkillRef skill(const std::string& fields)
    {
        const Value row = json(
            R"("id":1,"type":1,"atkType":1,"damageType":1,"damageby":1,"damagehprate":99999,"origin":1,"forwardrange":100,
            "backrange":100,"targetnumMax":1,"curTargetSelected":1,"delaytime":[0],"atkradius":2000,"actionanimationrate":1,"gcdg":1)");
        for (const auto& [name, value] : json(fields).fields())
            row.set(name, value);
        return std::make_shared<SkillRow>(row);
    }

    roleBase& fighter(int team, double x, const std::string& record = "", std::int64_t roleId = 10010)
    {
        const Value data = json(R"("Lev":1,"QualityLv":1,"Stage":1,"Star":0,"Rarity":1,"atk":100,"magic":100,"hp":1000)");
        for (const auto& [name, value] : json(record).fields())
            data.set(name, value);
        const Ref<roleBase> created = roleBase::create(roleId, data, 0, {}, true);
        created->setTeam(team);
        created->setPosition(x, 340);
        created->normalATKInfo = std::make_shared<RoleSkillRecord>();
        battle().pMap->layout->add(created, battle().pMap->zForY(340));
        battle().getTeamList(team).push_back(created);
        return *created;
    }
    static SlotRef giveSkill(roleBase& owner, const SkillRef& row)
    {
        const auto slot = std::make_shared<RoleSkillRecord>();
        slot->id = row->id;
        slot->value = row;
        slot->cd = row->cd.base;
        slot->cutPoint = row->cutPoint;
        owner.skillInfo.push_back(slot);
        return slot;
    }
    // Lets the hits that this role has launched reach their targets. Nothing else happens in the battle.
    static void letHitsArrive(roleBase& caster, double seconds = 1)
    {
        for (double left = seconds; left > 0; left -= stepTime)
            caster.delayHitMornitor(stepTime, caster.dead() ? caster.deadhitList : caster.hitList);
    }
};

// Compares an amount of damage, which varies at random by 5 %.
#define EXPECT_ABOUT(amount, expected) EXPECT_NEAR(amount, expected, std::abs(expected) * 0.05 + 1)
