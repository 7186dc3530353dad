// Steps that many tutorials share. Most of them point at a button that the player has to tap.
#pragma once

#include "plotevent/base/ploteventbase.h"

namespace pEComm {

using Step = void(plotEventBase&);

Step blank; // does nothing; only waits for the step's event
Step remove_maskui, remove_dialogueLayer, reset_jiantou;

// Main city and tasks.
Step open_task_interface, open_task_interface_without_remove, select_task, task_confirm, task_confirm_disable_function;
Step show_icon; // shows the buttons that a new level has unlocked
Step mute_function_effect, open_function_effect, enter_equip, enter_dungeon;
Step levelup, close_equip; // both point at the back button

// Maps with stages, and battles. Steps whose names contain "_false" also report to the server that the player has won a
// tutorial battle.
Step select_normal_dungeon, select_dungeon_1, stage_introduce, enter_battle;
Step battle_finished, battle_finished_false, battle_back_false, battle_back2_false, battle_lose, battle_chance_cost;
Step battle_mapchest, battle_open_mapchest, battle_open_mapchest2, battle_close_map;

// Card packs.
Step cardpack_card1, cardpack_card2, cardpack_card3, open_pack_finished, close_shop;


// Returns the steps `before`, followed by steps with which many tutorials end: the player opens the list of tasks,
// selects the finished task and gets its reward.
//
//   open                   the step that points at the character with the list of tasks
//   type, delay            the event for which this step waits, and its delay
//   givesLevel             the task's reward brings a new level, so the tutorial waits until the player has seen the
//                          celebration
//   showsNewSystemsAtOnce  buttons of features that the new level unlocks appear at once; otherwise they stay hidden
//                          until a later tutorial shows them, or until no tutorial is running
plotEventBase::Steps withHandIn(plotEventBase::Steps before, Step& open, int type, double delay, bool givesLevel,
    bool showsNewSystemsAtOnce = false);

} // namespace pEComm
