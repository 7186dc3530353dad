// Widget is a node that can be touched. Enabled, bright and touchable are three things: a dim
// button may still answer, a bright one may not, and what is disabled holds its touches and does
// nothing, whatever handlers it gets later.
#pragma once

#include "engine/node.h"

namespace engine {

class Widget : public Node {
public:
    // Off from the start, but for buttons and the like.
    void setTouchable(bool touchable);
    bool touchable() const { return touchable_ && enabled_; } // whether it answers
    void setEnabled(bool enabled) { enabled_ = enabled; } // for the touch alone, not for the look
    bool enabled() const { return enabled_; }
    // Whether what lies behind hears of its touches. Read after the handler for Began has run.
    void setSwallows(bool swallows);
    bool swallows() const { return swallows_; }
    virtual void setBright(bool bright) { setDimmed(!bright); }
    bool bright() const { return !dimmed(); }

    // Ended means released on the widget; released elsewhere or taken away is Cancelled. The new
    // handler replaces the old. Setting one makes the widget touchable.
    using Handler = std::function<void(Widget& sender, TouchPhase phase)>;
    void onTouch(Handler handler);
    void onTap(std::function<void()> handler); // Ended alone
    // Calls the handler as a touch would, for code and tests.
    void touch(TouchPhase phase);
    void tap() { touch(TouchPhase::Ended); }
    const Touch& lastTouch() const { return lastTouch_; }

    // Whether a point of the screen lies on it, where it is not cut off.
    virtual bool hit(Vec2 screenPoint) const;
    bool covers(Vec2 screenPoint) const override { return touchable_ && swallows_ && hit(screenPoint); }

protected:
    Ref<Node> blank() const override { return make<Widget>(); }
    void copyLook(const Node& from) override;
    // For kinds that look or act otherwise while touched. Called before the handler.
    virtual void touched(TouchPhase) {}

private:
    Touch lastTouch_;
    Handler handler_;
    std::shared_ptr<TouchListener> listener_;
    bool touchable_ = false, enabled_ = true, swallows_ = true, heard_ = false;
};

} // namespace engine
