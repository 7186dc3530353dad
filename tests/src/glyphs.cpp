/*
 * Plays the glyph, carving and gear pages of the growth screen as a player would: pointer events
 * reach the shown nodes, requests go to the test's game server, and the replies change the
 * client's role data in gROLEDATA. The fixture's give() adds items on the server and waits for the
 * client to hear of them, open() shows a page, and waitForReplies() must come before the two sides
 * are compared. The client's copy of the role is gROLEDATA, the server's copy is player().role(),
 * and many tests check that a glyph is the same in both. Some tests skip the screen and call the
 * rules for prices, best pieces and suits directly.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/screens.h"
#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "rules/commands.h"
#include "rules/glyphs.h"
#include "scene/rolegrow/enchantrules.h"
#include "scene/rolegrow/glyphs.h"
#include "scene/rolegrow/glyphsicon.h"
#include "tools/records.h"

#include "base/number.h"

namespace {

// The tests get the upgraded versions of a piece by adding to its id: necklace + 1 is what a worn
// necklace becomes by one upgrade.
constexpr int necklace = 15100101, ring = 15200101, betterRing = 15210101;

// The role starts with the experience of level 40 from the table, because limits such as the
// highest glyph level follow from the role's level.
struct GlyphsAndGear : GameTest {
    GlyphsAndGear()
    {
        setUpGame();
        signIn();
        player().addExp(player().tables("roleLevel", 40)["exp"].number());
    }
    void give(std::initializer_list<std::pair<int, double>> items)
    {
        for (const auto& [item, count] : items)
            player().give(item, count);
        // The items were added directly to the player and not by a request, so the account is
        // marked as changed before the save.
        gameServer->realm.accounts.markChanged(player().account);
        gameServer->realm.saveChanges();
        // Sends any request and waits for its reply. The server sends the messages about the new items first, so the
        // client has received them by then.
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_SAVENDAY_ACTVE}}));
        waitForReplies();
    }
    // A failed ASSERT_TRUE leaves just this function. The calling test records the failure and
    // goes on, so later failures of the same test may be mere consequences.
    void waitForReplies() { ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; })); }
    // Does not check that the page has appeared. A test notices a missing page at its first
    // tapOn(), which is why those calls are asserted.
    void open(int function)
    {
        screens::push("roleGrowScene", Value::record({{"uid", ""}, {"panel", function}}));
        steps(40);
    }
    // Takes the node itself instead of its name. This matters where a name occurs twice, such as
    // Button_strengthen, which is both in the box of one glyph and on the page behind it.
    static void tap(const Node& node)
    {
        director().sendPointer(Director::Pointer::Down, node.centreInScreenSpace());
        director().sendPointer(Director::Pointer::Up, node.centreInScreenSpace());
    }
    // The result shares its content with gROLEDATA: a test that keeps it sees later replies in it,
    // and set() on it changes the client's data. A snapshot needs clone().
    static Value roleField(const char* field) { return gROLEDATA["RoleData"][field]; }
    static GrowRole mainRole() { return {gROLEDATA["RoleData"]}; }
};

// The money always goes to the lowest glyph, and among equal ones to the first in the list. In
// newLevels, 0 stands for a glyph that stays as it is.
TEST_F(GlyphsAndGear, TheWeakestGlyphIsStrengthenedFirst)
{
    const Value group = Value::list();
    for (const int level : {3, 1, 1, 2, 5, 1})
        group.push(Value::record({{"Attributelevel", level}, {"Stage", 0}}));
    const auto price = [](int level) { return glyphs::nextLevelPrice(cfg("StrengthenConsume"), level, 0); };
    EXPECT_EQ(canStrengthenGlyphs(group, 30, 2 * price(1)).newLevels, Value::list({0, 2, 2, 0, 0, 0}));
    // The three glyphs of level 1 rise to 2 first. Then four glyphs have level 2, and the rest of
    // the money raises the first of them, at index 1, to 3.
    EXPECT_EQ(canStrengthenGlyphs(group, 30, 3 * price(1) + price(2)).newLevels, Value::list({0, 3, 2, 0, 0, 2}));
    EXPECT_EQ(canStrengthenGlyphs(group, 30, price(1) - 1).cost, 0);
    // The limit is twice the owner's level: 2 gives 4 here, and a role of level 40 reaches 80 in
    // the next test. The glyph of level 5 also counts as being at its maximum.
    const GlyphPlan all = canStrengthenGlyphs(group, 2, 1e9);
    EXPECT_EQ(all.newLevels, Value::list({4, 4, 4, 4, 0, 4}))
        << "one glyph is already above its owner's limit, and stays";
    EXPECT_TRUE(all.allAtMaximum);
}

TEST_F(GlyphsAndGear, GlyphsAreStrengthenedOneByOneAndAllTogether)
{
    give({{48, 1'000'000}});
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs1"));
    steps(20);
    // Keeps the whole box, because its close button is needed later and is looked up from here.
    Node& popup = *visibleNode("Panel_strengthen")->parent();
    tap(childNode(childNode(popup, "Panel_strengthen"), "Button_strengthen"));
    // Without these steps the queue could still be empty, and waitForReplies() would return before
    // the request has been sent.
    steps(2);
    waitForReplies();
    EXPECT_EQ(roleField("glyphsGroup")[0]["Attributelevel"].integer(), 1);
    tap(childNode(popup, "Button_close"));
    steps(60);
    // The box of the single glyph has gone by now, so this name finds the button of the page,
    // which strengthens all glyphs after a confirmation.
    ASSERT_TRUE(tapOn("Button_strengthen"));
    steps(20);
    ASSERT_TRUE(tapOn("ok"));
    steps(2);
    waitForReplies();
    steps(100);
    EXPECT_EQ(roleField("glyphsGroup")[5]["Attributelevel"].integer(), 80);
    // The masters are in the same list as the glyphs, and their constants count from 1, hence the
    // - 1.
    EXPECT_EQ(roleField("glyphsGroup")[glyphs::strengthenMaster - 1]["Lev"].integer(), 8);
    EXPECT_TRUE(visibleNode("Panel_change")) << "a box must show what was gained";
}

// The taps are one step apart and do not wait for replies, so a tap may come while earlier
// requests are still on their way. Ten taps must still give ten levels.
TEST_F(GlyphsAndGear, EveryQuickTapCounts)
{
    give({{48, 1'000'000}});
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs1"));
    steps(20);
    Node& button = childNode(*visibleNode("Panel_strengthen"), "Button_strengthen");
    for (int taps = 0; taps < 10; ++taps) {
        tap(button);
        steps(1);
    }
    waitForReplies();
    steps(30);
    EXPECT_EQ(roleField("glyphsGroup")[0]["Attributelevel"].integer(), 10);
}

TEST_F(GlyphsAndGear, TheResultIsShownAlsoAfterTheGlyphWasClosed)
{
    // The table row of the glyph's present stage names the item, and its number, that the next
    // stage costs.
    const Value glyph = roleField("glyphsGroup")[0], row = glyphRow(glyph);
    give({{static_cast<int>(row["propID"].id()), row["propNum"].number()}, {48, 1'000'000}});
    // Both copies get the same values, or the client would show a result that differs from what
    // the server calculates. The levels and the ink give the new stage something to return: gold
    // and two drops.
    for (const Value& copy : {glyph, player().role()["glyphsGroup"][0]}) {
        copy.set("Attributelevel", 20);
        copy.set("CarvedExp", 200); // from two drops of ink
    }
    // Read before the new stage, so that the difference afterwards is exactly the returned gold.
    const double gold = gPLAYER.getGold();
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs1"));
    steps(20);
    Node& popup = *visibleNode("Panel_strengthen")->parent();
    ASSERT_TRUE(tapOn("Button_up_stage"));
    steps(2);
    waitForReplies();
    ASSERT_EQ(roleField("glyphsGroup")[0]["Stage"].integer(), 1);
    // Closes the box after the reply has come but before the result is checked. The result must
    // not depend on the box that asked for it.
    tap(childNode(popup, "Button_close"));
    steps(30);
    EXPECT_TRUE(isTextShown("进阶成功"));
    EXPECT_GT(gPLAYER.getGold(), gold);
    EXPECT_TRUE(isTextShown(numberText(gPLAYER.getGold() - gold))) << "the returned gold must be shown";
    ASSERT_TRUE(until([] { return visibleNode("prop1"); }, 2)) << "the returned ink must be shown";
    EXPECT_EQ(labelText(*visibleNode("prop1")->findDeep("Text_count")), "2");
}

TEST_F(GlyphsAndGear, ADoubleTapRaisesAGlyphByOneStage)
{
    const Value glyph = roleField("glyphsGroup")[0];
    // The player gets the price of two stages. With the price of one, the second tap would fail
    // for lack of items and the test would prove nothing.
    for (const int stage : {0, 1}) {
        const Value row = getGlyphsDataByIdAndStage(glyph["id"], stage);
        give({{static_cast<int>(row["propID"].id()), row["propNum"].number()}});
    }
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs1"));
    steps(20);
    // The second tap comes right after the reply to the first one, as in a quick double tap, and
    // must not count for the stage that has just begun.
    for (int taps = 0; taps < 2; ++taps) {
        ASSERT_TRUE(tapOn("Button_up_stage"));
        steps(2);
        waitForReplies();
    }
    EXPECT_EQ(glyph["Stage"].integer(), 1);
}

TEST_F(GlyphsAndGear, QuickTapsBeforeANewStageDoNotStrengthenIt)
{
    const Value glyph = roleField("glyphsGroup")[0], row = glyphRow(glyph);
    player().addExp(player().tables("roleLevel", 60)["exp"].number());
    give({{static_cast<int>(row["propID"].id()), row["propNum"].number()}, {48, 1'000'000}});
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs1"));
    steps(20);
    // These taps have no step between them, so their strengthening may still be waiting when the
    // tap for the new stage follows.
    for (int taps = 0; taps < 4; ++taps)
        tap(childNode(*visibleNode("Panel_strengthen"), "Button_strengthen"));
    ASSERT_TRUE(tapOn("Button_up_stage"));
    steps(10);
    waitForReplies();
    ASSERT_EQ(glyph["Stage"].integer(), 1);
    // Level 0 shows that none of the four taps was counted for the new stage, although the player
    // could have paid for it.
    EXPECT_EQ(glyph["Attributelevel"].integer(), 0);
}

TEST_F(GlyphsAndGear, ARefusedCarvingChangesNothing)
{
    constexpr int ink = 1416136;
    give({{ink, 50}});
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs2"));
    steps(20);
    Node& cell = *director().top()->findDeep("Panel_content")->find("Panel_1");
    // Ink is used while the finger is down, and the request follows after the release. The time is
    // given in steps.
    const auto hold = [&](int time) {
        director().sendPointer(Director::Pointer::Down, cell.centreInScreenSpace());
        steps(time);
        director().sendPointer(Director::Pointer::Up, cell.centreInScreenSpace());
        steps(2); // waits until the request has been sent
        waitForReplies();
        steps(5);
    };
    // First the plain case: the experience grows, and both sides agree on it. Otherwise the checks
    // below could pass without any carving.
    hold(3);
    const Value glyph = roleField("glyphsGroup")[1];
    EXPECT_GT(glyph["CarvedExp"].number(), 0);
    EXPECT_EQ(glyph, player().role()["glyphsGroup"][1]);
    // The player keeps a finger on the glyph to carve it with ink. If another item comes into the bag meanwhile, the
    // client and the server must still have the same glyph afterwards. The glyph has the carving level 20, at which one
    // drop of ink is not enough for the next level.
    for (const Value& copy : {glyph, player().role()["glyphsGroup"][1]}) {
        copy.set("CarvedExp", cfg("CarvedExp", 20)["exp0"]);
        copy.set("Carvedlevel", 20);
    }
    director().sendPointer(Director::Pointer::Down, cell.centreInScreenSpace());
    steps(4);
    player().give(necklace, 1);
    gameServer->realm.accounts.markChanged(player().account);
    gameServer->realm.saveChanges();
    // The finger is still down here. The news about the necklace must arrive in the middle of the
    // touch, because this is the moment at which the two copies could drift apart.
    ASSERT_TRUE(until([] { return GameTest::hasReceived(CLI_CHANGE_ITEMS); }));
    director().sendPointer(Director::Pointer::Up, cell.centreInScreenSpace());
    steps(2);
    waitForReplies();
    EXPECT_EQ(glyph, player().role()["glyphsGroup"][1]);
    // The variable glyph follows the client's data, so the comparison after the refusal needs a
    // separate copy.
    const Value before = glyph.clone();
    // Takes the ink away on the server without telling the client. The client still believes that
    // it has ink and carves, the server refuses, and the client must take its own change back.
    player().withoutPushes([this] { player().tryPay(ink, player().amountOf(ink)); });
    hold(3);
    EXPECT_EQ(glyph, before);
}

TEST_F(GlyphsAndGear, QuickTapsOnInkHideNoNewLevelOfTheMaster)
{
    constexpr int ink = 1416136;
    give({{ink, 50}});
    // One more level of this glyph raises the master of carving.
    for (const Value& group : {roleField("glyphsGroup"), player().role()["glyphsGroup"]})
        for (int slot = 0; slot < glyphs::slotCount; ++slot) {
            // Slot 1 is the glyph that Panel_glyphs2 opens. It has level 9 and lacks 1 experience
            // for level 10, while the others already have level 10. The first drop therefore
            // brings the lowest level to 10, which raises the master from 1 to 2.
            const int level = slot == 1 ? 9 : 10;
            group[slot].set("Carvedlevel", level);
            group[slot].set("CarvedExp", cfg("CarvedExp", slot == 1 ? 10 : 11)["exp0"].number() - 1);
            group[glyphs::carvingMaster - 1].set("Lev", 1);
        }
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs2"));
    steps(20);
    // Keeps the place and not the node, so the later taps hit the same spot whatever is shown
    // there by then.
    const Vec2 cell = director().top()->findDeep("Panel_content")->find("Panel_1")->centreInScreenSpace();
    // One drop is enough for the new level. The further taps must not push aside the news about
    // it.
    for (int taps = 0; taps < 5; ++taps) {
        director().sendPointer(Director::Pointer::Down, cell);
        steps(3);
        director().sendPointer(Director::Pointer::Up, cell);
        steps(2);
    }
    waitForReplies();
    EXPECT_EQ(roleField("glyphsGroup")[glyphs::carvingMaster - 1]["Lev"].integer(), 2);
    steps(30);
    const Node* const result = visibleNode("Panel_attri1");
    ASSERT_TRUE(result) << "the box about the glyph must still be open";
    // A tap on the result of the glyph leads on to the box about the master, which had to wait its
    // turn.
    tap(*result);
    steps(30);
    EXPECT_TRUE(isTextShown("雕纹精雕大师"));
}

TEST_F(GlyphsAndGear, EscapeEndsTheCarvingBeforeItClosesTheGlyph)
{
    constexpr int ink = 1416136;
    give({{ink, 50}});
    open(RoleGrowTypeEnum::GLYPHS);
    ASSERT_TRUE(tapOn("Panel_glyphs2"));
    steps(20);
    const Vec2 cell = director().top()->findDeep("Panel_content")->find("Panel_1")->centreInScreenSpace();
    director().sendPointer(Director::Pointer::Down, cell);
    steps(20);
    // Escape comes while the finger still uses ink. The ink used so far must be sent before the
    // box goes, or the client would keep experience that the server does not know of.
    for (const bool pressed : {true, false})
        director().sendKey(Key::Escape, pressed);
    steps(5);
    // The finger is lifted over a box that has already closed, which must not change the glyph
    // again.
    director().sendPointer(Director::Pointer::Up, cell);
    steps(2);
    waitForReplies();
    EXPECT_EQ(visibleNode("Panel_carved"), nullptr) << "Escape closes the glyph";
    EXPECT_GT(roleField("glyphsGroup")[1]["CarvedExp"].number(), 0);
    EXPECT_EQ(roleField("glyphsGroup")[1], player().role()["glyphsGroup"][1]) << "the server must have received the ink";
}

TEST_F(GlyphsAndGear, OneTapPutsOnTheBestGearOfTheBag)
{
    give({{necklace, 1}, {ring, 2}, {betterRing, 1}});
    const auto all = [](int) { return true; };
    // The list has one entry for each of the eight places, and 0 means that a place stays empty.
    // The better ring comes first, then one of the two plain rings, and the other one stays in the
    // bag.
    EXPECT_EQ(enchanting::bestPieces(mainRole(), all), Value::list({necklace, betterRing, ring, 0, 0, 0, 0, 0}));
    open(RoleGrowTypeEnum::FUMO);
    steps(60); // waits until the screen's opening animation has ended
    ASSERT_TRUE(tapOn("auto"));
    steps(2);
    waitForReplies();
    EXPECT_EQ(roleField("FuMo"), Value::list({necklace, betterRing, ring, 0, 0, 0, 0, 0}));
    EXPECT_EQ(enchanting::bestPieces(mainRole(), all), roleField("FuMo")) << "an equal piece replaces nothing";
}

TEST_F(GlyphsAndGear, AHigherPieceIsTakenApartIfThePlainOneIsMissing)
{
    give({{necklace, 1}, {necklace + 2, 1}, {72, 100}, {48, 100'000}});
    // Changing the client's data is enough here, because upgradeOf() calculates from it and no
    // request is sent.
    gROLEDATA["RoleData"].set("FuMo", Value::list({necklace, 0, 0, 0, 0, 0, 0, 0}));
    // While a plain necklace is in the bag, the upgrade uses that one and leaves the higher piece
    // alone.
    EXPECT_TRUE(enchanting::upgradeOf(necklace).substitute.missing());
    sProps.value().remove(sProps.getItemByMember("id", necklace)["uid"].view());
    const enchanting::Upgrade upgrade = enchanting::upgradeOf(necklace);
    EXPECT_EQ(upgrade.substitute.integer(), necklace + 2);
    EXPECT_EQ(upgrade.substituteGold, cfg("commondata", "RebirthGold")["value"][0].number());
    EXPECT_TRUE(upgrade.canPay());
}

TEST_F(GlyphsAndGear, OneTapTakesTheHigherPieceApartAndRaisesTheWornOne)
{
    player().addExp(player().tables("roleLevel", 60)["exp"].number());
    give({{necklace, 1}, {necklace + 2, 1}, {72, 100}, {48, 100'000}});
    // Puts the necklace on by a request, so that the server knows of it too. This takes the plain
    // one out of the bag, and the upgrade has to fall back on necklace + 2.
    gNet.SendPack(Value::record({{"cmd", CLI_FUMO_INSTALL}, {"uid", ""},
        {"pos", Value::list({necklace, 0, 0, 0, 0, 0, 0, 0})}, {"tempData", gROLEDATA["RoleData"]}}));
    waitForReplies();
    open(RoleGrowTypeEnum::FUMO);
    steps(60);
    ASSERT_TRUE(tapOn("1"));
    steps(30);
    ASSERT_TRUE(tapOn("upgrade"));
    steps(10);
    waitForReplies();
    EXPECT_EQ(player().amountOf(necklace + 2), 0);
    // The higher piece serves as material: the worn necklace rises by one level and does not
    // become necklace + 2 itself.
    EXPECT_EQ(roleField("FuMo")[0].integer(), necklace + 1);
}

TEST_F(GlyphsAndGear, ASuitNeedsAllPiecesAndTwoRingsIfItNamesTwo)
{
    constexpr int huntersRing = 15240101, huntersNecklace = 15140101;
    const auto completeSuits = [](std::string_view name) {
        for (const enchanting::SuitPackage& package : enchanting::suitPackages(mainRole()))
            if (package.name == name)
                return package.completeSuits;
        // Differs from 0, so a suit that is missing from the list cannot pass for one that is
        // listed but incomplete.
        return -1;
    };
    const struct {
        std::array<int, 3> worn; // the necklace and two rings
        int necklaceAndRing, twoRings; // numbers of complete suits of these two kinds
    } cases[] = {
        {{huntersNecklace, 0, 0}, 0, 0},
        {{0, huntersRing, 0}, 0, 0},
        {{huntersNecklace, huntersRing, 0}, 1, 0}, // not 2, because the larger suit with this name has a third piece
        {{huntersNecklace, huntersRing, huntersRing}, 1, 1},
    };
    for (const auto& [worn, necklaceAndRing, twoRings] : cases) {
        const Value gear = Value::list({worn[0], worn[1], worn[2], 0, 0, 0, 0, 0});
        gROLEDATA["RoleData"].set("FuMo", gear);
        EXPECT_EQ(completeSuits("猎日之誓"), necklaceAndRing) << testing::PrintToString(gear);
        EXPECT_EQ(completeSuits("双戒·断罪"), twoRings) << testing::PrintToString(gear);
    }
    // This uses the gear of the last case, in which both suits are complete. Another case added at
    // the end would change what is checked here.
    EXPECT_EQ(enchanting::suitPackages(mainRole()).front().name, "猎日之誓")
        << "the first one of the two complete suits must come first";
}

TEST_F(GlyphsAndGear, GearInTheBagShowsHowManyPiecesOfItsSuitAreWorn)
{
    constexpr int huntersRing = 15240101, huntersNecklace = 15140101, huntersFang = 15540101;
    constexpr int watchmansShield = 15420101, watchmansStaff = 15320301;
    const auto progress = [](int piece, std::initializer_list<Value> worn) {
        return enchanting::suitOf(piece, Value::list(worn)).text();
    };
    // The fang is in the bag, so it does not count itself: necklace and ring make 2 of 3.
    EXPECT_EQ(progress(huntersFang, {huntersNecklace, huntersRing, 0}), "(猎日之誓2/3)");
    // Two equal rings fill one place of this suit, so they count as 1 and not as 2.
    EXPECT_EQ(progress(huntersRing, {huntersRing, huntersRing}), "(猎日之誓1/3)");
    EXPECT_EQ(progress(watchmansShield, {watchmansStaff}), "(守夜人1/2)") << "the suit with the sword comes first";
    // A piece that belongs to no suit gives a count of 0 pieces.
    EXPECT_EQ(enchanting::suitOf(necklace, Value::list({necklace})).pieceCount, 0);
}

} // namespace
