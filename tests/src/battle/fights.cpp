/*
 * Runs the same fight of four against four several times and compares the health and positions of
 * the fighters left in the team lists. Each run makes a new battle and then reseeds
 * `battle::random`, so seed 7 must repeat exactly, while seed 8 shows that chance affects the
 * result at all. The last run turns pictures on: a random draw made only for drawing would shift
 * later draws and fail here.
 */
#include "tests/src/battle/battletest.h"

namespace {

struct Fights : BattleTest {
    // Lets two teams fight for this time, and returns the health and position of each fighter as text.
    std::string outcome(std::uint64_t seed, double seconds)
    {
        begin(make<BattleBase>(map, "", type));
        battle::random.reseed(seed);
        for (int i = 0; i < 4; ++i) {
            addFighter(RED, 31004 + 3 * i, {480 - 80.0 * i, 300 + 40.0 * i}, 10001);
            addFighter(BLUE, 31005 + 3 * i, {900 + 80.0 * i, 300 + 40.0 * i}, 10001);
        }
        battle().mainRole = battle().redTeamList.front();
        battle().setState(GAME_STATE::FIGHT);
        battle().activeTeam(RED);
        battle().activeTeam(BLUE);
        steps(static_cast<int>(seconds / stepTime));
        std::string result;
        for (const int team : {RED, BLUE})
            for (const Ref<roleBase>& fighter : battle().getTeamList(team))
                result += format("%d: %.3f at %.3f, ", fighter->id, fighter->hp, fighter->x());
        return result;
    }
};

TEST_F(Fights, HaveTheSameResultWithAndWithoutPictures)
{
    const std::string withoutPictures = outcome(7, 20);
    EXPECT_EQ(outcome(7, 20), withoutPictures);
    EXPECT_NE(outcome(8, 20), withoutPictures);
    battle::pictures = true;
    EXPECT_EQ(outcome(7, 20), withoutPictures);
}

} // namespace
