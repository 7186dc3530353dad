#include "scene/battle/sdtbattle/chestchoice.h"
#include "scene/battle/sdtbattle/expbar.h"

#include "core/resources.h"
#include "data/cfgloader.h"
#include "rules/rewards.h"

#include <gtest/gtest.h>

TEST(Results, ExperienceFillsOneLevelAfterTheOther)
{
    useShippedResources();
    const double second = getExpByLevel(2, true), third = getExpByLevel(3, true), fourth = getExpByLevel(4, true);
    // The experience goes from the end of level 1 to the start of level 3.
    const auto steps = expSteps(second - 1, third - second + 2, true);
    ASSERT_EQ(steps.size(), 3u);
    EXPECT_EQ(steps[0].to, steps[0].span);
    EXPECT_EQ(steps[1].from, 0);
    EXPECT_EQ(steps[1].to, third - second);
    EXPECT_EQ(steps[2].to, 1);
    EXPECT_EQ(steps[2].span, fourth - third);
    // No level follows the last one. The experience bar must be full then, and nothing must be divided by zero.
    const auto last = expSteps(1e12, 5, true);
    ASSERT_EQ(last.size(), 1u);
    EXPECT_EQ(last[0].span, 0);
    EXPECT_EQ(last[0].level, cfg("commondata", "MaxLevel")["value"].integer())
        << "the table has more levels, but only for monsters";
}

TEST(Results, ChestsAreFreeForStarsAndThenCostMoreEachTime)
{
    useShippedResources();
    ChestChoice choice(2);
    EXPECT_EQ(choice.cost(), 0);
    EXPECT_EQ(choice.reveal(3, true), 0); // whichever chest is opened first, it contains the first reward
    EXPECT_EQ(choice.reveal(0, true), 1);
    EXPECT_EQ(choice.freePicksLeft(), 0);
    const double first = choice.cost();
    EXPECT_GT(first, 0);
    choice.reveal(1, true);
    EXPECT_GT(choice.cost(), first);
    EXPECT_FALSE(choice.open(2));
}
