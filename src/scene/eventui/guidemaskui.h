// guideMaskUI darkens the screen, except for a hole over the control that the player should tap. A tap in the hole is
// passed to the control, even if it misses the control slightly, and continues the tutorial. If a panel covers the
// control, the tap first closes this panel. Any other tap is ignored, and a ring around the hole pulses. There is only
// one mask at a time. plotEventFunc creates it and moves it to each new screen.
#pragma once

#include "scene/base/baseui.h"
#include "scene/eventui/elvesmodeldialogue.h"

class guideMaskUI : public baseUI {
public:
    static constexpr int frontZ = 120; // z order of the arrow and the tutorial fairy
    explicit guideMaskUI(Node* scene);

    void lock();   // the mask takes all touches
    void unlock(); // touches pass through the mask
    bool locked() const { return locked_; }
    // Opens a hole in the dark mask over a control that the player should tap, and moves the hole with the control.
    // `arrow` is a node that is placed so that it points at the control. `path` is the control's name in its layout. It
    // can also start with a node that contains the control ("taskInfo/ButtonGo"), name the parent of a node ("mark/..")
    // or list alternatives, of which the first visible one is used ("ButtonFinish|ButtonGo"). If several panels have
    // such a control, the one in the front panel is used. While no such control is visible, all touches are ignored.
    void setControl(std::string_view path, Node* arrow = nullptr);
    // Returns the rectangle of the control at `path`, or nothing if the control is not visible now.
    std::optional<Rect> controlBox(std::string_view path) const;
    bool isUsable(std::string_view path) const; // returns whether the control at `path` is visible and not disabled
    // Returns true if there has been nothing to tap for some seconds.
    bool isControlMissing() const { return missingSeconds_ > maxMissingSeconds; }
    // Returns the point on the screen that the player should tap. Returns nothing if a tap would have no effect now.
    std::optional<Vec2> tapTarget() const;
    // Puts the tutorial fairy next to the mask's hole, on the side that has room. Her speech bubble is on the side away
    // from the hole.
    void placeBeside(elvesModelDialogueModel& fairy);
    // These functions open a hole in the dark mask at a fixed position, measured from the lower left corner of the
    // visible area.
    void setRectangleArea(double x, double y, double width, double height);
    void setRectangleArea(const Rect& box) { setRectangleArea(box.x, box.y, box.width, box.height); }
    void setCircleArea(double x, double y, double radius);
    void setSpriteArea(double x, double y, std::string_view picture); // the hole has the picture's shape
    bool isTouchInArea(Vec2 point) const;

    void addCallFun(std::function<void()> tapped) { callFun_ = std::move(tapped); } // called after a tap in the hole
    // Acts like a tap in the mask's hole. If `clear` is true, also removes the function that was set by addCallFun().
    void executeTouchRight(bool clear = false);
    // Adds an area that shows a warning when it is tapped.
    void addAreaBlock(double x, double y, double width, double height, std::string_view warning);
    void clearAreaBlock() { areas_->removeChildren(); }

    void onEnter() override;
    void update(double dt) override;

private:
    static constexpr double maxMissingSeconds = 4;
    struct Hole {
        Rect box;
        double radius = 0; // if above 0, the hole is a circle in the centre of the box
        Vec2 middle() const { return {box.x + box.width / 2, box.y + box.height / 2}; }
    };
    void openHole(const Hole& hole, const Ref<Node>& shape);
    void openHole(const Hole& hole);
    Rect boxOf(const Node& control) const;
    bool isOnScreen(const Node& control) const;
    void openHoleOver(const Node& control);
    void closeHole();
    void stopFollowing();
    void placeArrowAndFairy();
    bool touchBegan(Vec2 point);
    void touchEnded(Vec2 point);
    Widget* widgetBehind(Vec2 point) const; // the widget behind the mask that would receive a tap at `point`
    void refuse();
    void stopPulse();

    Ref<Node> dark_, clip_;
    Node *ring_, *frame_, *pulse_, *areas_;
    std::shared_ptr<TouchListener> listener_;
    std::optional<Hole> hole_;
    std::function<void()> callFun_;
    std::string path_;
    Weak<Node> control_, arrow_;
    Weak<Widget> pressed_; // the widget that receives a tap on the control's centre
    Weak<elvesModelDialogueModel> fairy_;
    double missingSeconds_ = 0, lastWaitMessage_ = -100, lastWarning_ = 0, pulseScale_;
    bool locked_ = false, beganInside_ = false, repeatsTap_ = false, isRepeatedTap_ = false, isPulsing_ = false;
    bool hitsPanel_ = false;    // a panel over the control receives the current tap, so the tutorial does not continue
    bool hasHitPanel_ = false;  // a panel over the control has already received a tap in the hole
    bool controlMoves_ = false; // the control still moves, so a tap could miss it
};
