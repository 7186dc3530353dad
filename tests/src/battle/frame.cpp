#include "tests/src/battle/arena.h"

namespace {

struct Frame : Arena {};

TEST_F(Frame, clockEndsTheFightInItsLastSecond)
{
    battle().setState(GAME_STATE::FIGHT);
    steps(300);
    EXPECT_EQ(battle().getState(), GAME_STATE::FIGHT) << "a clock that was never set";
    battle().battleTime = 5;
    battle().lockbattletime = true;
    steps(150);
    EXPECT_EQ(battle().battleTime, 5);
    battle().lockbattletime = false;
    steps(119);
    EXPECT_EQ(battle().getState(), GAME_STATE::FIGHT);
    steps(3);
    EXPECT_EQ(battle().getState(), GAME_STATE::LOSE);
}

} // namespace
