/*
 * Exercises the developer tools: turning console lines into request packets, the console's round
 * trip to the server, the debugging overlay, the layout test stage and the offline stub's sample
 * replies. Parser and stub tests call their functions directly, while the screen tests run on a
 * fixture that sets up the game first and then advance it by taps and steps. Those steps matter,
 * because screen text is checked only after frames have run.
 */
#include "tests/src/visibletext.h"
#include "tests/src/gametest.h"

#include "data/datadefine.h"
#include "data/gamesetting.h"
#include "extra/gmaster.h"
#include "extra/gmcommands.h"
#include "extra/testscene.h"
#include "extra/testsendfun.h"
#include "init.h"

#include "base/json.h"
#include "rules/commands.h"

#include <gtest/gtest.h>

TEST(GameMasters, CommandLinesAreReadLiterally)
{
    struct Case {
        const char *line, *data;
        // Accepted lines can leave this out; only rejected ones spell out false.
        bool fits = true;
    };
    // Spacing decides little here: "add 105" gives id 10 and count 5, and "adds1001 5" gives type
    // 2 without a space before the id. "address 3 4" still yields id 3 and count 4 but carries no
    // type, "cz 6 7" drops the 7, and "lev30" is rejected for its missing space. "tg" counts as
    // valid although its data is null, so validity and data are checked separately.
    for (const auto& [line, data, fits] : {Case{"TGFB", R"({"cmd":8213,"PlayerId":7})"}, {"tg", "null"},
             {"add 1001 5", R"({"cmd":8193,"id":1001,"count":5,"type":1,"playerId":7})"},
             {"adds1001 5", R"({"cmd":8193,"id":1001,"count":5,"type":2,"playerId":7})"},
             {"add 105", R"({"cmd":8193,"id":10,"count":5,"type":1,"playerId":7})"}, {"add 7", "null", false},
             {"address 3 4", R"({"cmd":8193,"id":3,"count":4,"playerId":7})"},
             {"lev 30", R"({"cmd":8212,"PlayerId":7,"lev":30})"}, {"lev30", "null", false},
             {"cz 6 7", R"({"cmd":8214,"PlayerId":7,"id":6})"}, {"", "null", false}}) {
        const gm::ProxyRequest read = gm::proxyRequest(line, 7);
        EXPECT_EQ(read.isValid, fits) << line;
        // Holds for rejected lines too: they keep the command and have null data.
        EXPECT_EQ(read.packet["cmd"].integer(), CLI_GM_PROXY);
        // The expected text is parsed and written again, so both sides go through the same writer.
        EXPECT_EQ(base::writeJson(read.packet["data"]), base::writeJson(base::readJson(data).value)) << line;
    }
    EXPECT_FALSE(gm::itemCommand(" ADD 1 2")->has("type")) << "upper-case commands are not recognised";
    EXPECT_FALSE(gm::itemCommand("add 7"));
}

// GoogleTest builds a fresh fixture for each test, so the constructor runs before every test body.
struct DeveloperScreens : GameTest {
    DeveloperScreens() { setUpGame(); }
};

TEST_F(DeveloperScreens, TheConsoleShowsTheServersAnswer)
{
    signIn();
    sceneFun.getCurScene()->add(screens::panel("gmEntrance"), LOCAL_ZORDER_GM);
    tap(*find("button"));
    const auto send = [this](const char* line) {
        // Casting to a reference throws if the node is no text field, which fails the test at
        // once.
        dynamic_cast<TextField&>(*find("ip")).setText(line);
        tap(*find("send"));
        until([] { return gNet.queuedRequests() == 0; });
        steps(60); // waits until the console accepts the next line
    };
    send("task 101");
    EXPECT_TRUE(isTextShown("服务器拒绝了命令"));
    // Listing the account changes the answer to the very same line from a refusal to an
    // acceptance, with no new sign-in in between.
    base::writeFile(folder + "server/masters.json", R"(["tester"])");
    send("task 101");
    EXPECT_TRUE(isTextShown("重新登录后生效"));
    send("add 48 5");
    EXPECT_FALSE(isTextShown("重新登录后生效")) << "this was the answer to the last command";
    send("cz 1");
    EXPECT_GT(gROLEDATA["DataBuff"]["Vip"]["Exp"].number(), 0) << "the client must learn what a payment has changed";
}

TEST_F(DeveloperScreens, TheOverlayShowsWhetherTheOpeningFilmRuns)
{
    director().replace(make<baseScene>());
    step();
    // Each pass toggles the overlay twice, so the next one starts with it closed again.
    for (const bool runs : {false, true}) {
        runs ? openNewbieAni() : closeNewbieAni();
        gMasterModule::switchScene();
        step();
        EXPECT_TRUE(isTextShown(runs ? "【新手动画】:开" : "【新手动画】:关"));
        gMasterModule::switchScene();
        step();
    }
    // The last pass leaves the film switched on.
    closeNewbieAni();
}

