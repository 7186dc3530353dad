// How long the player has to wait before he may speak to the whole world again. It goes on in every screen.
#pragma once

class MessageTimer {
public:
    void setCoolTime(int seconds) { left_ = seconds; }
    int getCoolTime() const { return left_; }
    void updateCoolTime() { left_ -= left_ > 0; } // each second

private:
    int left_ = 0;
};

inline MessageTimer gMessageTimer;
