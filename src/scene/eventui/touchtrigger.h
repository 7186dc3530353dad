// touchTrigger takes the taps on whatever it lies in. In a dialogue box, a tap first shows the rest of
// the line, and only the next one counts.
#pragma once

#include "house.h"

#include "engine/controls.h"

class touchTrigger : public Panel {
public:
    touchTrigger();

    void setTouchAnchor(double x, double y);
    void setTouchOpacity(double opacity) { setOpacity(opacity); }
    // Each replaces the last one.
    void addTouchBeginFun(std::function<void()> function) { began_ = std::move(function); }
    void addTouchMoveFun(std::function<void()> function) { moved_ = std::move(function); }
    void addTouchEndFun(std::function<void()> function) { ended_ = std::move(function); }
    void addTouchCanceledFun(std::function<void()> function) { cancelled_ = std::move(function); }

private:
    void tapped();
    std::function<void()> began_, moved_, ended_, cancelled_;
};
