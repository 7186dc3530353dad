// What the steps of plot scripts are described with.
#pragma once

// What a step waits for before it acts.
struct PLOTEVENT_NEXTFUN_TYPE {
    enum : int {
        DIRECT = 1,          // nothing
        UITOUCH_TRGGER,      // a tap on the dialogue box, once its line is all there
        UITOUCH_MASKUI,      // a tap in the hole of the guide mask
        BATTLLE_SKILLFINISH, // a skill used in the battle; the step hears who and which
        BATTLE_RUNACTION,    // its delay, while the battle runs
        SCENE_ENTER,         // the next change of scene
        NET_WAIT,            // the next packet of the command `netID`; a refusal ends the script
        OPERATION_OVER,      // a screen that says it has finished
    };
};

// Whether the task that a guide belongs to is done: then many tell less.
struct PLOTEVENT_STATUS {
    enum : int { START, FINISH };
};

// What happens to a kept node before each step.
struct PLOTEVENT_NODEOPT {
    enum : int { NONE = 1, HIDE, REMOVE };
};

// Seconds that steps wait for what the screens show first.
struct PLOTEVENT_DELAY {
    static constexpr double t_battle_finished = 2.6, t_hero_select_dialogue = 0.3, t_open_pack_finished = 5.6, t_stage_introduce = 0.275,
                            t_wait_open_pack = 4.75, time = 1, time2 = 2;
};

// Tasks whose guides get their replies from the simulated server.
constexpr int PLOTEVENT_SIM_TASK[] = {1, 2, 3, 44, 66, 77, 101};
