/*
 * Checks the page on which a hero gains stars, and the crafting of the pieces of equipment that a
 * star needs. Putting on pieces and gaining a star are requests to the server, so the hero on the
 * page can change before the reply arrives, and several tests make exactly that happen. The
 * fixture signs in a player with one well-trained hero, gold and 5000 evolve stones. That known
 * number of stones lets a test prove that no star was paid for. Other tests compare the strength,
 * price or gain that the screen promises with what the hero or player really gets.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "data/cfgloader.h"
#include "data/datadefine.h"
#include "init.h"
#include "progress/stars.h"
#include "rules/gameconfigdata.h"
#include "rules/roleattribute.h"
#include "scene/bag/bagdata.h"
#include "scene/rolegrow/breakthrough.h"
#include "scene/rolegrow/equipinfo.h"
#include "scene/rolegrow/rolegrowscene.h"
#include "scene/rolegrow/starset.h"
#include "scene/rolegrow/upstageattriinfoui.h"
#include "tools/formulatools.h"

namespace {

constexpr int hero = 31001;

// The constructor already signs in and creates the hero, so `uid` is valid from the start of each
// test. changeRole() is the way to give the player something, whereas record() reaches the
// client's data directly.
struct Stars : GameTest {
    Stars()
    {
        setUpGame();
        signIn();
        changeRole([this](server::Player& player) {
            player.addExp(player.tables("roleLevel", 50)["exp"].number());
            uid = player.addHero(hero)["uid"].text();
            // The player's level is raised first. The hero gets a large amount of experience, so
            // that its level does not hold back a star.
            player.addHeroExp(uid, 1e9);
            player.give(server::Gold, 1e7);
            player.give(server::EvolveStones, 5000);
        });
    }
    // Returns the client's record itself. A set() on it changes what the client sees but tells the
    // server nothing.
    Value record() const { return sMercenaryData.getItemByKey(uid); }
    // The pieces that this hero needs at the given star and stage, as `equip1` to `equip8`. The
    // hero's own list `UpStageEquip` counts from 0, hence the `slot - 1` in the tests.
    Value pieces(StarStage at) const { return getEquipset(hero, at); }
    void open()
    {
        sceneFun.pushScene(make<roleGrowScene>(Value::record({{"uid", uid}, {"panel", RoleGrowTypeEnum::UP_STAR}})));
        steps(30);
    }
    // Taps a button of the page. Does not search the whole screen, because the row of buttons for the other pages
    // contains the same names.
    void press(std::string_view name)
    {
        // Looks up the button again for each pointer event, because the press may move or replace
        // it before the release.
        const auto centre = [name] {
            return child(*visibleNode("Button_auto_equip")->parent(), name).centreInScreenSpace();
        };
        engine::director().sendPointer(engine::Director::Pointer::Down, centre());
        engine::director().sendPointer(engine::Director::Pointer::Up, centre());
    }
    void tap(std::string_view name)
    {
        press(name);
        steps(2);
    }
    // Brings about the situation of a slow connection: the request for the first hero is on its
    // way when the player chooses another one. On return the reply has not arrived, and the caller
    // lets it come with until() or steps().
    void pressAndChooseTheThirdHeroBeforeTheReply(std::string_view name)
    {
        press(name);
        // Moves the clock and the client on by one step, while the server gets no chance to
        // answer.
        const auto stepWithoutServer = [this] {
            clock.advance(stepTime);
            director().step();
        };
        // Stops as soon as the request is queued. The limit of ten keeps the test from hanging if
        // the button sends nothing.
        for (int tries = 0; tries < 10 && gNet.queuedRequests() == 0; ++tries)
            stepWithoutServer();
        // Simulates a touch that began before the request.
        Widget& third = child<Widget>(*visibleNode("Item_3"), "PanelBase");
        third.touch(TouchPhase::Began);
        third.touch(TouchPhase::Ended);
        // Gives the page time to change to the third hero while the reply is still missing.
        for (int times = 0; times < 20; ++times)
            stepWithoutServer();
    }
    std::string uid;
};

TEST_F(Stars, OneTapMakesAndPutsOnMissingPiecesAndTheNextGivesTheStar)
{
    constexpr StarStage now{0, 6};
    int made = 0;
    changeRole([&](server::Player& player) {
        player.hero(uid).set("StarStage", now.stage);
        for (int slot = 1; slot <= 8; ++slot) {
            const Value piece = pieces(now)[format("equip%d", slot)];
            // Counts the pieces that can be crafted, and holds back the first two of them. `made`
            // goes on counting after that, so the later check is for at least 2. The lower piece
            // has an id smaller by 10: 111001 for 111011.
            const bool isMakeable = cfg("object", piece)["composition"].id() != 0 && ++made <= 2;
            // Two of the eight pieces of equipment are not given. Instead, the player gets the lower piece from which
            // each can be crafted.
            player.give(isMakeable ? Value(piece.id() - 10) : piece, 1);
        }
        player.give(121001, 2);
        // Exactly the dust for two pieces, so that none may be left after the crafting.
        player.give(59, 2 * recipeFrom(111001)["material_num3"].number());
    });
    // The client's record gets the same stage, because otherwise the page would ask for the pieces
    // of another one.
    record().set("StarStage", now.stage);
    ASSERT_GE(made, 2);
    open();
    const double before = RoleAttribute(uid).getForceValue(), gold = gPLAYER.getGold();
    // Must be read before the tap, since the price is gone once the pieces have been made.
    const std::string shownPrice = child<Label>(*visibleNode("making"), "Text_gold").text();
    tap("Button_auto_equip");
    ASSERT_TRUE(until([&] { return starSet({record()}).isFilled(); }, 10));
    EXPECT_EQ(getHavePropNum(59), 0);
    EXPECT_EQ(shownPrice, Value(gold - gPLAYER.getGold()).toText());
    steps(90);
    const double strengthWithPieces = RoleAttribute(uid).getForceValue();
    EXPECT_GT(strengthWithPieces, before);
    const std::string promisedGain = labelText(*visibleNode("Text_gain"));
    tap("ButtonUpStage");
    ASSERT_TRUE(until([&] { return starOf({record()}) == StarStage{0, 7}; }, 10));
    // The pieces are used up by the star, so the new stage starts with empty places.
    EXPECT_FALSE(starSet({record()}).isFilled());
    // Both strengths are rounded down before the subtraction, as the screen shows whole numbers.
    // From 100.6 to 110.4 the gain is 110 - 100 = 10, whereas rounding the difference of 9.8 would
    // give 9.
    const double after = std::floor(RoleAttribute(uid).getForceValue()), gain = after - std::floor(strengthWithPieces);
    EXPECT_GT(gain, 0) << "the bonus of the used pieces must stay";
    EXPECT_EQ(promisedGain, "战力 +" + Value(gain).toText());
    ASSERT_TRUE(until([] { return isTextShown("进化成功"); }));
    EXPECT_EQ(child<Label>(*visibleNode("force"), "Text_after").text(), Value(after).toText());
}

TEST_F(Stars, ABoxNamesTheGainsOfTheNextStar)
{
    // The fifth main attribute, at index 4, which the box shows in its row `attribute_5`.
    const auto endurance = [this] {
        return std::floor(RoleAttribute(uid, gCon.role_attributeCalculate_grow).getMainAttribute()[4].value);
    };
    // Hides the method of the same name in the fixture: it opens just the box and returns the gain
    // that it shows for endurance.
    const auto open = [this] {
        upStageAttriInfoUI& box
            = engine::director().top()->add(make<upStageAttriInfoUI>(engine::director().top(), GrowRole{record()}));
        return child<Label>(*box.findDeep("attribute_5"), "TextNum").text();
    };
    // The hero wears one piece, which the star will use up. The promised gain must take into
    // account that the piece's own contribution in this form ends.
    record()["UpStageEquip"].set(0, pieces({})["equip1"]);
    const double before = endurance();
    const std::string gain = open();
    // Carries out the star by hand in the client's record: next stage, and the worn piece taken
    // off. The difference in endurance must then equal the text in the box.
    const StarStage next = *getNextStarAndStarStage(hero, starOf({record()}));
    record().set("Star", next.star);
    record().set("StarStage", next.stage);
    record()["UpStageEquip"].set(0, 0);
    EXPECT_GT(endurance(), before);
    EXPECT_EQ(gain, "+" + Value(endurance() - before).toText());
    EXPECT_FALSE(isTextShown("已到最高星级"));
    // The highest star and stage, after which the box has no gain to name.
    record().set("Star", 7);
    record().set("StarStage", 9);
    open();
    EXPECT_TRUE(isTextShown("已到最高星级"));
}

TEST_F(Stars, AStarThatWasNotPossibleDoesNotComeLaterByItself)
{
    changeRole([&](server::Player& player) {
        for (int slot = 1; slot <= 7; ++slot)
            player.give(pieces({})[format("equip%d", slot)], 1);
    });
    const Value eighthPiece = pieces({})["equip8"];
    // Only the client has this piece of equipment, so the server will refuse to use it.
    sProps.value().set("lost", Value::record({{"uid", "lost"}, {"id", eighthPiece}, {"count", 1}}));
    open();
    // With pieces still missing, this button first puts them on and then asks for the star. The
    // server refuses here, so the wish for a star must end with this attempt.
    tap("ButtonUpStage");
    steps(120);
    EXPECT_EQ(starOf({record()}), (StarStage{0, 0}));
    sProps.value().remove("lost");
    changeRole([&](server::Player& player) { player.give(eighthPiece, 1); });
    // The set now becomes complete by the other button. If the earlier wish were still remembered,
    // the star would follow here and cost stones.
    tap("Button_auto_equip");
    ASSERT_TRUE(until([&] { return starSet({record()}).isFilled(); }, 10));
    steps(120);
    EXPECT_EQ(starOf({record()}), (StarStage{0, 0}));
    EXPECT_EQ(gPLAYER.getEvolveStoneCount(), 5000);
}

TEST_F(Stars, AHeroChosenWhileThePiecesDropInPaysForNoStar)
{
    constexpr int other = 31004;
    changeRole([this](server::Player& player) {
        const std::string second = player.addHero(other)["uid"].text();
        player.addHeroExp(second, 1e9);
        for (int slot = 1; slot <= 8; ++slot) {
            player.give(pieces({})[format("equip%d", slot)], 1);
            // The second hero already wears its full set, so a star would be possible for it at
            // once if the page mixed up the two heroes.
            player.hero(second)["UpStageEquip"].set(slot - 1, getEquipset(other, {})[format("equip%d", slot)]);
        }
    });
    open();
    tap("ButtonUpStage");
    // At this moment the pieces are on the first hero, but the star has not been asked for yet.
    // The choice of the other hero must fall into this gap.
    ASSERT_TRUE(until([&] { return starSet({record()}).isFilled(); }, 10));
    ASSERT_TRUE(tapOn("ButtonUpLevel"));
    steps(5);
    ASSERT_TRUE(tapOn("Item_3"));
    steps(120);
    EXPECT_EQ(starOf({sMercenaryData.getItemByMember("id", other)}), (StarStage{0, 0}));
    EXPECT_EQ(gPLAYER.getEvolveStoneCount(), 5000);
}

TEST_F(Stars, AHeroChosenBeforeASlowReplyKeepsItsPieces)
{
    constexpr int other = 31004;
    // Fills the eight places without any request. It is used for the server's and the client's
    // records, so that the star is possible on both sides.
    const auto wearAll = [](const Value& heroRecord) {
        for (int slot = 1; slot <= 8; ++slot)
            heroRecord["UpStageEquip"].set(slot - 1, getEquipset(heroRecord["id"].id(), {})[format("equip%d", slot)]);
    };
    changeRole([&](server::Player& player) {
        wearAll(player.hero(uid));
        wearAll(player.addHero(other));
    });
    const Value otherHero = sMercenaryData.getItemByMember("id", other);
    wearAll(record());
    wearAll(otherHero);
    open();
    pressAndChooseTheThirdHeroBeforeTheReply("ButtonUpStage");
    // Proves that the reply has not arrived yet. Otherwise the test would not cover the change of
    // hero before it.
    EXPECT_EQ(starOf({record()}), (StarStage{0, 0}));
    ASSERT_TRUE(until([&] { return starOf({record()}) == StarStage{0, 1}; }, 10));
    steps(5);
    EXPECT_FALSE(starSet({record()}).isFilled());
    // The reply empties the places of the hero for whom the star was requested, and the hero on
    // the page keeps its pieces.
    EXPECT_TRUE(starSet({otherHero}).isFilled());
}

TEST_F(Stars, PiecesFromASlowReplyAreNotOnTheHeroChosenMeanwhile)
{
    constexpr int other = 31004;
    changeRole([this](server::Player& player) {
        player.addHero(other);
        player.give(pieces({})["equip1"], 1);
    });
    open();
    pressAndChooseTheThirdHeroBeforeTheReply("Button_auto_equip");
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    // The piece must be recorded for the hero of the request, although another one is on the page
    // when the reply arrives.
    EXPECT_EQ(record()["UpStageEquip"][0], pieces({})["equip1"]);
    EXPECT_EQ(sMercenaryData.getItemByMember("id", other)["UpStageEquip"][0].id(), 0);
}

TEST_F(Stars, AMadePieceStaysOpenUntilThePlayerGoesBack)
{
    // Two steps of crafting: the first makes `cap` from 111001, the second makes `nextCap` from
    // `cap`. The materials are enough to make `cap` twice.
    constexpr int cap = 111011, nextCap = 111101, ore = 121001, nextOre = 121002, dust = 59;
    changeRole([&](server::Player& player) {
        for (const auto& [item, count] : {std::pair{111001, 2}, {ore, 2}, {nextOre, 1}, {dust, 900}})
            player.give(item, count);
    });
    open();
    rolegrow::equipInfoUI::open({.id = nextCap, .kind = rolegrow::equipInfoUI::SetPiece});
    // Waits before the tap, so that the box opened by the previous tap is in place.
    const auto tapNext = [this](std::string_view name) {
        steps(20);
        EXPECT_TRUE(tapOn(name)) << name;
    };
    // The name beside the crafting button tells which item's recipe is open.
    const auto isMaking = [](int id) {
        return child<Label>(*visibleNode("Button_com")->parent(), "Text_name").text()
            == cfg("object", id)["name"].text();
    };
    tapNext("ButtonComposition");
    // Goes from the recipe of `nextCap` to that of its first material, which becomes the item to
    // be made.
    tapNext("prop1");
    steps(20);
    ASSERT_TRUE(isMaking(cap));
    const double gold = gPLAYER.getGold();
    tapNext("Button_com");
    ASSERT_TRUE(until([] { return getHavePropNum(cap) == 1 && isTextShown("合成成功"); }, 5));
    steps(5);
    // One `cap` now exists, but the recipe stays open so that the player can make a second one.
    EXPECT_TRUE(isMaking(cap));
    tapNext("Button_com");
    ASSERT_TRUE(until([] { return getHavePropNum(cap) == 2 && gNet.queuedRequests() == 0; }, 5));
    // Taps the first item of the list while the animation for the new item is still running.
    const Vec2 firstItem = visibleNode("list_view")->findDeep("prop")->centreInScreenSpace();
    for (const auto phase : {engine::Director::Pointer::Down, engine::Director::Pointer::Up})
        director().sendPointer(phase, firstItem);
    steps(3);
    // The first entry in the list is the item from which the player came, so the tap leads back to
    // it.
    EXPECT_TRUE(isMaking(nextCap));
    EXPECT_EQ(gPLAYER.getGold(), gold - 2 * recipeFrom(111001)["cost"].number());
}

TEST_F(Stars, ACraftedItemIsShownBesideItsRecipe)
{
    constexpr int cap = 111011;
    changeRole([](server::Player& player) {
        for (const auto& [item, count] : {std::pair{111001, 1}, {121001, 1}, {59, 900}})
            player.give(item, count);
    });
    open();
    rolegrow::equipInfoUI::open({.id = cap});
    steps(20);
    ASSERT_TRUE(tapOn("ButtonComposition"));
    steps(20);
    // The place of the item's panel while the recipe is open. It must be the same after the
    // crafting.
    const double besideTheRecipe = visibleNode("PanelBaseInfo")->x();
    ASSERT_TRUE(tapOn("Button_com"));
    ASSERT_TRUE(until([] { return isTextShown("合成成功"); }, 5));
    steps(20);
    EXPECT_EQ(visibleNode("PanelBaseInfo")->x(), besideTheRecipe) << "it would cover the recipe";
    EXPECT_EQ(getHavePropNum(cap), 1);
}

TEST_F(Stars, MaterialsForOneStepAreNotCountedAgainForTheNext)
{
    // Replaces the client's whole bag, so no case is influenced by the one before. Returns how
    // many of the item can be made from it, including steps in between.
    const auto make = [](std::int64_t id, std::initializer_list<std::pair<int, int>> bag) {
        const Value items = Value::record();
        for (const auto& [item, count] : bag)
            items.set(std::to_string(item), Value::record({{"id", item}, {"count", count}}));
        sProps = ServerList(items);
        return GetPropState(id).count;
    };
    constexpr int gem = 1250101, cap = 111011, nextCap = 111101, ore = 121001, nextOre = 121002, dust = 59;
    const int gems = static_cast<int>(recipeFrom(gem)["material_num1"].integer()); // for one of the next level
    const int dustForCap = static_cast<int>(recipeFrom(cap)["material_num3"].integer());
    // If 3 gems make one of the next level, the level after that takes 9: 8 gems give none, and 20
    // give two with 2 left over. In the third case, 3 gems make the one that is missing beside the
    // 2 of the next level.
    EXPECT_EQ(make(gem + 2, {{gem, gems * gems - 1}}), 0);
    EXPECT_EQ(make(gem + 2, {{gem, 2 * gems * gems + 2}}), 2);
    EXPECT_EQ(make(gem + 2, {{gem, gems}, {gem + 1, gems - 1}}), 1);
    // The dust is enough for one step. With the finished `cap` in the bag that is the last step,
    // but from 111001 there are two steps to pay for.
    EXPECT_EQ(make(nextCap, {{cap, 1}, {nextOre, 1}, {dust, dustForCap}}), 1);
    EXPECT_EQ(make(nextCap, {{111001, 1}, {ore, 1}, {nextOre, 1}, {dust, dustForCap}}), 0)
        << "the dust is enough for only one of the two pieces";
}

// Before a hero is made golden, the screen shows the strength that the hero will have then. The hero must get exactly
// this strength.
TEST_F(Stars, AHeroWhoBecomesGoldenGetsThePromisedStrength)
{
    const GrowRole role{record()};
    // Works out the strength with another rarity without changing the hero. The check at the end
    // relies on this: if the record were changed here, `before` would equal `promised`.
    const double promised = attributesWith(role, {{"Rarity", 3}}).getForceValue();
    const double before = attributesWith(role).getForceValue();
    role.data.set("Rarity", 3);
    EXPECT_EQ(attributesWith(role).getForceValue(), promised);
    EXPECT_GT(promised, before);
}

TEST_F(Stars, TheFirstMissingConditionForAGoldenHeroIsShown)
{
    const GrowRole role{record()};
    role.data.set("QualityLv", 4);
    const Value price = cfg("tupocailiao", gCon.qualityStageOfLevel(4, 1));
    // The first row lacks everything, so it shows that gold is named before the other conditions.
    // The last row lacks nothing.
    const struct {
        int gold, shards, stones, level; // how much is missing
        const char* answer;
    } cases[] = {{1, 1, 1, 1, "突破所需金币不足！"}, {0, 1, 0, 0, "突破材料不足！"}, {0, 0, 1, 0, "突破材料不足！"},
        {0, 0, 0, 1, "突破所需等级不足！"}, {0, 0, 0, 0, ""}};
    for (const auto& [gold, shards, stones, level, answer] : cases) {
        // Gives exactly the price minus the missing amount, so a row with 0 has just enough and a
        // row with 1 is one short.
        gPLAYER.setGold(price["jinbixiaohao"].number() - gold);
        sProps = ServerList(Value::record(
            {{"1", Value::record({{"id", 1210401}, {"count", price["suipianxiaohao"].number() - shards}})},
                {"2", Value::record({{"id", 70}, {"count", price["tuposhixiaohao"].number() - stones}})}}));
        role.data.set("Lev", cfg("tupo", 31001)["tupolevel"].integer() - level);
        EXPECT_EQ(whyNotBreak(role), answer);
    }
    // After the last row the price is still covered, so it is the rarity alone that now rules out
    // a further breakthrough.
    role.data.set("Rarity", 3);
    EXPECT_FALSE(isCanBreak(role));
}

} // namespace
