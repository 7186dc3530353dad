/*
 * Builds the growth screen from a target record and keeps its contents fed. On each frame a
 * pending server packet goes to main_, while the "refreshUI" event and the callback given to
 * keepUpToDate() both make main_ update as a whole. The keys for developers edit the role type
 * directly in gROLEDATA, and F1 then opens a battle with hand-written stage data.
 */
#include "scene/rolegrow/rolegrowscene.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "data/gamesetting.h"
#include "net/gnet.h"
#include "rules/gameconfigdata.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/common/keepuptodate.h"
#include "scene/rolegrow/rolegrowmainui.h"
#include "scene/scenefun.h"

const screens::Registered<roleGrowScene> registered("roleGrowScene");

roleGrowScene::roleGrowScene(const Value& target) : baseScene("ui_rolegrow/s_rolegrowscene")
{
    setName("roleGrowScene");
    main_ = &add(make<roleGrowMainUI>(this,
        roleGrowMainUI::Options{target["uid"].toText(), static_cast<int>(target["panel"].integer())}));
    keepUpToDate(*this, [this] { main_->updateAfterReturn(); });
}

void roleGrowScene::update(double dt)
{
    baseScene::update(dt);
    if (gNet.pdata.isRecord())
        main_->receive(gNet.pdata);
}

void roleGrowScene::dispatchEvent(std::string_view name, const Value&)
{
    if (name == "refreshUI") // the player may have recruited a hero on another screen
        main_->updateAfterReturn();
}

void roleGrowScene::onKeyPressed(Key key)
{
    static Value OLD_ID; // the main role's real type; a missing value until the key F1 changes the type
    const Value role = gROLEDATA["RoleData"];
    if (!MY_SHOW_SVN_VERSION || (key != Key::F1 && key != Key::F2))
        return;
    // Before the first F1 no type is stored, so F2 changes nothing.
    if (key == Key::F2)
        return OLD_ID.missing() ? void() : role.set("RoleType", OLD_ID);
    // Stored just once: a second F1 would otherwise replace the real type with the one that the
    // first F1 has set.
    if (OLD_ID.missing())
        OLD_ID = role["RoleType"];
    if (!SELECT_ROLE_ID.missing())
        role.set("RoleType", SELECT_ROLE_ID);
    const Value drops = Value::list({Value::record({{"monsterId", 10010}, {"wave", 3}, {"dropList", Value::list()}})});
    sceneFun.pushScene(screens::scene(battleMode::stage,
        Value::record({{"missionId", 10101}, {"mercenaryList", sPVEEmbattle}, {"taskId", 1003},
            {"taskType", gCon.TaskClueType_Trunk}, {"dropList", drops}, {"type", BATTLE_TYPE::SINGLE_DT}})));
}
