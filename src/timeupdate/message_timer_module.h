// Counts the seconds until the player may send the next chat message to all players, whatever screen is open.
#pragma once

#include <algorithm>
#include <cmath>

class MessageTimer {
public:
    void setCoolTime(int seconds) { left_ = seconds; }
    int getCoolTime() const { return static_cast<int>(std::ceil(left_)); }
    void updateCoolTime(double passed) { left_ = std::max(0.0, left_ - passed); }

private:
    double left_ = 0;
};

inline MessageTimer gMessageTimer;
