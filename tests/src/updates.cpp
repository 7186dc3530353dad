/*
 * Tests content updates against a small HTTP server inside the test, first with the Updates class
 * alone and then through the update screen. The server offers files together with a signed index
 * of their sizes and digests, and a test damages single replies after the signing. It answers only
 * while TcpServer::wait runs, so loops that wait for an update have to serve it in between. The
 * screen tests also change the global platform, configuration and search folders, which their
 * fixture puts back.
 */
#include "tests/src/gametest.h"

#include "core/download/downloadscene.h"
#include "data/cfgloader.h"
#include "native/updates.h"
#include "sdkplatform/platformbase.h"
#include "sdkplatform/sdkdefine.h"
#include "tests/src/visibletext.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"
#include "base/url.h"
#include "engine/layout.h"
#include "native/device.h"

#include <sodium.h>

namespace {

using Updates = native::Updates;

// An update server whose replies a test can falsify.
struct Service {
    // Port 0 lets the system pick a free port, which address() then reads back.
    server::TcpServer tcpServer{0};
    std::map<std::string, std::string> pages;
    std::string truncatedPath; // the reply for this path ends in the middle
    std::vector<std::string> requestedPaths;
    std::string key;

    // Makes a new key pair for each service, so the index of one does not pass with the key of
    // another. The handler below captures `this`, so the object has to stay where it was
    // constructed.
    Service()
    {
        // libsodium has to be initialized before its other functions are used. Repeated calls do
        // no harm.
        [[maybe_unused]] const int ready = sodium_init();
        unsigned char publicKey[crypto_sign_PUBLICKEYBYTES];
        crypto_sign_keypair(publicKey, secretKey_);
        key = native::hexadecimal({reinterpret_cast<const char*>(publicKey), sizeof publicKey});
        tcpServer.onBytes = [this](server::TcpServer::ConnectionId number, std::string_view request) {
            // The request begins with "GET /path HTTP/1.1".
            const std::string path = base::urlDecoded(request.substr(5, request.find(' ', 5) - 5));
            // Requests that end in 404 are recorded, too.
            requestedPaths.push_back(path);
            const auto page = pages.find(path);
            const std::string body = page == pages.end() ? "" : page->second;
            const std::string head = std::string("HTTP/1.1 ") + (page == pages.end() ? "404" : "200")
                + " x\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n";
            // The header states the full length even if the body is cut. Of the 5 bytes of "new
            // b", 5 / 2 = 2 are sent, and the closed connection tells the client that the rest is
            // missing.
            tcpServer.send(number, head + (path == truncatedPath ? body.substr(0, body.size() / 2) : body));
            tcpServer.closeWhenSent(number);
        };
    }
    std::string address() const { return "http://127.0.0.1:" + std::to_string(tcpServer.port()) + "/"; }

    // Replaces everything that was offered before, so a file that is not in `files` counts as
    // withdrawn. Further entries of the index, such as a version, come from the caller.
    void offer(const std::map<std::string, std::string>& files, const Value& index = Value::record())
    {
        pages.clear();
        for (const auto& [path, content] : files) {
            index.ensureRecord("files").set(path,
                Value::record({{"size", content.size()}, {"digest", native::digestOf(content)}}));
            pages["files/" + path] = content;
        }
        // The signature covers these exact bytes, so the same text is both signed and served.
        const std::string text = pages["index.json"] = writeJson(index);
        std::string signature(crypto_sign_BYTES, '\0');
        crypto_sign_detached(reinterpret_cast<unsigned char*>(signature.data()), nullptr,
            reinterpret_cast<const unsigned char*>(text.data()), text.size(), secretKey_);
        pages["index.sig"] = native::hexadecimal(signature);
    }

