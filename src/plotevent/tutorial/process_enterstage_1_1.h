// The tutorial that leads the player from the main city into the first battle.
#pragma once

#include "plotevent/base/ploteventbase.h"

class EnterStage_1_1 : public plotEventBase {
public:
    Steps getStepList() override;

private:
    void show_dungeon_entrance();
    void select_normal_dungeon();
    void select_dungeon();
    void select_stage();
};
