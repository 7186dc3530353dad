/*
 * Holds the director paused from entering to leaving the dialog, and takes the player out of the
 * battle on request. The scene below the battle on the stack decides where leaving leads.
 */
#include "scene/battle/sdtbattle/gamepause.h"

#include "common/screens.h"
#include "common/userdata.h"
#include "scene/battle/battlebase.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"

const screens::Registered<gamePause> registered("battlePause");

gamePause::gamePause(Node* scene, const Value& text) : baseUI("ui_STDBattle/L_gamePause", scene)
{
    Node& board = childNode(*rootLayout(), "Image_Bg");
    child<Widget>(board, "exit").onTap([this] { leave(); });
    closedBy(board, {"back"});
    if (!text.isNull())
        child<Label>(board, "txt").setText(text.view());
}

void gamePause::onEnter()
{
    baseUI::onEnter();
    director().setPaused(true);
}

void gamePause::onExit()
{
    director().setPaused(false);
    baseUI::onExit();
}

void gamePause::leave()
{
    BUTTON_SOUND();
    // Leaving an arena battle counts as a defeat (1). The arena's screen reads this result from gPvpResult.
    if (const auto* battle = dynamic_cast<BattleBase*>(owner()); battle && battle->type == BATTLE_TYPE::JINGJICHANG)
        gPvpResult = 1;
    // The director outlives the battle, so its speed would otherwise carry over to the next scene.
    director().setTimeScale(DEFAULT_SPEED);
    const int level = sceneFun.getLastSceneIndex() - 1;
    const std::string below = sceneFun.getSceneNameByIndex(level);
    if (below == "mainScene") { // only battles of the dragon temple are opened directly from the city's scene
        sceneFun.popScene();
        screens::push("dragonTemple");
        return;
    }
    // No name was found for the scene below, so the city's scene is the fallback.
    if (below.empty())
        return sceneFun.popToTheSceneByName("mainScene");
    // The name is registered before the stack is cut down to that scene.
    if (below != "mission_info_scene")
        gTime.registerEvent("backMission", below);
    sceneFun.popToSceneStackLevel(level);
}
