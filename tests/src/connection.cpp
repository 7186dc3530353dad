/*
 * Runs the client's connection against a game server in the same process and checks that requests,
 * replies and pushed messages survive restarts, cut packets, silence and a login elsewhere. A
 * typical test signs in, causes a fault, sends through gNet and lets until() run steps until the
 * queue is empty or a box asks the player. The server's lastRequests shows what arrived, in which
 * order and with which serial number. It begins empty in each new server object, and a restart
 * must use the port that was read before the reset, as the client comes back to that one.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "scene/chat/chat_data_process.h"
#include "server/commands.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/random.h"
#include "rules/commands.h"

namespace {

struct Connection : GameTest {
    static Value requestFor(Command command) { return Value::record({{"cmd", command}}); }
    std::vector<std::pair<int, int>> requestsSince(std::size_t index) const
    {
        std::vector<std::pair<int, int>> requests;
        for (std::size_t at = index; at < gameServer->lastRequests.size(); ++at)
            requests.emplace_back(gameServer->lastRequests[at]["cmd"].integer(),
                gameServer->lastRequests[at]["serialNum"].integer());
        return requests;
    }
};

TEST_F(Connection, ALoginSendsItsRequestsInOrder)
{
    signIn();
    director().clear();
    gFun.dispose();
    const std::size_t before = gameServer->lastRequests.size();
    // Serial numbers run on from one login to the next and do not start again at 1. CLI_AUTH
    // stands outside this count with 0.
    const auto last = static_cast<int>(gameServer->lastRequests.back()["serialNum"].integer());
    signIn();
    const std::vector<std::pair<int, int>> chain{{CLI_AUTH, 0}, {CLI_SERVERTIME_UPDATE, last + 1},
        {CLI_LOAD_USER, last + 2}, {CLI_SELECT_USER, last + 3}, {CLI_LOAD_LOOP_ACTIVE_MAIN, last + 4},
        {CLI_LOAD_SAVENDAY_ACTVE, last + 5}};
    EXPECT_EQ(requestsSince(before), chain);
    EXPECT_EQ(gROLEDATA["RoleData"]["RoleName"].view(), "测试勇者");
    EXPECT_NEAR(gTime.getServerTime(), gameServer->clock.now(), 0.5);
}

TEST_F(Connection, WaitingRequestsSurviveARestartOfTheServer)
{
    signIn();
    const int port = gameServer->port();
    std::size_t before = gameServer->lastRequests.size();
    gameServer->simulatedFaults.silent = true; // the server receives the first request, but its reply is lost
    for (int count = 0; count < 3; ++count)
        gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    ASSERT_TRUE(until([&] { return gameServer->lastRequests.size() > before; }));
    // The first request is the only one that has reached the server so far. The others wait for
    // its reply.
    const auto first = static_cast<int>(gameServer->lastRequests.back()["serialNum"].integer());
    EXPECT_TRUE(gNet.isLock());
    gameServer.reset();
    steps(60);
    EXPECT_TRUE(gNet.isLock()) << "touches must be blocked while requests wait";
    startServer(port);
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    // The first request comes again under its old number because its reply was lost, and the two
    // that waited follow it in order.
    const std::vector<std::pair<int, int>> expected{
        {CLI_AUTH, 0}, {CLI_SERVERTIME_UPDATE, first}, {CLI_SERVERTIME_UPDATE, first + 1}, {CLI_SERVERTIME_UPDATE, first + 2}};
    EXPECT_EQ(requestsSince(0), expected);
    EXPECT_FALSE(gNet.isLock());
}

TEST_F(Connection, ARequestThatIsSentAgainCountsOnce)
{
    // The handler captures nothing, so it counts in a static variable. That keeps its value if the
    // test is repeated in one process and must be set back.
    static int times;
    times = 0;
    server::onCommand(CLI_VIP_MEI_RI, [](server::Player& player, const Value&, const Value&) {
        ++times;
        player.give(server::Gold, 100);
        return server::DONE;
    });
    signIn();
    const double gold = gPLAYER.getGold();
    gameServer->simulatedFaults.cutsPacket = true;
    // Goes out over a connection that breaks during the exchange, so that the client has to send
    // it again. The server must recognise it and not run the handler a second time, and the client
    // must still learn of the gold.
    gNet.SendPack(requestFor(CLI_VIP_MEI_RI));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    EXPECT_EQ(times, 1);
    EXPECT_EQ(player().role()["Gold"].number(), gold + 100);
    EXPECT_EQ(gPLAYER.getGold(), gold + 100) << "messages that were lost meanwhile are sent again";
}

// However often the connection breaks, the server handles each request once and in order, and the client passes one
// reply to the caller of each request.
TEST_F(Connection, NothingIsLostOrRepeatedHoweverOftenTheConnectionBreaks)
{
    static std::vector<int> done;
    done.clear();
    constexpr int item = 5000123;
    server::onCommand(CLI_VIP_MEI_RI, [](server::Player& player, const Value& request, const Value&) {
        done.push_back(static_cast<int>(request["number"].integer()));
        player.give(server::Gold, 1);
        player.give(item, 1);
        return server::DONE;
    });
    signIn();
    const double gold = gPLAYER.getGold();
    // A fixed seed, so that each run has the same choice of requests and faults and a failure can
    // be repeated.
    Random random(7);
    std::vector<int> sent, replied;
    const auto sender = make<Node>();
    // The node is a temporary object that is gone when this statement ends. Its request is still
    // answered, but the callback must not run.
    gNet.request(*make<Node>(), requestFor(CLI_SERVERTIME_UPDATE),
        [](const Value&) { ADD_FAILURE() << "the node that has sent the request no longer exists"; });
    for (int round = 0; round < 40; ++round) {
        for (auto left = random.integer(0, 3); left > 0; --left) {
            sent.push_back(static_cast<int>(sent.size()));
            gNet.request(*sender, Value::record({{"cmd", CLI_VIP_MEI_RI}, {"number", sent.back()}}),
                [&replied, number = sent.back()](const Value&) { replied.push_back(number); });
        }
        const int port = gameServer->port();
        // 0 cuts a packet, 1 closes the client's side, 2 restarts the server, and 3 leaves the
        // connection alone.
        const auto fault = random.integer(0, 3);
        if (fault == 0)
            gameServer->simulatedFaults.cutsPacket = true;
        else if (fault == 1)
            gNet.Disconnect();
        steps(static_cast<int>(random.integer(0, 12)));
        if (fault == 2) {
            gameServer.reset();
            steps(static_cast<int>(random.integer(0, 20)));
            startServer(port);
        }
    }
    ASSERT_TRUE(until([] {
        tapOn("sure"); // after too many attempts, the client asks whether to continue
        return gNet.queuedRequests() == 0;
    }, 120));
    steps(30);
    // The numbers count up from 0, so equal lists prove at once that nothing is missing, repeated
    // or out of order.
    EXPECT_EQ(done, sent);
    EXPECT_EQ(replied, sent);
    EXPECT_EQ(gPLAYER.getGold(), gold + static_cast<double>(sent.size()));
    EXPECT_EQ(sProps.getItemByMember("id", item)["count"].integer(), static_cast<int>(sent.size()));
}

TEST_F(Connection, InvalidRepliesDoNoHarm)
{
    signIn();
    LogCapture log;
    // The reply comes twice, and something that is no JSON comes with it. The callback must run
    // for one of the copies only.
    gameServer->simulatedFaults.twice = gameServer->simulatedFaults.noJson = true;
    int called = 0;
    gNet.setCMDCallback(CLI_SERVERTIME_UPDATE, [&](const Value&) { ++called; });
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(5);
    EXPECT_EQ(called, 1);

    gameServer->simulatedFaults = {};
    gNet.SendPack(requestFor(CLI_AI_REN_XUN_BAO));
    ASSERT_TRUE(until([] { return hasReceived(CLI_AI_REN_XUN_BAO); })) << "an unknown command must be answered";
    EXPECT_NE(gNet.pdata["result"].integer(), 0);
}

TEST_F(Connection, AFullDiskIsReportedForEveryRequest)
{
    server::onCommand(CLI_FUMO_FUNCITON, [](server::Player&, const Value&, const Value&) { return server::NOT_SAVED; });
    signIn();
    gNet.SendPack(requestFor(CLI_FUMO_FUNCITON));
    EXPECT_TRUE(until([] { return toastText().find("磁盘已满") != std::string::npos; }, 5));
}

TEST_F(Connection, DataKeptForARequestIsUsedForItsOwnReply)
{
    server::onCommand(CLI_FUMO_FUNCITON, [](server::Player&, const Value& request, const Value& reply) {
        reply.set("pos", request["pos"]);
        reply.set("outid", 15341516);
        return server::DONE;
    });
    signIn();
    const Value request = Value::record({{"FuMo", Value::list({0, 0, 0})}}), other = request.clone();
    // The client keeps tempData until the reply comes. Both requests wait at the same time and
    // must not share it: pos 1 writes outid to index 0 of the first list, pos 3 to index 2 of the
    // other.
    gNet.SendPack(Value::record({{"cmd", CLI_FUMO_FUNCITON}, {"pos", 1}, {"tempData", request}}));
    gNet.SendPack(Value::record({{"cmd", CLI_FUMO_FUNCITON}, {"pos", 3}, {"tempData", other}}));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    EXPECT_EQ(request["FuMo"], Value::list({15341516, 0, 0}));
    EXPECT_EQ(other["FuMo"], Value::list({0, 0, 15341516}));
}

TEST_F(Connection, PacketsToTheClientItselfNeedNoServer)
{
    signIn();
    gameServer.reset();
    ASSERT_TRUE(until([] { return !gNet.IsConnect(); }));
    // Each packet replaces the gold and does not add to it, so 3 shows that the last one was
    // handled last. Adding would give at least 6.
    for (int gold = 1; gold <= 3; ++gold)
        gNet.SendToThis(Value::record({{"cmd", CLI_CHANGE_GOLD}, {"num", gold}}));
    steps(10);
    EXPECT_EQ(gPLAYER.getGold(), 3);
}

TEST_F(Connection, TheReconnectQuestionStaysWhenTheSceneChanges)
{
    signIn();
    const int port = gameServer->port();
    gameServer.reset();
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    ASSERT_TRUE(until([] { return visibleNode("sure"); }));
    // Replaces the scene under the open question. The box must stay, since the waiting request
    // goes on only after the answer.
    director().replace(make<baseScene>());
    steps(30);
    startServer(port);
    ASSERT_TRUE(tapOn("sure")) << "the player must be able to answer the question";
    EXPECT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
}

TEST_F(Connection, ALoginThatIsLostStartsAgain)
{
    signIn();
    const int port = gameServer->port();
    gFun.dispose();
    connect(gameServer->accounts().byName("tester"));
    gameServer.reset(); // stops the server before it has received anything
    startServer(port);
    ASSERT_TRUE(until([] { return hasReceived(CLI_LOAD_USER); }))
        << "the client must log in again, and not continue the last role's connection";

    // Now the server restarts in the middle of the login, and no longer knows the session.
    gameServer.reset();
    startServer(port);
    gameServer->accounts().byName("tester").remove("session");
    ASSERT_TRUE(until([] { return hasReceived(CLI_LOAD_SAVENDAY_ACTVE); }));
    until([] { return gNet.queuedRequests() == 0; });
    // The broken attempts must not leave a second login running beside the last one, so the role
    // is selected once.
    EXPECT_EQ(requestCount(CLI_SELECT_USER), 1);
}

TEST_F(Connection, AnAccountCanPlayOnOnlyOneDevice)
{
    signIn();
    native::CClient elsewhere;
    elsewhere.InitNet();
    ASSERT_TRUE(until([&] { return elsewhere.ConnectToS("127.0.0.1", gameServer->port()) == 0; }));
    // Sends more packets than the client reads in one step, so that some are unread when the message about the other
    // login comes.
    for (int gold = 1; gold <= 3; ++gold)
        gameServer->realm.pushToAll(CLI_CHANGE_GOLD, Value::record({{"num", gold}}));
    elsewhere.SendJsonS(base::writeJson(sdk.workAuthMark()));
    exchangePackets();
    ASSERT_TRUE(until([] { return !gNet.IsConnect(); }));
    steps(60);
    director().sendKey(Key::Escape, false);
    steps(60);
    EXPECT_FALSE(gNet.IsConnect()) << "the client must not take the account back from the other device";
    EXPECT_NE(director().top()->findDeep("Image_Bg"), nullptr) << "a box must tell the player about the other login";
}

TEST_F(Connection, AReconnectDoesNotTakeTheAccountFromAnotherDevice)
{
    signIn();
    gNet.Disconnect(); // prevents that the client receives the message about the other login
    native::CClient elsewhere;
    elsewhere.ConnectToS("127.0.0.1", gameServer->port());
    exchangePackets();
    elsewhere.SendJsonS(base::writeJson(sdk.workAuthMark()));
    exchangePackets();
    // Takes the reply to the login out of the queue, so that an empty queue later means that
    // nothing else came for this device.
    ASSERT_NE(elsewhere.PopPackS(), "");
    EXPECT_TRUE(until([] { return director().top()->findDeep("Image_Bg") != nullptr; }))
        << "a box must tell the player about the other login";
    EXPECT_TRUE(elsewhere.IsConnect() && elsewhere.PopPackS().empty()) << "the other device must keep the account";
}

TEST_F(Connection, ARefusedLoginSendsNoFurtherRequests)
{
    director().replace(make<baseScene>());
    step();
    const Value account = gameServer->accounts().create("tester", "secret");
    connect(account);
    ASSERT_TRUE(until([] { return hasReceived(CLI_AUTH); }));
    EXPECT_EQ(gNet.pdata["result"].integer(), 0);
    gFun.dispose();
    // The signature is checked at the login, so it is replaced while the client is disconnected,
    // and the connection is then made by hand.
    AccountData.set("Sign", "forged");
    ASSERT_TRUE(until([&] { return gNet.ConnectTo("127.0.0.1", gameServer->port()); }));
    const std::size_t before = gameServer->lastRequests.size();
    gNet.SendPack(sdk.workAuthMark());
    ASSERT_TRUE(until([] { return hasReceived(CLI_AUTH); }));
    steps(10);
    EXPECT_NE(gNet.pdata["result"].integer(1), 0);
    EXPECT_EQ(gameServer->lastRequests.size(), before + 1);
}

// After a crash, the server does not know which messages its clients have received.
TEST_F(Connection, RolesAreLoadedAgainAfterTheServerCrashed)
{
    signIn();
    const int port = gameServer->port();
    gameServer.reset();
    // SQLite removes this file when a database is closed properly, so one that is left at the
    // start is a sign of a crash.
    writeFile(folder + "server/world.db-wal", "1"); // simulates that the server was killed
    startServer(port);
    ASSERT_TRUE(until([&] { return requestCount(CLI_SELECT_USER) == 1 && gNet.queuedRequests() == 0; }));
    gNet.Disconnect();
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    steps(30);
    EXPECT_EQ(requestCount(CLI_SELECT_USER), 1) << "the role must be loaded only once";
}

TEST_F(Connection, BackgroundRequestsDoNotLockTheScreen)
{
    signIn();
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    int taps = 0;
    Panel& button = director().top()->create<Panel>(Size{100, 100});
    button.onTap([&taps] { ++taps; });
    button.setPosition(600, 300);
    gameServer->simulatedFaults.delaySeconds = 2;
    // Without a lock the tap counts, with the next request it does not. So taps stays 1 until all
    // replies have come, and is then 2.
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE), GameConnection::withoutLock);
    tap(button);
    EXPECT_EQ(taps, 1);
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    tap(button);
    EXPECT_EQ(taps, 1) << "players must not be able to buy something twice by mistake";
    const auto nextScreen = make<baseScene>();
    Panel& nextButton = nextScreen->create<Panel>(canvasSize);
    nextButton.onTap([&taps] { ++taps; });
    director().push(nextScreen);
    steps(20);
    // If the reply had already come, the screen would no longer be locked and the tap would prove
    // nothing.
    ASSERT_GT(gNet.queuedRequests(), 0u);
    tap(nextButton);
    EXPECT_EQ(taps, 1) << "a screen that opens before the reply must be locked, too";
    director().pop();
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    tap(button);
    EXPECT_EQ(taps, 2);
    director().push(nextScreen);
    steps(20);
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    tap(nextButton);
    EXPECT_EQ(taps, 2) << "the same if the request is sent after the screen has opened";
}

TEST_F(Connection, AReplyDoesNotWaitBehindTheChatOfManyHours)
{
    gFun.chat = &chat_data_process;
    signIn();
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    director().setPaused(true); // the client does this while its window is minimized
    constexpr int lines = 140;
    // Leaves 280 messages for the paused client. The reply to the request below comes behind them
    // and must still arrive within one second.
    for (int line = 1; line <= lines; ++line) {
        gameServer->realm.pushToAll(CLI_CHAT_PUBLIC, Value::record({{"type", 1}, {"mess", line}}));
        gameServer->realm.pushToAll(CLI_SYSTEM_GUANGBO, Value::record({{"type", 1}, {"mess", line}}));
    }
    gameServer->realm.saveChanges();
    steps(30);
    director().setPaused(false);
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    EXPECT_TRUE(until([] { return gNet.queuedRequests() == 0; }, 1));
    // The newest line stands at index 0, so this is the number of the last one.
    EXPECT_EQ(gROLEDATA["messageData"][0][0]["mess"], lines) << "no line is lost";
    EXPECT_GE(gROLEDATA["messageData"][0].size(), std::size_t{lines});
}

TEST_F(Connection, AnExpiredTokenLeadsToTheLogin)
{
    signIn();
    clock.advance(8 * 86400);
    // The token is checked again at a new login only, so the connection has to break before its
    // age matters.
    gNet.Disconnect();
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    EXPECT_TRUE(until([] { return isTextShown("请重新登录"); }));
}

TEST_F(Connection, ASilentServerLeadsToAQuestion)
{
    signIn();
    gameServer->simulatedFaults.silent = true;
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    const auto isAsked = [] { return visibleNode("sure") != nullptr; };
    ASSERT_TRUE(until(isAsked, 90));
    // The lock must be off although the request still waits. Otherwise the player could not tap
    // the answer.
    EXPECT_FALSE(gNet.isLock());
    gameServer->simulatedFaults.silent = false;
    steps(30);
    ASSERT_TRUE(tapOn("sure"));
    EXPECT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
}

// The server accepts each reconnect and sends other messages, but one particular request never gets a reply.
TEST_F(Connection, ARequestThatIsNeverAnsweredLeadsToTheLogin)
{
    signIn();
    // The result decides whether a packet is delivered: false drops the reply to this command, and
    // all other packets pass.
    gameServer->simulatedFaults.changePacket = [](const Value& packet) {
        return packet["cmd"].integer() != CLI_SERVERTIME_UPDATE;
    };
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    // Wraps a condition for until() and pushes a message to the client at each 450th step. So the
    // connection does not look dead, and the client has to notice the one missing reply itself.
    const auto withPushes = [&](auto&& condition) {
        return [this, condition] {
            if (director().steps() % 450 == 0) {
                gameServer->realm.pushToAll(CLI_SYSTEM_GUANGBO, Value::record());
                gameServer->realm.saveChanges();
            }
            return condition();
        };
    };
    ASSERT_TRUE(until(withPushes([] { return visibleNode("sure") != nullptr; }), 90));
    EXPECT_FALSE(gNet.isLock());
    ASSERT_TRUE(tapOn("sure"));
    // After the second round without a reply, the client must give up and send the player to the
    // login instead of asking again.
    EXPECT_TRUE(until(withPushes([] { return isTextShown("请重新登录"); }), 90));
}

TEST_F(Connection, RequestsAfterTheEndOfTheConnectionAreDropped)
{
    signIn();
    gFun.dispose();
    LogCapture log;
    // A request kept here would wait for ever, and the lock with it. The log names the command
    // that was dropped.
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    EXPECT_EQ(gNet.queuedRequests(), 0u);
    EXPECT_FALSE(gNet.isLock()) << "nothing would ever unlock the screen";
    EXPECT_TRUE(log.contains("CLI_SERVERTIME_UPDATE"));
}

TEST_F(Connection, SendingDoesNotChangeTheCallersRequest)
{
    signIn();
    const Value request = Value::record({{"cmd", CLI_SERVERTIME_UPDATE}, {"tempData", 5}, {"list", Value::list({1})}});
    const Value before = request.clone();
    gNet.SendPack(request);
    // The same object goes out twice. The client must number a copy for each, since a number
    // written into the object itself would be shared by both.
    gNet.SendPack(request);
    EXPECT_EQ(request, before);
    // Changes the list while the requests may still wait in the queue, so the copy has to include
    // nested lists, too.
    request["list"].push(2);
    EXPECT_TRUE(until([] { return gNet.queuedRequests() == 0; }, 5))
        << "each of the two requests must have its own serial number";
    EXPECT_EQ(gameServer->lastRequests.back()["list"], Value::list({1}))
        << "the request was sent before the list changed";
}

TEST_F(Connection, AReconnectWithAnInvalidTokenLeadsToTheLogin)
{
    signIn();
    AccountData.set("Sign", "forged");
    gNet.SendPack(requestFor(CLI_SERVERTIME_UPDATE));
    gNet.Disconnect();
    ASSERT_TRUE(until([] { return isTextShown("请重新登录"); }));
    // Gives the client time for another attempt, which must not come.
    steps(60);
    EXPECT_FALSE(gNet.IsConnect() || gNet.isLock()) << "the client must stop trying";
}

} // namespace
