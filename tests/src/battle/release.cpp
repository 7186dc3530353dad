/*
 * Tests what a skill does once it is released: which fighters it reaches and in which order, how
 * much each one loses, and which rules its hits trigger. The tests call findSkillTarget,
 * instantHit or shifangLogic directly instead of waiting for a fighter to choose a skill. Damage
 * does not show at once, so they let the hits arrive or run some steps before they read the
 * victims' health.
 */
#include "tests/src/battle/duel.h"

namespace {

struct Release : Duel {
    roleBase& caster = fighter(RED, 400);

    // Returns the x positions of all fighters that this skill would hit.
    std::vector<double> hitPositions(const std::string& fields, roleBase* victim, std::optional<Vec2> srcPos = {})
    {
        std::vector<double> places;
        // The order of the targets is kept, so the tests check the sorting as well. As positions
        // stand for fighters here, no two fighters in a test may share one.
        for (const RoleWeak& target : caster.findSkillTarget(*skill(fields), victim, srcPos, battle::random))
            places.push_back(target->x());
        return places;
    }
};

TEST_F(Release, FindsTheFightersThatASkillReaches)
{
    roleBase& near = fighter(BLUE, 600);
    roleBase& middle = fighter(BLUE, 700);
    roleBase& far = fighter(BLUE, 900);
    battle().activeTeam(BLUE);
    battle().activeTeam(RED);
    // The fighter at 700 now has the least health, so an order by health differs from an order by
    // distance, which would begin with 600.
    middle.setHP(100);
    struct Case {
        const char* fields;
        roleBase* victim;
        std::vector<double> places;
    };
    // Some cases repeat these keys with other values. As above, the later value has to win:
    // "targetnumMax":1 leaves a single target.
    const std::string many = R"("targetnumMax":9,"curTargetSelected":0,)";
    // With origin 0, the range starts at the caster: 400 + 300 = 700, so the fighter at 900 is too
    // far away. With "curTargetSelected":1, the given victim is taken even beyond that range. With
    // 2 it is left out, and the next one at 700 is hit instead of 600. An unknown origin finds
    // nobody.
    for (const Case& c : {
             // The target is the fighter at 700, who looks to the left, towards the one at 600.
             Case{R"("forwardrange":90,"backrange":0)", &middle, {700, 600}},
             {R"("forwardrange":0,"backrange":90)", &middle, {700}},
             {R"("origin":0,"forwardrange":300,"backrange":0)", nullptr, {600, 700}},
             {R"("origin":0,"forwardrange":300,"backrange":0,"targetlistsort":3)", nullptr, {700, 600}},
             {R"("origin":0,"forwardrange":300,"targetlistsort":1)", nullptr, {700, 600}},
             {R"("origin":0,"forwardrange":300,"targetlistsort":4)", nullptr, {900, 700, 600}},
             {R"("origin":0,"forwardrange":300,"curTargetSelected":1,"targetnumMax":1)", &far, {900}},
             {R"("origin":0,"forwardrange":300,"curTargetSelected":2,"targetnumMax":1)", &near, {700}},
             {R"("origin":0,"targetType":1)", nullptr, {400}},
             {R"("origin":9)", nullptr, {}},
         })
        EXPECT_EQ(hitPositions(many + c.fields, c.victim), c.places) << c.fields;
    // With origin 2, the range lies around the given point: 880 - 50 to 880 + 50 contains only the
    // fighter at 900.
    EXPECT_EQ(hitPositions(R"("origin":2,"forwardrange":50,"backrange":50)", nullptr, Vec2{880, 0}), std::vector{900.0});
}

TEST_F(Release, OtherTargetsTakeLessThanTheMainOne)
{
    roleBase& main = fighter(BLUE, 600);
    roleBase& other = fighter(BLUE, 650);
    battle().activeTeam(BLUE);
    // The main target loses the full 100, and any other one 0.5 * 100 = 50.
    caster.instantHit(skill(R"("targetnumMax":3,"secondaryPercent":0.5)"), &main);
    letHitsArrive(caster);
    EXPECT_ABOUT(1000 - main.getHP(), 100);
    EXPECT_ABOUT(1000 - other.getHP(), 50);
}

TEST_F(Release, EndsWithItsCasterUnlessItIsAlreadyFlying)
{
    roleBase& victim = fighter(BLUE, 600);
    // With this second fighter, the red side still has someone standing when the caster falls.
    fighter(RED, 300);
    battle().activeTeam(BLUE);
    // The delay of 0.5 seconds has not passed when the caster falls on the next line, so this hit
    // is dropped.
    caster.instantHit(skill(R"("delaytime":[0.5])"), &victim);
    caster.deadCheck(true);
    letHitsArrive(caster);
    EXPECT_EQ(victim.getHP(), 1000);
    caster.instantHit(skill(""), &victim); // simulates a missile that arrives after the caster's death
    letHitsArrive(caster);
    EXPECT_ABOUT(1000 - victim.getHP(), 100);
}

TEST_F(Release, OnlyFightersThatWereHitTriggerRules)
{
    // Rule 1 gives buff 1 to each fighter that was hit, rule 2 gives buff 2 only if the hit was
    // blocked. Buff 3 makes its bearer dodge every time. A rate of 1 leaves nothing to chance.
    replaceTable("cflist", R"({"1":{"id":1,"owner":[0],"checkgate":1,"rate":1,"targetType":2,"buffId":1,"lasttime":9},
        "2":{"id":2,"owner":[0],"checkgate":1,"rate":1,"needblock":1,"targetType":2,"buffId":2,"lasttime":9}})");
    replaceTable("buff", R"({"1":{"id":1},"2":{"id":2},"3":{"id":3,"dogderateadd":1}})");
    roleBase& attacker = fighter(RED, 400);
    roleBase& struck = fighter(BLUE, 600);
    roleBase& dodging = fighter(BLUE, 610);
    roleBase& blocking = fighter(BLUE, 620, R"("initblock":1)");
    // This fighter comes after the dodging and the blocking one, so a result wrongly carried over
    // from either of them would show in its buffs.
    roleBase& last = fighter(BLUE, 630);
    battle().activeTeam(BLUE);
    dodging.addBuff(3, -1);
    attacker.instantHit(skill(R"("targetnumMax":9,"delaytime":[0,0.2])"), &struck);
    letHitsArrive(attacker);
    EXPECT_EQ(dodging.getHP(), 1000);
    // A blocked hit still counts as a hit, so the blocking fighter gets both buffs.
    for (const auto& [fighter, hit, blocked] :
        {std::tuple{&struck, true, false}, {&dodging, false, false}, {&blocking, true, true}, {&last, true, false}}) {
        EXPECT_EQ(fighter->checkBuffIdExist(1) != nullptr, hit) << fighter->x();
        EXPECT_EQ(fighter->checkBuffIdExist(2) != nullptr, blocked) << fighter->x();
    }
}

