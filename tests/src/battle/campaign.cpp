#include "tests/src/world.h"

#include "init.h"
#include "scene/allscreens.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/sdtbattle/sdtbattle.h"
#include "scene/battle/trialbattle.h"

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
    EXPECT_TRUE(until([&] { return director().depth() < depth; })) << "nothing holds the player in a battle that is over";
    until([] { return gNet.waiting() == 0; });
    for (const char* part : {"Gold", "PropData", "MissionData", "MissionMapData", "ChapterData"})
        EXPECT_EQ(gROLEDATA["RoleData"][part], player().role()[part]) << part;
    EXPECT_EQ(gROLEDATA["DataBuff"]["ShuaBen"]["ShuaXinCount"], player().buff()["ShuaBen"]["ShuaXinCount"]);
}

TEST_F(Campaign, aReportThatIsRefusedLeavesOneWayOut)
{
    begin(10101).set("hash", 5);
    const auto depth = director().depth();
    battle().setState(GAME_STATE::LOSE);
    ASSERT_TRUE(until([] { return answered(CLI_MISSION_END); }));
    steps(15);
    Node* sure = director().top()->findDeep("Button_Update");
    ASSERT_TRUE(sure);
    director().pointer(Director::Pointer::Down, sure->centreOnScreen());
    director().pointer(Director::Pointer::Up, sure->centreOnScreen());
    EXPECT_TRUE(until([&] { return director().depth() < depth; }));
}

} // namespace
