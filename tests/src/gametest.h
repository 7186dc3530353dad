// Fixture for tests of the whole client. Each test has its own server and its own files. The clock moves only in
// step().
#pragma once

#include "common/gfun.h"
#include "common/glocal.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "core/config.h"
#include "core/modules.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "net/gnet.h"
#include "net/packprocess/packanalymodule.h"
#include "scene/base/basescene.h"
#include "scene/scenefun.h"
#include "scene/task/task_data.h"
#include "sdkplatform/simulatedsdk.h"
#include "server/commands.h"
#include "server/server.h"
#include "tests/columns.h"
#include "tests/printvalue.h"
#include "tests/temporaryfolder.h"
#include "timeupdate/timeupdate.h"

#include "base/clock.h"
#include "base/file.h"
#include "engine/files.h"
#include "engine/screen.h"
#include "engine/sound.h"
#include "native/transfers.h"
#include "rules/commands.h"
#include "rules/systems.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <functional>

class GameTest : public testing::Test {
protected:
    GameTest()
    {
        static int count = 0;
        folder = temporaryFolder("world" + std::to_string(++count) + "-");
        base::syncsFiles = false;
        useShippedResources();
        files::setWritableFolder(folder + "client/");
        sound::setSilent(true);
        screen::setFrameSize({1280, 720});
        gLocal.open();
        gFun.scene = &sceneFun;
        registerReceiveModules();
        startServer();
    }
    ~GameTest() override
    {
        gFun.dispose();
        sceneFun.popToSceneStackLevel(0); // also clears the list of the scenes' names
        director().clear();
        gameServer.reset();
        task_data.tutorialsEnabled = false;
        std::filesystem::remove_all(folder);
    }

    void startServer(int port = 0)
    {
        gameServer = std::make_unique<server::GameServer>(server::GameServer::Options{
            .folder = folder + "server/", .tables = shippedFolder() + "cfg/", .port = port});
        gConfig.SERVICE_URL = "http://127.0.0.1:" + std::to_string(gameServer->webPort());
        gSimulatedSdk.storeKey = gameServer->accounts().appStoreKey();
    }

    // Lets the server and the client receive everything that the other has sent. So a reply comes in the step after
    // the request, also on a busy machine.
    void exchangePackets()
    {
        do
            native::finishTransfers();
        while (gameServer && gameServer->serve(0));
    }
    // Runs one step of the game. In this step, the server also handles requests.
    void step()
    {
        exchangePackets();
        clock.advance(stepTime);
        // Waits until background loading has ended, so that a slow machine makes no difference.
        director().waitForWorkers();
        director().step();
    }
    void steps(int count)
    {
        while (count-- > 0)
            step();
    }
    // Runs steps until `condition` returns true. Returns false if it does not within `seconds` of the game's time.
    template <class F> bool until(F condition, double seconds = 30)
    {
        for (int left = static_cast<int>(seconds / stepTime); left > 0; --left) {
            if (condition())
                return true;
            step();
        }
        return condition();
    }

    static Node* find(std::string_view name) { return director().top()->findDeep(name); }
    // Taps the node like a finger, and runs steps until a screen opened by the tap is ready.
    void tap(const Node& node)
    {
        director().sendPointer(Director::Pointer::Down, node.centreInScreenSpace());
        step();
        director().sendPointer(Director::Pointer::Up, node.centreInScreenSpace());
        steps(15);
    }
    // Taps the same place several times, with this number of steps between two taps. By default, this is a double tap.
    void tapRepeatedly(Vec2 place, int times = 2, int pause = 5)
    {
        for (; times > 0; --times, steps(pause)) {
            director().sendPointer(Director::Pointer::Down, place);
            step();
            director().sendPointer(Director::Pointer::Up, place);
        }
    }

    // Logs in as the login screen does it. Creates the account and its role if there are none, and shows an empty scene
    // if there is no scene.
    void signIn(const std::string& name = "tester", int roleType = 400, const std::string& roleName = "测试勇者")
    {
        if (!director().top()) {
            director().replace(make<baseScene>());
            step();
        }
        Value account = gameServer->accounts().byName(name);
        if (account.missing())
            account = gameServer->accounts().create(name, "secret");
        connect(account);
        ASSERT_TRUE(until([] { return gPLAYER.isInit() || hasReceived(CLI_LOAD_USER); }));
        if (account["roles"].empty())
            gNet.SendPack(Value::record({{"cmd", CLI_CREATE_USER}, {"RoleName", roleName}, {"RoleType", roleType}}));
        ASSERT_TRUE(until([] { return hasReceived(CLI_LOAD_SAVENDAY_ACTVE); }));
        until([] { return gNet.queuedRequests() == 0; });
    }
    void connect(const Value& account)
    {
        const auto id = account["id"].integer(), time = static_cast<std::int64_t>(clock::wall());
        AccountData = Value::record({{"Account", account["name"]}, {"AccountID", id}, {"Time", time},
            {"Sign", gameServer->accounts().sign(id, time)}, {"IP", "127.0.0.1"}, {"Port", gameServer->port()}});
        gFun.sdk = &sdk;
        gNet.InitNet();
        ASSERT_TRUE(until([&] { return gNet.ConnectTo("127.0.0.1", gameServer->port()); }));
        gNet.SendPack(gFun.sdk->workAuthMark());
    }
    static bool hasReceived(Command command) { return gNet.pdata["cmd"].integer() == command; }
    // Returns how many of the last 200 requests that the server has received had this command.
    auto requestCount(Command command) const
    {
        return std::ranges::count(gameServer->lastRequests, command,
            [](const Value& request) { return request["cmd"].integer(); });
    }
    server::Player& player() { return *gameServer->currentPlayer(AccountData["AccountID"].integer()); }
    // Changes the role on the server, and waits until the client has received the change.
    void changeRole(const std::function<void(server::Player&)>& change)
    {
        change(player());
        gameServer->realm.accounts.markChanged(player().account);
        gameServer->realm.saveChanges();
        // Sends any request and waits for its reply. The server sends the messages about the change first, so the
        // client has received them by then.
        gNet.SendPack(Value::record({{"cmd", CLI_LOAD_SAVENDAY_ACTVE}}));
        ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    }

    // Returns the level that unlocks a system, such as OPEN_SYSTEM_LEVEL_TYPE::ARENA.
    static std::int64_t unlockLevel(int system) { return cfg("systemFunction", system)["clickLevel"].integer(); }

    struct Sdk : ChannelSdk {
        Value workAuthMark() override
        {
            return Value::record({{"cmd", CLI_AUTH}, {"reconnect", 0}, {"platform", 0},
                {"accountId", AccountData["AccountID"]}, {"time", AccountData["Time"]}, {"sign", AccountData["Sign"]}});
        }
    } sdk;

    server::TemporaryHandlers temporaryHandlers;
    clock::ManualClock clock{1'766'400'000}; // 2025-12-22 18:40 at UTC+8
    std::string folder;
    std::unique_ptr<server::GameServer> gameServer;
};
