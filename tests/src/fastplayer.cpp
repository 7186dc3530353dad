/*
 * Drives real screens against a local server and checks what the player gets to see when taps come
 * faster than the animations. The fixture signs in and gives the role the experience of level 60,
 * gold and diamonds. Each test then prepares data, opens a screen, taps, and waits either for the
 * server's reply or for a change in the client's data. Results are read from visible nodes or from
 * the role on the server. The step counts between two taps matter, because they decide which
 * animation is still running when the next tap comes.
 */
#include "tests/src/gametest.h"
#include "tests/src/visibletext.h"

#include "init.h"
#include "scene/common/items/new_get_reward_box.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/topbuttonbar.h"
#include "scene/rolegrow/rebrith/rebirth_data_process.h"
#include "server/player.h"

// Tests that players lose nothing if they leave a page or tap again while an animation still plays.

namespace {

struct FastPlayer : GameTest {
    FastPlayer()
    {
        setUpGame();
        signIn();
        changeRole([](server::Player& role) {
            role.addExp(role.tables("roleLevel", 60)["exp"].number());
            role.give(server::Gold, 1e7);
            role.give(server::Diamonds, 1000);
        });
    }
    // The first steps give a tap time to queue its request. With a queue that is still empty, the
    // wait would end at once. The last steps let the client begin to act on the reply.
    void waitForReply()
    {
        steps(3);
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0 && !gNet.isLock(); }));
        steps(3);
    }
    // Searches by type from the top scene downwards, so the box is found on whichever scene is
    // left after going back. The result is null if no box is visible.
    static NewGetPropsUI* rewardBox()
    {
        return dynamic_cast<NewGetPropsUI*>(firstVisible(director().top(),
            [](const Node& node) { return dynamic_cast<const NewGetPropsUI*>(&node); }));
    }
    // Lets the server add an item to all replies to this command. Otherwise, it adds one only by chance.
    static void addItem(Command command, const char* field, const Value& item)
    {
        // The present handler is copied into the new one, so the command is still really handled
        // before the field is overwritten. The command must therefore already have a handler. Of
        // `field` only the pointer is copied, so it must outlive the handler, as a string literal
        // does.
        server::onCommand(command, [=, handler = *server::findHandler(command)](server::Player& player,
                                       const Value& request, const Value& reply) {
            const int result = handler(player, request, reply);
            reply.set(field, item);
            return result;
        });
    }
};

TEST_F(FastPlayer, ReceivedItemsAreShownAlsoAfterLeavingTheScreen)
{
    const Value potion = Value::record({{"id", 1311001}, {"count", 1}});
    // The two commands carry the item in different shapes: one as a list, the other as a single
    // record.
    addItem(CLI_DAZAO_FUNCTION, "props", Value::list({potion}));
    addItem(CLI_KAOGU_ENTER, "item", potion);
    struct Case {
        const char *screen, *button, *backButton;
    };
    for (const auto& [screen, button, backButton] : {Case{"jewelScene", "dz", "back"},
             {"Airenxunbao_scene", "begin", "ButtonClose"}, {"digScene", "dig", "back"}}) {
        SCOPED_TRACE(screen);
        screens::push(screen);
        steps(90);
        ASSERT_TRUE(tapOn(button));
        waitForReply();
        ASSERT_TRUE(tapOn(backButton));
        // The box is looked for only after the scene has gone, so it must be visible on the scene
        // below.
        ASSERT_TRUE(until([&] { return director().top()->name() != screen; }, 2));
        ASSERT_TRUE(until([] { return rewardBox() != nullptr; }, 2));
        // A box that stayed open would also satisfy the search in the next round.
        EXPECT_TRUE(until([] { return rewardBox() == nullptr; }, 5)) << "the box must close by itself";
    }
}

TEST_F(FastPlayer, ItemsFromARebirthAreShownAlsoAfterClosingThePage)
{
    changeRole([](server::Player& role) { role.addHeroExp(role.addHero(31004)["uid"].view(), 500); });
    director().replace(make<mainScene>());
    steps(30);
    topbuttonbarcontrl.showTopBar(TopBarFunctionType::REBIRTH);
    steps(60);
    ASSERT_TRUE(tapOn("Row_1"));
    ASSERT_TRUE(until([] { return visibleNode("role_card") && !visibleNode("Text_none"); }));
    ASSERT_TRUE(tapOn("rebirth"));
    // The list becomes empty as soon as the client has the result, without waiting for the page to
    // show it. So the page is closed only 3 steps after that.
    ASSERT_TRUE(until([] { return rebirth::getAllCanRebirthData().empty(); }));
    steps(3);
    ASSERT_TRUE(tapOn("Panel_close"));
    EXPECT_TRUE(until([] { return visibleNode("Button_ok") != nullptr; }, 5));
    // The page must really be gone, otherwise the test would not have left it early.
    EXPECT_FALSE(visibleNode("rebirth"));
}

