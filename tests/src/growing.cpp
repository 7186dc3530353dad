/*
 * Tests how a role grows outside its glyphs: talents, outfits, the rebirth of heroes, and the
 * taking apart of gear and shards. The tests change the server's player, wait until the client has
 * followed, and then tap through the pages. Several of them cover a page with another scene, tab
 * or screen, change something meanwhile, and check what the page shows on its return. Others
 * change just one side's data, so that the server refuses what the client believes to be possible.
 * Requests need a few steps before they are sent, so settle() comes between a tap and the check of
 * its result.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/rolegrow/change_clothes_ui.h"
#include "scene/rolegrow/rebrith/rebirth_data_process.h"
#include "scene/rolegrow/rebrith/rebrith_main_ui.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/rolegrow/talent.h"

#include "base/json.h"
#include "rules/commands.h"

namespace {

// Unlike the fixture for glyphs, this one leaves the role at its starting level. A test calls
// grow() for the level that its pages need.
struct Growing : GameTest {
    Growing()
    {
        setUpGame();
        signIn();
    }
    // Adds the whole experience of the level to what the role has, and waits for exactly this
    // level. It is therefore meant for a new role and for one call in each test.
    void grow(int level)
    {
        player().addExp(player().tables("roleLevel", level)["exp"].number());
        gameServer->realm.saveChanges();
        ASSERT_TRUE(until([&] { return gPLAYER.getRoleLevel() == level; }));
        settle();
    }
    // The first steps let the taps become requests, and the last ones let the page show the
    // replies. The result of until() is not checked, so a timeout shows itself in the checks that
    // follow.
    void settle()
    {
        steps(3);
        until([] { return gNet.queuedRequests() == 0; });
        steps(2);
    }
    // Opens a page of the main role's growth screen, such as RoleGrowTypeEnum::TALENT, and waits until it no longer
    // moves.
    void open(int function)
    {
        screens::push("roleGrowScene", Value::record({{"panel", function}}));
        ASSERT_TRUE(until([] { return visibleNode("PanelRoleBaseInfo") != nullptr; }));
        steps(20);
    }
};

TEST_F(Growing, ATalentCanBeReadLearntAndForgotten)
{
    grow(20);
    open(RoleGrowTypeEnum::TALENT);
    // Reads the client's data anew at each call, for the first row of talents. An id of 0 means
    // that no talent of the row is learnt.
    const auto learntTalent = [] { return studiedTalent({gROLEDATA["RoleData"]}, 1); };
    EXPECT_FALSE(visibleNode("PanelInfo"));
    ASSERT_TRUE(tapOn("TalentIcon_2")); // a talent of the first row
    steps(12);
    ASSERT_TRUE(visibleNode("PanelInfo"));
    ASSERT_TRUE(tapOn("ButtonStudy"));
    settle();
    // The icons count from 1 and the list from 0, so TalentIcon_2 is the entry at index 1.
    EXPECT_EQ(learntTalent(), cfg("rolelist", 400)["talent1"][1]);
    steps(60); // waits until the effect has ended
    EXPECT_FALSE(visibleNode("PanelModel"));
    EXPECT_FALSE(visibleNode("PanelInfo"));

    // The first reset costs nothing. The box must still be confirmed before the talent is
    // forgotten.
    ASSERT_EQ(nextTalentReset(), TalentReset::Free);
    ASSERT_TRUE(tapOn("ButtonReset"));
    steps(15);
    ASSERT_TRUE(tapOn("Button_Sure"));
    settle();
    EXPECT_EQ(learntTalent().id(), 0);
    steps(60);
    EXPECT_FALSE(visibleNode("ButtonReset"));
    const double price = rule("resetTalentCost");
    // Checks both sides of the limit: one less than the price is too little, the exact price is
    // enough.
    gPLAYER.setKeJin(price - 1);
    EXPECT_EQ(nextTalentReset(), TalentReset::TooPoor);
    gPLAYER.setKeJin(price);
    EXPECT_EQ(nextTalentReset(), TalentReset::Paid);
    // With one bought reset, the daily limit is reached. This answer comes although the player
    // still has the price.
    gROLEDATA["DataBuff"]["Talent"].set("BuyCount", 1);
    EXPECT_EQ(nextTalentReset(), TalentReset::NoMoreToday);
}

TEST_F(Growing, ATalentListsItsBonuses)
{
    const auto lines = [](const char* row) { return talentBonuses(readJson(row, "")); };
    // The three lists belong together by index, and the list of rates may be shorter. The first
    // type has the value 0.04, which is a share and becomes 4%. The second has the rate 0.06,
    // which becomes 6%. The third has no rate and gives the plain number 25.
    EXPECT_EQ(lines(R"({"addAttriType": [110, 5, 101], "addAttriRate": [0, 0.06], "addAttri": [0.04, 0, 25]})"),
        (std::vector<std::string>{"增加 生命加成 4%", "增加 耐力 6%", "增加 攻击强度 25"}));
    // A talent that has just a description gives no lines, and the description is not repeated as
    // a bonus.
    EXPECT_TRUE(lines(R"({"des": "盾击的伤害提高15%。"})").empty());
}

TEST_F(Growing, AnOutfitCanBeTriedOnAndARefusedOneIsTakenOff)
{
    grow(40);
    open(RoleGrowTypeEnum::CHANGE_CLOTHES);
    // The cast to a reference throws if the panel no longer is two levels above PanelBase, so a
    // changed tree of nodes fails here and not in a later check.
    const auto& panel = dynamic_cast<roleGrowMainUI&>(*visibleNode("PanelBase")->parent()->parent());
    // Shares its content with the client's role, so the checks below see each new choice without
    // reading it again.
    const Value outfits = gROLEDATA["RoleData"]["HuanHua"];
    const double before = panel.newForce();
    ASSERT_TRUE(tapOn("Clothes_4"));
    steps(3);
    // The player does not own outfit 4. Trying it on changes the shown power, but the role still
    // wears outfit 1 and nothing is sent to the server.
    EXPECT_GT(panel.newForce(), before);
    EXPECT_EQ(outfits["Select"].integer(), 1);
    EXPECT_EQ(gNet.queuedRequests(), 0u);
    EXPECT_TRUE(visibleNode("Panel_buy"));
    // The reference keeps the old figure alive. A new figure can therefore not get the same
    // address and pass for the old one in the comparison below.
    const Ref<Node> figure = visibleNode("change_panel")->children().back();
    sceneFun.pushScene(make<baseScene>());
    steps(5);
    sceneFun.popScene();
    steps(15);
    EXPECT_EQ(visibleNode("change_panel")->children().back(), figure) << "the role must not put the outfit on again";
    EXPECT_GT(panel.newForce(), before) << "after a return, the power must still be that with the new outfit";

    // Rarity holds the time at which each outfit expires, in seconds, so 9e9 is far in the future.
    // The client now sends a request to wear the outfit, and the server refuses it.
    outfits["Rarity"].set("2", 9e9); // in the client's data, the player has this outfit, but not on the server
    ASSERT_TRUE(tapOn("Clothes_2"));
    settle();
    EXPECT_TRUE(isTextShown("操作失败"));
    EXPECT_TRUE(visibleNode("Text_worn")); // the first outfit is worn again
    EXPECT_EQ(outfits["Select"].integer(), 1);
    // After the refusal the power must be that of the worn outfit again, neither that of the
    // refused one nor that of the outfit tried on before.
    EXPECT_EQ(panel.newForce(), before);

    // Simulates that the server has changed the role's outfit.
    gNet.SendToThis(Value::record({{"cmd", CLI_HUANHUA_CHANGE}, {"pos", 3}, {"time", 9e9}}));
    settle();
    EXPECT_GT(panel.newForce(), before);
    ASSERT_TRUE(tapOn("Clothes_3"));
    settle();
    EXPECT_TRUE(visibleNode("Text_worn"));
    EXPECT_EQ(outfits["Select"].integer(), 3);
}

TEST_F(Growing, AnOutfitIsBoughtWithGold)
{
    player().give(server::Gold, 5'000'000);
    grow(40);
    open(RoleGrowTypeEnum::CHANGE_CLOTHES);
    const double gold = gPLAYER.getGold();
    // Both sides get the expired time. If the client alone had it, the server could still treat
    // the outfit as owned.
    for (const Value& role : {player().role(), gROLEDATA["RoleData"]})
        role["HuanHua"]["Rarity"].set("2", clock::wall() - 1); // the player had this outfit, but it has expired
    ASSERT_FALSE(ownsOutfit(2));
    ASSERT_TRUE(tapOn("Clothes_2"));
    steps(3);
    ASSERT_TRUE(tapOn("Button_buy"));
    settle();
    EXPECT_TRUE(ownsOutfit(2));
    EXPECT_FALSE(visibleNode("Panel_buy"));
    EXPECT_LT(gPLAYER.getGold(), gold);
}

// The payment also updates the whole page. This must not remove the effect.
TEST_F(Growing, TheLockOfAnOutfitOpensAfterThePayment)
{
    // This product is the outfit behind Clothes_5, as the wait for ownsOutfit(5) shows.
    constexpr int outfit = 301001;
    grow(40);
    open(RoleGrowTypeEnum::CHANGE_CLOTHES);
    ASSERT_TRUE(tapOn("Clothes_5"));
    gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", outfit}}));
    settle();
    // The order is read from the server's account, so the request for its number must have been
    // answered first. That is why settle() stands between the two requests.
    gNet.SendPack(Value::record({{"cmd", CLI_CHONG_ZHI}, {"intradeno", player().account["orders"].keysById().back()}}));
    ASSERT_TRUE(until([] { return ownsOutfit(5); }));
    steps(2);
    const Node& lock = *visibleNode("Clothes_5")->findDeep("Node_lock");
    // Two steps after the payment the effect must still be running, although the page has been
    // updated by then. After 90 more steps it must have removed itself.
    EXPECT_FALSE(lock.children().empty());
    steps(90);
    EXPECT_TRUE(lock.children().empty());
}

// Links on other screens can open a second growth screen.
TEST_F(Growing, AnOutfitCanBePutOnAgainAfterASecondGrowthScreen)
{
    player().give(server::Gold, 5'000'000);
    grow(40);
    open(RoleGrowTypeEnum::CHANGE_CLOTHES);
    ASSERT_TRUE(tapOn("Clothes_2"));
    steps(3);
    ASSERT_TRUE(tapOn("Button_buy"));
    settle();
    // Asks the server and not the client, because the client's own belief about the worn outfit is
    // what could be wrong here.
    const auto worn = [this] { return player().role()["HuanHua"]["Select"].integer(); };
    ASSERT_EQ(worn(), 2);
    // Opens a second screen above the first one. The outfit changes there, while the first screen
    // is covered and still has outfit 2 as its last choice.
    open(RoleGrowTypeEnum::CHANGE_CLOTHES);
    ASSERT_TRUE(tapOn("Clothes_1"));
    settle();
    ASSERT_EQ(worn(), 1);
    sceneFun.popScene();
    steps(30);
    EXPECT_TRUE(visibleNode("Text_worn"));
    // If the first screen still took outfit 2 for the worn one, this tap would send nothing and
    // the server would keep outfit 1.
    ASSERT_TRUE(tapOn("Clothes_2"));
    settle();
    EXPECT_EQ(worn(), 2);
}

TEST_F(Growing, AnOutfitThatComesInTheCityIsShownThereAtOnce)
{
    sceneFun.replaceScene(make<mainScene>());
    ASSERT_TRUE(until([] { return visibleNode("role") != nullptr; }));
    settle();
    // A weak pointer does not keep the figure alive. It becomes empty once the city has dropped
    // the old figure, which is the sign that a new one has taken its place.
    const Weak<Node> before(visibleNode("role")->findDeep("Node_RoleModel")->children().front().get());
    gNet.SendToThis(Value::record({{"cmd", CLI_HUANHUA_CHANGE}, {"pos", 3}, {"time", 9e9}}));
    EXPECT_TRUE(until([&] { return !before; }, 1));
    EXPECT_TRUE(visibleNode("role"));
}

// When a hero is reborn (set back to level 1, for which the player gets the used items back), it disappears from the
// list, and the next hero moves up to the first row. If the player chooses that hero before the server has replied, the
// choice must stay.
TEST_F(Growing, AHeroChosenDuringARebirthStaysChosen)
{
    grow(40);
    // The experience makes both heroes eligible, because heroes that have not grown are not in the
    // list.
    for (const int id : {31004, 31005})
        player().addHeroExp(player().addHero(id)["uid"].view(), 500);
    gameServer->realm.accounts.markChanged(player().account);
    gameServer->realm.saveChanges();
    ASSERT_TRUE(until([] { return rebirth::getAllCanRebirthData().size() == 2; }));
    // Adds the page straight to the top scene, so the test needs neither the city nor its top bar.
    director().top()->add(make<Rebrith_UI>(director().top())).setVisible(true);
    // Returns whether the chosen hero is shown, together with the items that its rebirth would return.
    const auto isLoaded = [] { return visibleNode("role_card") && !visibleNode("Text_none"); };
    ASSERT_TRUE(tapOn("Row_1"));
    ASSERT_TRUE(until(isLoaded));
    const Value first = rebirth::getAllCanRebirthData().front();
    ASSERT_TRUE(tapOn("rebirth"));
    // The rebirth has taken the first hero out of the client's list. Row_1 now means the other
    // hero, and the tap below chooses it while the returned items are still to come.
    ASSERT_TRUE(until([] { return rebirth::getAllCanRebirthData().size() == 1; }));
    steps(2);
    ASSERT_TRUE(tapOn("Row_1"));
    ASSERT_TRUE(until([] { return visibleNode("Button_ok") != nullptr; })) << "the returned items must be shown";
    EXPECT_NE(rebirth::getAllCanRebirthData().front(), first);
    // The reply updates the page. The chosen hero and its items must still be there afterwards,
    // and not the text for an empty choice.
    EXPECT_TRUE(until(isLoaded));
}

// A hero with little experience has used less than one potion, so its rebirth returns nothing.
TEST_F(Growing, ARebirthThatReturnsNothingShowsNoReward)
{
    grow(40);
    player().addHeroExp(player().addHero(31004)["uid"].view(), 5);
    gameServer->realm.accounts.markChanged(player().account);
    gameServer->realm.saveChanges();
    ASSERT_TRUE(until([] { return rebirth::getAllCanRebirthData().size() == 1; }));
    director().top()->add(make<Rebrith_UI>(director().top())).setVisible(true);
    ASSERT_TRUE(tapOn("Row_1"));
    EXPECT_TRUE(until([] { return isTextShown("什么也不返还"); }));
    ASSERT_TRUE(tapOn("rebirth"));
    ASSERT_TRUE(until([] { return rebirth::getAllCanRebirthData().empty(); }));
    // Waits the full time, because a box with rewards could also appear late. A single check right
    // after the rebirth would miss it.
    EXPECT_FALSE(until([] { return visibleNode("Button_ok") || visibleNode("ButtonSure"); }, 4));
}

TEST_F(Growing, AHeroOfTheLineUpLeavesItByARebirthOnlyAfterAQuestion)
{
    grow(40);
    // Declared outside the lambda, because the server gives the uid when it adds the hero and the
    // line-up below needs it.
    Value uid;
    changeRole([&](server::Player& player) {
        uid = player.addHero(31004)["uid"];
        player.addHeroExp(uid.view(), 500);
    });
    // The line-up is set in the client, which is where the question before the rebirth comes from.
    gPLAYER.setPVEEmbattle(Value::list({uid}));
    director().top()->add(make<Rebrith_UI>(director().top())).setVisible(true);
    ASSERT_TRUE(tapOn("Row_1"));
    steps(15);
    ASSERT_TRUE(tapOn("rebirth"));
    steps(15);
    // Up to here the tap on "rebirth" has just opened the question. The hero must stay in the list
    // until Button_Sure is tapped.
    EXPECT_EQ(rebirth::getAllCanRebirthData().size(), 1u) << "the rebirth must wait for the player's answer";
    ASSERT_TRUE(isTextShown("重生后该英雄会从你的阵容中下阵"));
    ASSERT_TRUE(tapOn("Button_Sure"));
    EXPECT_TRUE(until([] { return rebirth::getAllCanRebirthData().empty(); }, 3));
    steps(2);
    EXPECT_TRUE(sPVEEmbattle.empty());
}

TEST_F(Growing, ItemsThatOneRebirthTabReturnsAppearInTheOthers)
{
    constexpr int shard = 1210401, necklace = 15100101;
    grow(40);
    director().top()->add(make<Rebrith_UI>(director().top())).setVisible(true);
    for (const auto& [tab, item] : {std::pair{"Panel_button2", shard}, {"Panel_button3", necklace}}) {
        const auto isListed = [] { return visibleNode("obj1") != nullptr; };
        ASSERT_TRUE(tapOn(tab));
        steps(5);
        // The tab is first opened while it is empty, so that it has already built its list when
        // the item comes.
        EXPECT_FALSE(isListed());
        // Goes to another tab, so the item arrives while the tested tab is hidden.
        ASSERT_TRUE(tapOn("Panel_button1"));
        steps(5);
        // The capture makes a copy with its own name, because a lambda cannot capture a structured
        // binding directly before C++20.
        changeRole([item = item](server::Player& player) { player.give(item, 1); });
        ASSERT_TRUE(tapOn(tab));
        steps(5);
        EXPECT_TRUE(isListed()) << tab;
    }
}

// The top bar hides the page while the player uses another feature, for example the forge or an expedition.
TEST_F(Growing, TheRebirthPageIsUpToDateWhenTheTopBarComesBack)
{
    constexpr int shard = 1210401;
    grow(50);
    director().replace(make<mainScene>());
    steps(30);
    topbuttonbarcontrl.showTopBar(TopBarFunctionType::REBIRTH);
    steps(40);
    ASSERT_TRUE(tapOn("Panel_button2"));
    steps(5);
    // Makes sure that the page was empty before the bar left. Otherwise the check at the end could
    // see an old entry.
    EXPECT_FALSE(visibleNode("obj1"));
    // The shard comes while the bar and its page are away, so the page has to look at the bag
    // again when showAgain() brings it back.
    topbuttonbarcontrl.topBar()->slideAway();
    steps(15);
    changeRole([](server::Player& player) { player.give(shard, 1); });
    topbuttonbarcontrl.showAgain();
    steps(15);
    EXPECT_TRUE(visibleNode("obj1"));
}

TEST_F(Growing, DismantlingLooksAffordableWhenThePlayerReturnsWithGold)
{
    constexpr int necklace = 15100101;
    grow(40);
    changeRole([](server::Player& player) {
        player.give(necklace, 1);
        // Removes all the gold that the player has, so any price is too high and the label takes
        // its warning colour.
        player.pay(server::Gold, player.amountOf(server::Gold));
    });
    screens::show("enchantEquip");
    steps(20);
    ASSERT_TRUE(tapOn("obj1"));
    steps(5);
    // Looks the label up at each call, because the page may have made a new one after the return.
    const auto colour = [] { return dynamic_cast<Label&>(childNode(*visibleNode("costbg"), "cost")).colour(); };
    const Colour tooExpensive = colour();
    sceneFun.pushScene(make<baseScene>());
    steps(5);
    changeRole([](server::Player& player) { player.give(server::Gold, 1e6); });
    sceneFun.popScene();
    steps(15);
    // Compares with the colour seen before and not with a fixed one, so the test survives a new
    // choice of colours.
    EXPECT_FALSE(colour() == tooExpensive);
}

TEST_F(Growing, TheListOfGearReturnsToItsTopOnlyAfterAPieceWasTakenApart)
{
    grow(40);
    changeRole([](server::Player& player) {
        player.give(server::Gold, 1e6);
        int kinds = 0;
        // Gives up to 60 different pieces, so that the list is longer than its window. The counter
        // stands last in the condition and therefore counts only rows that passed the first two
        // tests.
        for (const Value& row : cfg("object").items())
            if (row["porp_place"].integer() != 0 && row["Enchantlevel"].integer() >= 1 && ++kinds <= 60)
                player.give(row["id"].integer(), 1);
    });
    screens::show("enchantEquip");
    steps(20);
    ListView& list = dynamic_cast<ListView&>(*visibleNode("listview"));
    list.jumpTo(0, 50);
    steps(5);
    // The y axis points upwards, so this is how far the top of the content lies above the window.
    // With a content of 1000, a window of 400 and y = -600 it is 0, the top of the list; with y =
    // -300 it is 300.
    const auto hiddenAbove = [&list] { return list.inner().y() + list.inner().height() - list.height(); };
    const double before = hiddenAbove();
    EXPECT_GT(before, 0);
    sceneFun.pushScene(make<baseScene>());
    steps(5);
    sceneFun.popScene();
    steps(15);
    // A mere return to the screen must leave the list where the player had scrolled it.
    EXPECT_NEAR(hiddenAbove(), before, 1);
    ASSERT_TRUE(tapOn("obj3"));
    steps(15);
    ASSERT_TRUE(tapOn("relive"));
    ASSERT_TRUE(until([] { return visibleNode("ButtonSure"); }));
    // After a piece has been taken apart the list starts at its top again, and the arrow for
    // hidden gear above must be gone.
    EXPECT_NEAR(hiddenAbove(), 0, 1);
    EXPECT_FALSE(visibleNode("up")) << "this arrow says that there is more gear above";
}

TEST_F(Growing, AChosenShardStaysChosenWhileAnotherRebirthTabIsOpen)
{
    constexpr int shard = 1210401;
    grow(40);
    changeRole([](server::Player& player) { player.give(shard, 5); });
    director().top()->add(make<Rebrith_UI>(director().top())).setVisible(true);
    const auto amount = [] { return labelText(child(*visibleNode("Panel_count"), "Text_count")); };
    // Opens the tab, chooses the shard, and adds one. The amount starts at 1 with the choice, so
    // it is 2 afterwards.
    for (const char* button : {"Panel_button2", "obj1", "Button_add"}) {
        ASSERT_TRUE(tapOn(button));
        steps(15);
    }
    ASSERT_EQ(amount(), "2");
    for (const char* tab : {"Panel_button1", "Panel_button2"}) {
        ASSERT_TRUE(tapOn(tab));
        steps(15);
    }
    EXPECT_EQ(amount(), "2");
    ASSERT_TRUE(tapOn("fenjie"));
    settle();
    // The server has taken the shown amount: 5 less 2 leaves 3. This proves that the amount kept
    // was also the one sent.
    EXPECT_EQ(player().amountOf(shard), 3);
}

TEST_F(Growing, OnlyHeroesThatHaveGrownCanBeReborn)
{
    // Each text changes a single thing about a new hero. Glyphs occur both as a list and as a
    // record with numbers as keys, and both forms must be understood.
    const char* grown[] = {R"({"Exp": 5})", R"({"QualityLv": 3})", R"({"Stage": 2})", R"({"StarStage": 1})",
        R"({"Star": 1})", R"({"FuMo": [0, 15100101]})", R"({"UpStageEquip": [0, 0, 111001]})",
        R"({"StudiedSkill": {"3100401": 2}})", R"({"glyphsGroup": [{"id": 1}, {"id": 2, "Attributelevel": 1}]})",
        R"({"glyphsGroup": {"1": {"CarvedExp": 4}}})"};
    // These are starting values and not growth: quality 2, stage 1 and a skill of level 1 do not
    // count, nor do empty places for gear or missing glyphs.
    const Value fresh = readJson(R"({"id": 31004, "QualityLv": 2, "Stage": 1, "Exp": 0, "StudiedSkill": {"3100401": 1},
        "FuMo": [0, 0], "glyphsGroup": null})", "");
    EXPECT_FALSE(rebirth::hasGrown(fresh));
    for (const char* change : grown) {
        // A new copy for each change, so that one change cannot hide that the next one goes
        // unnoticed.
        const Value hero = fresh.clone();
        for (const auto& field : readJson(change, "").fields())
            hero.set(field.key, field.value);
        EXPECT_TRUE(rebirth::hasGrown(hero)) << change;
    }
}

} // namespace
