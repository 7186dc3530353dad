// Fixture for tests of battles without pictures. The test creates both teams from rows of the tables. Time passes only
// in steps().
//
//   struct Blows : BattleTest {};                             a fixture for TEST_F(Blows, ...)
//   roleBase& knight = addFighter(RED, 31001, {600, 340}, 10001);   the last number is its row of `monsterattribute`
//   battle().setState(GAME_STATE::FIGHT);
//   steps(30);                                                one second
#pragma once

#include "common/gfun.h"
#include "common/glocal.h"
#include "core/resources.h"
#include "data/cfgloader.h"
#include "scene/battle/battlebase.h"
#include "scene/scenefun.h"

#include "base/clock.h"
#include "base/file.h"
#include "base/json.h"
#include "engine/files.h"
#include "engine/sound.h"
#include "tests/temporaryfolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <set>

class BattleTest : public testing::Test {
protected:
    static constexpr int RED = SOILDER_TEAM::RED_TEAM, BLUE = SOILDER_TEAM::BLUE_TEAM;

    BattleTest()
    {
        static int count = 0;
        folder = temporaryFolder("arena" + std::to_string(++count) + "-");
        useShippedResources();
        files::setWritableFolder(folder);
        files::addSearchPath(folder, true);
        sound::setSilent(true);
        gLocal.open();
        gFun.scene = &sceneFun;
        battle::pictures = false;
        battle::random.reseed(1);
    }
    ~BattleTest() override
    {
        sceneFun.popToSceneStackLevel(0); // also clears the list of the scenes' names
        director().clear();
        std::filesystem::remove_all(folder);
        for (const std::string& name : replacedTables)
            reloadCfgTable(name);
        battle::clearRowCache();
        battle::pictures = true;
    }

    // Replaces a whole table by these rows. Must be called before the fighters that need them are created.
    void replaceTable(const std::string& name, std::string_view rows)
    {
        writeFile(folder + "src/cfg/" + name + ".json", rows);
        reloadCfgTable(name);
        battle::clearRowCache();
        replacedTables.insert(name);
    }

    // Returns the battle. The first call creates it.
    BattleBase& battle()
    {
        if (!scene)
            begin(make<BattleBase>(map, "", type));
        return *scene;
    }
    void begin(const Ref<BattleBase>& newBattle)
    {
        scene = newBattle;
        director().replace(newBattle);
        director().step();
    }
    roleBase& addFighter(int team, std::int64_t id, Vec2 position, std::int64_t monsterAttrId = 0,
        const Value& record = {})
    {
        const auto role = roleBase::create(id, record, monsterAttrId);
        role->setTeam(team);
        role->setPosition(position);
        battle().pMap->layout->add(role, battle().pMap->zForY(position.y));
        battle().getTeamList(team).push_back(role);
        return *role;
    }

    void steps(int count)
    {
        while (count-- > 0) {
            clock.advance(stepTime);
            director().step();
        }
    }
    template <class F> bool until(F condition, double seconds = 60)
    {
        for (int left = static_cast<int>(seconds / stepTime); left > 0 && !condition(); --left)
            steps(1);
        return condition();
    }

    clock::ManualClock clock{1'766'400'000};
    int type = BATTLE_TYPE::SINGLE_DT;
    std::int64_t map = 7;
    Ref<BattleBase> scene;
    std::string folder;
    std::set<std::string> replacedTables;
};
