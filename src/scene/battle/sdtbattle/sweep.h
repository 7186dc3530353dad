// Sweep darkens a button while what it does cools down: a shadow that runs back like a clock's hand,
// the seconds that are left, a flash when it begins and a shine when it is over.
#pragma once

#include "house.h"

#include "engine/label.h"
#include "engine/sprite.h"

class Sweep {
public:
    // Over the middle of a button, of this width.
    Sweep(Node& button, double width);

    void start(double seconds, double from = 100); // from so many percent down to 0
    void cut(double left);                         // less time is left of what runs
    void fill();                                   // nothing runs, and nothing is ready
    void flash();                                  // it was used
    void setPaused(bool paused) { shade_->setPaused(paused); }
    void update();                                 // each step: the seconds
    bool running() const { return shade_->percent() > 0; }
    void onReady(std::function<void()> ready) { ready_ = std::move(ready); }

private:
    void shine();

    double length_ = 0;
    int shown_ = 0;
    ProgressSprite* shade_;
    Sprite *flash_, *shine_;
    Label* seconds_;
    std::function<void()> ready_;
};
