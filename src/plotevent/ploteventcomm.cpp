/*
 * Supplies ready-made actions that tutorial scripts put into their lists of steps. Most of them
 * hand the path of a control to pointAt(); when an action runs is decided by the type and delay
 * that a script stores beside it. Some actions instead hide a layer, or change state outside the
 * script through elementFun and plotEventFunc. withHandIn() joins several of the actions into an
 * ending and appends it to a script's own steps.
 */
#include "plotevent/ploteventcomm.h"

#include "common/ploteventfunc.h"
#include "common/spine.h"
#include "plotevent/base/ploteventbase.h"
#include "plotevent/element/elementfun.h"
#include "scene/scenefun.h"

namespace pEComm {

namespace {

constexpr std::string_view back = PlotEventFunc::backButton; // has all names that layouts use for this button

} // namespace

void blank(plotEventBase&) {}
void remove_maskui(plotEventBase& script) { script.hideMaskUI(); }
void remove_dialogueLayer(plotEventBase& script) { script.hideDialogueLayer(); }
void reset_jiantou(plotEventBase& script) { script.createSpine("jiantou", "ui_0087", "1_2").setRotation(0); }

// --- the main city and its tasks ---

void open_task_interface(plotEventBase& script)
{
    script.hideDialogueLayer();
    open_task_interface_without_remove(script);
}
void open_task_interface_without_remove(plotEventBase& script) { script.pointAt("npc/place"); }
// Points at the tutorial's task in the list, or at the first task if it is not there.
void select_task(plotEventBase& script) { script.pointAt(format("task_%d|ListView/TextName/..", plotEventFunc.getTaskID())); }
// The bar separates alternative names, as in select_task(), so this step works with either button.
void task_confirm(plotEventBase& script) { script.pointAt("ButtonFinish|ButtonGo"); }
void task_confirm_disable_function(plotEventBase& script)
{
    task_confirm(script);
    elementFun::disableAutoOpenFun();
}

void show_icon(plotEventBase& script)
{
    script.hideDialogueLayer();
    script.createGuildUI();
    elementFun::showFunOpenEffect();
}
// The lock is kept in plotEventFunc and not in the script, so it needs open_function_effect() as
// its counterpart.
void mute_function_effect(plotEventBase&) { plotEventFunc.lockSysOpenSpineAni(true); }
void open_function_effect(plotEventBase&) { plotEventFunc.lockSysOpenSpineAni(false); }
void enter_equip(plotEventBase& script) { script.pointAt("bottom_btn_node/btn_2"); }
void enter_dungeon(plotEventBase& script) { script.pointAt("bottom_btn_node/btn_9"); }
void levelup(plotEventBase& script) { script.pointAt(back); }
void close_equip(plotEventBase& script) { script.pointAt(back); }

// --- campaign and battles ---

void select_normal_dungeon(plotEventBase& script) { script.pointAt("PanelNormalDungeon"); }
void select_dungeon_1(plotEventBase& script) { script.pointAt("PageView_List/ProjectNode_1"); }
void stage_introduce(plotEventBase& script) { script.pointAt("ButtonGo"); }
void enter_battle(plotEventBase& script) { script.pointAt("Button_Go"); }

void battle_finished(plotEventBase& script) { script.pointAt("ButtonGoMain|back"); }
void battle_finished_false(plotEventBase& script)
{
    // The win is reported as soon as the step acts, so the report does not depend on the player
    // tapping the button.
    battle_chance_cost(script);
    battle_finished(script);
}
void battle_back_false(plotEventBase& script)
{
    battle_chance_cost(script);
    battle_back2_false(script);
}
// Only points at the button; the report to the server comes from battle_back_false(), which calls
// this function afterwards.
void battle_back2_false(plotEventBase& script) { script.pointAt(back); }
void battle_lose(plotEventBase& script) { script.pointAt("again"); }
// Makes the same call as SimNet::addTemporaryRewards() does for the end of a battle with stars.
void battle_chance_cost(plotEventBase&) { elementFun::sendJuQingTaskFinish(1, 0, true); }
void battle_mapchest(plotEventBase& script) { script.pointAt("PanelBox"); }
void battle_open_mapchest(plotEventBase& script) { script.pointAt("ButtonSure|Button_Sure"); }
void battle_open_mapchest2(plotEventBase& script) { battle_open_mapchest(script); }
void battle_close_map(plotEventBase& script) { script.pointAt(back); }

// --- card packs ---

void cardpack_card1(plotEventBase& script)
{
    script.pointAt("listview/cell_1");
    script.showHint("赶快翻牌看看吧");
}
void cardpack_card2(plotEventBase& script) { script.pointAt("listview/cell_2"); }
void cardpack_card3(plotEventBase& script) { script.pointAt("listview/cell_3"); }
void open_pack_finished(plotEventBase& script) { script.pointAt("finish_btn|ok"); }
void close_shop(plotEventBase& script)
{
    script.pointAt("close");
    elementFun::disableAutoOpenFun();
}

// Appends four steps, or six if `givesLevel` is set. `steps` is the function's own copy, which it
// extends and returns.
plotEventBase::Steps withHandIn(plotEventBase::Steps steps, Step& open, int type, double delay, bool givesLevel,
    bool showsNewSystemsAtOnce)
{
    constexpr int tapInHole = PLOTEVENT_NEXTFUN_TYPE::UITOUCH_MASKUI;
    steps.push_back({open, type, delay});
    steps.push_back({select_task, tapInHole, 0.35});
    steps.push_back({givesLevel && !showsNewSystemsAtOnce ? task_confirm_disable_function : task_confirm, tapInHole, 0.285});
    // A step waits for its event before it acts, so this empty step holds the script until the
    // button from the step before has been tapped. With a new level it also sets isLock, which the
    // last step clears again.
    steps.push_back({.callFun = blank, .type = tapInHole, .isLock = givesLevel});
    if (givesLevel) {
        // Points at the back button only after a screen has closed or its animation has ended; the
        // empty step below then waits for the tap.
        steps.push_back({levelup, PLOTEVENT_NEXTFUN_TYPE::OPERATION_OVER});
        steps.push_back({.callFun = blank, .type = tapInHole, .isLock = false});
    }
    return steps;
}

} // namespace pEComm
