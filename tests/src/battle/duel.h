// Fixture for tests of single battle rules. Its fighters have attack and spell power 100, health 1000, no armour, no
// chance of special hits, and only the skills that the test gives them.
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
    // Returns a skill that hits one enemy around the target for 100, unless `fields` say something else.
    static SkillRef skill(const std::string& fields)
    {
        const Value row = json(R"("id":1,"type":1,"atkType":1,"damageType":1,"damageby":1,"damagehprate":99999,"origin":1,"forwardrange":100,
            "backrange":100,"targetnumMax":1,"curTargetSelected":1,"delaytime":[0],"atkradius":2000,"actionanimationrate":1,"gcdg":1)");
        for (const auto& [name, value] : json(fields).fields())
            row.set(name, value);
        return std::make_shared<SkillRow>(row);
    }

    roleBase& fighter(int team, double x, const std::string& record = "", std::int64_t role = 10010)
    {
        const Value data = json(R"("Lev":1,"QualityLv":1,"Stage":1,"Star":0,"Rarity":1,"atk":100,"magic":100,"hp":1000)");
        for (const auto& [name, value] : json(record).fields())
            data.set(name, value);
        const Ref<roleBase> made = roleBase::create(role, data, 0, {}, true);
        made->setTeam(team);
        made->setPosition(x, 340);
        made->normalATKInfo = std::make_shared<RoleSkillRecord>();
        battle().pMap->layout->add(made, battle().pMap->zForY(340));
        battle().getTeamList(team).push_back(made);
        return *made;
    }
    static SlotRef giveSkill(roleBase& who, const SkillRef& row)
    {
        const auto slot = std::make_shared<RoleSkillRecord>();
        slot->id = row->id;
        slot->value = row;
        slot->cd = row->cd.base;
        slot->cutPoint = row->cutPoint;
        who.skillInfo.push_back(slot);
        return slot;
    }
    // Lets hits that are on their way to this role arrive. Nothing else happens in the battle.
    static void letHitsArrive(roleBase& who, double seconds = 1)
    {
        for (double left = seconds; left > 0; left -= stepTime)
            who.delayHitMornitor(stepTime, who.dead() ? who.deadhitList : who.hitList);
    }
};

// Compares damage, which varies at random by 5 %.
#define EXPECT_ABOUT(amount, expected) EXPECT_NEAR(amount, expected, std::abs(expected) * 0.05 + 1)
