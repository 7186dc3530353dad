// Fixture for tests in the main city. The player can have any level, and has finished the tasks and stages that lead to
// this level.
#pragma once

#include "tests/src/gametest.h"

#include "init.h"
#include "rules/dungeon.h"
#include "rules/rewards.h"
#include "scene/maincity/mainscene.h"
#include "server/features/stages.h"
#include "server/player.h"

struct CityTest : GameTest {
    CityTest() { setUpGame(); }

    // Creates an account with a role of this level, and logs in. `day` is the number of the day since the account's
    // first login, from 1.
    void createPlayer(int level, const std::string& name = "tester", int day = 1)
    {
        server::Player player(gameServer->realm, gameServer->accounts().create(name, "secret"));
        player.account.set("firstDay", clock::wall() - (day - 1) * 86400);
        gameServer->realm.handleRequest(player,
            Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", name}, {"RoleType", 400}}));
        player.addExp(getExpByLevel(level) - player.role()["Exp"].number());
        player.addHero(31001); // a player without heroes has no daily quests
        // Marks both gifts that open by themselves as received, so that they do not cover the city.
        player.buff().set("NewbieCards", 1);
        player.buff().set("QiDay", Value::record({{"awardIndex", 1}, {"lastGetTime", clock::wall()}, {"reaward", 1}}));
        dungeon::Id last = 0;
        const Value tasks = cfg("zhuxiantask");
        for (Value task = tasks["1"]; task.isRecord() && task["limitLev"].integer() <= level;
            task = tasks[task["nextId"].toText()]) {
            player.role().ensureRecord("TrunkTaskFinished").set(task["id"].toText(), 0);
            last = std::max(last, task["xiaoGuan"].id());
        }
        {
            const dungeon::TemporaryProgress progress(server::dungeonProgress(player));
            dungeon::tryOpenDungeons();
            for (dungeon::Id stage = 10101; stage != 0 && stage <= last;
                stage = dungeon::getNextMissionIdByMissionId(stage))
                dungeon::setPveDungeonBattleReturn(stage, 3);
            dungeon::tryOpenDungeons();
        }
        gameServer->accounts().markChanged(player.account);
        gameServer->realm.saveChanges();
        signIn(name);
    }
    void returnToCity()
    {
        sceneFun.popToSceneStackLevel(0);
        city_ = make<mainScene>();
        sceneFun.replaceScene(city_);
        waitUntilQuiet();
        gChengJiuFinshList.clear();
    }
    // Runs steps until there has been no request and no change of scene for some steps.
    void waitUntilQuiet()
    {
        int quietSteps = 0;
        until([&] {
            return (quietSteps = gNet.queuedRequests() == 0 && !director().fading() ? quietSteps + 1 : 0) > 12;
        }, 20);
    }
    bool inCity() const { return director().top() == city_.get(); }

    Ref<Scene> city_;
};