TEST_F(DeveloperScreens, TheOverlayOpensAtTheFirstPressAlsoOnANewScreen)
{
    director().replace(make<baseScene>());
    step();
    gMasterModule::switchScene();
    // The new scene is pushed before any frame has run since the first toggle. The next single
    // press must therefore open the overlay here, not merely close the one requested on the scene
    // below.
    sceneFun.pushScene(make<baseScene>());
    steps(3);
    EXPECT_FALSE(isTextShown("【新手动画】"));
    gMasterModule::switchScene();
    step();
    EXPECT_TRUE(isTextShown("【新手动画】"));
    gMasterModule::switchScene();
    step();
    EXPECT_FALSE(isTextShown("【新手动画】"));
}

TEST_F(DeveloperScreens, TheTestStageLoadsLayoutsWithoutShowingThem)
{
    const auto stage = make<testScene>();
    stage->createCsbUI();
    EXPECT_FALSE(stage->rootNode());
    stage->createCsbUI("ui_GM/gm1");
    // Asserts rather than expects, since the following lines dereference the root node.
    ASSERT_TRUE(stage->rootNode());
    EXPECT_TRUE(stage->rootNode()->findDeep("ip"));
    // Having no parent shows that the layout was loaded but not attached to anything.
    EXPECT_FALSE(stage->rootNode()->parent());
}

TEST_F(DeveloperScreens, TheSampleRoleCanBePlayed)
{
    const Value reply = testSendFun().answer(Value::record({{"cmd", CLI_SELECT_USER}, {"playerId", 1}}));
    const Value role = reply["data"];
    for (const char* field : {"CurTaskInfo", "MissionData", "PropData", "PVEEmabattleData"})
        EXPECT_FALSE(role[field].empty()) << field;
    EXPECT_TRUE(role["DataBuff"].isRecord());
    signIn();
    // Feeds the stub's reply through the client's own packet handling, which must accept it as it
    // stands.
    analyPack(reply);
    for (const ServerList* list : {&sMission, &sProps, &sMercenaryData, &sChapter})
        EXPECT_GT(list->getItemsNum(), 0);
    EXPECT_EQ(sPVEEmbattle.size(), 3u);
}

TEST(OfflineStub, AnswersRequestsWithSampleData)
{
    // One stub serves the whole test and remembers earlier requests, so the order of the calls
    // below matters.
    testSendFun stub;
    const auto ask = [&stub](Command command, std::initializer_list<Value::Entry> fields) {
        const Value request = Value::record(fields);
        request.set("cmd", command);
        return stub.answer(request);
    };
    EXPECT_EQ(ask(CLI_MISSION_END, {{"win", 1}, {"deathCount", 2}})["star"].integer(), 1);
    EXPECT_FALSE(ask(CLI_MISSION_END, {{"win", 5}}).has("cmd"));
    EXPECT_EQ(ask(CLI_REQUEST_FRIEND, {{"dstId", 7}})["data"]["RoleName"].text(), "player7");
    // Repeating the request for the same id brings no data, unlike the first time.
    EXPECT_FALSE(ask(CLI_REQUEST_FRIEND, {{"dstId", 7}}).has("data"));
    EXPECT_EQ(ask(CLI_GET_TUIJIAN_FRIEND, {})["data"].size(), 4u);
    EXPECT_FALSE(ask(CLI_LOAD_MAIL_LIST, {{"begin", 0}})["data"].empty());
    for (const char* field : {"task_data", "reward_data"})
        EXPECT_FALSE(ask(CLI_LOAD_EVERYDAY_ACTIVE_DATA, {})[field].empty()) << field;
    for (const int list : {GET_SERVER_LIST, GET_ROLE_COUNT_LIST})
        EXPECT_FALSE(stub.accountAnswer(list)["Data"].empty()) << list;
    ask(CLI_CREATE_USER, {{"RoleName", "新人"}, {"RoleType", 200}});
    // The name sent when creating the role must come back under player id 2, which the creation
    // request never mentioned.
    EXPECT_EQ(ask(CLI_SELECT_USER, {{"playerId", 2}})["data"]["RoleData"]["RoleName"].text(), "新人");
    for (const char* chain : {"TrunkTask", "BranchTask"})
        for (const Value& left : ask(CLI_SELECT_USER, {{"playerId", 2}})["data"]["CurTaskInfo"][chain].items())
            EXPECT_FALSE(left.empty()) << chain << " must name the enemies that are left";
    EXPECT_EQ(stub.accountAnswer(AUTO_CREATE)["ID"].integer(), 45);
    EXPECT_FALSE(ask(CLI_KAOGU_ENTER, {}).isRecord());
}