TEST_F(Release, LaunchesOneMissileForEachVictim)
{
    for (const double x : {600, 700, 800, 900})
        fighter(BLUE, x);
    for (const bool byChance : {false, true}) {
        // The list must be empty before each round, since its size is the number of missiles
        // launched.
        caster.callList.clear();
        caster.shifangLogic(giveSkill(caster,
            skill(R"("type":2,"traceItemMax":3,"calldelaytime":0.2,"trbrand":)" + std::to_string(byChance))));
        ASSERT_EQ(caster.callList.size(), 3u);
        EXPECT_NE(caster.callList[0].target.get(), caster.callList[1].target.get());
        EXPECT_NE(caster.callList[1].target.get(), caster.callList[2].target.get());
    }
}

TEST_F(Release, ABurstHitsAllEnemiesAtOnce)
{
    roleBase& near = fighter(BLUE, 600);
    roleBase& far = fighter(BLUE, 900);
    fighter(BLUE, 1000).nottarget = false;
    caster.shifangLogic(giveSkill(caster, skill(R"("type":4,"lifeTime":1.5)")));
    // The damage of the burst is due after its lifeTime of 1.5 seconds. After 13 steps nobody is
    // hurt yet, after 17 both are, although one is 200 and the other 500 away.
    steps(13);
    EXPECT_EQ(near.getHP(), 1000);
    steps(4);
    EXPECT_ABOUT(1000 - near.getHP(), 100);
    EXPECT_ABOUT(1000 - far.getHP(), 100);
}

} // namespace
