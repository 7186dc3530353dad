/*
 * Tests the screen of the old gods with a rich level 50 player. openWithGod() writes the same god
 * into the server's and the client's data, opens the screen and waits for its list, so the tests
 * can look up nodes by name straight away. They then tap, press or give items, and compare what
 * the page shows with what the player owns or pays. Changes made through changeRole() while the
 * page is open check that it notices new items.
 */
#include "tests/src/gametest.h"

#include "engine/label.h"

struct OldGodScreen : GameTest {
    OldGodScreen()
    {
        signIn();
        changeRole([](server::Player& player) {
            player.addExp(player.tables("roleLevel", 50)["exp"].number());
            for (const int item : {48, 160, 173})
                player.give(item, 1e6);
        });
    }
    void openWithGod(int star, int stage)
    {
        const Value god = Value::record(
            {{"star", star}, {"stage", stage}, {"jewel", Value::list({1, 1, 1, 1, 1, 1})}});
        const Value gods = Value::record({{"1", god}});
        // The server and the client each need the god, because the page reads one side and the
        // requests are decided by the other. The clone keeps them separate, so that a change on
        // one side cannot show up on the other by itself.
        player().role().set("GuShen", gods);
        gROLEDATA["RoleData"].set("GuShen", gods.clone());
        screens::push("gushen");
        ASSERT_TRUE(until([] { return find("godlist") != nullptr; }));
        steps(20);
    }
    bool isPartVisible(std::string_view node, std::string_view part) const { return find(node)->findDeep(part)->visible(); }
};

TEST_F(OldGodScreen, ANewStarOpensGemsAndGodsThatCanGrowAreMarked)
{
    openWithGod(2, 10);
    EXPECT_TRUE(isPartVisible("god_1", "Image_red")) << "the player can pay this god's next star";
    EXPECT_FALSE(isPartVisible("god_4", "Image_red"));
    EXPECT_TRUE(isPartVisible("gem_4", "lock"));
    tap(*find("advance"));
    tap(*find("Button_sure"));
    // Only the first unlocked gem is waited for. By then the same answer must also have opened
    // gem_5 and left gem_6 locked.
    ASSERT_TRUE(until([this] { return !isPartVisible("gem_4", "lock"); }));
    EXPECT_FALSE(isPartVisible("gem_5", "lock"));
    EXPECT_TRUE(isPartVisible("gem_6", "lock"));
}

TEST_F(OldGodScreen, ItemsThatArriveWhileThePageIsOpenCanBeUsed)
{
    constexpr int feather = 174;
    openWithGod(0, 3);
    tap(*find("god_4"));
    // Looks the node up at each call, so that the check still works if the page has rebuilt its
    // nodes in between.
    const auto isMarked = [] { return find("wake")->findDeep("red")->visible(); };
    EXPECT_FALSE(isMarked());
    changeRole([](server::Player& player) { player.give(feather, cfg("godmain", 4)["Itemnumber"].number()); });
    EXPECT_TRUE(until(isMarked, 1));
}

TEST_F(OldGodScreen, ARuneShowsItsBonusWhileItIsPressed)
{
    openWithGod(0, 3);
    const auto nextBonus = [] { return dynamic_cast<Label&>(*find("runes_next")).text(); };
    const std::string unpressed = nextBonus();
    // The press and the release are sent separately, with a step after each, because the text must
    // differ only while the finger is down.
    director().sendPointer(Director::Pointer::Down, find("rune_1")->centreInScreenSpace());
    step();
    EXPECT_NE(nextBonus(), unpressed);
    director().sendPointer(Director::Pointer::Up, find("rune_1")->centreInScreenSpace());
    step();
    EXPECT_EQ(nextBonus(), unpressed);
}

TEST_F(OldGodScreen, GemsFromAnotherScreenCountInTheBoxAboutAGem)
{
    constexpr int gem = 1250101;
    openWithGod(1, 0);
    tap(*find("gem_1"));
    const auto canUpgrade = [] { return dynamic_cast<Widget&>(*find("ButtonSure")).enabled(); };
    EXPECT_FALSE(canUpgrade());
    // Covers the page with the bag, so that the gems arrive while another screen is on top. The
    // page must have caught up once the bag is gone.
    screens::push("bagScene");
    steps(20);
    changeRole([](server::Player& player) { player.give(gem, 900); });
    director().pop();
    steps(20);
    EXPECT_TRUE(canUpgrade());
}

TEST_F(OldGodScreen, LightingAllRunesCostsWhatTheBoxShows)
{
    constexpr int highVip = 8;
    // The level is set on both sides, because this change is made directly and not through
    // changeRole().
    for (const Value& buff : {player().buff(), gROLEDATA["DataBuff"]})
        buff.ensureRecord("Vip").set("Lev", highVip);
    openWithGod(0, 3);
    const double before = player().amountOf(server::Gold);
    tap(*find("auto"));
    const std::string price = dynamic_cast<Label&>(*find("Text_xiaohao_1")).text();
    tap(*find("Button_sure"));
    // The god starts at stage 3 and must reach 10, so the price in the box has to cover the seven
    // stages in between.
    ASSERT_TRUE(until([this] { return player().role()["GuShen"]["1"]["stage"].integer() == 10; }));
    EXPECT_EQ(Value(before - player().amountOf(server::Gold)).toText(), price);
}
