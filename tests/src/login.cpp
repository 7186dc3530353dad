/*
 * Plays through the login against a game server that the test controls, from the first button to
 * the choice of a hero or the city. The usual path is to open the login window, sign in, wait for
 * the button that begins, and touch it. The tests disturb one step of this path, through the
 * service address, the server list, the port in AccountData or simulated faults, and then expect a
 * message and a successful second attempt. Many of these settings are global or belong to the
 * server, so a test must restore them before the step that should succeed. The last test needs no
 * screen and checks only how the server list is filtered.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "data/gamesetting.h"
#include "init.h"
#include "scene/createrole/createrolescene.h"
#include "scene/login/accountui.h"
#include "scene/login/logindui.h"
#include "scene/login/loginscene.h"
#include "scene/login/start_login.h"

#include "base/json.h"
#include "base/log.h"
#include "rules/commands.h"

namespace {

// Tests of the login screen with an account that has no role yet.
struct Login : GameTest {
    Login()
    {
        setUpGame();
        gameServer->accounts().create("tester", "secret");
        auto newScene = make<login::loginScene>();
        // A plain pointer to the screen that the director shows. It must be set again after the
        // screen is replaced, as in startAgain, before signInAs may be used.
        scene = newScene.get();
        director().replace(newScene);
        until([] { return visibleNode("Button_login"); });
        steps(2);
    }
    ~Login() override
    {
        // Tests change the service address and the introduction flag. Both are global, so they are
        // reset here, which also happens when an assertion has ended the test early.
        gConfig = {};
        STARTS_WITH_INTRO = false;
    }

    // Hides the function of the same name in GameTest, which takes a node and must be called with
    // its class name. The result tells whether the touch found its target, not whether it had an
    // effect.
    bool tap(std::string_view name)
    {
        steps(15); // players need a moment to see a new button, and touches before that are ignored
        const bool isVisible = tapOn(name);
        steps(3);
        return isVisible;
    }
    void signInAs(std::string_view name, std::string_view password)
    {
        // Fills in both fields directly, so the login window must be open already. A failed
        // assertion leaves only this helper, and the calling test goes on.
        scene->account->resetAccount(name, password);
        ASSERT_TRUE(tap("Button_sure"));
    }
    void enterCity()
    {
        ASSERT_TRUE(tap("Button_login"));
        signInAs("tester", "secret");
        ASSERT_TRUE(until(canBegin));
        ASSERT_TRUE(tap("Button_begin"));
        ASSERT_TRUE(until([] { return director().top()->name() == "createRoleScene" && !director().fading(); }));
        // Creates the role by a direct request, without using the buttons of the hero screen,
        // which have tests of their own.
        gNet.SendPack(Value::record({{"cmd", CLI_CREATE_USER}, {"RoleName", "晨曦"}, {"RoleType", 400}}));
        ASSERT_TRUE(until([] { return director().top()->name() == "mainScene"; }));
    }
    bool waitForText(std::string_view text, double seconds = 30)
    {
        // Returns as soon as the text appears, so the time is only an upper limit. A test that
        // expects false waits for all of it.
        return until([&] { return isTextShown(text); }, seconds);
    }
    static bool canBegin() { return visibleNode("Button_begin"); }
    void startAgain()
    {
        // Clears the data of the last role before the new screen exists. The local storage is not
        // reopened here; a test that wants to imitate a new program start calls gLocal.open()
        // first.
        gFun.dispose();
        director().clear();
        auto again = make<login::loginScene>();
        scene = again.get();
        director().replace(again);
        ASSERT_TRUE(until([] { return visibleNode("Button_login"); }));
        steps(2);
    }

    LogCapture log;
    login::loginScene* scene;
};

TEST_F(Login, NothingOfTheLastRoleIsLeftForTheNext)
{
    // The three stores get something to lose, otherwise they could be empty without any work by
    // dispose.
    gLogicData.set("FriendListData", Value::list({1}));
    gNewChatData.set("5", Value::list({"hello"}));
    gMailList.push(1);
    gFun.dispose();
    EXPECT_TRUE(gLogicData.empty() && gNewChatData.empty() && gMailList.empty());
}

TEST_F(Login, ANewAccountShowsItsPassword)
{
    // Switches by hand from the login window to the start window, because the quick registration
    // begins there.
    scene->account->setVisible(false);
    scene->start_login->setVisible(true);
    ASSERT_TRUE(tap("Button_regist"));
    ASSERT_TRUE(waitForText("密码  9075"));
    ASSERT_TRUE(waitForText("账号  player"));
    // Button_Sure and Button_sure are different buttons: the first closes the message, the second
    // confirms the login window.
    ASSERT_TRUE(tap("Button_Sure"));
    EXPECT_FALSE(isTextShown("9075"));
    ASSERT_TRUE(tap("Button_sure"));
    EXPECT_TRUE(until(canBegin));

    // This password was generated, so the player may forget it. Therefore, the login screen shows it in the empty
    // password field, both at the next start and after a refused login.
    gLocal.open();
    director().replace(make<login::loginScene>());
    // The old screen had the button that begins. Waiting for it to vanish as well makes sure that
    // the new screen is the one being tested.
    ASSERT_TRUE(until([] { return !canBegin() && visibleNode("Button_login"); }));
    steps(2);
    ASSERT_TRUE(tap("Button_login"));
    EXPECT_TRUE(isTextShown("快速注册的密码：9075"));
    ASSERT_TRUE(tap("TextField_account"));
    // Tab must move from the account to the password, which the check of the field below confirms.
    director().onTextKey(Key::Tab);
    director().onText("1234");
    EXPECT_EQ(static_cast<TextField&>(*visibleNode("TextField_password")).text(), "1234");
    director().onTextKey(Key::Enter);
    ASSERT_TRUE(waitForText("帐号或密码错误!"));
    EXPECT_TRUE(isTextShown("快速注册的密码：9075"));
    // The hint stands in the empty password field, so the typed text has to go before it can be
    // seen. It must also outlast the error message, hence the wait.
    static_cast<TextField&>(*visibleNode("TextField_password")).setText("");
    ASSERT_TRUE(until([] { return !isTextShown("帐号或密码错误!"); }));
    EXPECT_TRUE(isTextShown("快速注册的密码：9075"));
    ASSERT_TRUE(tap("TextField_account"));
    // One more character makes this another account name, to which the generated password does not
    // belong.
    director().onText("7");
    EXPECT_FALSE(isTextShown("快速注册的密码：9075")) << "the password must not be shown for another account";

    // The name was generated, too. Players who don't remember it learn it after a refused login.
    gLocal.addLocalInfoOfAccount("anna", 0, {}, {});
    // Enter in the account field leads on to the password field, and Enter there submits the
    // login.
    director().onTextKey(Key::Enter);
    director().onText("1234");
    director().onTextKey(Key::Enter);
    ASSERT_TRUE(waitForText("帐号或密码错误!"));
    EXPECT_TRUE(isTextShown("快速注册的账号："));
    EXPECT_FALSE(isTextShown("anna")) << "others must not see a name that its player has chosen";
}

TEST_F(Login, EscapeClosesTheFrontWindowBeforeTheGame)
{
    const auto escape = [this] {
        director().sendKey(Key::Escape, true);
        director().sendKey(Key::Escape, false);
        steps(3);
    };
    scene->account->setVisible(false);
    scene->start_login->setVisible(true);
    ASSERT_TRUE(tap("Button_regist"));
    ASSERT_TRUE(waitForText("密码  9075"));
    // Four presses go back step by step: from the message to the login window, from there to the
    // start window, then to the question about quitting, and the last press closes that question.
    escape();
    EXPECT_FALSE(isTextShown("9075"));
    EXPECT_TRUE(scene->account->visible());
    escape();
    EXPECT_TRUE(scene->start_login->visible()) << "the same as with the arrow";
    // Makes sure that one press does not both go back and ask about quitting.
    EXPECT_FALSE(isTextShown("您确定要退出游戏吗？"));
    escape();
    EXPECT_TRUE(isTextShown("您确定要退出游戏吗？"));
    escape();
    EXPECT_FALSE(isTextShown("您确定要退出游戏吗？"));
}

TEST_F(Login, ShowsErrorsAndLetsThePlayerTryAgain)
{
    ASSERT_TRUE(tap("Button_login"));
    signInAs("tester", "wrong");
    EXPECT_TRUE(waitForText("帐号或密码错误!"));
    const std::string service = gConfig.SERVICE_URL;
    // No server is expected on this local port, so the request fails and the player should read
    // about the network, not about the password.
    gConfig.SERVICE_URL = "http://127.0.0.1:1";
    signInAs("tester", "secret");
    EXPECT_TRUE(waitForText("网络繁忙,请稍候重试!"));
    gConfig.SERVICE_URL = service;

    // Two different failures follow. Without a list, loading counts as failed; with an empty list,
    // loading worked but no server is open. The original is kept to be put back at the end.
    const Value servers = std::exchange(gameServer->web().servers, Value());
    signInAs("tester", "secret");
    ASSERT_TRUE(waitForText("获取服务器列表失败,请重试"));
    gameServer->web().servers = Value::list();
    // Loads the list again without a new login, so the player does not have to type the account
    // once more.
    ASSERT_TRUE(tap("Button_Update"));
    ASSERT_TRUE(waitForText("暂时没有开放的服务器,请稍后重试"));
    EXPECT_FALSE(canBegin());
    gameServer->web().servers = servers;
    ASSERT_TRUE(tap("Button_Update"));
    EXPECT_TRUE(until(canBegin));

    // At the next start, the name is filled in, but not the password.
    gLocal.open();
    director().replace(make<login::loginScene>());
    ASSERT_TRUE(until([] { return !canBegin() && visibleNode("Button_login"); }));
    steps(2);
    ASSERT_TRUE(tap("Button_login"));
    EXPECT_EQ(static_cast<TextField&>(*visibleNode("TextField_account")).text(), "tester");
    EXPECT_EQ(static_cast<TextField&>(*visibleNode("TextField_password")).text(), "");
    ASSERT_TRUE(tap("TextField_password"));
    director().onText("secret");
    director().onTextKey(Key::Enter);
    EXPECT_TRUE(until(canBegin)) << "no further tap must be needed";
}

TEST_F(Login, RetriesAfterALostReplyAndReportsAFullDisk)
{
    ASSERT_TRUE(tap("Button_login"));
    server::TcpServer& web = gameServer->web().tcpServer;
    // The normal handler is kept, both to answer requests later and to be restored at the end.
    const auto answers = web.onBytes;
    bool full = true, hasClosedOnce = false;
    // While full is true, each request gets status 503. After that, exchange returns false once,
    // so the first request is cut off without a reply, and true from then on, so later ones are
    // answered normally. A single lost reply must be retried without the player noticing.
    web.onBytes = [&](server::TcpServer::ConnectionId connection, std::string_view request) {
        if (full)
            web.send(connection, "HTTP/1.1 503 Service Unavailable\r\nContent-Length: 0\r\n\r\n");
        else if (std::exchange(hasClosedOnce, true))
            answers(connection, request);
        else
            web.close(connection);
    };
    signInAs("tester", "secret");
    EXPECT_TRUE(waitForText("服务器的磁盘已满"));
    full = false;
    signInAs("tester", "secret");
    // Waits for either outcome, so an error ends the wait at once. The next line then demands
    // success.
    EXPECT_TRUE(until([] { return canBegin() || isTextShown("网络繁忙"); }));
    EXPECT_TRUE(canBegin());
    // The replaced handler refers to local variables of this test and must not outlive them.
    web.onBytes = answers;
}

TEST_F(Login, TheServerThatWasPlayedLastIsSelected)
{
    // The second server starts as a clone, so giving it a new id and name leaves the first one
    // unchanged.
    const Value servers = gameServer->web().servers, other = servers[0].clone();
    other.set("ServerID", 77);
    other.set("viewid", 77);
    other.set("ServerName", "旧港");
    other.set("Info", "");
    servers.push(other);
    ASSERT_TRUE(tap("Button_login"));
    signInAs("tester", "secret");
    ASSERT_TRUE(until(canBegin));
    // Shows that the new server is not the default. Otherwise the final check would prove nothing
    // about remembering it.
    EXPECT_FALSE(isTextShown("旧港"));
    ASSERT_TRUE(tap("serverTouch"));
    ASSERT_TRUE(waitForText("旧港", 2));
    // The list entry is found by its text, which must match completely.
    GameTest::tap(*firstVisible(director().top(), [](const Node& node) { return labelText(node) == "旧港"; }));
    ASSERT_TRUE(tap("Button_begin"));
    ASSERT_TRUE(until([] { return director().top()->name() == "createRoleScene" && !director().fading(); }));

    // Reopens the storage as at a program start, so the last server has to come from there.
    gLocal.open();
    startAgain();
    ASSERT_TRUE(tap("Button_login"));
    signInAs("tester", "secret");
    ASSERT_TRUE(until(canBegin));
    EXPECT_TRUE(isTextShown("旧港"));
}

TEST_F(Login, WaitsForASlowServerListAndIgnoresAnOldOne)
{
    ASSERT_TRUE(tap("Button_login"));
    const server::TcpServer silent(0); // accepts connections, but never replies
    // Sends the first request to the silent server and keeps the real address for the second one.
    const std::string service = std::exchange(gConfig.SERVICE_URL, "http://127.0.0.1:" + std::to_string(silent.port()));
    scene->loginUI->open();
    EXPECT_TRUE(waitForText("正在连接服务器", 3));
    gConfig.SERVICE_URL = service;
    // The first request is still unanswered at this point. The new one must succeed regardless,
    // and the notice about connecting must not stay.
    scene->loginUI->open();
    ASSERT_TRUE(until(canBegin));
    EXPECT_FALSE(isTextShown("正在连接服务器"));
}

TEST_F(Login, LogsInWhenTheServerCanBeReached)
{
    const Value server = gameServer->web().servers[0];
    const int port = gameServer->port();
    // The list now names a port where no connection succeeds, while signing in itself still works.
    server.set("Port", 1);
    ASSERT_TRUE(tap("Button_login"));
    signInAs("tester", "secret");
    ASSERT_TRUE(until(canBegin));
    const Node& begin = *visibleNode("Button_begin");
    // Touches the button near its right edge, at 190 for a width of 200, so its whole area must
    // react and not just the middle.
    for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up})
        director().sendPointer(phase, begin.toScreen({begin.width() * 0.95, begin.height() / 2}));
    EXPECT_TRUE(waitForText("正在连接服务器", 2));
    // This wait uses up its 7 seconds and the next one allows 3 more. The timeout must therefore
    // come between 7 and 10 seconds after the first message.
    EXPECT_FALSE(waitForText("连接服务器超时", 7)) << "the connection must not time out so early";
    ASSERT_TRUE(waitForText("连接服务器超时,请检查网络状态是否正常。", 3));
    ASSERT_TRUE(tap("Button_Sure"));
    EXPECT_FALSE(isTextShown("连接服务器超时"));

    // Now the server refuses the login, and the player must be able to type the account again.
    AccountData.set("Port", port);
    const Value sign = AccountData["Sign"];
    // A changed signature makes the server reject the login although the connection works.
    AccountData.set("Sign", "forged");
    ASSERT_TRUE(tap("Button_begin"));
    ASSERT_TRUE(waitForText("帐号或密码错误,登录失败..."));
    ASSERT_TRUE(tap("Button_Sure"));
    // The new login takes the port from the list again, so the entry needs the right one too.
    server.set("Port", port);
    // A delay of 3 seconds is shorter than the timeout checked above, so a slow server must not
    // cause an error.
    gameServer->simulatedFaults.delaySeconds = 3;
    signInAs("tester", "secret");
    ASSERT_TRUE(until(canBegin));
    ASSERT_TRUE(tap("Button_begin"));
    ASSERT_TRUE(until([] { return director().top()->name() == "createRoleScene" && !director().fading(); }));

    // One character is too short for a name.
    ASSERT_TRUE(tapOn("ModelPos"));
    ASSERT_TRUE(until([] { return visibleNode("Button_Begin"); }));
    steps(30);
    auto& name = static_cast<TextField&>(*visibleNode("TextField_Name"));
    name.setText("晨");
    ASSERT_TRUE(tap("Button_Begin"));
    EXPECT_TRUE(waitForText("名字长度要求2-8个字符", 1));
    // Another account gets a role directly, so the name typed next is already taken.
    const Value other = gameServer->accounts().create("other", "secret");
    gameServer->accounts().markChanged(other);
    other.ensureList("roles").push(Value::record({{"RoleData", Value::record({{"RoleName", "晨光"}})}}));
    name.setText("晨光");
    ASSERT_TRUE(tap("Button_Begin"));
    EXPECT_TRUE(waitForText("角色名已存在!", 10));
    // Lets the refused request finish before the next name is sent.
    until([] { return gNet.queuedRequests() == 0; });
    name.setText("晨曦");
    // The screen does not tell the id of its hero, so it is found through the configuration row
    // whose description is visible. It stays 0 if no row matches.
    std::int64_t shownHero = 0;
    for (const auto& [hero, texts] : cfg("hero_info").fields())
        if (firstVisible(director().top(), [story = texts["role_describe"].text()](const Node& node) {
                return labelText(node).find(story) != std::string::npos;
            }))
            shownHero = hero.id();
    ASSERT_TRUE(tap("Button_Begin"));
    EXPECT_TRUE(until([] { return gROLEDATA["RoleData"]["RoleName"].view() == "晨曦"; }));
    EXPECT_TRUE(until([] { return director().top()->name() != "createRoleScene"; }));
    EXPECT_EQ(gPLAYER.getRoleID(), shownHero) << "the player must get the hero on the screen";
}

TEST_F(Login, AsksThePlayerWhenTheServerKeepsHangingUp)
{
    int connections = 0;
    server::TcpServer closingServer(0);
    closingServer.onOpen = [&](server::TcpServer::ConnectionId) { ++connections; };
    // Accepts every connection but closes it at the first data, so connecting works and logging in
    // never does.
    closingServer.onBytes = [&](server::TcpServer::ConnectionId number, std::string_view) { closingServer.close(number); };
    ASSERT_TRUE(tap("Button_login"));
    signInAs("tester", "secret");
    ASSERT_TRUE(until(canBegin));
    // Only the port is exchanged after the server list has arrived, so the steps before it run
    // normally.
    AccountData.set("Port", closingServer.port());
    ASSERT_TRUE(tap("Button_begin"));
    ASSERT_TRUE(until([&] {
        // This server does not belong to the fixture, so the test must let it work in each round.
        // The wait of 0 keeps the game from being held up.
        server::TcpServer::wait({&closingServer}, 0);
        return visibleNode("sure");
    }, 20));
    // Limits how fast the game may retry before it asks the player.
    EXPECT_LE(connections, 25);
    // The real port must be back before the player agrees to another attempt.
    AccountData.set("Port", gameServer->port());
    ASSERT_TRUE(tap("sure"));
    EXPECT_TRUE(until([] { return director().top()->name() == "createRoleScene"; }));
}

// New players first play an introduction, the "first evening". The server does not know how far they have come in it.
// After an interruption, players who already have a role go to the city, and others choose a hero.
TEST_F(Login, ContinuesAfterTheFirstEveningWasInterrupted)
{
    // The fade must be over too, because the name changes before the screen is ready for the next
    // step.
    const auto isIn = [](std::string_view name) { return director().top()->name() == name && !director().fading(); };
    const auto enter = [&](const std::string& name) {
        ASSERT_TRUE(tap("Button_login"));
        signInAs(name, "secret");
        ASSERT_TRUE(until(canBegin));
        steps(2);
        ASSERT_TRUE(tap("Button_begin"));
    };
    STARTS_WITH_INTRO = true;
    // Each row names an account, the screen where it is interrupted and the screen expected after
    // the restart. Only "chooser" stops before a hero is created and has to choose again; the
    // others have a role by then and go to the city.
    const struct {
        const char *account, *interruptedAt, *next;
    } cases[] = {
        {"chooser", "createRoleScene", "createRoleScene"},
        {"waiter", "firstMainScene", "mainScene"},
        {"fighter", "newBieBattle", "mainScene"},
        {"tester", "secondMainScene", "mainScene"},
    };
    for (const auto& testCase : cases) {
        SCOPED_TRACE(testCase.interruptedAt);
        // The account "tester" exists already from the constructor; the others are created here.
        if (gameServer->accounts().byName(testCase.account).missing())
            gameServer->accounts().create(testCase.account, "secret");
        enter(testCase.account);
        ASSERT_TRUE(until([&] { return isIn("createRoleScene"); }));
        // If the interruption happens on the hero screen itself, no hero may be created, so this
        // step is left out.
        if (!isIn(testCase.interruptedAt)) {
            ASSERT_TRUE(tap("Button_info"));
            steps(30);
            ASSERT_TRUE(tap("Button_Begin"));
        }
        ASSERT_TRUE(until([&] {
            // Skips one part of the introduction after another until the wanted screen is reached.
            // A successful touch makes the expression false, so the wait goes on.
            return isIn(testCase.interruptedAt)
                || (visibleNode("Button_skip") && !director().fading() && !tapOn("Button_skip"));
        }));
        steps(300); // plays on until the middle of a dialogue
        startAgain();
        enter(testCase.account);
        EXPECT_TRUE(until([&] { return isIn(testCase.next); }));
        // Leaves the login screen ready for the next account.
        startAgain();
    }
}

TEST_F(Login, LogsInAgainAfterABrokenConnection)
{
    ASSERT_TRUE(tap("Button_login"));
    signInAs("tester", "secret");
    const auto isIn = [](std::string_view name) { return director().top()->name() == name && !director().fading(); };
    // Closes the connection without a reply; the next attempt reaches the real server.
    server::TcpServer closingServer(0);
    closingServer.onBytes = [&](server::TcpServer::ConnectionId number, std::string_view) {
        // The order of events gives exactly one failed attempt: after the first data, the port is
        // set to the real server, so the next attempt succeeds.
        closingServer.close(number);
        AccountData.set("Port", gameServer->port());
    };
    // The rounds are a normal login, one connection that is closed without a reply, and a server
    // that restarts while the player is on the login screen. The restarted server uses the same
    // port, since the game still knows only that one.
    const std::function<void()> faults[] = {[] {}, [&] { AccountData.set("Port", closingServer.port()); }, [&] {
        const int port = gameServer->port();
        gameServer.reset();
        // The game must notice the loss before a new server starts, otherwise the second wait
        // could end on the old state.
        until([] { return !gNet.IsConnect(); });
        startServer(port);
        until([] { return gNet.IsConnect() && !gNet.isLock(); }); // waits until the screen accepts touches again
    }};
    for (const auto& fault : faults) {
        ASSERT_TRUE(until(canBegin));
        steps(12); // a screen that becomes visible again ignores touches for a moment
        fault();
        // Uses tapOn because tap would first let 15 steps pass, in which the game could react to
        // the fault before the touch.
        ASSERT_TRUE(tapOn("Button_begin"));
        ASSERT_TRUE(until([&] {
            server::TcpServer::wait({&closingServer}, 0);
            return isIn("createRoleScene");
        }));
        // Going back returns to the login screen with the account still signed in, so each round
        // starts with the button that begins.
        ASSERT_TRUE(tap("Button_Back"));
        ASSERT_TRUE(until([&] { return isIn("loginScene"); }));
    }
}

TEST_F(Login, ReportsARoleThatCannotBeLoaded)
{
    const Value account = gameServer->accounts().byName("tester");
    // Adds a role that does not exist on the server to the account's list.
    account.ensureList("roles").push(Value::record({{"UserID", "lost"},
        {"RoleData", Value::record({{"RoleName", "失者"}})}}));
    ASSERT_TRUE(tap("Button_login"));
    signInAs("tester", "secret");
    ASSERT_TRUE(until(canBegin));
    ASSERT_TRUE(tap("Button_begin"));
    ASSERT_TRUE(waitForText("加载角色数据失败!"));
    ASSERT_TRUE(tap("Button_Sure"));
    // After the message is closed, no login may still be running, or the player could not start
    // another one.
    EXPECT_TRUE(scene->isIdle());
}

// Whatever is wrong with a reply, the player sees a message and can try again.
TEST_F(Login, ReportsInvalidRepliesAndLetsThePlayerTryAgain)
{
    // Assertions in a helper do not stop the caller. This macro does, so the rest runs only if the
    // city was reached.
    ASSERT_NO_FATAL_FAILURE(enterCity());
    ASSERT_TRUE(until([] { return !director().fading(); }));

    // Each row spoils one field in the reply to one command, either with another value or, for {},
    // with an empty one.
    const std::tuple<Command, const char*, Value> faults[] = {{CLI_AUTH, "reconnect", 5}, {CLI_SELECT_USER, "data", {}},
        {CLI_SELECT_USER, "result", "0"}, {CLI_LOAD_USER, "result", {}}};
    for (const auto& [command, field, value] : faults) {
        gFun.scene->reLogin();
        ASSERT_TRUE(until([] { return visibleNode("Button_login"); }));
        steps(2);
        // The new login leads to a new screen, so the pointer is renewed before signInAs uses it.
        scene = static_cast<login::loginScene*>(director().top());
        ASSERT_TRUE(tap("Button_login"));
        signInAs("tester", "secret");
        ASSERT_TRUE(until(canBegin));
        // The function refers to the variables of this loop round. It is removed after the message
        // appears, which also lets the second attempt succeed.
        gameServer->simulatedFaults.changePacket = [&](const Value& packet) {
            if (packet["cmd"].integer() == command)
                packet.set(field, value);
            return true;
        };
        ASSERT_TRUE(tap("Button_begin"));
        ASSERT_TRUE(waitForText(command == CLI_LOAD_USER ? "获取角色失败" : "加载角色数据失败!")) << commandName(command) << field;
        gameServer->simulatedFaults = {};
        ASSERT_TRUE(tap("Button_Sure"));
        // After a failed CLI_LOAD_USER, closing the message is enough to reach the city. After the
        // other faults, the player has to begin again.
        if (command != CLI_LOAD_USER) {
            ASSERT_TRUE(tap("Button_begin"));
        }
        ASSERT_TRUE(until([] { return director().top()->name() == "mainScene"; })) << commandName(command) << field;
    }
}

TEST_F(Login, EntersTheCityOnceIfEachReplyComesTwice)
{
    gameServer->simulatedFaults.twice = true;
    ASSERT_NO_FATAL_FAILURE(enterCity());
    // Holding a reference keeps the first city alive, so a second one could not get the same
    // address and pass the comparison.
    const Ref<Scene> city = director().top();
    steps(60);
    EXPECT_EQ(director().top(), city.get());
    // A repeated reply must not trigger a repeated request either.
    EXPECT_EQ(requestCount(CLI_SELECT_USER), 1);
}

TEST_F(Login, ASwipeThatBeginsOnAHeroTurnsTheHeroes)
{
    director().replace(make<createrole::createRoleScene>());
    steps(5);
    using Pointer = Director::Pointer;
    // Swipes from 640 to the given x and returns the tag of the hero in the middle, or 0 if there
    // is none. The positions are compared exactly, so the turning must have ended within the 15
    // steps.
    const auto drag = [&](double to) {
        director().sendPointer(Pointer::Down, {640, 420});
        director().sendPointer(Pointer::Move, {to, 420});
        director().sendPointer(Pointer::Up, {to, 420});
        steps(15);
        const Node& heroes = *visibleNode("PanelRoleList");
        for (const Ref<Node>& hero : heroes.children())
            if (hero->tag() > 0 && hero->position().x == heroes.find("NodeM")->position().x)
                return hero->tag();
        return 0;
    };
    // A swipe of 240 to the left brings hero 3, and 160 to the right brings hero 2 back. The
    // movement of 40 further below turns nothing and counts as a tap.
    EXPECT_EQ(drag(400), 3);
    EXPECT_EQ(drag(400), 3) << "there is no hero after the last one";
    EXPECT_EQ(drag(800), 2);
    EXPECT_FALSE(visibleNode("Button_Begin"));
    EXPECT_EQ(drag(600), 2);
    EXPECT_TRUE(visibleNode("Button_Begin")) << "a slight movement is still a tap, which chooses the hero";

    steps(30);
    ASSERT_TRUE(tap("Button_Right"));
    steps(30);
    // Pointer down and up at the same place are a tap. It shows that the arrow has led to hero 3,
    // and it also closes the buttons again.
    EXPECT_EQ(drag(640), 3) << "the arrow leads to the next hero";
    steps(30);
    EXPECT_FALSE(visibleNode("Button_Begin")) << "a tap beside the buttons leads back to the choice of heroes";
}

TEST_F(Login, TheHeroShowsTheNameInTheField)
{
    director().replace(make<createrole::createRoleScene>());
    until([&] { return tap("Button_info"); });
    steps(30);
    // The first round checks the name that is there from the beginning, the later ones a name that
    // was rolled.
    for (int roll = 0; roll < 3; ++roll) {
        const std::string name = dynamic_cast<TextField&>(*visibleNode("TextField_Name")).text();
        EXPECT_EQ(dynamic_cast<Label&>(*visibleNode("Text_name")).text(), name);
        ASSERT_TRUE(tap("Button_random"));
    }
    ASSERT_TRUE(tap("TextField_Name"));
    EXPECT_FALSE(visibleNode("Text_name")) << "the name must disappear while the player types";
    director().onText("晨星");
    director().onTextKey(Key::Enter);
    EXPECT_TRUE(isTextShown("晨星"));
}

TEST(ServerList, ShowsOnlyServersForTheDevice)
{
    // The order, the missing platform, the status 3 and the two stars are deliberate: each is a
    // case that the filter must handle.
    const char* list
        = R"([{"viewid": 5, "platform": 1, "status": 1, "ServerID": 5},
        {"viewid": 2, "status": 1, "Info": "*新区", "ServerID": 2},
        {"viewid": 9, "platform": 2, "status": 2, "ServerID": 9},
        {"viewid": 7, "status": 3, "Info": "*", "ServerID": 7},
        {"viewid": 1, "platform": 0, "status": 1, "ServerID": 1}])";
    struct Case {
        const char *platform, *channel;
        std::vector<int> servers;
    };
    // Servers 1 and 2, with platform 0 or none, suit every device. Platform 1 adds server 5 for
    // android, platform 2 adds server 9 for ios, but ios with channel 500004 gets 5 instead.
    // Server 7 with status 3 never appears, and the result is ascending although the list begins
    // with 5.
    for (const auto& [platform, channel, servers] : {Case{"windows", "0", {1, 2}}, {"android", "7", {1, 2, 5}},
             {"ios", "7", {1, 2, 9}}, {"ios", "500004", {1, 2, 5}}}) {
        const login::ServerChoice choice = login::serversFor(readJson(list).value, platform, channel);
        std::vector<int> found;
        for (const Value& server : choice.servers.items())
            found.push_back(static_cast<int>(server["ServerID"].integer()));
        EXPECT_EQ(found, servers) << platform << channel;
        // Servers 2 and 7 are marked with a star, but 7 is filtered out, so 2 is the default in
        // all cases. The star is only a mark and must be gone from the text.
        EXPECT_EQ(choice.defaultServer["ServerID"].integer(), 2);
        EXPECT_EQ(choice.defaultServer["Info"].view(), "新区");
    }
}

} // namespace
