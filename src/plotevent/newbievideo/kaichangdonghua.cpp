/*
 * Shows a text on a black screen, then starts a battle with borrowed data, and finally gives the
 * player's data back and enters the city. startKaichang() leads to beginFight(), which calls
 * prepareKaiChang(). jumpToMainScene() ends the sequence through resetRoleData(). Both sides share
 * savedPlayer, which is filled exactly while the demo's data are in place.
 */
#include "plotevent/newbievideo/kaichangdonghua.h"

#include "common/gfun.h"
#include "common/richtext.h"
#include "common/screens.h"
#include "common/userdata.h"
#include "data/datadefine.h"
#include "data/gamesetting.h"
#include "data/globaldefine.h"
#include "rules/gameconfigdata.h"
#include "scene/base/basescene.h"
#include "scene/battle/battleloading/battlemodule.h"
#include "scene/battle/sdtbattle/sdtmainui.h"
#include "scene/scenefun.h"
#include "tools/scenetools.h"

namespace kaichangdonghua {

namespace {

constexpr std::int64_t tutorialFairy = 2000, demoMission = 999999, demoTask = 500;

// The player's own data, which are restored when the demo battle has ended.
struct PlayerData {
    Value role;
    ServerList heroes;
};
std::optional<PlayerData> savedPlayer;

// A count of zero or less gives an empty list.
Value zeros(int count)
{
    const Value list = Value::list();
    while (count-- > 0)
        list.push(0);
    return list;
}

Value demoRole()
{
    return Value::record({{"RoleName", "新手测试"}, {"RoleType", tutorialFairy}, {"Lev", 1}, {"Exp", 0},
        {"QualityLv", 1}, {"Stage", 1}, {"Star", 2}, {"attriId", 10005}, {"jiewei", 0}, {"UpStageEquip", zeros(8)},
        {"StudiedTalent", zeros(5)}});
}

Value demoHero(std::int64_t id, const char* uid, int stage, std::int64_t attributes)
{
    return Value::record({{"id", id}, {"uid", uid}, {"Stage", stage}, {"attriId", attributes}, {"Exp", 13440},
        {"IsNew", 0}, {"Lev", 17}, {"QualityLv", 1}, {"Star", 3}, {"UpStageEquip", zeros(8)},
        {"StudiedTalent", zeros(5)}});
}

void beginFight()
{
    // This must come first, since the battle is created from the parameters it returns.
    const Value setUp = prepareKaiChang();
    const Ref<Scene> battle = screens::scene(battleMode::stage, setUp);
    if (const auto fight = dynamic_cast<BattleBase*>(battle.get()))
        if (const auto hud = dynamic_cast<sdtMainUI*>(fight->mainUI.get()))
            hud->hideUIForNewBie();
    sceneFun.replaceScene(battle, 1);
}

} // namespace

void startKaichang()
{
    constexpr double secondsPerCharacter = 0.1;
    gFun.plotEvent->endPlot();
    openNewbieAni();
    const auto black = make<baseScene>();
    Panel& screen = black->create<Panel>(canvasSize);
    screen.setColour({0, 0, 0});
    // The 21 characters take about 2.1 seconds. The fight is started by a timer of the scene, so
    // that the scene isn't replaced inside the caption's own callback.
    richText& caption = createFontForNode(*black, "最后一盏灯灭的那天晚上，还有几个人没有走。", secondsPerCharacter,
        [scene = black.get()] { scene->after(0, beginFight); });
    screen.onTap([&caption] { caption.isFinish(); }); // shows the whole text at once
    sceneFun.replaceScene(black);
}

Value prepareKaiChang()
{
    // A second call before resetRoleData() must not save again, or the demo's data would take the
    // place of the player's.
    if (!savedPlayer)
        savedPlayer = PlayerData{gROLEDATA, sMercenaryData};
    // The demo's role is written into a clone, so the saved record stays as it was. Without a
    // record, the demo starts from an empty one.
    gROLEDATA = gROLEDATA.isRecord() ? gROLEDATA.clone() : Value::record();
    gROLEDATA.set("RoleData", demoRole());
    const Value heroes = Value::record({{"1", demoHero(2002, "1", 1, 10002)}, {"2", demoHero(2003, "2", 2, 10003)},
        {"3", demoHero(2003, "2", 2, 10003)}, {"4", demoHero(2001, "3", 3, 10001)}});
    gROLEDATA["RoleData"].set("MercenaryData", heroes);
    sMercenaryData = ServerList(heroes);
    // The list names heroes by their keys above, not by uid: "1", "3" and "4" are the roles 2002,
    // 2003 and 2001.
    return Value::record({{"missionId", demoMission}, {"taskId", demoTask}, {"taskType", gCon.TaskClueType_Trunk},
        {"mercenaryList", Value::list({"1", "3", "4"})}, {"type", BATTLE_TYPE::SINGLE_DT}});
}

void resetRoleData()
{
    // With nothing saved, the current data are already the player's own, so calling this twice
    // does no harm.
    if (!savedPlayer)
        return;
    gROLEDATA = savedPlayer->role;
    sMercenaryData = savedPlayer->heroes;
    savedPlayer.reset();
}

void jumpToMainScene()
{
    gFun.plotEvent->escDispose();
    closeNewbieAni();
    BATTLE_SCENE = nullptr;
    // Must come before enterCity(), so that the city opens with the player's own data.
    resetRoleData();
    sceneFun.enterCity();
}

} // namespace kaichangdonghua
