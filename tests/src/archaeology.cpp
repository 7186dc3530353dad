#include "tests/src/world.h"

#include "engine/label.h"
#include "rules/commands.h"
#include "scene/archaeology/ground.h"

struct DigSite : World {
    DigSite()
    {
        signIn();
        change([](server::Player& player) { player.addExp(player.tables("roleLevel", 40)["exp"].number()); });
        screens::push("digScene", 1);
        until([this] { return find("dig") != nullptr; });
        steps(30);
        answered();
    }
    void answered() // until then nothing can be tapped
    {
        ASSERT_TRUE(until([] { return gNet.waiting() == 0 && !gNet.isLock(); }));
        steps(5);
    }
};

TEST_F(DigSite, aDigIsCountedWhenItIsDoneAndNotTwiceForTwoTaps)
{
    const auto spades = ground::record()["Count"].integer();
    tap(*find("dig"));
    tap(*find("dig"));
    ASSERT_TRUE(until([this] { return find("gains")->visible(); }));
    EXPECT_EQ(ground::record()["Count"].integer(), spades - 1);
    EXPECT_EQ(player().buff()["KaoGu"]["Count"].integer(), spades - 1);
    EXPECT_EQ(static_cast<Label*>(find("step")->find("num"))->text(), "1/10");
}

TEST_F(DigSite, aDigCountsAlsoForWhoLeavesBeforeItIsDone)
{
    const auto spades = ground::record()["Count"].integer();
    tap(*find("dig"));
    answered();
    tap(*find("back"));
    ASSERT_TRUE(until([] { return director().top()->name() != "digScene"; }));
    EXPECT_EQ(ground::record()["Count"].integer(), spades - 1);
}

TEST_F(DigSite, whoWasMetCanBeOpenedAndIsGoneThen)
{
    change([](server::Player& player) {
        player.buff()["KaoGu"].set("QiYu", Value::record({{"9", Value::record({{"id", 11}, {"time", player.clock.now() - 3600}, {"Die", 0}, {"ChongZhiCount", 0},
            {"BuyCount", Value::list({0, 0, 0})}})}}));
    });
    gNet.SendPack(Value::record({{"cmd", CLI_QIYU_CHECK}}));
    answered();
    tap(*find("event_1"));
    steps(30);
    tap(*find("ok"));
    ASSERT_TRUE(until([] { return ground::meetings().empty(); }));
    EXPECT_TRUE(until([this] { return find("dlg") == nullptr; })) << "the box closes with the last one";
}

TEST_F(DigSite, aFullChestIsOpenedBeforeTheNextDig)
{
    change([](server::Player& player) { player.buff()["KaoGu"].set("SurpriseCount", 10); });
    ground::record().set("SurpriseCount", 10);
    const auto spades = ground::record()["Count"].integer();
    tap(*find("dig"));
    answered();
    EXPECT_EQ(player().buff()["KaoGu"]["LastSurpriseId"].integer(), 1);
    EXPECT_EQ(player().buff()["KaoGu"]["Count"].integer(), spades);
}

TEST_F(DigSite, digsGrowBackAlikeAfterAPurchaseThatAllowsMore)
{
    gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", cfg("shangpin").keysById()[0]}}));
    answered();
    const Value number = player().account["orders"].keysById()[0];
    gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI}, {"intradeno", number}}));
    answered();
    ASSERT_GT(gPLAYER.getVipValue()["ID"].integer(), 0);
    for (int times = 0; times < 3; ++times) {
        clock.advance(1201);
        steps(60);
        player().growBack();
        EXPECT_EQ(ground::record()["Count"].integer(), player().buff()["KaoGu"]["Count"].integer());
    }
}
