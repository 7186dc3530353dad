/*
 * Links the names of screens to functions that make them, so that other code can open a screen by
 * name without knowing its class. registerScreens() enters full scenes with addScene() and panels
 * over the current scene with addPanel(). The templates cover the usual constructors, and lambdas
 * handle screens that need their argument taken apart or set later. The value given by whoever
 * opens a screen is passed to these functions. It also fills in the hooks through which `gFun`
 * reaches the task panel, the chat and the notices.
 */
#include "scene/allscreens.h"

#include "common/screens.h"
#include "common/gfun.h"
#include "plotevent/newbiebattle/firstmainscene.h"
#include "plotevent/newbiebattle/newbiebattle.h"
#include "plotevent/newbiebattle/secondmainscene.h"
#include "scene/achievement/achievementpopups.h"
#include "scene/achievement/achievementui.h"
#include "scene/bag/bagscene.h"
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
#include "scene/battle/worldbossbattle/worldbossoverui.h"
#include "scene/chat/chat_data_process.h"
#include "scene/common/notice.h"
#include "scene/createrole/createrolescene.h"
#include "scene/dailytask/dailytask_data.h"
#include "scene/dailytask/dailytaskpopups.h"
#include "scene/embattle/pveembattlescene.h"
#include "scene/eventui/dialogueui.h"
#include "scene/login/loginscene.h"
#include "scene/maincity/dungeondoorui.h"
#include "scene/maincity/hongbao.h"
#include "scene/maincity/mainscene.h"
#include "scene/maincity/shopui.h"
#include "scene/maincity/zaixianjiangliui.h"
#include "scene/mission_info/mission_info_scene.h"
#include "scene/playerinfo/playerinfoscene.h"
#include "scene/pvedungeon/pvedungeonscene.h"
#include "scene/rolegrow/rebrith/enchantrelive.h"
#include "scene/rolegrow/rebrith/rebrith_main_ui.h"
#include "scene/rolegrow/promptboxbuyskillpoint.h"
#include "scene/rolegrow/role_break_ui.h"
#include "scene/rolegrow/rolegrowscene.h"
#include "scene/rolegrow/talentskillinfoui.h"
#include "scene/rolelist/rolelistscene.h"
#include "scene/task/task_data.h"
#include "scene/uplevel/uplevelui.h"

namespace {

// For scenes whose constructor takes nothing; a value passed when opening them is dropped.
template <class T> screens::MakeScene plain()
{
    return [](const Value&) -> Ref<Scene> { return make<T>(); };
}

// Over the current screen.
template <class T> screens::MakeNode above()
{
    return [](const Value& with) -> Ref<Node> {
        // The choice is made at compile time, so a class needs only one of the two constructors. A
        // class that takes only the parent loses the value without a message. The current scene is
        // looked up when the panel is opened, not when it is registered.
        if constexpr (std::is_constructible_v<T, Node*, const Value&>)
            return make<T>(gFun.scene->getCurScene(), with);
        else
            return make<T>(gFun.scene->getCurScene());
    };
}

// Battles are made from the set-up record of whoever begins them.
template <class T> screens::MakeScene fromSetUp()
{
    return [](const Value& setUp) -> Ref<Scene> { return make<T>(setUp); };
}

} // namespace

