// Counts down to the next dungeon run that grows back, and books it, until the server says what there really is.
// It goes on in every screen.
#pragma once

#include "house.h"

class DungeonCount {
public:
    void begin();
    void checkSPointsGeTime(); // each second
    void setLastTime(double seconds) { left_ = seconds; }
    double getLastTime() const { return left_; } // 0 while none grows

private:
    double left_ = 0;
};

inline DungeonCount gDungeonCount;
