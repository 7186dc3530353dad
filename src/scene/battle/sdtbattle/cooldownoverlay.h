// CooldownOverlay shows the cooldown of a button. A round shadow shrinks until the cooldown ends, and a label shows the
// remaining seconds. The button flashes when it is used, and shines when it is ready again.
#pragma once

#include "enginenames.h"

#include "engine/label.h"
#include "engine/sprite.h"

class CooldownOverlay {
public:
    // `width` is the width of the shadow, which is centred on the button.
    CooldownOverlay(Node& button, double width);

    void start(double seconds, double from = 100); // the shadow shrinks from `from` percent to 0
    void cut(double left);                         // shortens a running cooldown to `left` seconds
    void fill();                                   // covers the button without starting a cooldown
    void flash();                                  // shows that the button has been used
    void setPaused(bool paused) { shade_->setPaused(paused); }
    void update(); // called in each time step; updates the remaining seconds
    bool running() const { return length_ > 0 && shade_->percent() > 0; } // false if fill() has covered the button
    void onReady(std::function<void()> callback) { ready_ = std::move(callback); }

private:
    void shine();

    double length_ = 0;
    int shown_ = 0;
    ProgressSprite* shade_;
    Sprite *flash_, *shine_;
    Label* seconds_;
    std::function<void()> ready_;
};
