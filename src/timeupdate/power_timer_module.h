// Counts down to the next stamina that grows back, and books it, until the server says what it
// really is. It goes on in every screen.
#pragma once

#include "house.h"

class PowerTimer {
public:
    void begin(); // from what the server counted last
    void checkPowerPointsTime(); // each second
    void setRecoverTime(double seconds) { left_ = seconds; }
    double getRecoverTime() const { return left_; }

private:
    double left_ = 0;
};

inline PowerTimer gPowerTimer;
