/*
 * Checks what a queued launch does to the fighters around it: homing and piercing missiles, thrown
 * flasks and summoned creatures. A test describes the skill as a JSON row, puts an entry with a
 * short delay into the caster's own queue and advances the battle, whose ordinary update then
 * creates the missile or creature. The fixture holds the fighters still, so that a loss of health
 * can be traced to the launch. Results are read from the enemies' health, the moving items in
 * `itemManager` and the sizes of the team lists.
 */
#include "tests/src/battle/battletest.h"

namespace {

SkillRef row(std::string_view text) { return std::make_shared<SkillRow>(readJson(text, "a skill")); }

const char* missile
    = R"({"id": 1, "type": 2, "traceItemMax": 1, "speed": 900, "delaytime": [0], "origin": 1, "forwardrange": 10,
    "backrange": 10, "targetnumMax": 1, "curTargetSelected": 1, "damageby": 1, "damagehprate": 1, "atkType": 1,
    "damageType": 2})";
const char* piercing
    = R"({"id": 2, "type": 5, "traceItemMax": 3, "speed": 900, "cobegintype": 1, "cobeginparam1": "fashedian",
    "forwardrange": 20, "backrange": 20, "resettime": 999, "delaytime": [0], "origin": 1, "targetnumMax": 1,
    "curTargetSelected": 1, "damageby": 1, "damagehprate": 1, "atkType": 1, "damageType": 2})";
const char* flask
    = R"({"id": 3, "type": 7, "cobegintype": 1, "cobeginparam1": "fashedian", "thendtype": 1, "thendparam1": "shang",
    "lifeTime": 0.5, "trMaxHeight": 200, "delaytime": [0], "origin": 2, "forwardrange": 150, "backrange": 150,
    "targetnumMax": 9, "damageby": 1, "damagehprate": 1, "atkType": 1, "damageType": 2})";
const char* wolves = R"({"id": 4, "type": 3, "callOffset": [100, 100], "callorigin": 1, "callItemTime": 2})";

struct Launches : BattleTest {
    Launches()
    {
        replaceTable("cflist", "{}");
        battle().setState(GAME_STATE::FIGHT);
        // The caster gets the same passive state as the enemies below, so that it does not attack
        // by itself and spoil the checks of health.
        caster.setState(SOILDER_STATE::STATE_DEFORM);
    }
    roleBase& enemy(Vec2 place)
    {
        roleBase& created = addFighter(BLUE, 31002, place, 10001);
        // All three values are equal at first, so `isHurt` starts as false, and they are so high
        // that a hit cannot kill the enemy and remove it from the team.
        created.hp = created.fullhp = created.initfullhp = 1e9;
        created.setState(SOILDER_STATE::STATE_DEFORM); // in this state, the enemy does nothing
        return created;
    }
    void launch(const char* skill, roleBase* target)
    {
        caster.callList.push_back({.value = row(skill), .target = target, .delaytime = 0.1, .owner = &caster});
    }
    static bool isHurt(const roleBase& role) { return role.hp < role.fullhp; }
    int missileCount() const
    {
        // The list can hold empty entries, which are skipped, and items that do not move, which
        // are not missiles.
        return static_cast<int>(std::ranges::count_if(itemManager.itemList,
            [](const auto& item) { return item && item->isMoveItem(); }));
    }

    // This initialiser runs before the constructor's body, which already uses `caster`.
    roleBase& caster = addFighter(RED, 31001, {300, 340}, 10001);
};

TEST_F(Launches, MissilesFindAnotherTargetWhenTheirsFalls)
{
    roleBase &far = enemy({1100, 400}), &near = enemy({900, 340});
    caster.setTarget(&far);
    launch(missile, nullptr);
    steps(10);
    ASSERT_EQ(missileCount(), 1);
    // The target falls while the missile is in the air. The missile must turn to `near`, and then
    // disappear, because its `traceItemMax` is 1.
    far.deadCheck(true);
    ASSERT_TRUE(until([&] { return isHurt(near); }, 2));
    steps(2);
    EXPECT_EQ(missileCount(), 0);
    // In the second case nobody is left to turn to, so the missile must disappear without a hit.
    caster.setTarget(&near);
    launch(missile, nullptr);
    steps(10);
    ASSERT_EQ(missileCount(), 1);
    battle().blueTeamList.clear();
    near.state = SOILDER_STATE::STATE_DEAD;
    steps(2);
    EXPECT_EQ(missileCount(), 0);
}

