// pEComm holds steps that many guides share: they point at what stands on every player's way.
#pragma once

#include "plotevent/base/ploteventbase.h"

namespace pEComm {

using Step = void(plotEventBase&);

Step blank; // only waits
Step remove_maskui, remove_dialogueLayer, reset_jiantou;

// The main city and its tasks.
Step open_task_interface, open_task_interface_without_remove, select_task, task_confirm, task_confirm_disable_function;
Step show_icon; // what a new level has opened
Step mute_function_effect, open_function_effect, enter_equip, enter_dungeon;
Step levelup, close_equip; // back from there

// Campaign and fights. "_false" tells the server of a fight that a guide led to.
Step select_normal_dungeon, select_dungeon_1, stage_introduce, enter_battle;
Step battle_finished, battle_finished_false, battle_back_false, battle_back2_false, battle_lose, battle_chance_cost;
Step battle_mapchest, battle_open_mapchest, battle_open_mapchest2, battle_close_map;

// Card packs.
Step cardpack_card1, cardpack_card2, cardpack_card3, open_pack_finished, close_shop;


// How many guides end: the finished task is handed in. `open` points at who has given it, as `type` and
// `delay` say; with `levels`, the level that the task brings is seen, too, and what it opens waits until the
// next guide, unless it `opensSystems` at once.
plotEventBase::Steps handIn(plotEventBase::Steps before, Step& open, int type, double delay, bool levels, bool opensSystems = false);

} // namespace pEComm
