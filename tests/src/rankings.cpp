#include "tests/src/gametest.h"

#include "common/screens.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "progress/vip.h"
#include "rules/rewards.h"
#include "scene/rank/rankscene.h"

struct Rankings : GameTest {
    Rankings()
    {
        signIn();
        // Players can bow from the level that unlocks the rankings.
        changeRole([](server::Player& player) {
            player.addExp(getExpByLevel(unlockLevel(OPEN_SYSTEM_LEVEL_TYPE::RANK_LIST)));
        });
        gVip.refresh();
        screens::push("rankScene");
        until([this] { return firstBowButton() != nullptr; });
        steps(30); // waits until the screen has faded in
    }
    // Returns the button with which the player bows to the first player of the ranking (a sign of respect), or null if
    // the ranking is not visible.
    Node* firstBowButton() const
    {
        Node* page = find("pos");
        Node* list = page ? page->findDeep("listview") : nullptr;
        for (Node* entry : list && list->visibleInTree() ? static_cast<ListView*>(list)->items() : std::vector<Node*>())
            if (entry->tag() == 1)
                return entry->find("bai");
        return nullptr;
    }
};

TEST_F(Rankings, ABowIsRewardedAndCountedOnce)
{
    ASSERT_TRUE(firstBowButton());
    const double gold = gPLAYER.getGold();
    tap(*firstBowButton());
    ASSERT_TRUE(until([] { return find("item1") != nullptr; }));
    tap(*find("item1")->findDeep("button"));
    ASSERT_TRUE(until([] { return rankScene::bowRecord()["MoBaiList"].size() == 1; }));
    steps(30);
    EXPECT_EQ(gPLAYER.getGold(), gold + 50000);
    EXPECT_EQ(rankScene::bowsLeft(), static_cast<int>(player().vip("woshiptime")) - 1);
    EXPECT_EQ(static_cast<Label*>(find("bg")->find("num"))->text(), std::to_string(rankScene::bowsLeft()));
}

TEST_F(Rankings, AChosenRankingBeginsAtItsTop)
{
    static_cast<ListView*>(find("pos")->findDeep("listview"))->jumpTo(0, 100);
    steps(5);
    EXPECT_FALSE(firstBowButton());
    const auto tabs = static_cast<ListView*>(find("bg")->find("listview"))->items();
    tap(*tabs[1]);
    tap(*tabs[0]);
    EXPECT_TRUE(firstBowButton());
}

TEST_F(Rankings, TheRedDotAppearsAboveTheReputationThatARewardNeeds)
{
    const Value claims = rankScene::bowRecord();
    claims.set("MeiRiMoBai", 1);
    claims.set("MeiRiShengWang", 1);
    claims.set("LeiJiShengWang", Value::record({{"1", 1}}));
    gROLEDATA["RoleData"].set("ShengWang", 20000);
    EXPECT_FALSE(showsReputationDot({}));
    gROLEDATA["RoleData"].set("ShengWang", 20001);
    EXPECT_TRUE(showsReputationDot({}));
}
