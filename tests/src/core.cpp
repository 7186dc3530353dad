/*
 * Tests the state that outlives a single screen: local files, configuration tables, the clock with
 * its events and timed functions, the role's data and the activity tables, followed by some text
 * tools. The tests work on shared objects such as gLocal, gTime, gPLAYER and gROLEDATA, so they
 * first bring these into a known state, and the order of the calls within a test matters. Data
 * goes in as files, JSON packets or direct calls, and is read back through getters or the global
 * tables. Tests that compare the client with the server sign in first, then advance the clock and
 * step until both have caught up.
 */
#include "tests/src/gametest.h"

#include "common/richtext.h"
#include "data/gamesetting.h"
#include "core/corebasescene.h"
#include "data/activity_data_process.h"
#include "data/cfgloader.h"
#include "init.h"
#include "rules/commands.h"
#include "server/commands.h"
#include "rules/timeutil.h"
#include "tools/texts.h"
#include "tools/dates.h"
#include "tools/formulatools.h"
#include "tools/stringtools.h"

#include "base/file.h"
#include "base/json.h"
#include "base/log.h"

namespace {

// A copied Value still refers to the same object, and set() works even through a const one.
// Several tests below rely on both.
Value json(std::string_view text) { return readJson(text, "a test"); }

struct Core : GameTest {};

TEST_F(Core, ABrokenFileIsRenamedAndReplacedByDefaults)
{
    // The account is still known after open(), so setCommParam has to write it to the main file,
    // and the unfinished ".new" file must not be preferred to it.
    const std::string path = files::writableFolder() + "localcache/gameLocalInfo.json";
    gLocal.setCommParam("tester", {"lastAccount"});
    writeFile(path + ".new", "{\"half"); // left by a crash while the next version was written
    gLocal.open();
    EXPECT_EQ(gLocal.getLastAccount(), "tester");

    // Now the main file itself is cut off. Opening it has to fall back to the defaults, log the
    // name of the file and keep the broken text.
    writeFile(path, "{\"lastAcc");
    LogCapture log;
    gLocal.open();
    EXPECT_TRUE(gLocal.getSystemConfigParam("config_music_bg").boolean()) << "the defaults are used";
    EXPECT_TRUE(log.contains("gameLocalInfo"));
    // The test does not fix the name under which the broken text is kept, so it searches the whole
    // folder for it.
    bool isSaved = false;
    for (const auto& entry : std::filesystem::directory_iterator(files::writableFolder() + "localcache"))
        isSaved = isSaved || readFile(entry.path().string()) == "{\"lastAcc";
    EXPECT_TRUE(isSaved);
}

TEST_F(Core, TwoGamesOnOneDeviceKeepEachOthersAccounts)
{
    // Written before `other` opens, so both objects start with this account. An argument of {}
    // leaves the stored field as it is. The entry therefore goes from ID 1 and "old" to "new" with
    // server 3, and then to ID 7, which gives "7 new 3".
    gLocal.addLocalInfoOfAccount("both", 1, "old", {});
    LocalFiles other;
    other.open();
    gLocal.addLocalInfoOfAccount("a", 5, "one", {});
    other.addLocalInfoOfAccount("b", 6, "two", {});
    // The two objects change different settings. When gLocal saves its own change, it must not
    // write back the value of config_music_bg that it read earlier.
    other.setSystemConfigParam("config_music_bg", false);
    gLocal.addLocalInfoOfAccount("both", {}, "new", 3);
    gLocal.setSystemConfigParam("config_GouMai", true);
    other.addLocalInfoOfAccount("both", 7, {}, {});
    // A third object reads the result from the disk, so what the first two hold in memory does not
    // count.
    LocalFiles later;
    later.open();
    const auto entryOf = [&](const char* name) {
        const Value entry = later.getLocalInfoByAccount(name);
        return format("%s %s %s", entry["ID"].toText(), entry["Password"].toText(), entry["LastServerId"].toText());
    };
    EXPECT_EQ(entryOf("a"), "5 one ");
    EXPECT_EQ(entryOf("b"), "6 two ");
    EXPECT_EQ(entryOf("both"), "7 new 3");
    // "both", "a" and "b": changing an account again must not append a second entry for it.
    EXPECT_EQ(later.getCommParam({"LoginedList"}).size(), 3u);
    EXPECT_FALSE(later.getSystemConfigParam("config_music_bg").boolean(true));
    EXPECT_TRUE(later.getSystemConfigParam("config_GouMai").boolean());
}

TEST_F(Core, SavedFilesAreMigratedOnceAndInOrder)
{
    // Makes the order of the migrations visible in one number: 0 * 10 + 1 = 1, then 1 * 10 + 2 =
    // 12. The reverse order would give 21.
    const auto appendDigit = [](int digit) {
        return [digit](const Value& data) { data.set("seen", data["seen"].integer() * 10 + digit); };
    };
    // Version 2 is registered before version 1, so the order has to come from the version numbers.
    // Registering the same version for the same file twice throws.
    const LocalMigration second("test", 2, appendDigit(2)), first("test", 1, appendDigit(1));
    EXPECT_THROW(LocalMigration("test", 2, appendDigit(9)), std::logic_error);
    const auto migrationsOf = [](std::string_view content) {
        writeFile(files::writableFolder() + "mended.json", content);
        Value found;
        // Starts twice with the same file. The first save has to store the version that was
        // reached, otherwise the second start would migrate again and turn 12 into 1212.
        for (int start = 0; start < 2; ++start) {
            baseLocalFile file("test");
            file.setFileName("mended.json");
            file.read();
            file.save();
            found = file.getParam({"seen"});
        }
        return found.integer();
    };
    // A file without a version gets both migrations. One with version 1 gets just the second: 0 *
    // 10 + 2 = 2.
    EXPECT_EQ(migrationsOf("{\"old\": 1}"), 12);
    EXPECT_EQ(migrationsOf("{\"version\": 1}"), 2);
    EXPECT_EQ(migrationsOf(""), 0) << "a new file needs no migration";
}

TEST_F(Core, EachRoleHasItsOwnFile)
{
    const Value account = json(R"({"IP": "10.0.0.5", "Port": 8001, "AccountID": 7})");
    gLocal.readRole(account, 11);
    gLocal.setRoleParam(3, {"fastLevel"});
    LogCapture log;
    // Without a role id, the value 1 must not end up in the file of role 11, which still has to
    // contain 3 when it is read again.
    gLocal.readRole(account, {});
    gLocal.setRoleParam(1, {"fastLevel"});
    gLocal.readRole(account, 11);
    EXPECT_EQ(gLocal.getRoleParam({"fastLevel"}).integer(), 3);
    // Only the port differs from the first account, so the port has to be part of what identifies
    // a role's file.
    gLocal.readRole(json(R"({"IP": "10.0.0.5", "Port": 8002, "AccountID": 7})"), 11);
    EXPECT_EQ(gLocal.getRoleParam({"fastLevel"}).integer(), 0) << "this is another server, on the same machine";

    writeFile(folder + "client/outside.json", "{}");
    gLocal.readRole(account, "x/../../../outside"); // an attacker's role id, which leads to a file in another folder
    // Saving would change the outside file and deleting would remove it, so its unchanged content
    // covers both calls.
    gLocal.saveRole();
    gLocal.delRole();
    EXPECT_EQ(readFile(folder + "client/outside.json"), "{}");
}

TEST_F(Core, PasswordsAreRemovedFromFilesOfOlderVersions)
{
    const std::string path = files::writableFolder() + "localcache/gameLocalInfo.json";
    writeFile(path,
        R"({"LoginedList": [{"Account": "a", "Password": "one"}, {"Account": "b", "Password": "two"}], "log": {}})");
    gLocal.open();
    // The {} for the password keeps the stored one, and this change makes gLocal write the file
    // again.
    gLocal.addLocalInfoOfAccount("a", 5, {}, {});
    // The file holds an empty object where a list is needed. Inserting must still give the list
    // [1].
    gLocal.insertToComm(1, {"log"});
    EXPECT_EQ(gLocal.getLocalInfoByAccount("a")["Password"].view(), "one");
    EXPECT_EQ(gLocal.getLocalInfoByAccount("b")["Password"].view(), "two");
    // Looks for the name of the field, not for the two values. The getters above still have to
    // return both passwords.
    EXPECT_EQ(readFile(path)->find("Password"), std::string::npos);
    EXPECT_EQ(gLocal.getCommParam({"log"}), Value::list({1}));
}

TEST_F(Core, TablesFromUpdatesComeFirstIfTheyCanBeRead)
{
    const std::string file = files::writableFolder() + "src/cfg/roleLevel.json";
    // Read before the writable folder becomes a search path, so it can serve as the reference for
    // the fallback below.
    const Value shipped = reloadCfgTable("roleLevel");
    files::addSearchPath(files::writableFolder(), true);
    writeFile(file, R"({"1": {"id": 1, "exp": 77}})");
    EXPECT_EQ(reloadCfgTable("roleLevel")["1"]["exp"].integer(), 77);
    EXPECT_FALSE(reloadCfgTable("roleLevel").isSameObject(reloadCfgTable("roleLevel")))
        << "a reload must read the file again";
    writeFile(file, "{");
    LogCapture log;
    // The update's table is cut off, so the loader has to go on to the shipped one instead of
    // returning an empty table.
    EXPECT_EQ(reloadCfgTable("roleLevel"), shipped);
    // Tables outlive a test, so the broken file is removed and the table loaded once more.
    std::filesystem::remove(file);
    reloadCfgTable("roleLevel");
}

TEST_F(Core, TheServersClockCountsWhateverTheDeviceSays)
{
    // The server's time is the synchronised time plus the time that has passed since. Setting the
    // device's clock to 5 must not matter: 1766400000 + 10 = 1766400010.
    gTime.synchronise(1'766'400'000);
    clock.advance(10);
    clock.setWall(5);
    EXPECT_NEAR(gTime.getServerTime(), 1'766'400'010, 0.01);
    // These times are 23:59:59 and midnight at UTC+8.
    EXPECT_EQ(TimeUtil::secondsUntilMidnight(1'766'419'199), 1);
    // Exactly at midnight, a whole day remains, not 0 seconds.
    EXPECT_EQ(TimeUtil::secondsUntilMidnight(1'766'419'200), 86400);
    EXPECT_FALSE(TimeUtil::isSameDay(1'766'419'199.7, 1'766'419'200))
        << "0.3 seconds before midnight belong to the day before";
    gTime.synchronise(1'766'419'199.7);
    EXPECT_EQ(getWeekDay(), 1) << "0.3 seconds before midnight, it must still be Monday";
    // This is midnight at UTC+8 on 1 January 2016. wday is 5 for Friday, with Sunday as 0. From 1
    // March to 31 December there are 306 days, so yday counts from March, while dayOfYear counts
    // from January and gives 0.
    const TimeUtil::Date first = TimeUtil::gmTime(1'451'577'600);
    EXPECT_EQ(std::tuple(first.year, first.month, first.day, first.hour, first.wday, first.yday),
        std::tuple(2016, 1, 1, 0, 5, 306));
    EXPECT_EQ(TimeUtil::dayOfYear(1'451'577'600), 0);
}

// Stands in for a real screen: it notes the names of events in the order of their arrival and does
// not pass them on to baseScene.
struct EventRecorder : baseScene {
    std::vector<std::string> events;
    void dispatchEvent(std::string_view name, const Value&) override { events.emplace_back(name); }
};

TEST_F(Core, NotificationsFollowTheSettings)
{
    setUpGame();
    signIn();
    // The stamina limit is read from the row of level 60 further down, so the role needs this
    // level.
    gPLAYER.setRoleLev(60, 0);
    constexpr double hour = 3600, monday = 1'766'332'800, sunday = monday + 6 * 24 * hour; // midnight at UTC+8
    // Each pair contains the current time, and the seconds until the notification about the world boss. The boss comes
    // at 21:00, on Sundays also at 12:00, and stays for an hour. During this hour, the notification comes after one
    // second.
    const std::pair<double, double> delays[] = {{monday + 20 * hour, hour}, {monday + 21.5 * hour, 1},
        {monday + 23 * hour, 22 * hour}, {sunday + 11 * hour, hour}, {sunday + 12.5 * hour, 1},
        {sunday + 14 * hour, 7 * hour}, {sunday + 23 * hour, 22 * hour}};
    for (const auto& [now, delay] : delays) {
        gTime.synchronise(now);
        caluTimeAndPushMessage();
        // The notification about the boss is expected at the end of the list. On Monday at 23:00,
        // for example, the next boss comes on Tuesday at 21:00, 22 hours later.
        EXPECT_EQ(pushTasks()[pushTasks().size() - 1]["time"].number(), delay) << (now - monday) / hour;
    }
    for (const char* setting : {"config_power_notify", "config_jingjichang_notity", "config_store_flush_notify"})
        gLocal.setCommParam(true, {"SystemPushMessageConfig", setting});
    // The restaurant is switched off, so it must be missing from the list below.
    gLocal.setCommParam(false, {"SystemPushMessageConfig", "config_restaurant_notify"});
    gTime.synchronise(monday);
    const double fullStamina = cfg("roleLevel", 60)["TrialsNumber"].number();
    // Two steps of regeneration are missing, and the last one was 60 seconds ago. The notification
    // is therefore due after two intervals less 60 seconds; power_re_time is in minutes.
    gPLAYER.setPowerPoint(fullStamina - 2 * rule("power_re_value"));
    gROLEDATA["DataBuff"]["ShiLian"].set("LastTime", monday - 60);
    gROLEDATA["DataBuff"]["JingJiChang"].set("Points", 3);
    gROLEDATA["DataBuff"]["tuiJian"][0].set("LengQueTime", monday + 50);
    // Counted before the game goes to the background, so requests sent while leaving would show up
    // in the final comparison too.
    const std::size_t before = gameServer->lastRequests.size();
    applicationDidEnterBackground();
    std::vector<std::pair<std::string, double>> notifications;
    for (const Value& task : pushTasks().items())
        notifications.emplace_back(task["title"].text(), task["time"].number());
    EXPECT_EQ(notifications,
        (std::vector<std::pair<std::string, double>>{{"体力", 2 * 60 * rule("power_re_time") - 60},
            {"竞技场", 33 * hour}, {"推荐商品", 50}, {"世界BOSS", 21 * hour}}));
    // Full stamina, no points and a waiting time that ended 50 seconds ago take away three of the
    // four notifications. The one about the boss remains.
    gPLAYER.setPowerPoint(fullStamina);
    gROLEDATA["DataBuff"]["JingJiChang"].set("Points", 0);
    gROLEDATA["DataBuff"]["tuiJian"][0].set("LengQueTime", monday - 50);
    caluTimeAndPushMessage();
    EXPECT_EQ(pushTasks().size(), 1u) << "values that are already full need no notification";
    applicationWillEnterForeground();
    ASSERT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
    EXPECT_EQ(gameServer->lastRequests.size(), before + 1) << "the client requests the time only once";
}

TEST_F(Core, NewScreensBeginAtNormalSpeedAndOnlyDevelopersCanChangeIt)
{
    for (const bool isGameStarted : {false, true}) // the start of the game has its own screens
        for (const bool developer : {false, true}) {
            // The speed is still 8 when the second kind of screen is first shown, because the
            // round before ended as a developer. The expected 1 thus also shows that a new screen
            // resets it.
            director().replace(isGameStarted ? Ref<Scene>(make<baseScene>()) : make<coreBaseScene>());
            step();
            MY_SHOW_SVN_VERSION = developer;
            // Three key presses take a developer from 1 to 8, as three doublings do. For others,
            // they must have no effect.
            for (int times = 0; times < 3; ++times)
                director().sendKey(Key::Up, true);
            step();
            EXPECT_EQ(director().timeScale(), developer ? 8 : 1);
        }
    MY_SHOW_SVN_VERSION = false;
    // The last round left the speed at 8. Creating a screen is enough to reset it, even if the
    // director never shows it.
    make<coreBaseScene>();
    EXPECT_EQ(director().timeScale(), 1);
}

TEST_F(Core, EventsWaitForTheirScene)
{
    const auto scene = make<EventRecorder>();
    scene->setName("mainScene");
    // "early" waits for another scene, and the condition of "never" throws, which must count as
    // not fulfilled. These two stay pending. Registering "a" again replaces the first registration
    // and moves it behind "b", so the scene gets "b" and then a single "a".
    gTime.registerEvent("early", "mallScene");
    gTime.registerEvent("a", "mainScene");
    gTime.registerEvent("never", "mainScene", []() -> bool { throw std::runtime_error("no row"); });
    gTime.registerEvent("b");
    gTime.registerEvent("a", "mainScene");
    director().replace(scene);
    steps(4);
    EXPECT_EQ(scene->events, (std::vector<std::string>{"b", "a"}));
    EXPECT_EQ(gTime.pendingEvents(), 2u);

    int runs = 0;
    gTime.synchronise(clock::wall());
    double passedSeconds = 0;
    // The interval is one second, but ten seconds pass within one step. The function has to run
    // once with the whole time, not ten times.
    gTime.registerMornitorFun("each second", [&](double passed) { ++runs, passedSeconds += passed; }, 1);
    clock.advance(10);
    step();
    EXPECT_EQ(runs, 1);
    EXPECT_NEAR(passedSeconds, 10, 0.1) << "the function gets the time that has passed";
    // Zero, negative, huge and undefined times must not move the server's clock away from the
    // device's. They must not trigger the function either, since `runs` is still expected to be 2
    // at the end.
    for (const double invalid : {0.0, -5.0, 1e300, std::nan("")}) {
        gTime.synchronise(invalid);
        step();
        EXPECT_NEAR(gTime.getServerTime(), clock::wall(), 1);
    }
    // If the next call were kept as a fixed server time, it would now lie a day ahead. The first
    // step lets the clock notice the change, and after another 1.5 seconds the function is due.
    gTime.synchronise(gTime.getServerTime() - 86400);
    step();
    clock.advance(1.5);
    step();
    EXPECT_EQ(runs, 2) << "the function is still called after the server's clock was set back";
    gFun.dispose();
    EXPECT_EQ(gTime.pendingEvents(), 0u) << "remaining events would reach the next role";
}

// The clock calls registered functions. Such a function may register more functions, or remove all functions (also
// itself), and then throw an exception.
TEST_F(Core, FunctionsThatTheClockCallsMayChangeItAndFail)
{
    const auto scene = make<EventRecorder>();
    director().replace(scene);
    step();
    int checks = 0;
    // Registers its own event anew while it is being checked. The new registration replaces the
    // one whose condition becomes true at the second check, so "again" is never sent, but checking
    // goes on. "next" must still get through.
    std::function<bool()> condition = [&] {
        gTime.registerEvent("again", "", condition);
        return ++checks == 2;
    };
    gTime.registerEvent("again", "", condition);
    gTime.registerEvent("next");
    steps(4);
    EXPECT_EQ(scene->events, std::vector<std::string>{"next"});
    EXPECT_GT(checks, 2);

    LogCapture log;
    for (const bool ends : {false, true}) {
        // `ends` is captured by value, because the function can stay registered after the round's
        // loop variable is gone. Forty additions can make a container move its elements while the
        // clock is going through it.
        gTime.registerMornitorFun(ends ? "one that ends everything" : "one that registers others", [&, ends](double) {
            for (int number = 0; number < 40; ++number)
                gTime.registerMornitorFun(format("%d", number), [](double) {}, 1);
            // Removes the running function together with the forty new ones. The clock must not
            // touch the removed entry afterwards, yet it still has to name the function when it
            // logs the exception.
            if (ends)
                gTime.dispose();
            throw std::runtime_error("and fails");
        }, 1);
        clock.advance(2);
        step();
        EXPECT_TRUE(log.contains(ends ? "one that ends everything" : "one that registers others"));
    }
}

// One packet and its effect. `path` leads through gROLEDATA with "/" between the steps, and
// `expected` is the text found there, or "" if there is nothing.
struct Change {
    const char *packet, *path, *expected;
};

// Starts with a role that lacks some fields, as an older server sends it, and applies one packet after another.
TEST_F(Core, PacketsChangeTheRole)
{
    director().replace(make<baseScene>());
    steps(2);
    // The request to join GongHui 12 is stored with the current time, so the expected text needs a
    // fixed clock.
    gTime.synchronise(1766400000);
    gPLAYER.setRoleData(json(R"({"UserID": 5, "RoleData": {"Lev": 3, "Exp": 50, "Gold": 10, "Star": 1,
        "MercenaryData": {"100000001": {"uid": "100000001", "id": 31004, "Lev": 1, "Star": 2}},
        "PropData": {"9": {"uid": "9", "id": 500, "count": 3}}, "MissionData": {"10101": {"count": 1}}, "HuanHua": {"Select": 0}},
        "DataBuff": {"QiDay": {}, "BaoXian": {}, "ChengJiu": {"7": {}}, "MeiRiZheKou": {"List": {"4": {"BuyCount": 2}}},
        "ZhaoHuanShu": [[0, 0], [0, 0], [0, 0], [0, 0]], "tuiJian": [{}, {}, {}, {}], "GongHui": null, "ChengZhangBaoDian": {}, "Goblin": []}})"));
    // The rows build on each other, so their order matters. Gold stays at 70 through the refused
    // packets, and GongHui 12 survives state 6 with id 6 but not with id 5. Removing 4 of 3 items
    // changes nothing, while removing 3 deletes the record. An empty mercenaryUID means the role
    // itself. An id of 4 in tuiJian is index 3 of the list.
    const Change changes[] = {
        {R"({"cmd": "CLI_CHANGE_GOLD", "num": 70})", "RoleData/Gold", "70"},
        {R"({"cmd": "CLI_CHANGE_GOLD", "result": 1})", "RoleData/Gold", "70"},
        {R"({"cmd": "CLI_CHANGE_KEJIN", "num": 70, "result": 3})", "RoleData/KeJin", ""},
        {R"({"cmd": "CLI_CHANGE_KEJIN", "num": 70, "result": "0"})", "RoleData/KeJin", ""},
        {R"({"cmd": "CLI_CHANGE_GOBLIN", "key": 4, "num": 6})", "DataBuff/Goblin/4", "6"},
        {R"({"cmd": "CLI_CHENG_ZHANG_BAO_DIAN_LINGQU", "id": 3})", "DataBuff/ChengZhangBaoDian/0", "3"},
        {R"({"cmd": "CLI_HEISHI_BUY", "result": 1})", "RoleData/Gold", "70"},
        {R"({"cmd": "CLI_CHANGE_ITEMS", "uid": "9", "id": 500, "count": -4})", "RoleData/PropData/9/count", "3"},
        {R"({"cmd": "CLI_CHANGE_ITEMS", "uid": "9", "id": 500, "count": -3})", "RoleData/PropData/9", ""},
        {R"({"cmd": "CLI_ADD_EXP", "uid": "100000001", "lev": 2, "num": 99})", "RoleData/MercenaryData/100000001/Lev", "2"},
        {R"({"cmd": "CLI_MERCENARY_UPSTAR", "mercenaryUID": "", "Star": 4, "StarStage": 1})", "RoleData/Star", "4"},
        {R"({"cmd": "CLI_MERCENARY_UPSTAR", "mercenaryUID": "100000001", "Star": 5, "result": 2})", "RoleData/MercenaryData/100000001/Star", "2"},
        {R"({"cmd": "CLI_CHENGJIU_FINISH", "id": 7})", "DataBuff/ChengJiu/7/Finish", "1"},
        {R"({"cmd": "CLI_CHENGJIU_UPDATE", "id": 8, "data": {}})", "DataBuff/ChengJiu/8", ""},
        {R"({"cmd": "CLI_GONGHUI_REQUEST", "id": 12, "AddGongHui": 0})", "DataBuff/GongHui/RequestList/12", "1766400000"},
        {R"({"cmd": "CLI_GONGHUI_CHANGE", "state": 2, "id": 12})", "DataBuff/GongHui/id", "12"},
        {R"({"cmd": "CLI_GONGHUI_CHANGE", "state": 6, "id": 6})", "DataBuff/GongHui/id", "12"},
        {R"({"cmd": "CLI_GONGHUI_CHANGE", "state": 6, "id": 5})", "DataBuff/GongHui/id", "0"},
        {R"({"cmd": "CLI_LEIJI_CHONGZHI_LINGQU", "type": 5, "id": 3})", "DataBuff/Activity/7/3", "1"},
        {R"({"cmd": "CLI_HUODONG_MRCZZKLINGQU", "type": 3, "id": 3})", "DataBuff/Activity/24", ""},
        {R"({"cmd": "CLI_MEIRI_ZHEKOU_BUY", "id": 4})", "DataBuff/MeiRiZheKou/List/4/BuyCount", "1"},
        {R"({"cmd": "CLI_TUIJIAN_BUY", "id": 4, "LengQueTime": 9, "count": 2})", "DataBuff/tuiJian/3/BuyCount", "2"},
        {R"({"cmd": "CLI_TUIJIAN_BUY", "id": 4, "LengQueTime": 9, "count": 2})", "DataBuff/tuiJian/3/LengQueTime", ""},
        {R"({"cmd": "CLI_CHANGE_ZHAOHUANSHU", "quality": 2, "num": 6, "count": 1})", "DataBuff/ZhaoHuanShu/1/0", "6"},
        {R"({"cmd": "CLI_LMSD_CHONG_ZHI", "LMSD": {"CurrLayer": 1, "SkillBuff": [4]}})", "DataBuff/LongMianShenDian/CurrLayer", "1"},
        {R"({"cmd": "CLI_HUANHUA_CHANGE", "pos": 3, "time": 2000})", "RoleData/HuanHua/Rarity/3", "2000"},
        {R"({"cmd": "CLI_CHANGE_JJC_EXP", "JieWei": 4})", "RoleData/JieWei", "4"},
        {R"({"cmd": "CLI_DIAN_JIN_SHOU", "result": 1, "count": 9})", "DataBuff/DianJinShou/count", ""},
        {R"({"cmd": "CLI_SHILIAN_BUY", "TiaoZhanCount": 80, "ShengYuKeJin": 5})", "RoleData/KeJin", "5"},
    };
    // Turns the names in the table back into command numbers. A name outside this range makes at()
    // throw below, so a misspelt command fails the test instead of being skipped.
    std::map<std::string, int> numbers;
    for (int command = 0x1001; command < 0x1200; ++command)
        numbers[commandName(command)] = command;
    for (const Change& change : changes) {
        const Value packet = json(change.packet);
        packet.set("cmd", numbers.at(packet["cmd"].text()));
        // A packet without a result counts as successful. Refusals, and the text "0", which is not
        // accepted as success, are given in the table.
        if (!packet.has("result"))
            packet.set("result", 0);
        analyPack(packet);
        // Goes down one level per step. In lists the step is an index, so
        // "DataBuff/tuiJian/3/BuyCount" reads the fourth entry. Assigning to `found` does not
        // change the role.
        Value found = gROLEDATA;
        for (const std::string& step : split(change.path, "/"))
            found = found.isList() ? found[std::stoi(step)] : found[step];
        EXPECT_EQ(found.toText(), change.expected) << change.packet;
    }
    // The packet for this record brought [4], but the list has to be empty after it.
    EXPECT_TRUE(gROLEDATA["DataBuff"]["LongMianShenDian"]["SkillBuff"].empty());
    // Id 7 was finished. The update for id 8 had no data and must not add an entry.
    EXPECT_EQ(gChengJiuFinshList.size(), 1u);
}

TEST_F(Core, RunsAndStaminaRegenerateAsOnTheServer)
{
    setUpGame();
    signIn();
    sceneFun.replaceScene(screens::scene("mainScene"));
    steps(30);
    // Whole seconds give the server and the client exactly the same start for their regeneration.
    const double now = std::floor(gTime.getServerTime());
    // The first is the server's copy, the second the client's. Each gets records of its own, so
    // that the two calculations cannot influence each other.
    for (const Value& buff : {player().buff(), gROLEDATA["DataBuff"]}) {
        buff.set("ShuaBen", Value::record({{"ShuaXinCount", 0}, {"ShuaXinCountTime", now}}));
        buff.set("ShiLian", Value::record({{"TiaoZhanCount", 0}, {"LastTime", now}}));
    }
    // Ten rounds of six minutes. Comparing after each round also finds differences that would be
    // gone after the full hour.
    for (int minutes = 0; minutes < 60; minutes += 6) {
        clock.advance(6 * 60);
        steps(40);
        for (const auto amount : {server::DungeonRuns, server::Stamina})
            EXPECT_EQ(getHavePropNum(amount), player().amountOf(amount)) << cfg("object", amount)["name"].text();
    }
    // Without this, two amounts that both stay at 0 would pass.
    EXPECT_GT(player().amountOf(server::DungeonRuns), 0);
}

TEST_F(Core, PlayersWhoAreOnlineAtMidnightGetTheNewDay)
{
    signIn();
    // Uses up the runs in both copies, the server's and the client's, so a 3 on the client can
    // only come from the new day.
    for (const Value& runs : {player().buff()["ShuaBen"], gROLEDATA["DataBuff"]["ShuaBen"]})
        runs.set("JingYingCount", 0);
    // Stops two seconds before midnight. The steps that follow must not reach the new day yet, so
    // the count is still 0.
    clock.advance(TimeUtil::secondsUntilMidnight(gTime.getServerTime()) - 2);
    steps(15);
    EXPECT_EQ(gROLEDATA["DataBuff"]["ShuaBen"]["JingYingCount"].integer(), 0);
    EXPECT_TRUE(until([] { return gROLEDATA["DataBuff"]["ShuaBen"]["JingYingCount"].integer() == 3; }, 10));
    // Waits for requests that the new day has caused, so that none is left open when the test
    // ends.
    EXPECT_TRUE(until([] { return gNet.queuedRequests() == 0; }));
}

// Open screens hold references to the role's heroes and lists. Therefore, these must stay the same objects when the
// role is loaded again.
TEST_F(Core, ARoleThatIsLoadedAgainKeepsItsRecords)
{
    // The UserID stays the same, so each load counts as the same role.
    const auto role = [](const char* data) {
        return Value::record({{"UserID", 1}, {"RoleData", json(data)}, {"DataBuff", Value::record()}});
    };
    gPLAYER.setRoleData(role(
        R"({"MercenaryData": {"7": {"Lev": 1, "FuMo": [0, 5]}, "8": {"Lev": 1}}, "PVPEmabattleData": ["7", "8"]})"));
    // These are references such as an open screen would hold: to a hero, to a list within the
    // hero, and to a line-up.
    const Value hero = sMercenaryData.getItemByKey("7"), slots = hero["FuMo"], lineUp = sPVPEmbattle;
    sUnionBattle = Value::list({"7"}); // the player has chosen this line-up, but has not signed up with it yet
    // Hero 8 is gone, 9 is new, and 7 has moved to second place with a shorter list. The empty
    // UBEmabattleData must not wipe the player's own choice.
    gPLAYER.setRoleData(role(
        R"({"MercenaryData": {"9": {"Lev": 3}, "7": {"Lev": 2, "FuMo": [4]}}, "PVPEmabattleData": ["9"], "UBEmabattleData": []})"));
    EXPECT_EQ(sUnionBattle, Value::list({"7"}));
    EXPECT_TRUE(sMercenaryData.getItemByKey("7").isSameObject(hero));
    EXPECT_EQ(hero["Lev"].integer(), 2);
    // The list had two entries and was changed in place, so the surplus one has to be cut off.
    EXPECT_EQ(slots, Value::list({4}));
    EXPECT_EQ(lineUp, Value::list({"9"}));
    EXPECT_EQ(sMercenaryData.getItemsNum(), 2u);
    gFun.dispose();
    gPLAYER.setRoleData(role(R"({"MercenaryData": {"7": {"Lev": 5}}})"));
    EXPECT_EQ(hero["Lev"].integer(), 2) << "after a new login, records of the last one must not change";
}

TEST_F(Core, ASecondRoleHasNoDataOfTheFirst)
{
    // Only role 1 has a line-up, so one that is found after role 2 was loaded would be left over
    // from role 1.
    const auto role = [](int id, int level) {
        return Value::record({{"UserID", id},
            {"RoleData", Value::record({{"Lev", level}, {"UBEmabattleData", id == 1 ? Value::list({"5"}) : Value()}})},
            {"DataBuff", Value::record()}});
    };
    gPLAYER.setRoleData(role(1, 30));
    gPLAYER.setRoleData(role(2, 1));
    EXPECT_EQ(gPLAYER.getMainRoleOldLevel(), 1) << "otherwise, 29 levels that this role never had would be announced";
    EXPECT_TRUE(sUnionBattle.empty());
    // The data lacks this list, so loading has to fill in its starting values.
    EXPECT_EQ(gROLEDATA["DataBuff"]["DaZao"]["GongJiang"], Value::list({1, 1, 1}));
    gPLAYER.setRoleData(role(1, 30));
    // Set before the role is loaded, because the address tells the two roles with UserID 1 apart.
    AccountData = json(R"({"IP": "10.0.0.6", "Port": 8001})");
    gPLAYER.setRoleData(role(1, 5));
    EXPECT_EQ(gPLAYER.getMainRoleOldLevel(), 5) << "role 1 on another server is another role";
}

TEST_F(Core, ChangedActivitiesAreFetchedOnce)
{
    signIn();
    const Value changed = json(R"({"ActivityHash": {"0": "new", "3": "same"}, "loopHash": ["a", "b", "c"]})");
    // The keys 1111, 2222 and 3333 belong to the three entries of loopHash. "0" has changed, "9"
    // no longer exists and 2222 differs, so three answers are awaited; "3", 1111 and 3333 match.
    gLocal.setActivityHashTab(json(R"({"0": "old", "3": "same", "9": "gone", "1111": "a", "2222": "old", "3333": "c"})"));
    gLocal.setActivityConfigDataByKey("9", 1);
    activity_data_process::compareHashData(changed);
    EXPECT_EQ(activity_data_process::getWaitLoadNum(), 3u);
    // An empty hash means that the activity is gone, so its stored data must be deleted. The
    // refusal of type 2 below belongs to 2222.
    activity_data_process::receiveConfigData(json(R"({"result": 0, "id": 9, "hash": ""})"));
    activity_data_process::receiveConfigData(json(R"({"result": 0, "id": 0, "hash": "new", "value": {"days": 7}})"));
    activity_data_process::receiveLoopData(json(R"({"type": 2, "result": 5})"));
    EXPECT_EQ(activity_data_process::getWaitLoadNum(), 0u) << "a refusal must not block the loading screen";
    EXPECT_EQ(gLocal.getActivvityConfigData(), json(R"({"0": {"days": 7}})"));
    EXPECT_EQ(gLocal.getActivityHashTable()["0"].view(), "new");
    EXPECT_EQ(gLocal.getActivityHashTable()["2222"].view(), "old")
        << "an activity that did not arrive will be requested again";
    // Both tables have changed, so two answers are awaited. The single refusal has to count for
    // each id in its list.
    activity_data_process::compareHashData(json(R"({"ActivityHash": {"0": "newer", "3": "newer"}})"));
    // The server refuses both tables in one message.
    activity_data_process::receiveConfigData(json(R"({"id": [0, 3], "result": 5})"));
    EXPECT_EQ(activity_data_process::getWaitLoadNum(), 0u);
}

TEST(Tools, TextsAreSplitAndChecked)
{
    // A separator at the start or the end gives no empty part, but two in a row do.
    EXPECT_EQ(split("/a//b", "/"), (std::vector<std::string>{"a", "", "b"}));
    EXPECT_EQ(split("a/b/", "/"), (std::vector<std::string>{"a", "b"}));
    // Both "%20" and "+" become spaces. Keys without a value, with or without "=", are left out.
    EXPECT_EQ(formatURL("a=1&b=x%20y+z&c=&d"), json(R"({"a": "1", "b": "x y z"})"));
    // The result is true if a text contains something that is not allowed. Letters, digits and
    // Chinese characters pass; spaces, underscores, full-width punctuation and emoji do not.
    for (const char* good : {"abc123", "雪雨银", "勇者"})
        EXPECT_FALSE(checkSpecialChar(good)) << good;
    for (const char* bad : {"a b", "a_b", "勇者！", "😀"})
        EXPECT_TRUE(checkSpecialChar(bad)) << bad;
}

TEST(Tools, FormattedTextBeginsAtTheTopOfItsBox)
{
    const auto text = FormatRichText(
        json(R"({"cfg": {"size": 20}, "element": [{"type": 0, "color": [255, 0, 0], "text": "打败"}]})"), 300, 200);
    EXPECT_EQ(text->height(), 200);
    // y grows upwards, so a single line of size 20 at the top of a box 200 high lies above 160.
    EXPECT_GT(text->children().front()->y(), 160);
}

TEST(Tools, EachTextOfABoxAppearsLetterByLetter)
{
    const auto box = richText::create(24, {}, {400, 150});
    int ends = 0;
    box->showOneByOne(0.05, [&] { ++ends; });
    for (const char* text : {"勇者", "再见"}) {
        box->setStringWithKeyword(text);
        // At 0.05 seconds per letter, 0.06 seconds are enough for the first of the two letters, so
        // the text is still incomplete.
        box->update(0.06);
        // isFinish() is more than a query: if letters are missing, it shows them and returns
        // false, so the order of these two calls matters.
        EXPECT_FALSE(box->isFinish()) << "the first call shows the rest of the text, like a tap";
        EXPECT_TRUE(box->isFinish());
    }
    // The callback stays in place for the second text and runs once for each.
    EXPECT_EQ(ends, 2);
}

} // namespace
