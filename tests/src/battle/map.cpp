/*
 * Checks where the camera of a battle map looks and how it moves, and that items placed on the map
 * can be collected. Tests choose a target and a camera mode, advance the battle until the view has
 * come to rest, and compare the left and right ends of the visible part in map units. The
 * tolerances allow for a camera that approaches its goal gradually. Several tests order the
 * fighters to stand still, so that the camera alone moves.
 */
#include "tests/src/battle/battletest.h"

namespace {

struct Map : BattleTest {
    BattleMap& place() { return *battle().pMap; }
    // Long enough for the camera to come to rest from a distant place.
    void settle() { steps(200); }
};

TEST_F(Map, TheViewOfTheWinnersStaysInsideTheMap)
{
    EXPECT_EQ(place().mapWidth, 3200);
    // The waves lie 640 apart: 1280 for the second, 1920 for the third. For a wave beyond the last
    // place, the result is 0.
    EXPECT_EQ(place().getLeftPosbyWave(2), 1280);
    EXPECT_EQ(place().getLeftPosbyWave(3), 1920);
    EXPECT_EQ(place().getLeftPosbyWave(4), 0);
    const auto watched = make<Node>();
    place().setTarget(watched.get());
    // The requested part is 1800 wide and would end at 3800, beyond the map's 3200. It must be
    // moved back to 1400 without becoming narrower.
    place().setModel(MAP_ENUM::WIN, Vec2{2000, 3800});
    settle();
    EXPECT_NEAR(place().getCameraPos().left, 1400, 15);
    EXPECT_NEAR(place().getCameraPos().right, 3200, 15);
}

// Battles use the camera's position, for example to place effects. If the map is shaken on the screen, this position
// must stay the same.
TEST_F(Map, ShakingTheMapDoesNotMoveTheCamera)
{
    const auto watched = make<Node>();
    place().setTarget(watched.get());
    place().setModel(MAP_ENUM::WIN, Vec2{100, 1700});
    steps(10);
    const Vec2 middle = battle().getMapScreenMidPos();
    place().addOffset({30, 20});
    EXPECT_EQ(battle().getMapScreenMidPos(), middle);
    const Vec2 onScreen = place().layout->toScreen(middle);
    // The middle of the view is normally at (640, 480) on the screen, and the shake is added to
    // that.
    EXPECT_NEAR(onScreen.x, 640 + 30, 0.01);
    EXPECT_NEAR(onScreen.y, 480 + 20, 0.01);
}

// An ultimate skill brings the camera closer. Afterwards, the camera must return without a jump.
TEST_F(Map, TheCameraComesCloserAndReturnsSmoothly)
{
    const auto watched = make<Node>();
    place().setTarget(watched.get());
    place().setModel(MAP_ENUM::WIN, Vec2{0, 1777.8});
    settle();
    place().setModel(MAP_ENUM::FOLLOW);
    // Starts from a different limit, to show that entering the close view sets it to 1.5 again.
    FOUC_SCALE_MAX = 1.2;
    place().setModel(MAP_ENUM::FOUCS, Vec2{1000, 340});
    EXPECT_EQ(FOUC_SCALE_MAX, 1.5);
    settle();
    // The view is centred on x = 1000 with 533.33 to each side. Its width of 1066.67, enlarged by
    // 1.5, makes 1600.
    EXPECT_NEAR(place().getCameraPos().left, 466.67, 5);
    EXPECT_NEAR(place().getCameraPos().right, 1533.33, 5);
    const double height = place().y();
    place().setModel(MAP_ENUM::WIN, Vec2{0, 1777.8});
    // After a single step the height must still be close to the old one. Only after settling may
    // it reach its final value.
    steps(1);
    EXPECT_NEAR(place().y(), height, 15);
    settle();
    EXPECT_NEAR(place().y(), -128, 5);
}

TEST_F(Map, TheCameraReturnsFromTheEdgeAndStaysWhenItsTargetIsLost)
{
    roleBase &hero = addFighter(RED, 31001, {200, 340}, 10001), &enemy = addFighter(BLUE, 10010, {700, 340}, 10001);
    battle().setState(GAME_STATE::FORCE_STAND); // in this state, nobody moves
    place().setTarget(&hero);
    const auto middle = [this] { return (place().getCameraPos().left + place().getCameraPos().right) / 2; };
    place().setModel(MAP_ENUM::FOUCS, hero.position());
    settle();
    // The close view is centred on the hero at 200, so it reaches beyond the left edge of the map.
    ASSERT_LT(middle(), 300);
    place().setModel(MAP_ENUM::FOLLOW);
    // Follows the way back for 100 steps. The middle may move by at most 60 in each, so a jump
    // from about 200 to 640 would fail.
    for (double before = middle(), left = 100; left > 0; --left, before = middle()) {
        steps(1);
        EXPECT_LE(std::abs(middle() - before), 60) << left;
    }
    settle();
    EXPECT_NEAR(middle(), 640, 8) << "the view must begin at the edge of the map";
    const double last = middle();
    // The camera's target is gone from its team. The enemy's move to 2500 must not draw the view
    // along.
    battle().redTeamList.clear();
    enemy.setX(2500);
    settle();
    EXPECT_NEAR(middle(), last, 5);
}

TEST_F(Map, TheCameraFollowsThePartyWhenItsLeaderHasFallen)
{
    roleBase &leader = addFighter(RED, 31001, {600, 340}, 10001), &ally = addFighter(RED, 31001, {700, 340}, 10001);
    battle().mainRole = &leader;
    battle().setState(GAME_STATE::FORCE_STAND);
    place().setTarget(&ally);
    settle();
    leader.setState(SOILDER_STATE::STATE_DEAD, true);
    std::erase_if(battle().redTeamList, [&leader](const auto& role) { return role.get() == &leader; });
    // The ally is far from the place where the leader fell at 600, so it is visible only if the
    // camera has really gone with it.
    ally.setX(2500);
    settle();
    EXPECT_LT(ally.x(), place().getCameraPos().right);
}

TEST_F(Map, AHeroWhoStaysBehindDoesNotKeepTheCameraFromTheFight)
{
    // This hero is 2000 behind the leader. A camera that tried to keep him in view would lose the
    // enemy at 2400.
    addFighter(RED, 31001, {300, 340}, 10001);
    roleBase &leader = addFighter(RED, 31001, {2300, 340}, 10001), &enemy = addFighter(BLUE, 10010, {2400, 340}, 10001);
    enemy.initspeed = 0; // the enemy must not move
    enemy.setState(SOILDER_STATE::STATE_ACTIVE);
    battle().setState(GAME_STATE::FORCE_STAND);
    place().setTarget(&leader);
    settle();
    EXPECT_LT(enemy.x(), place().getCameraPos().right);
}

TEST_F(Map, ItemsThatATaskPutsOnTheMapAreCollectedByTaps)
{
    place().plantCollectObj(Value::record({{"7001", 5}, {"7002", 1}}));
    steps(200); // the chests with the items shake for some time; they must not disappear before they are tapped
    // Taps three points in each of the first two sections of the map, which are 1280 wide.
    // `touchRole` expects a place on the screen, so the map's coordinates are converted first.
    const auto tapAll = [this] {
        for (const double unit : {0, 1280})
            for (const Vec2 point : {Vec2{260, 300}, Vec2{620, 420}, Vec2{980, 330}})
                battle().touchRole(place().layout->toScreen(point + Vec2{unit, 40}));
    };
    tapAll();
    tapAll();
    // The items need some time after the tap before they are counted.
    steps(40);
    EXPECT_EQ(place().collectResult["7001"].integer(), 5);
    EXPECT_EQ(place().collectResult["7002"].integer(), 1);
}

} // namespace
