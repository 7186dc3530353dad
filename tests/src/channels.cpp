#include "tests/src/seentext.h"
#include "tests/src/world.h"

#include "init.h"
#include "scene/login/loginscene.h"
#include "scene/recharge/chargemodule.h"
#include "scene/rolelist/rolelistscene.h"
#include "sdkplatform/channelkit.h"
#include "sdkplatform/platformbase.h"
#include "sdkplatform/sdkdefine.h"

#include "base/log.h"
#include "native/device.h"

namespace {

// A phone whose store signs in and takes the money.
struct Channels : World {
    ~Channels() override
    {
        leave();
        native::setPlatform("windows");
        gConfig = {};
        gKit = {};
        gSDK.choose();
    }
    void leave()
    {
        gFun.dispose();
        director().clear();
    }
    void open(int channel, const std::string& platform = "android")
    {
        native::setPlatform(platform);
        gConfig.CURRENT_SDK = channel;
        setUpGame();
        director().replace(make<login::loginScene>());
    }
    static bool canBegin() { return shown("Button_begin"); }
    static bool in(std::string_view scene) { return director().top() && director().top()->name() == scene && !director().fading(); }
    void play()
    {
        ASSERT_TRUE(until(canBegin));
        steps(2);
        ASSERT_TRUE(tapOn("Button_begin"));
        ASSERT_TRUE(until([] { return in("createRoleScene") || in("mainScene"); }));
        if (in("createRoleScene"))
            gNet.SendPack(Value::record({{"cmd", CLI_CREATE_USER}, {"RoleName", "晨曦"}, {"RoleType", 400}}));
        ASSERT_TRUE(until([] { return in("mainScene"); }));
        until([] { return gNet.waiting() == 0; });
    }
    static void buy(int product = 101001) { gNet.SendPack(Value::record({{"cmd", CLI_REQUEST_TRADE_NO}, {"id", product}})); }
    static double premium() { return gROLEDATA["RoleData"]["KeJin"].number(); }
    static std::size_t waiting() { return gLocal.getRoleParam({"paidOrders"}).size(); }
    bool credited(double amount)
    {
        return until([=] { return premium() == amount && waiting() == 0; });
    }

    LogCapture log;
};

TEST_F(Channels, signInAndCreditWhatWasPaidOnce)
{
    struct Case {
        int channel;
        const char* platform;
    };
    for (const auto& [channel, platform] : {Case{PLATFORM_ANDROID_ASK_ALL_517, "android"}, {PLATFORM_IOS_ASK_ALL, "ios"}, {PLATFORM_ANDROID_QRBGAME, "android"},
             {PLATFORM_ANDROID_YJ_QRBGAME, "android"}}) {
        SCOPED_TRACE(channel);
        open(channel, platform);
        ASSERT_NO_FATAL_FAILURE(play()); // as the same player each time
        const double had = premium();
        buy();
        EXPECT_TRUE(credited(had + 120)) << premium() - had;
        steps(200);
        EXPECT_EQ(premium(), had + 120);
        for (const auto refusal : {ChannelKit::No, ChannelKit::Cancel}) {
            gKit.pay = refusal;
            buy();
            steps(600);
            EXPECT_EQ(premium(), had + 120);
            EXPECT_EQ(waiting(), 0U);
        }
        gKit.pay = ChannelKit::Yes;
        leave();
    }
}

TEST_F(Channels, nothingPaidIsLost)
{
    open(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(play());
    const double had = premium();
    buy();
    ASSERT_TRUE(until([] { return gNet.waiting() == 0 && std::ranges::count(gKit.told, "pay", &std::pair<std::string, Value>::first) == 1; }));
    game->misbehaviour.silent = true; // the money is taken, and the confirmation never comes
    ASSERT_TRUE(until([] { return waiting() == 1; }));
    steps(100);
    leave();
    game->misbehaviour.silent = false;
    gLocal.open();
    open(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(play());
    EXPECT_TRUE(credited(had + 120)) << premium() - had;
}

TEST_F(Channels, cancelledSignInCanBeginAgain)
{
    gKit.login = ChannelKit::Cancel;
    open(PLATFORM_ANDROID_ASK_ALL_517);
    EXPECT_FALSE(until(canBegin, 5));
    gKit.login = ChannelKit::Yes;
    steps(2);
    ASSERT_TRUE(tapOn("Button_login"));
    EXPECT_TRUE(until(canBegin));
}

TEST_F(Channels, listsTheRolesAndPlaysTheChosenOne)
{
    open(PLATFORM_ANDROID_ASK_ALL_517);
    ASSERT_NO_FATAL_FAILURE(play());
    director().replace(make<rolelist::roleListScene>());
    ASSERT_TRUE(until([] { return in("roleListScene"); }));
    steps(1000);
    EXPECT_TRUE(says("晨曦"));
    EXPECT_TRUE(says("LV.1"));
    ASSERT_TRUE(tapOn("Button_Begin"));
    EXPECT_TRUE(until([] { return in("mainScene"); }));
}

} // namespace
