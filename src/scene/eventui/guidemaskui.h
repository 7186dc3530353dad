// guideMaskUI darkens the screen but for one hole over the control that the player is to tap. A tap
// in the hole reaches the control, also one that just misses it, and lets the guide go on; every other
// one is refused, and the ring around the hole jumps. There is one mask at a time, which plotEventFunc makes and takes along to
// new scenes.
#pragma once

#include "scene/base/baseui.h"
#include "scene/eventui/elvesmodeldialogue.h"

class guideMaskUI : public baseUI {
public:
    static constexpr int above = 120; // where arrows and the guide sprite go
    explicit guideMaskUI(Node* scene);

    void lock();   // every touch comes here
    void unlock(); // all pass untouched
    bool locked() const { return locked_; }
    // The hole lies over a control, wherever that stands and moves, and an arrow points at it. It is
    // named as in its layout, when need be with nodes around it: "taskInfo/ButtonGo", "mark/.." for
    // the one around a mark, "ButtonFinish|ButtonGo" for whichever is shown. Panels in front go first.
    // While there is none, touches wait.
    void setControl(std::string_view path, Node* arrow = nullptr);
    std::optional<Rect> placeOf(std::string_view path) const; // of such a control, if there is one now
    bool missesControl() const { return missed_ > patience; } // nothing can be tapped
    std::optional<Vec2> wanted() const; // the hole's middle on the screen
    void placeBeside(elvesModelDialogueModel& sprite); // of the hole, where there is room; it speaks away from it
    // Holes at fixed places, in the band of 1280 x 720: its lower left corner is 0, 0.
    void setRectangleArea(double x, double y, double width, double height);
    void setRectangleArea(const Rect& box) { setRectangleArea(box.x, box.y, box.width, box.height); }
    void setCircleArea(double x, double y, double radius);
    void setSpriteArea(double x, double y, std::string_view picture); // as its opaque pixels, around x, y
    bool isTouchInArea(Vec2 point) const;

    void addCallFun(std::function<void()> tapped) { callFun_ = std::move(tapped); } // in the hole
    void executeTouchRight(bool clear = false); // as if it had been; `clear`: once only
    // Tells a warning when it is tapped.
    void addAreaBlock(double x, double y, double width, double height, std::string_view warning);
    void clearAreaBlock() { areas_->removeChildren(); }

    void onEnter() override;
    void update(double dt) override;

private:
    static constexpr double patience = 4;
    struct Hole {
        Rect box;
        double radius = 0; // above 0: a circle in the box's middle
        Vec2 middle() const { return {box.x + box.width / 2, box.y + box.height / 2}; }
    };
    void cut(const Hole& hole, const Ref<Node>& shape);
    void cut(const Hole& hole);
    Rect boxOf(const Node& control) const;
    bool onScreen(const Node& control) const;
    void cutAt(const Node& control);
    void closeHole();
    void leaveControl();
    void pointThere();
    bool began(Vec2 point);
    void ended(Vec2 point);
    Widget* takerAt(Vec2 point) const; // whom a tap there presses, behind the mask
    void refuse();
    void rest();

    Ref<Node> dark_, clip_;
    Node *ring_, *frame_, *pulse_, *areas_;
    std::shared_ptr<TouchListener> listener_;
    std::optional<Hole> hole_;
    std::function<void()> callFun_;
    std::string path_;
    Weak<Node> control_, arrow_;
    Weak<Widget> pressed_; // what takes the taps on the control's middle
    Weak<elvesModelDialogueModel> sprite_;
    double missed_ = 0, waitTold_ = -100, warned_ = 0, pulseScale_;
    bool locked_ = false, beganInside_ = false, misses_ = false, corrected_ = false, pulses_ = false;
    bool hurries_ = false; // the control is still on its way to its place: a tap would miss it
};
