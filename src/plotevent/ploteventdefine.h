// Constants that describe the steps of plot scripts (plotevent/base/ploteventbase.h).
#pragma once

// The event for which a step waits before it acts.
struct PLOTEVENT_NEXTFUN_TYPE {
    enum : int {
        DIRECT = 1,          // no event: the step acts after its delay
        UITOUCH_TRGGER,      // a tap on the dialogue box after its whole text has appeared
        UITOUCH_MASKUI,      // a tap on the control that the tutorial points at
        BATTLLE_SKILLFINISH, // a fighter uses a skill; the step receives the fighter and the skill
        BATTLE_RUNACTION,    // like DIRECT, but ends the script if its battle no longer exists
        SCENE_ENTER,         // the next change of scene
        NET_WAIT,            // the next packet with the command `netID`; if it reports a failure, the script ends
        OPERATION_OVER,      // a screen closes or its animation ends (see PlotEventFunc::runUICallbackFun)
    };
};

// Whether the task to which a tutorial belongs is finished. If it is, many tutorials skip their explanations.
struct PLOTEVENT_STATUS {
    enum : int { START, FINISH };
};

// Scripts register nodes with setupCacheNode(). Whenever a script moves on to its next step, it hides these nodes,
// removes them, or leaves them as they are (NONE).
enum class PLOTEVENT_NODEOPT { NONE = 1, HIDE, REMOVE };

// Delays of steps in seconds. They leave time for the animations of the screens.
struct PLOTEVENT_DELAY {
    static constexpr double t_battle_finished = 2.6, t_hero_select_dialogue = 0.3, t_open_pack_finished = 5.6;
    static constexpr double t_stage_introduce = 0.275, t_wait_open_pack = 4.75, time = 1, time2 = 2;
};

// Ids of tasks. During their tutorials, the simulated server answers requests instead of the real one.
constexpr int PLOTEVENT_SIM_TASK[] = {1, 2, 3, 44, 66, 77, 101};
