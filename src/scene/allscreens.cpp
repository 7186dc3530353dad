#include "scene/allscreens.h"

#include "common/screens.h"
#include "common/gfun.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/dreamlandbattle/dreamlandbattle.h"
#include "scene/battle/gonghuizhanbattle/scene.h"
#include "scene/battle/sdtbattle/gamepause.h"
#include "scene/battle/sdtbattle/sdtbattle.h"
#include "scene/battle/sdtbattle/sdtmainui.h"
#include "scene/battle/sdtbattle/settlementfailure.h"
#include "scene/battle/sdtbattle/settlementvictory.h"
#include "scene/battle/spvpbattle/spvpbattle.h"
#include "scene/battle/unionbattle/unionbattle.h"
#include "scene/battle/worldbossbattle/worldbossbattle.h"
#include "scene/common/notice.h"
#include "scene/createrole/createrolescene.h"
#include "scene/embattle/pveembattlescene.h"
#include "scene/login/loginscene.h"
#include "scene/maincity/dungeondoorui.h"
#include "scene/maincity/mainscene.h"
#include "scene/pvedungeon/pvedungeonscene.h"
#include "scene/rolelist/rolelistscene.h"

namespace {

template <class T> screens::MakeScene plain()
{
    return [](const Value&) -> Ref<Scene> { return make<T>(); };
}

// Battles are made from the set-up record of whoever begins them.
template <class T> screens::MakeScene fromSetUp()
{
    return [](const Value& setUp) -> Ref<Scene> { return make<T>(setUp); };
}

} // namespace

void registerScreens()
{
    if (screens::has("loginScene"))
        return;
    registerBattleHud();
    screens::addScene("loginScene", plain<login::loginScene>());
    screens::addScene("createRoleScene", plain<createrole::createRoleScene>());
    screens::addScene("roleListScene", plain<rolelist::roleListScene>());
    screens::addScene("pveDungeonScene", [](const Value& type) -> Ref<Scene> { return make<pveDungeonScene>(type); });
    screens::addScene("embattle", [](const Value& with) -> Ref<Scene> { return make<pveEmbattleScene>(with); });
    screens::addScene("mainScene", plain<mainScene>());
    screens::addScene(battleMode::stage, fromSetUp<sdtBattle>());
    screens::addScene(battleMode::dreamland, fromSetUp<dreamlandBattle>());
    screens::addScene(battleMode::arena, fromSetUp<spvpBattle>());
    screens::addScene(battleMode::guildRaid, fromSetUp<unionBattle>());
    screens::addScene(battleMode::worldBoss, fromSetUp<worldBossBattle>());
    screens::addScene(battleMode::guildWar, fromSetUp<gonghuizhan::spvpBattle>());

    screens::addPanel("settlementVictoryUI", [](const Value& record) -> Ref<Node> { return make<settlementVictoryUI>(gFun.scene->getCurScene(), record); });
    screens::addPanel("settlementFailureUI", [](const Value& record) -> Ref<Node> { return make<settlementFailureUI>(gFun.scene->getCurScene(), record); });
    screens::addPanel("dungeonDoorUI", [](const Value&) -> Ref<Node> { return make<dungeonDoorUI>(gFun.scene->getCurScene()); });
    screens::addPanel("battlePause", [](const Value& text) -> Ref<Node> {
        const auto dialog = make<gamePause>(gFun.scene->getCurScene());
        if (!text.isNull())
            dialog->setString(text.view());
        return dialog;
    });
    screens::addPanel("gonggao", [](const Value& text) -> Ref<Node> {
        const auto board = make<gonggao>(gFun.scene->getCurScene());
        board->setContent(text.view());
        return board;
    });
    gFun.onNewScene([](Node& scene) { gNotice.switchToNewScene(scene); });
}
