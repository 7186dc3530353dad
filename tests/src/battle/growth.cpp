// Tests that everything by which a hero can grow changes the hero's next fight.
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
    double life, power; // health, and the attack or spell power of normal strikes
    std::vector<double> chances;
};

// Returns the values as a fight uses them.
Numbers numbersOf(const roleBase& fighter)
{
    const RoleAttributeCalc& is = fighter.attributes;
    return {is.battle_getLifeInfo(), fighter.normalATKInfo->value->atkType == ATK_TYPE::PHYSICS ? is.battle_getAttackInfo() : is.battle_getSpellInfo(),
        {is.battle_getCritInfo(), is.battle_getHasteInfo(), is.battle_getMultistrikeInfo(), is.battle_getBlockInfo(), -is.battle_getArmorInfo(fighter), -is.battle_getspellarmorInfo(fighter),
            is.battle_getBossHurtAdd(), is.battle_getPVPHurtAdd(), is.battle_quanneng()}};
}
Numbers numbersOf(const Value& who) { return numbersOf(*roleBase::create(who["id"].id(), who)); }

bool rises(const Numbers& before, const Numbers& after)
{
    bool any = after.life > before.life || after.power > before.power;
    for (std::size_t at = 0; at < before.chances.size(); ++at)
        any |= after.chances[at] > before.chances[at] + 1e-9;
    return any && after.life >= before.life && after.power >= before.power;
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
        gFun.plotEvent = registered.plotEvent;
        gFun.simNet = registered.simNet;
    }
    Registry registered = gFun;
    bool isSim() override { return true; }
    bool isExcludMsg(int) override { return false; }

    // Lets the hero fight beside three others, and returns what all fighters have done, as text. The seed chooses the
    // enemies: either a team that stuns, slows, poisons and heals, or another one.
    std::string fight(const Value& who, int seed)
    {
        const TrialBattle::Party friends{.mainRole = 400, .level = level, .heroes = who["id"].id() == 31005 ? "31007,31002,31013" : "31005,31007,31002", .grown = true},
            enemies{.mainRole = 200, .level = seed % 4 < 2 ? level : level - 15, .heroes = seed % 2 != 0 ? "31001,31009,31007,31015" : "31006,31018,31021", .grown = true};
        const TrialBattle trial = TrialBattle::replay(seed, friends, enemies);
        const Value own = who.clone();
        own.set("unionembattle", trial.setUp["redData"]["unionembattle"]);
        trial.setUp.set("redData", own);
        const Ref<Scene> made = screens::scene(trial.mode, trial.setUp);
        auto& fight = dynamic_cast<modeBattle&>(*made);
        setAutoFight(fight, 3);
        director().replace(made);
        const Ref<roleBase> fighter(fight.mainRole.get());
        for (int third = 1; third <= 120 && fight.battleResult == 0; ++third) {
            steps(10);
            if (fighter->dead())
                continue;
            fighter->skillPoint = 5; // keeps the hero alive and able to use every learnt skill
            fighter->setHPPercent(45);
            if (third % 36 == 0)
                fighter->setAnger(100);
        }
        std::string told;
        for (const auto& [one, did] : fight.statistics)
            told += format("%d %.3f %.3f ", one.second, did.effectDamage, did.effectCure);
        for (const RoleList* team : {&fight.redTeamList, &fight.blueTeamList})
            for (const auto& one : *team)
                told += format("%.3f ", one->hp);
        return told;
    }
    bool changesFight(const GrowthStep& step)
    {
        const Value before = step.before.clone(), after = step.after.clone();
        if (step.kind == GrowthStep::Skill) { // one level can be too little to change a fight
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
        const Value who = TrialBattle::fighter(id, level);
        who.set("Rarity", 3);
        for (const GrowthStep& step : growthSteps(who)) {
            const std::string told = format("%s %s %s", cfg("rolelist", id)["name"], nameOf(step.kind), step.name);
            const Numbers before = numbersOf(step.before), after = numbersOf(step.after);
            if (step.kind == GrowthStep::Level || step.kind == GrowthStep::Stage || step.kind == GrowthStep::Star) {
                EXPECT_GT(after.life, before.life) << told;
                EXPECT_GT(after.power, before.power) << told;
            } else {
                EXPECT_TRUE(rises(before, after) || changesFight(step)) << told;
            }
        }
    }
}

TEST_F(GrowthInFights, EveryAttributeThatTablesGiveIsUsedInFights)
{
    std::set<std::int64_t> given;
    for (const Value& set : cfg("attribultSet").items())
        for (const auto& [column, amount] : set.fields())
            if (constexpr std::string_view attribute = "attribute"; column.view().starts_with(attribute) && amount.number() != 0)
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