    // Checks for an update, downloads it and returns the final state. The download is requested
    // whatever the check has found, so NothingNew or a failure of the check has to survive that
    // call.
    Updates::State runUpdate(Updates& updates)
    {
        // Serves requests and delivers replies in turn while the state stays `busy`. After 2000
        // rounds it gives up, and the caller sees the unfinished state instead of hanging.
        const auto finish = [&](Updates::State busy) {
            for (int left = 2000; left > 0 && updates.state() == busy; --left) {
                server::TcpServer::wait({&tcpServer}, 2);
                updates.deliver();
            }
        };
        updates.check();
        finish(Updates::State::Checking);
        updates.download();
        finish(Updates::State::Downloading);
        return updates.state();
    }

private:
    unsigned char secretKey_[crypto_sign_SECRETKEYBYTES];
};

// The tests declare it before their Updates, so it is destroyed later and the files stay until
// nobody uses them. A missing file reads as "-", which differs from an empty one.
struct Folder {
    std::string path = temporaryFolder("updates");
    ~Folder() { std::filesystem::remove_all(path); }
    std::string content(const std::string& name) const { return readFile(path + "download/" + name).value_or("-"); }
};

TEST(ContentUpdates, AreInstalledCompletelyOrNotAtAll)
{
    struct Case {
        const char* description;
        void (*falsify)(Service&);
        Updates::Fault fault;
    };
    // Each change hits one check. The space after the index leaves its JSON valid but breaks the
    // signature. The path case is signed again by offer, so only the path itself can be rejected.
    // A cut or missing file counts as unreachable, not as forged.
    const Case cases[] = {
        {"signature", [](Service& service) { service.pages["index.sig"][0] ^= 1; }, Updates::Fault::Forged},
        {"index", [](Service& service) { service.pages["index.json"] += " "; }, Updates::Fault::Forged},
        {"digest", [](Service& service) { service.pages["files/res/b"] = "evil b"; }, Updates::Fault::Forged},
        {"path", [](Service& service) { service.offer({{"res/a", "new a"}, {"../outside", "evil"}}); }, Updates::Fault::Forged},
        {"cut", [](Service& service) { service.truncatedPath = "files/res/b"; }, Updates::Fault::Unreachable},
        {"missing", [](Service& service) { service.pages.erase("files/res/b"); }, Updates::Fault::Unreachable},
    };
    for (const Case& testCase : cases) {
        SCOPED_TRACE(testCase.description);
        LogCapture log;
        Folder folder;
        Service service;
        Updates updates({{service.address()}, service.key, folder.path});
        // Installs a first version, so that the failed update has something to preserve.
        service.offer({{"res/a", "old a"}});
        ASSERT_EQ(service.runUpdate(updates), Updates::State::Installed);
        service.offer({{"res/a", "new a"}, {"res/b", "new b"}});
        testCase.falsify(service);
        EXPECT_EQ(service.runUpdate(updates), Updates::State::Failed);
        EXPECT_EQ(updates.fault(), testCase.fault);
        // The new "res/a" is offered intact in most cases, but it must not appear without the
        // rest.
        EXPECT_EQ(folder.content("res/a"), "old a");
        EXPECT_EQ(folder.content("res/b"), "-");
        EXPECT_FALSE(std::filesystem::exists(folder.path + "outside"));

        // offer renews the pages but not this path, so it is cleared separately.
        service.truncatedPath.clear();
        service.offer({{"res/a", "new a"}, {"res/b", "new b"}});
        EXPECT_EQ(service.runUpdate(updates), Updates::State::Installed) << "the next try must succeed";
        EXPECT_EQ(folder.content("res/a") + folder.content("res/b"), "new anew b");
    }
}

TEST(ContentUpdates, ContinueAfterAnInterruptionAndRemoveWithdrawnFiles)
{
    LogCapture log;
    Folder folder;
    Service service;
    service.offer({{"res/a", "a"}, {"res/b", "b"}, {"res/c", "c"}, {"res/d", "d"}, {"res/z", "zz"}, {"res/层 1.json", "e"}});
    // The download of the last of the six files fails. Four files are downloaded at once, so at least two others are
    // complete by then.
    service.truncatedPath = "files/res/层 1.json";
    {
        // Nothing is expected to listen at the first address, so the update has to go on to the
        // second. The block ends the life of this object, and the next one can know of the
        // finished downloads only from the folder.
        Updates updates({{"http://127.0.0.1:1/", service.address()}, service.key, folder.path});
        ASSERT_EQ(service.runUpdate(updates), Updates::State::Failed);
    }
    service.truncatedPath.clear();
    service.requestedPaths.clear();
    Updates updates({{service.address()}, service.key, folder.path});
    ASSERT_EQ(service.runUpdate(updates), Updates::State::Installed);
    // The index and its signature make 2 requests, and at most 6 - 2 = 4 files are left to load.
    EXPECT_LE(service.requestedPaths.size(), 2u + 4u) << "two files had already been loaded";
    EXPECT_EQ(folder.content("res/层 1.json"), "e");

    service.offer({{"res/a", "a"}});
    EXPECT_EQ(service.runUpdate(updates), Updates::State::Installed);
    EXPECT_EQ(folder.content("res/b"), "-");
    EXPECT_EQ(service.runUpdate(updates), Updates::State::NothingNew);
}

// An attacker who has copied an old index with its signature must not be able to bring back old files.
TEST(ContentUpdates, NeverGoBackToAnOlderVersion)
{
    LogCapture log;
    Folder folder;
    Service service;
    Updates updates({{service.address()}, service.key, folder.path});
    const auto offered = [&](int version, const char* content) {
        service.offer({{"res/a", content}}, Value::record({{"version", version}}));
        return service.runUpdate(updates);
    };
    EXPECT_EQ(offered(5, "five"), Updates::State::Installed);
    EXPECT_EQ(offered(4, "four"), Updates::State::NothingNew);
    // Removes the files but must keep the memory of version 5, so version 4 is refused again.
    Updates::deleteInstalled(folder.path);
    EXPECT_EQ(offered(4, "four"), Updates::State::NothingNew);
    EXPECT_EQ(offered(6, "six"), Updates::State::Installed);
    EXPECT_EQ(folder.content("res/a"), "six");

    // Uses the same folder, so the highest version has to be remembered for each service
    // separately.
    Service another; // the versions of another service begin at 1 again
    another.offer({{"res/a", "another's"}}, Value::record({{"version", 1}}));
    Updates otherUpdates({{another.address()}, another.key, folder.path});
    EXPECT_EQ(another.runUpdate(otherUpdates), Updates::State::Installed);
}

// --- as the player sees it ---

struct UpdateScreen : GameTest {
    UpdateScreen()
    {
        native::setPlatform("android");
        // Selects the distribution channel for builds without an app store. Other channels load new versions of the app
        // from an address of their own, but `service` offers everything at a single address.
        gConfig.CURRENT_SDK = PLATFORM_DEFAULT;
        gSDK.choose();
        gConfig.UPDATE_KEY = service.key;
        gConfig.CHECK_URL = service.address();
        modules::setSearchFolders();
    }
    ~UpdateScreen() override
    {
        native::setPlatform("windows");
        // Comes before choose, which picks the channel from the configuration.
        gConfig = {};
        gSDK.choose();
        modules::setSearchFolders();
    }
    // Opens the update screen in place of the current scene. A second call starts over with a new
    // check.
    void publicKey() { director().replace(make<downLoadScene>()); }
    // Serves without waiting at each attempt, because the screen gets no replies otherwise and the
    // game's steps should not be held up.
    bool waitForText(std::string_view text)
    {
        return until([&] {
            server::TcpServer::wait({&service.tcpServer}, 0);
            return isTextShown(text);
        });
    }
    Service service;
};

TEST_F(UpdateScreen, ShowsWhatIsWrongAndUsesNewDataAtOnce)
{
    LogCapture log;
    service.offer({{"src/cfg/novelty.json", R"({"1": {"name": "新"}})"},
        {"res/layout/common/box.json", R"({"size": [7, 7]})"}});
    // Flips one bit of the signature. The same operation further down flips it back.
    service.pages["index.sig"][0] ^= 1;
    // Without a network, the screen must report that first. The bad signature shows only after the
    // retry.
    native::setNetworkConnected(false);
    publicKey();
    ASSERT_TRUE(waitForText("未发现网络, 点击重试"));
    native::setNetworkConnected(true);
    ASSERT_TRUE(tapOn("Button_Update"));
    ASSERT_TRUE(waitForText("更新内容未通过校验, 点击重试"));
    service.pages["index.sig"][0] ^= 1;
    steps(9); // players need a moment to see a new button, and touches before that are ignored
    tapOn("Button_Update");
    ASSERT_TRUE(until([&] {
        server::TcpServer::wait({&service.tcpServer}, 0);
        return director().top()->name() == "loadcfgScene";
    }));
    EXPECT_EQ(modules::load("cfg/novelty")["1"]["name"].view(), "新");
    EXPECT_EQ(loadLayout("common/box")->width(), 7)
        << "the new layout must be used, although the questions had loaded the old one";
    // Otherwise, later tests would get the box of size 7 from the cache.
    clearLayoutCache();
}

TEST_F(UpdateScreen, ANewPriceIsUsedInTheClientAndOnTheServer)
{
    // Undoes the fixture's choice of Android, because this test takes its updates from the game
    // server and not from `service`.
    native::setPlatform("windows");
    gSDK.choose();
    const Value services = gameServer->services(), shipped = gameServer->realm.tables("buypower", 1);
    gConfig.UPDATE_KEY = services["updateKey"].text();
    gConfig.CHECK_URL = services["updates"].text();
    modules::setSearchFolders();
    // Changes a clone, so `shipped` keeps the old price. Adding 7 makes the new price differ
    // whatever the old one is.
    const Value changed = shipped.clone();
    changed.set("cost", shipped["cost"].number() + 7);
    writeFile(folder + "server/updates/src/cfg/buypower.json", writeJson(Value::record({{"1", changed}})));
    publicKey();
    ASSERT_TRUE(until([] { return director().top() && director().top()->name() == "loadcfgScene"; }));
    EXPECT_EQ(reloadCfgTable("buypower")["1"]["cost"], changed["cost"]);
    EXPECT_EQ(gameServer->realm.tables("buypower", 1)["cost"], changed["cost"]);
    // Removes the download and loads the table again, so that later tests see the shipped price.
    std::filesystem::remove_all(folder + "client/download");
    reloadCfgTable("buypower");
}

TEST_F(UpdateScreen, AsksForANewPackage)
{
    LogCapture log;
    // A version one above the app's own, together with a package, must lead to the installation.
    service.offer({{"update.apk", "package"}}, Value::record({{"version", gConfig.VERSION_NAME + 1}}));
    publicKey();
    EXPECT_TRUE(waitForText("版本需要更新,请点确定开始安装"));
    EXPECT_EQ(readFile(folder + "client/package/download/update.apk"), "package");
    // Here even the oldest version that is still accepted is above the app's own, and no package
    // is offered. The player is sent to the app store instead.
    service.offer({}, Value::record({{"oldest", gConfig.VERSION_NAME + 1}}));
    publicKey();
    EXPECT_TRUE(waitForText("有重要更新内容,请前往应用商店更新 更新即可领取超值补偿大礼包"));
}

} // namespace
