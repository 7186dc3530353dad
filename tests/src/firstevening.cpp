/*
 * Plays the opening story of a new player and checks that it reaches the city however the player
 * behaves. The fixture signs in and starts the story, and the tests then wait for scenes by name
 * and send taps or keys. One test also restarts the server again and again while the story runs.
 * The last test starts the older opening itself and follows how the shared role data is replaced
 * and restored.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "common/ploteventfunc.h"
#include "init.h"
#include "data/gamesetting.h"
#include "plotevent/newbiebattle/entrance.h"
#include "plotevent/newbievideo/kaichangdonghua.h"

namespace {

struct FirstEvening : GameTest {
    FirstEvening()
    {
        setUpGame();
        signIn();
        entrance.start();
    }

    // A new scene can be on top while it still fades in. Waiting for the end of the fade makes
    // sure that the next tap meets a finished scene.
    static bool isIn(std::string_view scene) { return director().top()->name() == scene && !director().fading(); }
    // Hides the fixture's tap for nodes. This one runs 2 steps instead of 16, so a second tap
    // follows quickly.
    void tap(Vec2 place)
    {
        director().sendPointer(Director::Pointer::Down, place);
        step();
        director().sendPointer(Director::Pointer::Up, place);
        step();
    }
    void tapTwice(std::string_view name)
    {
        const auto* button = dynamic_cast<Widget*>(director().top()->findDeep(name));
        ASSERT_TRUE(button) << name;
        // Kept before the first tap, because that tap may remove the button together with its
        // scene.
        const Vec2 place = button->centreInScreenSpace();
        tap(place);
        tap(place);
    }
};

TEST_F(FirstEvening, CanBeSkippedAtOnce)
{
    ASSERT_TRUE(until([] { return isIn("firstMainScene"); }));
    tapTwice("Button_skip");
    ASSERT_TRUE(until([] { return isIn("newBieBattle"); }));
    tapTwice("Button_skip");
    ASSERT_TRUE(until([] { return isIn("secondMainScene"); }));
    // A second tap on the button that also counted could leave another scene on the stack.
    EXPECT_EQ(director().depth(), 1u);
    EXPECT_FALSE(gFun.plotEvent->isSim());
}

// The player taps all the time, also in wrong places, and the connection breaks again and again.
TEST_F(FirstEvening, LeadsFromTheTownToTheCity)
{
    ASSERT_TRUE(until([] { return director().top()->name() == "firstMainScene"; }));
    std::vector<std::string> visited;
    // The client reconnects to the port that it knows, so each new server must listen on the same
    // one.
    const int port = gameServer->port();
    int calls = 0;
    const auto continueStory = [&] {
        // A name is added only when it changes. A scene that came back later would be listed twice
        // and fail the comparison below.
        if (const std::string& name = director().top()->name(); visited.empty() || visited.back() != name)
            visited.push_back(name);
        if (visited.back() == "mainScene")
            return true;
        // Each call runs at least 8 steps, 2 for the tap and 6 after it, so at least 320 steps lie
        // between two breaks.
        if (++calls % 40 == 0) {
            gameServer.reset();
            steps(20);
            startServer(port);
        }
        tap({640, 200});
        for (const char* hero : {"hero_2008", "hero_2009", "hero_2010", "hero_2011"})
            if (const Node* head = director().top()->findDeep(hero); head && head->visibleInTree())
                tap(dynamic_cast<const Widget&>(*head->find("headbg")).centreInScreenSpace());
        steps(6);
        return false;
    };
    // until() counts only its own step in each round, while a round takes at least 9. So the limit
    // of 120 seconds allows 18 minutes of game time or more.
    EXPECT_TRUE(until(continueStory, 120)); // `continueStory` also runs steps itself
    EXPECT_EQ(visited,
        (std::vector<std::string>{
            "firstMainScene", "battleLoadingScene", "newBieBattle", "secondMainScene", "mainScene"}));
}

TEST_F(FirstEvening, EscapeAsksBeforeItClosesTheGame)
{
    ASSERT_TRUE(until([] { return isIn("firstMainScene"); }));
    const auto escape = [this] {
        director().sendKey(Key::Escape, true);
        director().sendKey(Key::Escape, false);
        steps(3);
    };
    escape();
    EXPECT_TRUE(isTextShown("您确定要退出游戏吗？"));
    // The same key also takes the question back, and the story must then go on without a tap.
    escape();
    EXPECT_FALSE(isTextShown("您确定要退出游戏吗？"));
    EXPECT_TRUE(until([] { return isIn("newBieBattle"); })) << "the story must continue";
}

// The demo fight temporarily replaces the player's role. After each demo fight, the player's own role must be back.
TEST_F(FirstEvening, TheOlderOpeningRestoresThePlayersRole)
{
    // The second round uses another name, so a role kept from the first round would be noticed.
    for (const char* name : {"甲", "乙"}) {
        gROLEDATA["RoleData"].set("RoleName", name);
        kaichangdonghua::startKaichang();
        ASSERT_TRUE(until([] { return isIn("sdtBattle"); }));
        EXPECT_EQ(gROLEDATA["RoleData"]["RoleName"].text(), "新手测试");
        kaichangdonghua::jumpToMainScene();
        ASSERT_TRUE(until([] { return isIn("mainScene"); }));
        EXPECT_EQ(gROLEDATA["RoleData"]["RoleName"].text(), name);
        EXPECT_TRUE(sMercenaryData.getItemByKey("4").missing());
        EXPECT_FALSE(isNewbieAni());
    }
}

} // namespace
