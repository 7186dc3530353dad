// touchTrigger reports touches on the node that contains it. In a dialogue box, the first tap only shows the rest of
// the text, and is not reported.
#pragma once

#include "enginenames.h"

#include "engine/controls.h"

class touchTrigger : public Panel {
public:
    touchTrigger();

    void setTouchAnchor(double x, double y);
    void setTouchOpacity(double opacity) { setOpacity(opacity); }
    // These functions set a handler for each kind of touch event. A new handler replaces the previous one.
    void addTouchBeginFun(std::function<void()> function) { began_ = std::move(function); }
    void addTouchMoveFun(std::function<void()> function) { moved_ = std::move(function); }
    void addTouchEndFun(std::function<void()> function) { ended_ = std::move(function); }
    void addTouchCanceledFun(std::function<void()> function) { cancelled_ = std::move(function); }

private:
    void tapped();
    std::function<void()> began_, moved_, ended_, cancelled_;
};