TEST_F(Launches, PiercingMissilesHitEachEnemyOnceUpToTheirLimit)
{
    std::vector<roleBase*> line;
    for (const double x : {700, 850, 1000, 1150, 1300})
        line.push_back(&enemy({x, 340}));
    launch(piercing, line[0]);
    steps(60);
    // `traceItemMax` is 3, so the enemies at 700, 850 and 1000 are hit, and those at 1150 and 1300
    // are spared.
    for (std::size_t i = 0; i < line.size(); ++i)
        EXPECT_EQ(isHurt(*line[i]), i < 3) << i;
    EXPECT_EQ(missileCount(), 0);
    // Two hits use up two of three, so this missile must still exist after the same time.
    battle().blueTeamList.resize(2);
    launch(piercing, line[0]);
    steps(60);
    EXPECT_EQ(missileCount(), 1) << "a missile for three enemies must fly on after two";
}

TEST_F(Launches, ThrownFlasksHitWhereTheyLand)
{
    // The flask reaches 150 to both sides of its landing place: `beside` is 100 away from the
    // target and is hit, `away` is 400 away and is not.
    roleBase &target = enemy({800, 340}), &beside = enemy({900, 340}), &away = enemy({1200, 340});
    launch(flask, &target);
    // The delay of 0.1 and the `lifeTime` of 0.5 make 0.6 seconds, or 18 steps at thirty a second.
    // After 16 steps the flask is still flying, after 24 it has landed.
    steps(16);
    EXPECT_FALSE(isHurt(target));
    steps(8);
    EXPECT_TRUE(isHurt(target));
    EXPECT_TRUE(isHurt(beside));
    EXPECT_FALSE(isHurt(away));
}

TEST_F(Launches, SummonedCreaturesStandBesideTheirSummonerAndBeforeTheEnemy)
{
    const auto summon = [this] {
        caster.callRoleList.push_back({.delayTime = 0, .CallId = {400301, 400302}, .callData = caster.data,
            .callDelay = {0, 1}, .value = row(wolves)});
        // Clears earlier arrivals, so that the result holds just the creatures of this call.
        // Pointers from a previous call must not be used after this.
        battle().clearWaitJoinBattleList();
        // Called directly instead of through a step, so that the creatures can be examined while
        // they still wait to join.
        caster.callRoleMornitor(0.1);
        std::vector<roleBase*> summoned;
        for (const auto& waiting : battle().waitJoinBattleList)
            summoned.push_back(waiting.role.get());
        return summoned;
    };
    enemy({1200, 340});
    auto summoned = summon();
    ASSERT_EQ(summoned.size(), 2u);
    // The second number of `callOffset`, 100, is the distance between the two creatures: from y =
    // 340, one goes to 390 and the other to 290.
    EXPECT_EQ(summoned[0]->position(), caster.position() + Vec2(100, 50));
    EXPECT_EQ(summoned[1]->position(), caster.position() + Vec2(100, -50));
    EXPECT_EQ(summoned[1]->z(), caster.z() + 50);
    EXPECT_EQ(summoned[0]->data["id"].integer(), 400301);
    EXPECT_EQ(summoned[0]->team, RED);
    // The usual offset would put the creature at x = 400, behind this enemy at 350. It must stand
    // in front instead, with a gap of 20 between the two radii.
    roleBase& close = enemy({350, 340});
    battle().blueTeamList.erase(battle().blueTeamList.begin());
    summoned = summon();
    EXPECT_EQ(summoned[0]->x(), 350 - close.radius - summoned[0]->radius - 20);
    // The delays in `callDelay` are 0 and 1 second, so one creature has joined after 5 steps and
    // both after 35.
    const std::size_t before = battle().redTeamList.size();
    steps(5);
    EXPECT_EQ(battle().redTeamList.size(), before + 1);
    steps(30);
    EXPECT_EQ(battle().redTeamList.size(), before + 2);
    EXPECT_TRUE(until([&] { return battle().redTeamList.size() == before; }, 4))
        << "the creatures must disappear when their time is over";
}

} // namespace
