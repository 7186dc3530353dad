/*
 * Tests the growth screen as a frame around its pages: the list of heroes, the change between
 * pages, the power, and what happens when touches, server messages and a second screen overlap.
 * The fixture gives the player a strong and a weak hero and 20 potions, and its helpers choose
 * heroes, hold buttons and read the panel. The static hero() reads the client's data, while
 * player().hero() reads the server's, and comparing the two shows whether both sides still agree.
 * Many tests act within the few steps in which a page is leaving or a bar is filling, so their
 * step counts are part of what they check.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "rules/commands.h"
#include "rules/enchanting.h"
#include "rules/rewards.h"
#include "scene/rolegrow/attriinfo.h"
#include "scene/rolegrow/enchantrules.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "tools/formulatools.h"

#include "engine/scroll.h"

namespace {

constexpr int strongHero = 31001, weakHero = 31004, potion = 1311001;

// In the list the main role comes first, then strongHero, then weakHero. The tests rely on this
// order when they name Item_1 to Item_3.
struct GrowthScreen : GameTest {
    GrowthScreen()
    {
        setUpGame();
        signIn();
        // Both heroes are needed at very different levels: one gets a huge amount of experience,
        // the other none, so that a change of hero is also a change of level.
        changeRole([&](server::Player& player) {
            player.addExp(player.tables("roleLevel", 40)["exp"].number());
            player.addHeroExp(player.addHero(strongHero)["uid"].view(), 1e9);
            player.addHero(weakHero);
            player.give(potion, 20);
        });
    }
    // Gives a missing value if the client has no such hero. The result shares the client's data,
    // so set() on it changes the hero there.
    static Value hero(int id) { return sMercenaryData.getItemByMember("id", id); }
    // An id of 0 opens the screen for the main role, for which no uid is passed.
    void open(int id, int function)
    {
        screens::push("roleGrowScene", Value::record({{"uid", id ? hero(id)["uid"] : Value()}, {"panel", function}}));
        steps(30);
    }
    // Finds the panel of the screen on top, so after a second screen has been opened this is the
    // panel of that one. The cast throws if the tree of nodes has changed.
    static roleGrowMainUI& panel()
    {
        return dynamic_cast<roleGrowMainUI&>(*visibleNode("PanelRoleBaseInfo")->parent()->parent()->parent());
    }
    // The screen shows whole numbers, and the power is rounded down and not to the nearest number.
    static std::string powerText(double power) { return Value(std::floor(power)).toText(); }
    void choose(int place) // selects the hero at this index of the list
    {
        ASSERT_TRUE(tapOn(format("Item_%d", place + 1)));
        steps(15); // waits until the hero's figure has appeared
    }
    // Holds the button for the given number of steps. The used potions are sent after the release,
    // so the steps before until() are needed for the request to enter the queue.
    void press(std::string_view name, int forSteps)
    {
        const Vec2 place = child(*visibleNode(name), "Panel_touch").centreInScreenSpace();
        director().sendPointer(engine::Director::Pointer::Down, place);
        steps(forSteps);
        director().sendPointer(engine::Director::Pointer::Up, place);
        steps(2);
        until([] { return gNet.queuedRequests() == 0; });
        steps(3);
    }
};

TEST_F(GrowthScreen, PotionsCountAtOnceAndAreReturnedWhenRefused)
{
    open(weakHero, RoleGrowTypeEnum::UP_GRADE);
    // A touch of 2 steps uses exactly one potion: the hero gets 100 experience, and 19 of the 20
    // potions are left.
    press("Prop_2", 2);
    EXPECT_EQ(hero(weakHero)["Exp"].number(), 100);
    EXPECT_EQ(player().amountOf(potion), 19);
    press("Prop_2", 100); // the longer the touch, the faster potions are used
    EXPECT_GT(hero(weakHero)["Lev"].integer(), 1);
    // The long touch must have used more than 5 of the 19 potions, so holding the button really
    // repeats the use.
    EXPECT_LT(player().amountOf(potion), 14);
    // The client counts the potions by itself during the touch. Its result must be the one that
    // the server has calculated.
    EXPECT_EQ(player().hero(hero(weakHero)["uid"])["Exp"].number(), hero(weakHero)["Exp"].number());

    const double exp = hero(weakHero)["Exp"].number(), left = player().amountOf(potion);
    const auto level = hero(weakHero)["Lev"].integer();
    player().tryPay(potion, left); // removes the potions only on the server
    // The client adds the experience at once, because it still believes that it has potions. The
    // server refuses, and the client must go back to the old experience and level.
    press("Prop_2", 2);
    EXPECT_TRUE(isTextShown("升级失败"));
    EXPECT_EQ(hero(weakHero)["Exp"].number(), exp);
    EXPECT_EQ(hero(weakHero)["Lev"].integer(), level);
}

TEST_F(GrowthScreen, LevelsFromAnotherScreenAreShownAtOnce)
{
    open(weakHero, RoleGrowTypeEnum::UP_GRADE);
    // Covers the screen, so that the new levels and the new hero arrive while it is not on top.
    sceneFun.pushScene(make<baseScene>());
    steps(5);
    changeRole([](server::Player& role) {
        role.addHeroExp(hero(weakHero)["uid"].view(), 50'000);
        role.addHero(31005);
    });
    const Value level = hero(weakHero)["Lev"];
    ASSERT_GT(level.integer(), 5);
    sceneFun.popScene();
    steps(3);
    EXPECT_EQ(child<Label>(*visibleNode("Panel_exp_label"), "TextLevel").text(), level.toText());
    // The fourth place: the main role, the two heroes of the fixture, and the one that has just
    // been added.
    EXPECT_TRUE(visibleNode("Item_4")) << "the new hero must be in the list";
}

TEST_F(GrowthScreen, EscapeEndsTheUseOfPotionsBeforeItClosesTheScreen)
{
    open(weakHero, RoleGrowTypeEnum::UP_GRADE);
    const Vec2 place = child(*visibleNode("Prop_2"), "Panel_touch").centreInScreenSpace();
    director().sendPointer(engine::Director::Pointer::Down, place);
    // The finger stays down until the end of the test, so Escape is the one thing that can make
    // the client send the used potions.
    steps(60);
    for (const bool pressed : {true, false})
        director().sendKey(Key::Escape, pressed);
    steps(30);
    EXPECT_LT(player().amountOf(potion), 20) << "the server must have received the used potions";
    EXPECT_EQ(player().hero(hero(weakHero)["uid"]), hero(weakHero));
}

TEST_F(GrowthScreen, ATouchOnTheLeavingPageCostsTheNextHeroNothing)
{
    constexpr int essence = 1000;
    // The main role must be able to pay. Otherwise the unchanged essence at the end would prove
    // nothing.
    changeRole([](server::Player& player) {
        player.give(server::Essence, essence);
        player.give(server::Gold, 1e6);
    });
    open(strongHero, RoleGrowTypeEnum::SKILL);
    // The place is noted before another hero is chosen, because the button moves away with its
    // page.
    const Vec2 button = visibleNode("ButtonUplevel")->centreInScreenSpace();
    ASSERT_TRUE(tapOn("Item_1"));
    // After two steps the old page is still leaving. The touch begins on it and ends when the main
    // role's page has arrived, and neither of them may take it as an order.
    steps(2);
    director().sendPointer(engine::Director::Pointer::Down, button);
    steps(20);
    director().sendPointer(engine::Director::Pointer::Up, button);
    steps(5);
    ASSERT_TRUE(panel().role().isMain());
    EXPECT_EQ(player().amountOf(server::Essence), essence);
}

TEST_F(GrowthScreen, OnlyTheBondThatIsShownIsActivated)
{
    const Value bonds = cfg("rolelist", gPLAYER.getRoleID())["passiveSkills"];
    // Adds the heroes that the first two bonds ask for, so that both could be activated. An
    // unchanged role then shows that the tap was ignored, and not that a hero was missing.
    changeRole([&](server::Player& player) {
        for (int bond = 0; bond < 2; ++bond)
            for (const Value& id : cfg("talent", bonds[bond])["studyHero"].items())
                if (hero(static_cast<int>(id.integer())).missing())
                    player.addHero(id.integer());
        player.give(server::Gold, 1e6);
    });
    open(0, RoleGrowTypeEnum::PASSIVE_SKILL);
    const Node& button = *visibleNode("ButtonUnlock");
    // Chooses the second bond, and taps the button before this bond has appeared.
    tapRepeatedly(child<engine::ListView>(*button.parent(), "ListView").item(1)->centreInScreenSpace(), 1, 1);
    // The second bond is chosen but has not appeared yet. A tap now must activate neither the old
    // bond nor the new one.
    tap(button);
    EXPECT_TRUE(player().role()["StudiedPassiveSkill"].empty());
    steps(15);
    tap(button);
    EXPECT_TRUE(player().role()["StudiedPassiveSkill"].has(bonds[1].toText()));
}

// A tap on a potion that the player does not have opens a box with its sources. This must not happen while the finger
// that has used the last potion is still down.
TEST_F(GrowthScreen, TheSourcesOfAPotionAreShownAtTheNextTap)
{
    // Leaves one of the 20 potions, so the long touch below uses the last one and then goes on
    // without any.
    changeRole([](server::Player& player) { player.tryPay(potion, 19); });
    open(weakHero, RoleGrowTypeEnum::UP_GRADE);
    press("Prop_2", 100);
    EXPECT_EQ(player().amountOf(potion), 0);
    EXPECT_FALSE(visibleNode("PanelBaseInfo"));
    press("Prop_2", 2);
    EXPECT_TRUE(visibleNode("PanelBaseInfo"));
}

TEST_F(GrowthScreen, AHerosOwnSuitComesFirstAmongEqualOnes)
{
    // The hero wears two rings of the same set.
    const GrowRole role{
        Value::record({{"id", strongHero}, {"FuMo", Value::list({0, 15240101, 15240101, 0, 0, 0, 0, 0})}})};
    const auto packages = enchanting::suitPackages(role);
    ASSERT_GE(packages.size(), 2u);
    EXPECT_EQ(packages[0].name, cfg("Roleexclusive", strongHero)["packagename"].text());
    EXPECT_EQ(packages[1].completeSuits, 1);
}

TEST_F(GrowthScreen, ANewLevelCountsAlsoIfThePageIsLeftWhileTheBarFills)
{
    open(weakHero, RoleGrowTypeEnum::UP_GRADE);
    // Leaves the hero 90 experience short of level 2. One potion gives 100, so a single short
    // touch brings the new level.
    changeRole([](server::Player& player) { player.addHeroExp(hero(weakHero)["uid"].view(), getExpByLevel(2, true) - 90); });
    press("Prop_2", 2);
    // Leaves the page while its bar is still filling. The power must not depend on the end of that
    // animation.
    ASSERT_TRUE(tapOn("ButtonSkill"));
    steps(15);
    ASSERT_GT(hero(weakHero)["Lev"].integer(), 1);
    // The panel keeps its own number for the power. It must equal a fresh calculation that
    // includes the new level.
    EXPECT_EQ(panel().newForce(), attributesWith(panel().role()).getForceValue());
}

TEST_F(GrowthScreen, ThePowerBeforeAndAfterAPromotionIsShown)
{
    constexpr int promotionStone = 101;
    changeRole([](server::Player& player) {
        player.give(promotionStone, 100);
        player.give(server::Gold, 1e6);
    });
    open(0, RoleGrowTypeEnum::UP_STAGE);
    const double before = panel().newForce();
    // Searches below the page and not the whole screen, so that the button is surely the one of
    // this page.
    tap(*panel().page()->findDeep("ButtonUpStar"));
    ASSERT_TRUE(until([] { return visibleNode("Text_fight_point2"); }));
    // The box shows both numbers. The old one was read before the tap, since the panel has already
    // moved on to the new power.
    EXPECT_GT(panel().newForce(), before);
    EXPECT_EQ(labelText(*visibleNode("Text_fight_point1")), powerText(before));
    EXPECT_EQ(labelText(*visibleNode("Text_fight_point2")), powerText(panel().newForce()));
}

TEST_F(GrowthScreen, TheNextChosenHeroShowsNoNewLevel)
{
    open(weakHero, RoleGrowTypeEnum::UP_GRADE);
    ASSERT_TRUE(tapOn("ButtonSkill"));
    steps(15);
    // Moves from a hero of level 1 to one with a much higher level. The page must not take this
    // difference for a level gained.
    choose(1);
    ASSERT_EQ(panel().role().data["id"].integer(), strongHero);
    // Checks after each step, because the effect could come and go between two checks. The counter
    // hides the method step(), hence this->step().
    for (int step = 0; step < 60; ++step, this->step())
        ASSERT_FALSE(visibleNode("ui_0270")) << "the effect of a new level must not appear";
}

TEST_F(GrowthScreen, ShowsChangesWhenTheRoleIsLoadedAgain)
{
    open(weakHero, 0);
    const double before = panel().newForce();
    // Changes the server's data without a message, so the client learns of the new level only by
    // loading the user again.
    player().hero(hero(weakHero)["uid"]).set("Lev", 37);
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    ASSERT_TRUE(until([] { return hero(weakHero)["Lev"].integer() == 37 && gNet.queuedRequests() == 0; }));
    steps(2);
    EXPECT_TRUE(isTextShown("Lv.37"));
    EXPECT_GT(panel().newForce(), before);
}

// Links on other screens can open a second growth screen, which shows another role.
TEST_F(GrowthScreen, ABreakthroughIsForTheShownHeroAfterASecondGrowthScreen)
{
    constexpr int silver = 2, golden = 3, breakthroughStone = 70;
    changeRole([](server::Player& player) {
        player.give(server::Gold, 1e7);
        player.give(breakthroughStone, 1e5);
    });
    open(strongHero, 0);
    // The second screen shows the main role. When it closes, the first screen must work for
    // strongHero again and not for the role that was shown last.
    open(0, 0);
    sceneFun.popScene();
    steps(30);
    ASSERT_TRUE(tapOn("Button_break"));
    steps(30);
    ASSERT_TRUE(visibleNode("Panel_break"));
    // Read before the breakthrough, in order to compare the promise with the power that the hero
    // really gets.
    const std::string promisedPower = labelText(*visibleNode("after_zhanli"));
    const Vec2 button = child(*visibleNode("Panel_break"), "Button_break").centreInScreenSpace();
    director().sendPointer(engine::Director::Pointer::Down, button);
    director().sendPointer(engine::Director::Pointer::Up, button);
    EXPECT_TRUE(until([] { return hero(strongHero)["Rarity"].integer() == golden; }, 3));
    EXPECT_EQ(promisedPower, powerText(attributesWith({hero(strongHero)}).getForceValue()));
    // The main role must keep its rarity, which shows that the request named the right role.
    EXPECT_EQ(player().role()["Rarity"].integer(), silver);
}

TEST_F(GrowthScreen, TheBoxForABreakthroughClosesIfASecondGrowthScreenHasDoneIt)
{
    constexpr int golden = 3;
    changeRole([](server::Player& player) { player.addExp(player.tables("roleLevel", 40)["exp"].number()); });
    open(strongHero, 0);
    ASSERT_TRUE(tapOn("Button_break"));
    steps(30);
    ASSERT_TRUE(visibleNode("Panel_break"));
    open(strongHero, 0);
    // Stands for a breakthrough on the second screen: it changes the client's hero while the box
    // of the first screen is covered.
    hero(strongHero).set("Rarity", golden);
    sceneFun.popScene();
    steps(30);
    EXPECT_FALSE(visibleNode("Panel_break"));
}

TEST_F(GrowthScreen, TheBoxForEnchantingShowsThePieceThatASecondGrowthScreenHasPutOn)
{
    constexpr int necklaceSlot = 1;
    // Finds two different necklaces that this hero can wear. The test takes them from the tables,
    // so it does not depend on particular ids.
    std::vector<Value> necklaces;
    for (const Value& row : cfg("object").items())
        if (row["porp_place"].integer() == ENCHANT_POS_TYPE[0] && row["Enchantlevel"].integer() == 1
            && enchanting::canWear(cfg("rolelist", strongHero), row, ENCHANT_POS_TYPE[0]))
            necklaces.push_back(row);
    ASSERT_GE(necklaces.size(), 2u);
    changeRole([&](server::Player& player) {
        player.addExp(player.tables("roleLevel", 80)["exp"].number());
        player.give(necklaces[1]["id"], 1);
        // The first necklace is worn and the second is in the bag. This is written directly into
        // the server's data, so the client has to load the user before it can show it.
        player.hero(hero(strongHero)["uid"])["FuMo"].set(0, necklaces[0]["id"]);
    });
    gNet.SendPack(Value::record({{"cmd", CLI_LOAD_USER}}));
    ASSERT_TRUE(until([&] { return hero(strongHero)["FuMo"][0] == necklaces[0]["id"] && gNet.queuedRequests() == 0; }));
    open(strongHero, RoleGrowTypeEnum::FUMO);
    // The nodes of the places count from 1 and the list FuMo counts from 0, so necklaceSlot is
    // index 0 there.
    ASSERT_TRUE(tapOn(std::to_string(necklaceSlot)));
    steps(30);
    ASSERT_TRUE(isTextShown(necklaces[0]["name"].text()));
    open(strongHero, RoleGrowTypeEnum::FUMO);
    // Changes the necklace while the second screen is on top. The box on the first screen still
    // has the old piece and must notice the new one on its return.
    gNet.SendPack(Value::record({{"cmd", CLI_FUMO_INSTALL}, {"uid", hero(strongHero)["uid"]},
        {"pos", Value::list({necklaces[1]["id"], 0, 0, 0, 0, 0, 0, 0})}, {"tempData", hero(strongHero)}}));
    ASSERT_TRUE(until([&] { return hero(strongHero)["FuMo"][0] == necklaces[1]["id"]; }));
    sceneFun.popScene();
    steps(30);
    EXPECT_TRUE(isTextShown(necklaces[1]["name"].text()));
}

TEST_F(GrowthScreen, TheHeroChosenLastAppearsAndRedPointsFollowTheBag)
{
    // A missing button or a missing mark counts as not marked, so the checks for a visible mark
    // also prove that the button is there.
    const auto isMarked = [] {
        const Node* mark = visibleNode("ButtonUpLevel") ? visibleNode("ButtonUpLevel")->find("Image_red_point")
                                                        : nullptr;
        return mark && mark->visible();
    };
    open(0, RoleGrowTypeEnum::SKILL);
    ASSERT_TRUE(tapOn("Item_2"));
    steps(2);
    EXPECT_TRUE(panel().role().isMain()) << "the main role is still leaving";
    // A second choice comes while the main role is still leaving for the first one. The last
    // choice must win, without a stop at the hero in between.
    ASSERT_TRUE(tapOn("Item_3"));
    steps(15);
    ASSERT_EQ(panel().role().data["id"].integer(), weakHero);
    EXPECT_TRUE(isMarked());
    changeRole([](server::Player& player) { player.tryPay(potion, 20); });
    steps(10);
    EXPECT_FALSE(isMarked());
    // One potion is enough for the mark to come back, without a new choice of the hero or the
    // page.
    changeRole([](server::Player& player) { player.give(potion, 1); });
    steps(10);
    EXPECT_TRUE(isMarked());
}

TEST_F(GrowthScreen, ATapOnTheRoleShowsAndHidesTheAttributes)
{
    const auto attributes = [] { return dynamic_cast<attriInfo*>(panel().page()) != nullptr; };
    const auto tap = [this](const char* name) {
        EXPECT_TRUE(tapOn(name));
        steps(15);
    };
    open(0, 0);
    EXPECT_TRUE(attributes());
    tap("ButtonSkill");
    EXPECT_FALSE(attributes());
    // Keeps the address of the page, so the comparisons below show that the same page comes back
    // and not a new one of the same kind.
    const GrowPage* skills = panel().page();
    tap("TujianRoleIcon");
    EXPECT_TRUE(attributes());
    tap("TujianRoleIcon");
    EXPECT_EQ(panel().page(), skills);
    tap("TujianRoleIcon");
    // Choosing a hero while the attributes are shown also ends them and returns to the page from
    // before.
    choose(1);
    EXPECT_EQ(panel().page(), skills) << "the same page, now for the chosen hero";
    tap("ButtonUpLevel");
    // The main role has no page for levels and potions, so it cannot keep the function that was
    // open for the hero.
    choose(0);
    EXPECT_TRUE(visibleNode("ButtonChangeClothes"));
    EXPECT_FALSE(visibleNode("ButtonUpLevel"));
    EXPECT_FALSE(attributes()) << "the main role shows its first function instead";
}

} // namespace