void registerScreens()
{
    // "loginScene" stands for the whole list: if it is known, an earlier call has registered
    // everything. The check stops working if this name is dropped from the list or changed.
    if (screens::has("loginScene"))
        return;
    registerBattleHud();
    // `gFun` gets pointers here, so both objects have to live as long as it uses them.
    gFun.taskPanel = &task_data;
    gFun.chat = &chat_data_process;
    screens::addScene("loginScene", plain<login::loginScene>());
    screens::addScene("createRoleScene", plain<createrole::createRoleScene>());
    screens::addScene("roleListScene", plain<rolelist::roleListScene>());
    screens::addScene("pveDungeonScene", [](const Value& with) -> Ref<Scene> { return make<pveDungeonScene>(with); });
    screens::addScene("mission_info_scene", plain<mission_info_scene>());
    screens::addScene("embattle", [](const Value& with) -> Ref<Scene> { return make<pveEmbattleScene>(with); });
    screens::addScene("mainScene", plain<mainScene>());
    screens::addScene("bagScene", plain<bagScene>());
    screens::addScene("roleGrowScene", [](const Value& asked) -> Ref<Scene> { return make<roleGrowScene>(asked); });
    // The value is the name of the layout. Null selects the usual one.
    screens::addScene("dailyTaskScene", [](const Value& layout) -> Ref<Scene> { return make<dailyTaskScene>(layout.isNull() ? "ui_dailytask/s_dailytaskscene" : layout.view()); });
    screens::addScene("playerinfoscene", plain<playerInfoScene>());
    screens::addScene("firstMainScene", fromSetUp<firstMainScene>());
    screens::addScene("secondMainScene", fromSetUp<secondMainScene>());
    screens::addScene("plotevent/newbieBattle/newBieBattle", fromSetUp<newBieBattle>());
    // The names of these battles are the constants of `battleMode`, so code that starts a battle
    // should use the constants too and not repeat their text.
    screens::addScene(battleMode::stage, fromSetUp<sdtBattle>());
    screens::addScene(battleMode::dreamland, fromSetUp<dreamlandBattle>());
    screens::addScene(battleMode::arena, fromSetUp<spvpBattle>());
    screens::addScene(battleMode::guildRaid, fromSetUp<unionBattle>());
    screens::addScene(battleMode::worldBoss, fromSetUp<worldBossBattle>());
    // This is the class from the namespace `gonghuizhan`, not the `spvpBattle` registered above
    // for the arena.
    screens::addScene(battleMode::guildWar, fromSetUp<gonghuizhan::spvpBattle>());

    screens::addPanel("settlementVictoryUI", [](const Value& record) -> Ref<Node> { return make<settlementVictoryUI>(gFun.scene->getCurScene(), record); });
    screens::addPanel("settlementFailureUI", [](const Value& record) -> Ref<Node> { return make<settlementFailureUI>(gFun.scene->getCurScene(), record); });
    // The constructor takes only the parent, so the values have to be set before the banner is
    // handed out. With above() they would be lost.
    screens::addPanel("worldBossOver", [](const Value& props) -> Ref<Node> {
        const auto banner = make<worldBossOver>(gFun.scene->getCurScene());
        banner->setData(props);
        return banner;
    });
    // Expects a record with the ids of both sides, as the constructor takes them one by one.
    screens::addPanel("dialogueUI", [](const Value& with) -> Ref<Node> { return make<dialogueUI>(gFun.scene->getCurScene(), with["left"].id(), with["right"].id()); });
    screens::addPanel("dungeonDoorUI", above<dungeonDoorUI>());
    screens::addPanel("zaixianjiangliUI", above<zaixianjiangliUI>());
    screens::addPanel("upLevelUI", above<upLevelUI>());
    screens::addPanel("AchievementUI", above<AchievementUI>());
    // Here `dailytask_data` provides the panel itself. The current scene is dereferenced, so one
    // has to exist.
    screens::addPanel("dailyTaskUI", [](const Value&) { return dailytask_data.showDailyTaskUI(*gFun.scene->getCurScene()); });
    screens::addPanel("Rebrith_UI", above<Rebrith_UI>());
    screens::addPanel("Role_break_UI", above<Role_break_UI>());
    // The name is what callers use, and it need not resemble the class. Renaming a class is
    // harmless, but renaming an entry means changing its callers.
    screens::addPanel("enchantEquip", above<enchantReliveBox>());
    screens::addPanel("promptBoxBuyTimeUI", above<promptBoxBuyTimeUI>());
    screens::addPanel("talentskillinfoUI", above<talentskillinfoUI>());
    screens::addPanel("shopUI", above<shopUI>());
    screens::addPanel("hongbaoInfo", above<hongbaoInfo>());
    screens::addPanel("hongbaoQiang", above<hongbaoQiang>());
    screens::addPanel("hongbaoGet", above<hongbaoGet>());
    screens::addPanel("hongbaoOver", above<hongbaoOver>());
    // The text is optional: with null, setString() is not called and the dialog stays as it was
    // made.
    screens::addPanel("battlePause", [](const Value& text) -> Ref<Node> {
        const auto dialog = make<gamePause>(gFun.scene->getCurScene());
        if (!text.isNull())
            dialog->setString(text.view());
        return dialog;
    });
    // Unlike for "battlePause", null is not handled apart here, so callers should pass the text.
    screens::addPanel("gonggao", [](const Value& text) -> Ref<Node> {
        const auto board = make<gonggao>(gFun.scene->getCurScene());
        board->setContent(text.view());
        return board;
    });
    // This box has no name in the list; it is opened through the hook in `gFun` with the id of the
    // achievement.
    gFun.makeAchievementBox = [](const Value& id) -> Ref<Node> { return make<ach_get_ach_layer>(gFun.scene->getCurScene(), id); };
    gFun.onDispose([] { dailytask_data.dispose(); });
    // Tells the notice about each new scene, so that it can move there from the one before.
    gFun.onNewScene([](Node& scene) { gNotice.switchToNewScene(scene); });
}
