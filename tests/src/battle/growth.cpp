// Tests that each way to improve a hero (levels, gear, skills and others) changes the hero's next fight.
#include "tests/src/battle/battletest.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "scene/battle/growthsteps.h"
#include "scene/battle/modebattle.h"
#include "scene/battle/trialbattle.h"

#include <algorithm>
#include <set>

namespace {

constexpr std::int64_t level = 58; // a level at which everything is unlocked, and nothing has reached its limit

std::vector<std::int64_t> allHeroIds()
{
    std::vector<std::int64_t> all{200, 400, 500};
    for (const Value& row : cfg("rolelist").items())
        if (row["isCall"].integer() == 1)
            all.push_back(row["id"].id());
    return all;
}

struct Numbers {
    double health, power; // `power` is the attack or spell power, whichever normal strikes use
    std::vector<double> chances;
};

// Returns the values that a fighter has in a fight: its health, its attack or spell power, and all its other bonuses,
// such as the chance of critical hits.
Numbers numbersOf(const roleBase& fighter)
{
    const RoleAttributeCalc& attributes = fighter.attributes;
    return {attributes.battle_getLifeInfo(),
        fighter.normalATKInfo->value->atkType == ATK_TYPE::PHYSICS ? attributes.battle_getAttackInfo()
                                                                   : attributes.battle_getSpellInfo(),
        {attributes.battle_getCritInfo(), attributes.battle_getHasteInfo(), attributes.battle_getMultistrikeInfo(),
            attributes.battle_getBlockInfo(), -attributes.battle_getArmorInfo(fighter),
            -attributes.battle_getspellarmorInfo(fighter), attributes.battle_getBossHurtAdd(),
            attributes.battle_getPVPHurtAdd(), attributes.battle_quanneng()}};
}
Numbers numbersOf(const Value& hero) { return numbersOf(*roleBase::create(hero["id"].id(), hero)); }

bool rises(const Numbers& before, const Numbers& after)
{
    bool any = after.health > before.health || after.power > before.power;
    for (std::size_t at = 0; at < before.chances.size(); ++at)
        any |= after.chances[at] > before.chances[at] + 1e-9;
    return any && after.health >= before.health && after.power >= before.power;
}

class GrowthInFights : public BattleTest, PlotEngine, SimulatedServer {
protected:
    GrowthInFights()
    {
        gFun.plotEvent = this;
        gFun.simNet = this;
    }
    ~GrowthInFights() override
    {
        director().clear();
        gFun.plotEvent = previousRegistry.plotEvent;
        gFun.simNet = previousRegistry.simNet;
    }
    Registry previousRegistry = gFun;
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }

    // Lets the hero fight beside three others. Returns a text with the damage, healing and remaining health of all
    // fighters. The seed also decides which enemies they fight, and the level of these enemies.
    std::string fight(const Value& hero, int seed)
    {
        const TrialBattle::Party friends{.mainRole = 400,
            .level = level,
            .heroes = hero["id"].id() == 31005 ? "31007,31002,31013" : "31005,31007,31002",
            .grown = true};
        const TrialBattle::Party enemies{.mainRole = 200,
            .level = seed % 4 < 2 ? level : level - 15,
            .heroes = seed % 2 != 0 ? "31001,31009,31007,31015" : "31006,31018,31021",
            .grown = true};
        const TrialBattle trial = TrialBattle::replay(seed, friends, enemies);
        const Value fighterRecord = hero.clone();
        fighterRecord.set("unionembattle", trial.setUp["redData"]["unionembattle"]);
        trial.setUp.set("redData", fighterRecord);
        const Ref<Scene> opened = screens::scene(trial.mode, trial.setUp);
        auto& fight = dynamic_cast<modeBattle&>(*opened);
        setAutoFight(fight, 3);
        director().replace(opened);
        const Ref<roleBase> fighter(fight.mainRole.get());
        for (int third = 1; third <= 120 && fight.battleResult == 0; ++third) {
            steps(10);
            if (fighter->dead())
                continue;
            // With this line and the next, the hero can use every learnt skill and does not die.
            fighter->skillPoint = 5;
            fighter->setHPPercent(45);
            if (third % 36 == 0)
                fighter->setAnger(100);
        }
        std::string result;
        for (const auto& [key, numbers] : fight.statistics)
            result += format("%d %.3f %.3f ", key.second, numbers.effectDamage, numbers.effectCure);
        for (const RoleList* team : {&fight.redTeamList, &fight.blueTeamList})
            for (const auto& key : *team)
                result += format("%.3f ", key->hp);
        return result;
    }
    bool changesFight(const GrowthStep& step)
    {
        const Value before = step.before.clone(), after = step.after.clone();
        // For a skill, compares levels 1 and 13, because one level more can be too little to change a fight.
        if (step.kind == GrowthStep::Skill) {
            before["StudiedSkill"].set(std::to_string(step.id), 1);
            after["StudiedSkill"].set(std::to_string(step.id), 13);
        }
        for (int seed = 1; seed <= 12; ++seed)
            if (fight(before, seed) != fight(after, seed))
                return true;
        return false;
    }
};

TEST_F(GrowthInFights, EveryKindOfGrowthChangesTheNextFight)
{
    for (const std::int64_t id : allHeroIds()) {
        const Value hero = TrialBattle::fighter(id, level);
        hero.set("Rarity", 3);
        for (const GrowthStep& step : growthSteps(hero)) {
            const std::string description = format("%s %s %s", cfg("rolelist", id)["name"], nameOf(step.kind), step.name);
            const Numbers before = numbersOf(step.before), after = numbersOf(step.after);
            if (step.kind == GrowthStep::Level || step.kind == GrowthStep::Stage || step.kind == GrowthStep::Star) {
                EXPECT_GT(after.health, before.health) << description;
                EXPECT_GT(after.power, before.power) << description;
            } else {
                EXPECT_TRUE(rises(before, after) || changesFight(step)) << description;
            }
        }
    }
}

TEST_F(GrowthInFights, EveryAttributeThatTablesGiveIsUsedInFights)
{
    std::set<std::int64_t> given;
    for (const Value& set : cfg("attribultSet").items())
        for (const auto& [column, amount] : set.fields())
            if (constexpr std::string_view attribute = "attribute";
                column.view().starts_with(attribute) && amount.number() != 0)
                given.insert(Value(std::string(column.view().substr(attribute.size()))).id());
    for (const std::int64_t attribute : given)
        EXPECT_TRUE(std::ranges::any_of(allHeroIds(), [attribute](std::int64_t id) {
            const auto fighter = roleBase::create(id, TrialBattle::fighter(id, level));
            const Numbers before = numbersOf(*fighter);
            fighter->attributes.addAttribute(Value::record({{std::to_string(attribute), 1}}));
            fighter->attributes.calculate();
            return rises(before, numbersOf(*fighter));
        })) << attribute;
}

} // namespace
