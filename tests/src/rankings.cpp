#include "tests/src/gametest.h"

#include "common/screens.h"
#include "engine/label.h"
#include "engine/scroll.h"
#include "progress/vip.h"
#include "scene/rank/rankscene.h"

struct Rankings : GameTest {
    Rankings()
    {
        signIn();
        changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 30)["exp"].number()); });
        gVip.refresh();
        screens::push("rankScene");
        until([this] { return row() != nullptr; });
        steps(30); // until the screen has faded in
    }
    Node* row() const
    {
        Node* page = find("pos");
        Node* list = page ? page->findDeep("listview") : nullptr;
        for (Node* one : list && list->visibleInTree() ? static_cast<ListView*>(list)->items() : std::vector<Node*>())
            if (one->tag() == 1)
                return one->find("bai");
        return nullptr;
    }
};

TEST_F(Rankings, ABowIsRewardedAndCountedOnce)
{
    ASSERT_TRUE(row());
    const double gold = gPLAYER.getGold();
    tap(*row());
    ASSERT_TRUE(until([this] { return find("item1") != nullptr; }));
    tap(*find("item1")->findDeep("button"));
    ASSERT_TRUE(until([] { return rankScene::bowRecord()["MoBaiList"].size() == 1; }));
    steps(30);
    EXPECT_EQ(gPLAYER.getGold(), gold + 50000);
    EXPECT_EQ(rankScene::bowsLeft(), static_cast<int>(player().vip("woshiptime")) - 1);
    EXPECT_EQ(static_cast<Label*>(find("bg")->find("num"))->text(), std::to_string(rankScene::bowsLeft()));
}
