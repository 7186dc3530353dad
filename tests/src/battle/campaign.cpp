#include "tests/src/world.h"

#include "base/json.h"
#include "init.h"
#include "rules/commands.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/sdtbattle/sdtbattle.h"
#include "scene/battle/trialbattle.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

// From the server's yes to its answer to the report, as a player lives through it.
struct Campaign : World {
    Campaign()
    {
        setUpGame();
        battle::pictures = false;
        signIn();
        hero = player().addHero(31001)["uid"];
        player().realm.settle();
        until([this] { return !sMercenaryData.getItemByKey(hero).missing(); });
    }
    ~Campaign() override { battle::pictures = true; }

    Value begin(std::int64_t stage)
    {
        const Value heroes = Value::list({hero});
        gPLAYER.setPVEEmbattle(heroes);
        gNet.SendPack(Value::record({{"cmd", CLI_MISSION_START}, {"missionId", stage}, {"mercenaryList", heroes}}));
        EXPECT_TRUE(until([] { return answered(CLI_MISSION_START); }));
        const Value reply = gNet.pdata;
        const Value setUp = Value::record({{"missionId", stage}, {"mercenaryList", heroes}, {"hash", reply["hash"]}, {"zdInfo", reply["zdInfo"]}, {"dropList", reply["dropList"]}});
        gBattleModule.begin(battleMode::stage, setUp, gBattleModule.prepareSTDBattle(stage));
        EXPECT_TRUE(until([] { return director().top()->name() == "sdtBattle"; })) << "the loading screen gives way";
        return setUp;
    }
    void tap(std::string_view name)
    {
        const Node* node = director().top()->findDeep(name);
        if (!node || !node->shown())
            return;
        director().pointer(Director::Pointer::Down, node->centreOnScreen());
        step();
        director().pointer(Director::Pointer::Up, node->centreOnScreen());
        step();
    }
    static sdtBattle& battle() { return dynamic_cast<sdtBattle&>(*director().top()); }
    Value hero;
};

TEST_F(Campaign, aStageIsFoughtAndBothSidesKnowTheSame)
{
    begin(10101);
    const auto depth = director().depth();
    fightByItself(battle(), 3);
    ASSERT_TRUE(until([] { return answered(CLI_MISSION_END); }, 120));
    EXPECT_EQ(gNet.pdata["result"].integer(), 0);
    EXPECT_EQ(gNet.pdata["Star"].integer(), 3);
    // Past the stars and the bars that grow, to the chests and out.
    EXPECT_TRUE(until([&] {
        for (const char* next : {"ButtonBack", "BoxItem1", "BoxItem2", "BoxItem3", "Panel_Settlement", "Button_Settlement"})
            tap(next);
        return director().depth() < depth;
    }, 60));
    until([] { return gNet.waiting() == 0; });
    for (const Value& record : {gROLEDATA, player().record}) {
        record["DataBuff"]["ShuaBen"].remove("ShuaXinCountTime"); // each side lets them grow by itself
        record["DataBuff"]["ShiLian"].remove("LastTime");
    }
    for (const char* part : {"RoleData", "DataBuff"})
        for (const auto& [field, known] : player().record[part].fields())
            EXPECT_TRUE(gROLEDATA[part][field] == known) << field.shown() << ": " << writeJson(gROLEDATA[part][field]) << " against " << writeJson(known);
}

TEST_F(Campaign, aReportThatIsRefusedLeavesOneWayOut)
{
    begin(10101).set("hash", 5);
    const auto depth = director().depth();
    battle().setState(GAME_STATE::LOSE);
    ASSERT_TRUE(until([] { return answered(CLI_MISSION_END); }));
    steps(15);
    tap("Button_Update");
    EXPECT_TRUE(until([&] { return director().depth() < depth; }));
}

// Runs grow back by the clock, too: that must not take anybody away from what he is looking at.
TEST_F(Campaign, runsThatComeBackOnlyGoOnWithWhatWaitedForThem)
{
    const auto grows = [] {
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
    grows();
    steps(10);
    ASSERT_EQ(director().depth(), depth) << "a lost fight stays until it is left";
    sceneFun.popScene();
    steps(5);

    begin(10101);
    fightByItself(battle(), 3);
    const auto offered = [](std::string_view way) {
        const Node* node = director().top()->findDeep(way);
        return node && node->shown();
    };
    ASSERT_TRUE(until([&] {
        for (const char* next : {"BoxItem1", "BoxItem2", "BoxItem3", "Panel_Settlement", "Button_Settlement"})
            tap(next);
        return offered("next");
    }, 180));
    grows();
    steps(10);
    ASSERT_EQ(director().depth(), depth) << "nobody has asked for the next stage";
    gROLEDATA["DataBuff"]["ShuaBen"].set("ShuaXinCount", 0);
    tap("next");
    steps(10);
    ASSERT_EQ(director().depth(), depth);
    grows();
    EXPECT_TRUE(until([&] { return director().depth() < depth; }));
}

} // namespace
