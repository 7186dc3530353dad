#include "scene/battle/sdtbattle/chestchoice.h"
#include "scene/battle/sdtbattle/expbar.h"

#include "core/resources.h"
#include "data/cfgloader.h"
#include "rules/rewards.h"

#include <gtest/gtest.h>

TEST(Results, experienceFillsOneLevelAfterTheOther)
{
    useShippedResources();
    const double second = getExpByLevel(2, true), third = getExpByLevel(3, true), fourth = getExpByLevel(4, true);
    const auto steps = expSteps(second - 1, third - second + 2, true); // from the end of the first to the start of the third
    ASSERT_EQ(steps.size(), 3u);
    EXPECT_EQ(steps[0].to, steps[0].span);
    EXPECT_EQ(steps[1].from, 0);
    EXPECT_EQ(steps[1].to, third - second);
    EXPECT_EQ(steps[2].to, 1);
    EXPECT_EQ(steps[2].span, fourth - third);
    const auto last = expSteps(1e12, 5, true); // nothing follows the last level: full, and no division by nothing
    ASSERT_EQ(last.size(), 1u);
    EXPECT_EQ(last[0].span, 0);
    EXPECT_EQ(last[0].level, cfg("commondata", "MaxLevel")["value"].integer()) << "monsters go on above it";
}

TEST(Results, chestsAreFreeForStarsAndThenCostMoreAndMore)
{
    useShippedResources();
    ChestChoice choice(2);
    EXPECT_EQ(choice.cost(), 0);
    EXPECT_EQ(choice.reveal(3, true), 0); // whichever opens first holds the first prize
    EXPECT_EQ(choice.reveal(0, true), 1);
    EXPECT_EQ(choice.freeLeft(), 0);
    const double first = choice.cost();
    EXPECT_GT(first, 0);
    choice.reveal(1, true);
    EXPECT_GT(choice.cost(), first);
    EXPECT_FALSE(choice.open(2));
}