TEST_F(FastPlayer, TheGiftOfTheDayIsShownBeforeItsPanelCloses)
{
    screens::show("sevenDayUI");
    steps(30);
    ASSERT_TRUE(tapOn("get"));
    waitForReply();
    ASSERT_TRUE(tapOn("Button_close"));
    EXPECT_TRUE(until([] { return rewardBox() != nullptr; }, 2));
}

TEST_F(FastPlayer, AHarvestIsShownBeforeThePlayerCanLeave)
{
    changeRole([](server::Player& role) {
        const Value trials = role.buff().ensureRecord("ShiLian");
        for (const auto& [field, value] : {std::pair<const char*, Value>{"id", 1}, {"NanDu", 1}, {"Type", 1},
                 {"Time", role.clock.now()}, {"MissionId", role.tables("Trial", 1)["mission1"]}})
            trials.set(field, value);
        trials.set("MissionData", Value::record({{"1", Value::record({{"Star", Value::list({3, 0, 0, 0, 0})}})}}));
        // A `Value` is a handle to shared data. Without the clone, the server's later changes
        // would show up on the client before any message brought them.
        gROLEDATA["DataBuff"].set("ShiLian", trials.clone());
    });
    screens::push("shilianScene");
    ASSERT_TRUE(until([] { return visibleNode("LingQu"); }));
    steps(60);
    constexpr int stone = 101;
    const double stones = player().amountOf(stone);
    // Taps the widget directly, because the fixture's tap would run 16 more steps before the wait
    // below begins.
    dynamic_cast<Widget&>(*visibleNode("LingQu")->find("Button")).tap();
    // Waits for the stones on the server and for the client's lock to end. Escape follows without
    // a step in between, which is the earliest moment at which the player could leave.
    ASSERT_TRUE(until([&] { return player().amountOf(stone) > stones && !gNet.isLock(); }));
    for (const bool pressed : {true, false})
        director().sendKey(Key::Escape, pressed);
    EXPECT_TRUE(until([] { return visibleNode("Panel_Settlement"); }, 4));
}

TEST_F(FastPlayer, OnlyTheChosenCardsAreTurnedIntoDust)
{
    constexpr int card = 1317002;
    changeRole([](server::Player& role) {
        role.role().ensureRecord("PropData").set("7", Value::record({{"uid", "7"}, {"id", card}, {"count", 20}}));
    });
    // The client's bag gets the same 20 cards under the same uid as the server's record, since the
    // dialog works on the client and the check below reads the server.
    sProps.AddPropsByUid("7", card, 20);
    screens::show("tujianResolveUI");
    steps(30);
    const Node* dialog = visibleNode("fenjie_1");
    ASSERT_TRUE(dialog);
    tap(*dialog->find("item_1")->findDeep("slider")); // the middle of the slider chooses half of the cards
    // Only the first tap may count: 20 cards less the chosen 10 leave 10. If another tap also
    // dissolved cards, fewer would remain.
    for (int taps = 0; taps < 3; ++taps)
        tap(*dialog->find("fenjie_btn"));
    steps(120);
    EXPECT_EQ(player().amountOf(card), 10);
}

// A second quick tap is an accident, because the next hero has only just moved up. But a player who continues to tap
// wants to remove the next hero, too.
TEST_F(FastPlayer, ADoubleTapRemovesOneHeroFromTheLineUpAndSteadyTapsRemoveAll)
{
    const Value lineUp = Value::list();
    changeRole([&](server::Player& role) {
        for (const int hero : {31001, 31004, 31005})
            lineUp.push(role.addHero(hero)["uid"]);
    });
    gPLAYER.setPVEEmbattle(lineUp);
    screens::push("embattle", Value::record({{"missionId", 10101}}));
    steps(60);
    const auto countShown = [] {
        int count = 0;
        // The predicate is always false, so the search never stops early and visits all visible
        // nodes. It is used here only to count.
        firstVisible(director().top(), [&](const Node& node) {
            count += node.name() == "SpriteSelect";
            return false;
        });
        return count;
    };
    ASSERT_EQ(countShown(), 3);
    // Measured once, because the later taps must hit the same place even after other heroes have
    // moved up.
    const Vec2 place = visibleNode("Icon_2")->centreInScreenSpace();
    tapRepeatedly(place);
    EXPECT_EQ(countShown(), 2);
    steps(30);
    // Four taps for the two remaining heroes: up to two of them may be ignored as accidental, and
    // the line-up must still end empty.
    tapRepeatedly(place, 4);
    EXPECT_EQ(countShown(), 0);
}

} // namespace
