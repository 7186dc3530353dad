// A widget is a node that can be touched. It has three independent properties. Touchable: it receives touches. Enabled:
// it reacts to touches; a disabled widget does not react, but still blocks touches for the nodes behind it. Bright: it
// is shown in normal colours; otherwise it is grey, as a sign that it cannot be used.
#pragma once

#include "engine/node.h"

namespace engine {

class Widget : public Node {
public:
    // Sets whether the widget receives touches. The default is false, except for buttons and other controls.
    void setTouchable(bool touchable);
    bool touchable() const { return touchable_ && enabled_; } // whether the widget receives touches and reacts to them
    void setEnabled(bool enabled) { enabled_ = enabled; } // changes only the reaction to touches, not the widget's look
    bool enabled() const { return enabled_; }
    // Sets whether a touch on the widget is blocked for the nodes behind it. In the phase Began, the touch handler can
    // still change this for the current touch.
    void setSwallows(bool swallows);
    bool swallows() const { return swallows_; }
    virtual void setBright(bool bright) { setDimmed(!bright); }
    bool bright() const { return !dimmed(); }

    // Makes the widget touchable, and sets the handler for its touches. A new handler replaces the previous one. The
    // phase Ended means that the finger was lifted on the widget. If the finger was lifted elsewhere, or a list has
    // started to scroll, the phase is Cancelled.
    using Handler = std::function<void(Widget& sender, TouchPhase phase)>;
    void onTouch(Handler handler);
    void onTap(std::function<void()> handler); // the handler is called after each tap
    // Calls the handler as if the player had touched the widget. For code that simulates touches, and for tests.
    void touch(TouchPhase phase);
    void tap() { touch(TouchPhase::Ended); }
    const Touch& lastTouch() const { return lastTouch_; }
    virtual bool hasHandler() const { return handler_ != nullptr; } // for example after onTap()

    // Returns whether a touch at this point hits the widget. Small buttons and check boxes also react to touches a
    // little outside their edges.
    virtual bool hitTest(Vec2 screenPoint) const;
    bool blocksTouchAt(Vec2 screenPoint) const override { return touchable_ && swallows_ && hitTest(screenPoint); }

protected:
    Ref<Node> createSameType() const override { return make<Widget>(); }
    void copyProperties(const Node& from) override;
    // Called before the handler of onTouch(). Buttons and other controls override it to react to the touch themselves,
    // for example to look pressed.
    virtual void handleTouch(TouchPhase) {}

private:
    Touch lastTouch_;
    Handler handler_;
    std::shared_ptr<TouchListener> listener_;
    bool touchable_ = false, enabled_ = true, swallows_ = true, reactsToTouch_ = false;
};

} // namespace engine
