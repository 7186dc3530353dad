// After a chat message to all players, the player must wait before sending the next one. Counts these seconds down,
// whichever screen is open.
#pragma once

#include <algorithm>
#include <cmath>

class MessageTimer {
public:
    void setCoolTime(int seconds) { secondsLeft_ = seconds; }
    int getCoolTime() const { return static_cast<int>(std::ceil(secondsLeft_)); }
    void updateCoolTime(double passed) { secondsLeft_ = std::max(0.0, secondsLeft_ - passed); }

private:
    double secondsLeft_ = 0;
};

inline MessageTimer gMessageTimer;
