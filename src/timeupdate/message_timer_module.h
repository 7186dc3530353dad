// How long the player has to wait before he may speak to the whole world again. It goes on in every screen.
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
