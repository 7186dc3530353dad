#include "tests/src/gametest.h"

#include "base/json.h"
#include "init.h"
#include "rules/commands.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/sdtbattle/sdtbattle.h"
#include "scene/battle/trialbattle.h"
#include "scene/common/shops/buytimes.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

// Tests a stage from its start to its end: the server allows the fight, the client plays it, and the server confirms
// the result.
struct Campaign : GameTest {
    Campaign()
    {
        setUpGame();
        battle::pictures = false;
        signIn();
        hero = player().addHero(31001)["uid"];
        player().realm.saveChanges();
        until([this] { return !sMercenaryData.getItemByKey(hero).missing(); });
    }
    ~Campaign() override { battle::pictures = true; }

    Value begin(std::int64_t stage)
    {
        const Value heroes = Value::list({hero});
        gPLAYER.setPVEEmbattle(heroes);
        gNet.SendPack(Value::record({{"cmd", CLI_MISSION_START}, {"missionId", stage}, {"mercenaryList", heroes}}));
        EXPECT_TRUE(until([] { return hasReceived(CLI_MISSION_START); }));
        const Value reply = gNet.pdata;
        const Value setUp = Value::record({{"missionId", stage}, {"mercenaryList", heroes}, {"hash", reply["hash"]},
            {"zdInfo", reply["zdInfo"]}, {"dropList", reply["dropList"]}});
        gBattleModule.begin(battleMode::stage, setUp, gBattleModule.prepareSTDBattle(stage));
        EXPECT_TRUE(until([] { return director().top()->name() == "sdtBattle"; }))
            << "the loading screen must lead to the battle";
        return setUp;
    }
    void tap(std::string_view name)
    {
        const Node* node = director().top()->findDeep(name);
        if (!node || !node->visibleInTree())
            return;
        director().sendPointer(Director::Pointer::Down, node->centreInScreenSpace());
        step();
        director().sendPointer(Director::Pointer::Up, node->centreInScreenSpace());
        step();
    }
    static sdtBattle& battle() { return dynamic_cast<sdtBattle&>(*director().top()); }
    Value hero;
};

TEST_F(Campaign, AfterAStageClientAndServerHaveTheSameData)
{
    changeRole([this](server::Player& role) { // heroes need less experience for a level than the main role
        role.addExp(1100);
        role.addHeroExp(hero.view(), 600);
    });
    begin(10101);
    const auto depth = director().depth();
    setAutoFight(battle(), 3);
    ASSERT_TRUE(until([] { return hasReceived(CLI_MISSION_END); }, 120));
    EXPECT_EQ(gNet.pdata["result"].integer(), 0);
    EXPECT_EQ(gNet.pdata["Star"].integer(), 3);
    // The result screen shows stars, growing bars and chests, one after another. Taps each of them until the screen
    // closes.
    EXPECT_TRUE(until([&] {
        for (const char* next : {"ButtonBack", "BoxItem1", "BoxItem2", "BoxItem3", "Panel_Settlement", "Button_Settlement"})
            tap(next);
        return director().depth() < depth;
    }, 60));
    until([] { return gNet.queuedRequests() == 0; });
    for (const Value& record : {gROLEDATA, player().record}) {
        // These times are not compared, because client and server calculate them independently.
        record["DataBuff"]["ShuaBen"].remove("ShuaXinCountTime");
        record["DataBuff"]["ShiLian"].remove("LastTime");
    }
    for (const char* part : {"RoleData", "DataBuff"})
        for (const auto& [field, serverValue] : player().record[part].fields())
            EXPECT_TRUE(gROLEDATA[part][field] == serverValue)
                << field.toText() << ": " << writeJson(gROLEDATA[part][field]) << " in the client, and on the server "
                << writeJson(serverValue);
}

TEST_F(Campaign, ABattleCanBeLeftWhenTheServerRefusesItsResult)
{
    begin(10101).set("hash", 5);
    const auto depth = director().depth();
    battle().setState(GAME_STATE::LOSE);
    ASSERT_TRUE(until([] { return hasReceived(CLI_MISSION_END); }));
    steps(15);
    tap("Button_Update");
    EXPECT_TRUE(until([&] { return director().depth() < depth; }));
}

// Runs, which are needed to play stages, regenerate also while the result of a fight is shown. This must not open
// another screen, unless the player has chosen to fight again and is waiting for a run.
TEST_F(Campaign, ARegeneratedRunStartsAFightOnlyIfThePlayerIsWaiting)
{
    const auto addRun = [] {
        gROLEDATA["DataBuff"]["ShuaBen"].set("ShuaXinCount", 1);
        gTime.registerEvent("dungenonTimeAdd", "sdtBattle");
    };
    const Ref<Scene> map = make<baseScene>();
    map->setName("pveDungeonScene");
    sceneFun.pushScene(map);
    steps(2);
    begin(10101);
    const auto depth = director().depth();
    battle().setState(GAME_STATE::LOSE);
    ASSERT_TRUE(until([] { return director().top()->findDeep("again"); }));
    addRun();
    steps(10);
    ASSERT_EQ(director().depth(), depth) << "the result of a lost fight must stay until the player leaves it";
    sceneFun.popScene();
    steps(5);

    begin(10101);
    setAutoFight(battle(), 3);
    const auto isOffered = [](std::string_view button) {
        const Node* node = director().top()->findDeep(button);
        return node && node->visibleInTree();
    };
    ASSERT_TRUE(until([&] {
        for (const char* next : {"BoxItem1", "BoxItem2", "BoxItem3", "Panel_Settlement", "Button_Settlement"})
            tap(next);
        return isOffered("next");
    }, 180));
    addRun();
    steps(10);
    ASSERT_EQ(director().depth(), depth) << "the player has not asked for the next stage";
    gROLEDATA["DataBuff"]["ShuaBen"].set("ShuaXinCount", 0);
    tap("next");
    steps(30);
    ASSERT_TRUE(isOffered("Button_Sure")) << "the box that sells runs must open";
    director().sendPointer(Director::Pointer::Down, {60, 200}); // a tap beside the box closes it
    director().sendPointer(Director::Pointer::Up, {60, 200});
    steps(30);
    addRun();
    steps(10);
    ASSERT_EQ(director().depth(), depth) << "the player has closed the box and is no longer waiting";
    gROLEDATA["DataBuff"]["ShuaBen"].set("ShuaXinCount", 0);
    tap("next");
    steps(10);
    gTime.registerEvent("dungenonTimeAdd", "sdtBattle"); // the role has been loaded again, and has still no runs
    steps(10);
    EXPECT_EQ(std::ranges::count_if(director().top()->children(),
                  [](const Ref<Node>& node) { return dynamic_cast<BuyTimesBox*>(node.get()) != nullptr; }), 1);
    ASSERT_EQ(director().depth(), depth);
    addRun();
    EXPECT_TRUE(until([&] { return director().depth() < depth; }));
}

} // namespace
