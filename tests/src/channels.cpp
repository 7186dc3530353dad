/*
 * Plays through logins and payments from the login scene to the city, with a simulated store and a
 * game server that keeps its accounts while the client is closed and started again. Most tests
 * call startClient() and enterGame(), set how the store or server shall misbehave, call buy(), and
 * then compare the diamonds with the amount before. A purchase takes several steps: the client
 * requests a trade number, the store receives the payment, and the order stays pending until its
 * diamonds are credited. Tests wait for one of these steps before they disturb the next.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "init.h"
#include "scene/login/logandregister.h"
#include "scene/login/loginscene.h"
#include "scene/login/start_login.h"
#include "scene/recharge/chargemodule.h"
#include "scene/rolelist/rolelistscene.h"
#include "sdkplatform/simulatedsdk.h"
#include "sdkplatform/platformaskbase.h"
#include "sdkplatform/sdkdefine.h"
#include "start.h"

#include "base/json.h"
#include "base/log.h"
#include "native/device.h"
#include "rules/commands.h"

namespace {

// Tests of the distribution channels (app stores and their SDKs). A store logs the player in and takes the payments.
// gSimulatedSdk simulates one.
struct Channels : GameTest {
    // These objects are global and outlive the test, so whatever a test changes in them would
    // reach the next one. The client is closed first, while its settings are still in place, and
    // the SDK is chosen again after they are reset.
    ~Channels() override
    {
        closeClient();
        native::setPlatform("windows");
        gConfig = {};
        gSimulatedSdk = {};
        gSDK.choose();
    }
    // Ends only the client's side. The accounts and orders on `gameServer` remain, so a later
    // startClient() meets the same players.
    void closeClient()
    {
        gFun.dispose();
        director().clear();
    }
    // The platform and channel must be set before setUpGame(), so that the game is set up for this
    // store.
    void startClient(int channel, const std::string& platform = "android")
    {
        native::setPlatform(platform);
        gConfig.CURRENT_SDK = channel;
        setUpGame();
        director().replace(make<login::loginScene>());
    }
    static bool canBegin() { return visibleNode("Button_begin"); }
    // A scene counts only when its fade is over. The director has no scene after closeClient(),
    // hence the check for null.
    static bool isIn(std::string_view scene)
    {
        return director().top() && director().top()->name() == scene && !director().fading();
    }
    // A failed ASSERT leaves only this function, so callers wrap it in ASSERT_NO_FATAL_FAILURE to
    // stop as well. A player without a role passes through the scene that creates one, and others
    // come straight to the city.
    void enterGame()
    {
        ASSERT_TRUE(until(canBegin));
        steps(9); // players need a moment to see a new button, and touches before that are ignored
        ASSERT_TRUE(tapOn("Button_begin"));
        ASSERT_TRUE(until([] { return isIn("createRoleScene") || isIn("mainScene"); }));
        if (isIn("createRoleScene"))
            gNet.SendPack(Value::record({{"cmd", CLI_CREATE_USER}, {"RoleName", roleName}, {"RoleType", 400}}));
        ASSERT_TRUE(until([] { return isIn("mainScene"); }));
        // Requests sent on entering the city must be finished, because tests later use an empty
        // queue as the sign that their own request was answered.
        until([] { return gNet.queuedRequests() == 0; });
    }
    // This only requests the trade number. The store is asked to pay later, so tests wait for
    // hasStoreReceivedPayment().
    static void buy(int product = 101001) { gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", product}})); }
    static double diamonds() { return gROLEDATA["RoleData"]["KeJin"].number(); }
    static std::size_t pendingPayments() { return gCharge.uncreditedOrders(); }
    // The list of calls grows until a test clears it, so an earlier payment also counts here.
    static bool hasStoreReceivedPayment()
    {
        return std::ranges::count(gSimulatedSdk.calls, "pay", &std::pair<std::string, Value>::first) > 0;
    }
    // The amount must match exactly. If too much is credited and stays, this fails just as if
    // nothing had come.
    bool waitUntilCredited(double amount)
    {
        return until([=] { return diamonds() == amount && pendingPayments() == 0; });
    }

    // Used only when enterGame() has to create a role.
    std::string roleName = "晨曦";
    LogCapture log;
};

TEST_F(Channels, EachStoreLogsInAndCreditsAPaymentOnce)
{
    struct Case {
        int channel;
        const char *platform, *store = "160100";
    };
    bool first = true; // the first payment gives twice as much
    for (const auto& [channel, platform, store] : {Case{PLATFORM_ANDROID_ASK_ALL_517, "android"},
             {PLATFORM_IOS_ASK_ALL, "ios"}, {PLATFORM_IOS_ASK_ALL, "ios", "160101"},
             {PLATFORM_ANDROID_QRBGAME, "android"}, {PLATFORM_ANDROID_YJ_QRBGAME, "android"}}) {
        SCOPED_TRACE(format("%d %s", channel, store));
        gSimulatedSdk.channel = store;
        startClient(channel, platform);
        ASSERT_NO_FATAL_FAILURE(enterGame()); // the same player each time
        // The product is worth 60 diamonds. `std::exchange` returns true only in the first round,
        // which therefore expects 120, and the later rounds expect 60.
        const double diamondsBefore = diamonds(), bonus = std::exchange(first, false) ? 120 : 60;
        buy();
        EXPECT_TRUE(waitUntilCredited(diamondsBefore + bonus))
            << diamonds() - diamondsBefore << " diamonds were credited";
        // The wait above ends as soon as the amount is right. These steps give a second, wrong
        // credit time to appear.
        steps(200);
        EXPECT_EQ(diamonds(), diamondsBefore + bonus);
        EXPECT_TRUE(isTextShown(Value(diamonds()).toText())) << "the city shows the player's diamonds";
        for (const auto refusal : {SimulatedChannelSdk::No, SimulatedChannelSdk::Cancel}) {
            gSimulatedSdk.pay = refusal;
            // The successful payment is still in the list and would hide that the store was not
            // asked again.
            gSimulatedSdk.calls.clear();
            buy();
            steps(600);
            EXPECT_TRUE(hasStoreReceivedPayment()) << "after a refused payment, the player can try again";
            EXPECT_EQ(diamonds(), diamondsBefore + bonus);
            EXPECT_EQ(pendingPayments(), 0U);
        }
        gSimulatedSdk.pay = SimulatedChannelSdk::Yes;
        closeClient();
    }
}

TEST_F(Channels, ASecondPaymentCannotBeginDuringTheFirst)
{
    startClient(PLATFORM_IOS_ASK_ALL, "ios");
    ASSERT_NO_FATAL_FAILURE(enterGame());
    // The slow answer keeps the first payment open while the second one is requested.
    gSimulatedSdk.delay = 3;
    const double diamondsBefore = diamonds();
    buy();
    ASSERT_TRUE(until(hasStoreReceivedPayment));
    buy();
    EXPECT_TRUE(waitUntilCredited(diamondsBefore + 120)) << diamonds() - diamondsBefore << " diamonds were credited";
    steps(200);
    // A first payment gives 120. A second one would add 60 and make it 180.
    EXPECT_EQ(diamonds(), diamondsBefore + 120) << "an impatient player must not pay twice";
}

TEST_F(Channels, APaymentIsCreditedAfterTheGameWasClosed)
{
    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(enterGame());
    const double diamondsBefore = diamonds();
    buy();
    // The server may fall silent only after it has answered the request for the trade number, or
    // there would be no order to pay.
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0 && hasStoreReceivedPayment(); }));
    gameServer->simulatedFaults.silent = true; // the store takes the money, but the server's confirmation never comes
    ASSERT_TRUE(until([] { return pendingPayments() == 1; }));
    steps(100);
    closeClient();
    gameServer->simulatedFaults.silent = false;
    // closeClient() does not touch `gLocal`, so it is opened anew here as part of the restart.
    gLocal.open();
    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(enterGame());
    EXPECT_TRUE(waitUntilCredited(diamondsBefore + 120)) << diamonds() - diamondsBefore << " diamonds were credited";
}

TEST_F(Channels, APaymentIsConfirmedAfterTheConnectionWasLost)
{
    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(enterGame());
    const double diamondsBefore = diamonds();
    buy();
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0 && hasStoreReceivedPayment(); }));
    gameServer->simulatedFaults.silent = true;
    // One queued request means that the client is still waiting for an answer to its confirmation
    // when the session ends.
    ASSERT_TRUE(until([] { return pendingPayments() == 1 && gNet.queuedRequests() == 1; }));
    // Another screen is opened so that the message at the end has to appear outside the city.
    screens::push("bagScene");
    gameServer->simulatedFaults.silent = false;
    // Hands the client an answer that tells it to log in again. The waiting confirmation must
    // survive this login.
    gNet.SendToThis(Value::record({{"result", LOGIN_AGAIN}}));
    EXPECT_TRUE(waitUntilCredited(diamondsBefore + 120)) << diamonds() - diamondsBefore << " diamonds were credited";
    EXPECT_EQ(toastText(), "充值成功!") << "the message is shown on any screen";
}

// The store reports to the client that the payment has failed, but takes the money. It confirms the payment to the
// server while the client is closed. The player must still get the diamonds.
TEST_F(Channels, AStoreThatRefusesByMistakeCostsNothing)
{
    gSimulatedSdk.channel = "160101";
    startClient(PLATFORM_IOS_ASK_ALL, "ios");
    ASSERT_NO_FATAL_FAILURE(enterGame());
    const double diamondsBefore = diamonds();
    gSimulatedSdk.pay = SimulatedChannelSdk::No;
    buy();
    ASSERT_TRUE(until(hasStoreReceivedPayment));
    // Gives the store's refusal time to reach the client before it is closed.
    steps(100);
    const auto payment = std::ranges::find(gSimulatedSdk.calls, "pay", &std::pair<std::string, Value>::first);
    // The order number is kept, because the server needs it below to find the order.
    const Value order = payment->second["trade_no"];
    closeClient();
    ASSERT_TRUE(gameServer->accounts().markOrderPaid(order.view(), "store-1").value());
    // The store still refuses payments, so the diamonds can only come from the order that was
    // marked as paid.
    startClient(PLATFORM_IOS_ASK_ALL, "ios");
    ASSERT_NO_FATAL_FAILURE(enterGame());
    EXPECT_TRUE(waitUntilCredited(diamondsBefore + 120)) << diamonds() - diamondsBefore << " diamonds were credited";
}

TEST_F(Channels, OnlyThePlayerWhoHasPaidGetsTheDiamonds)
{
    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(enterGame());
    const double diamondsBefore = diamonds();
    gSimulatedSdk.delay = 8; // the store answers slowly
    buy();
    ASSERT_TRUE(until(hasStoreReceivedPayment));
    // The payment has already reached the store. The lower delay is for the calls that follow,
    // such as the two logins.
    gSimulatedSdk.delay = 0.3;
    const Value buyer = gLocal.getCommParam({"channelUser"});
    // The simulated store tells players apart by this entry. Another text makes the next login a
    // different player, and restoring the old one below brings the buyer back.
    gLocal.setCommParam("somebody else's device", {"channelUser"});
    roleName = "暮色";
    gSDK.getInstance().logOut();
    ASSERT_TRUE(until([] { return isIn("loginScene"); }));
    ASSERT_NO_FATAL_FAILURE(enterGame());
    const double othersBefore = diamonds();
    // Time for the late answer to arrive while the wrong player is logged in. That player must
    // neither get the diamonds nor hold the order.
    steps(1000);
    EXPECT_EQ(diamonds(), othersBefore);
    EXPECT_EQ(pendingPayments(), 0U);
    gLocal.setCommParam(buyer, {"channelUser"});
    gSDK.getInstance().logOut();
    ASSERT_TRUE(until([] { return isIn("loginScene"); }));
    ASSERT_NO_FATAL_FAILURE(enterGame());
    EXPECT_TRUE(waitUntilCredited(diamondsBefore + 120)) << diamonds() - diamondsBefore << " diamonds were credited";
}

TEST_F(Channels, TheStoreRepeatsANotificationThatWasLost)
{
    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(enterGame());
    const double diamondsBefore = diamonds();
    // Nothing answers at this address, so the store's notification is lost. The request for the
    // trade number does not use it and still succeeds, which leaves one pending order.
    const std::string address = std::exchange(gConfig.SERVICE_URL, "http://127.0.0.1:1");
    buy();
    ASSERT_TRUE(until([] { return pendingPayments() == 1; }));
    // The test does not buy again, so the diamonds can come only from another attempt for the same
    // order.
    gConfig.SERVICE_URL = address;
    EXPECT_TRUE(waitUntilCredited(diamondsBefore + 120)) << diamonds() - diamondsBefore << " diamonds were credited";
}

TEST_F(Channels, AStoreThatDoesNotStartCanBeTriedAgain)
{
    native::setPlatform("android");
    // With `No` the store reports a failure. With `Never` it does not answer at all, so the client
    // must give up waiting by itself and show the same message.
    for (const auto answer : {SimulatedChannelSdk::No, SimulatedChannelSdk::Never}) {
        gSimulatedSdk.start = answer;
        startGame();
        ASSERT_TRUE(until([] { return isTextShown("渠道初始化失败"); }));
        gSimulatedSdk.start = SimulatedChannelSdk::Yes;
        steps(30);
        ASSERT_TRUE(tapOn("Button_Update"));
        EXPECT_TRUE(until([] { return isIn("logoScene"); }));
        director().clear();
    }
}

TEST_F(Channels, ARefusedLoginIsTriedAgain)
{
    gSimulatedSdk.login = SimulatedChannelSdk::No;
    startClient(PLATFORM_ANDROID_QRBGAME);
    EXPECT_TRUE(until([] { return isTextShown("登录失败"); }, 5));
    gSimulatedSdk.login = SimulatedChannelSdk::Yes;
    // Nothing is tapped in between: after a refusal the client asks the store again by itself.
    EXPECT_TRUE(until(canBegin));
    closeClient();

    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_TRUE(until(canBegin));
    // `token` shares its record with the SDK, so the change below also alters what the client
    // sends to the server.
    const Value token = gSDK.getInstance().getTokenData();
    token.set("ext", "{}"); // removes the account's signature, so the game's server refuses the login
    steps(2);
    ASSERT_TRUE(tapOn("Button_begin"));
    ASSERT_TRUE(until([] { return isTextShown("登录失败"); }));
    // A new login replaces the SDK's record, while `token` keeps the damaged one. The two differ
    // as soon as the store has logged the player in again.
    ASSERT_TRUE(until([&] { return !(gSDK.getInstance().getTokenData()["ext"] == token["ext"]); }));
    EXPECT_NO_FATAL_FAILURE(enterGame());
}

TEST_F(Channels, ACancelledLoginCanBeStartedAgain)
{
    gSimulatedSdk.login = SimulatedChannelSdk::Cancel;
    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    // Unlike a refusal, a cancelled login is not repeated by the client. The player has to tap the
    // button.
    EXPECT_FALSE(until(canBegin, 5));
    gSimulatedSdk.login = SimulatedChannelSdk::Yes;
    steps(2);
    ASSERT_TRUE(tapOn("Button_login"));
    EXPECT_TRUE(until(canBegin));
}

TEST_F(Channels, ARoleFromTheListCanBePlayedOrDeleted)
{
    startClient(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(enterGame());
    director().replace(make<rolelist::roleListScene>());
    ASSERT_TRUE(until([] { return isIn("roleListScene"); }));
    steps(1000);
    EXPECT_TRUE(isTextShown("晨曦"));
    EXPECT_TRUE(isTextShown("LV.1"));
    ASSERT_TRUE(tapOn("Button_Begin"));
    EXPECT_TRUE(until([] { return isIn("mainScene"); }));
    director().replace(make<rolelist::roleListScene>());
    ASSERT_TRUE(until([] { return isIn("roleListScene"); }));
    steps(1000);
    // Deleting takes two taps: this one only opens the question, and `Button_Sure` deletes the
    // role.
    ASSERT_TRUE(tapOn("Button_Delete"));
    ASSERT_TRUE(until([] { return isTextShown("是否确定删除该角色"); }));
    steps(100);
    ASSERT_TRUE(tapOn("Button_Sure"));
    EXPECT_TRUE(until([] { return isTextShown("删除角色成功"); }));
    EXPECT_FALSE(isTextShown("LV.1"));
}

// The first time, the player registers with a suggested name and a password. Later, the player logs in with them.
TEST_F(Channels, OverseasPlayersRegisterAndLogIn)
{
    startClient(PLATFORM_ANDROID_ASK_ALL_705);
    // The field must be visible when this is called, because the node is used without a check.
    const auto text = [](const char* name) { return dynamic_cast<TextField&>(*visibleNode(name)).text(); };
    ASSERT_TRUE(until([] { return visibleNode("Button_foget"); }));
    steps(5);
    ASSERT_TRUE(tapOn("Button_foget"));
    steps(15); // waits, because a tap right after the last one would be a double click
    EXPECT_TRUE(isTextShown("請聯繫客服"));
    ASSERT_TRUE(tapOn("Panel_tishi"));
    steps(5);
    ASSERT_TRUE(tapOn("Button_quick_regist"));
    // The suggested name arrives a little later, and registering needs it.
    ASSERT_TRUE(until([&] { return !text("TextField_account").empty(); }));
    EXPECT_FALSE(isTextShown("請輸入密碼"));
    ASSERT_TRUE(tapOn("Button_now_regist"));
    ASSERT_TRUE(until([] { return isTextShown("密碼太短"); }));
    dynamic_cast<TextField&>(*visibleNode("TextField_password")).setText("secret");
    ASSERT_TRUE(tapOn("Button_now_regist"));
    ASSERT_NO_FATAL_FAILURE(enterGame());
    closeClient();
    startClient(PLATFORM_ANDROID_ASK_ALL_705);
    ASSERT_TRUE(until([] { return visibleNode("TextField_password"); }));
    // Only the password is entered, so the client must have filled in the account's name itself.
    dynamic_cast<TextField&>(*visibleNode("TextField_password")).setText("secret");
    steps(5);
    ASSERT_TRUE(tapOn("Button_now_login"));
    EXPECT_NO_FATAL_FAILURE(enterGame());
    EXPECT_EQ(gROLEDATA["RoleData"]["RoleName"].view(), roleName);
}

// Examiners check the game before its release. They log in with only a number, and their accounts are separate from
// those of players.
TEST_F(Channels, ExaminersPlayWithoutAPassword)
{
    // An ordinary account whose number the examiner will use too, to see whether the two kinds of
    // accounts get mixed up.
    const auto player = gameServer->accounts().create("player", "secret")["id"].integer();
    for (const char* platform : {"windows", "android"}) {
        startClient(PLATFORM_GOVE_VERIFY, platform);
        steps(5);
        ASSERT_TRUE(tapOn("Button_login"));
        steps(5);
        dynamic_cast<TextField&>(*visibleNode("TextField_account")).setText(format("qavo%d", player));
        ASSERT_TRUE(tapOn("Button_sure"));
        ASSERT_NO_FATAL_FAILURE(enterGame()) << platform;
        closeClient();
    }
    // enterGame() has created a role for the examiner. If the number had led to the player's
    // account, the role would be here.
    EXPECT_TRUE(gameServer->accounts().byId(player)["roles"].empty());
}

TEST_F(Channels, SwitchingTheAccountInTheStoreLogsInOnce)
{
    startClient(PLATFORM_IOS_ASK_ALL, "ios");
    ASSERT_NO_FATAL_FAILURE(enterGame());
    auto& channel = dynamic_cast<platformASKBase&>(gSDK.getInstance());
    const Value session = readJson(channel.getTokenData()["ext"].view()).value;
    // From now on the store answers no login, so the client can enter the game only with the
    // session passed to the callback.
    gSimulatedSdk.login = SimulatedChannelSdk::Never;
    channel.userCallback({.text = writeJson(session), .code = kAccountSwitchSuccess, .info = session});
    ASSERT_NO_FATAL_FAILURE(enterGame());
    steps(100);
    // The session from the switch was used up by the login above. A second login must ask the
    // store, which stays silent.
    sceneFun.reLogin();
    EXPECT_FALSE(until(canBegin, 5)) << "the player must log in again first";
}

} // namespace
