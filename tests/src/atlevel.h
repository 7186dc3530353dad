// Somebody of any level in the city, with the tasks done and the stages won that lead there.
#pragma once

#include "tests/src/world.h"

#include "init.h"
#include "rules/dungeon.h"
#include "rules/rewards.h"
#include "scene/maincity/mainscene.h"
#include "server/features/stages.h"
#include "server/player.h"

struct AtLevel : World {
    AtLevel() { setUpGame(); }

    // A new account with such a role, who signs in on this day of his.
    void grow(int level, const std::string& name = "tester", int day = 1)
    {
        server::Player player(game->realm, game->accounts().create(name, "secret"));
        player.account.set("firstDay", clock::wall() - (day - 1) * 86400);
        game->realm.answer(player, Value::record({{"cmd", CLI_CREATE_USER}, {"serialNum", 1}, {"RoleName", name}, {"RoleType", 400}}));
        player.addExp(getExpByLevel(level) - player.role()["Exp"].number());
        player.addHero(31001); // who is alone has no quests
        player.buff().set("NewbieCards", 1); // neither of the gifts that come by themselves
        player.buff().set("QiDay", Value::record({{"awardIndex", 1}, {"lastGetTime", clock::wall()}, {"reaward", 1}}));
        dungeon::Id last = 0;
        const Value tasks = cfg("zhuxiantask");
        for (Value task = tasks["1"]; task.isRecord() && task["limitLev"].integer() <= level; task = tasks[task["nextId"].shown()]) {
            player.role().needRecord("TrunkTaskFinished").set(task["id"].shown(), 0);
            last = std::max(last, task["xiaoGuan"].id());
        }
        {
            const dungeon::About about(server::traveller(player));
            dungeon::tryOpenDungeons();
            for (dungeon::Id stage = 10101; stage != 0 && stage <= last; stage = dungeon::getNextMissionIdByMissionId(stage))
                dungeon::setPveDungeonBattleReturn(stage, 3);
            dungeon::tryOpenDungeons();
        }
        game->accounts().changed(player.account);
        game->realm.settle();
        signIn(name);
    }
    void comeBack()
    {
        sceneFun.popToSceneStackLevel(0);
        city_ = make<mainScene>();
        sceneFun.replaceScene(city_);
        calm();
        gChengJiuFinshList.clear();
    }
    void calm()
    {
        int still = 0;
        until([&] {
            if (gNet.waiting() > 0)
                std::this_thread::sleep_for(std::chrono::milliseconds(1)); // a toast does not outlast a slow answer
            return (still = gNet.waiting() == 0 && !director().fading() ? still + 1 : 0) > 12;
        }, 20);
    }
    bool inCity() const { return director().top() == city_.get(); }

    Ref<Scene> city_;
};
