#include "scene/eventui/guidemaskui.h"

#include "scene/eventui/elvesmodeldialogue.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"
#include "tools/soundtools.h"
#include "tools/texts.h"

#include "base/clock.h"
#include "engine/tapguard.h"
#include "engine/touch_order.h"
#include "engine/sprite.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// The hole in the dark mask can have the shape of a picture. Where the picture's alpha (0 to 1) is lower than this
// value, the mask stays dark.
constexpr double minAlpha = 0.04;

// Returns the first visible node with this name: `root` itself or one of its descendants.
Node* findVisible(Node& root, std::string_view name)
{
    if (!root.visible() || root.name() == name)
        return root.visible() ? &root : nullptr;
    for (const Ref<Node>& node : root.children())
        if (Node* const found = findVisible(*node, name))
            return found;
    return nullptr;
}

Node* findControl(Node* node, std::string_view path)
{
    while (node && !path.empty()) {
        const auto end = std::min(path.find('/'), path.size());
        node = path.substr(0, end) == ".." ? node->parent() : findVisible(*node, path.substr(0, end));
        path.remove_prefix(std::min(end + 1, path.size()));
    }
    return node;
}

// Searches the scene's children from front to back. If a panel and the screen behind it both have a control with this
// path, the panel's control is found.
Node* findInFront(const Node& scene, std::string_view path, const Node& excluded)
{
    const auto& order = scene.drawingOrder();
    for (const std::string_view alternative : split(path, "|"))
        for (auto at = order.rbegin(); at != order.rend(); ++at)
            if (*at != &excluded)
                if (Node* const found = findControl(*at, alternative))
                    return found;
    return nullptr;
}

// Returns whether `widget` is on a panel or box above the screen, and `control` is not on the same one.
bool isOnOtherPanel(const Widget& widget, const Node& control)
{
    const Node* panel = &widget;
    while (panel && !dynamic_cast<const baseUI*>(panel) && !dynamic_cast<const baseMessageBox*>(panel))
        panel = panel->parent();
    return panel && !isSameOrInside(control, *panel);
}

// Returns the node with this name on the page that contains `control`, or null. A page can have two such nodes. The
// tutorial fairy is shown at "guidePlace", where she covers nothing important, and the arrow at "arrowPlace", where it
// does not cover the text above the button. A page with "guidePlace" is not darkened.
const Node* placeOnPage(const Node* control, std::string_view name)
{
    for (; control; control = control->parent())
        if (const Node* const place = control->find(name))
            return place;
    return nullptr;
}
const Node* fairyPlace(const Node* control) { return placeOnPage(control, "guidePlace"); }

// Returns the outline of the box with rounded corners. Square corners would stick out of the frame around the hole.
std::vector<Vec2> roundedOutline(const Rect& box)
{
    constexpr int pointsPerCorner = 7;
    const double radius = std::min({18.0, box.width / 2, box.height / 2}), pi = std::numbers::pi;
    const double left = box.x + radius, right = box.x + box.width - radius;
    const double bottom = box.y + radius, top = box.y + box.height - radius;
    const Vec2 centres[] = {{right, top}, {left, top}, {left, bottom}, {right, bottom}};
    std::vector<Vec2> outline;
    for (int corner = 0; corner < 4; ++corner)
        for (int at = 0; at < pointsPerCorner; ++at) {
            const double angle = (corner + at / (pointsPerCorner - 1.0)) * pi / 2;
            outline.push_back(centres[corner] + Vec2{std::cos(angle), std::sin(angle)} * radius);
        }
    return outline;
}

} // namespace

guideMaskUI::guideMaskUI(Node* scene) : baseUI("ui_event/l_guidemaskui", scene)
{
    dark_ = getChildByName("PanelMask").detach();
    ring_ = &getChildByName("ring");
    frame_ = &getChildByName("frame");
    pulse_ = &getChildByName("SpriteEffect");
    pulseScale_ = pulse_->scale();
    Node& touches = create<Node>();
    listener_ = touches.listen({.began = [this](const Touch& touch) { return touchBegan(fromScreen(touch.position)); },
        .ended = [this](const Touch& touch) { touchEnded(fromScreen(touch.position)); },
        .cancelled = [this](const Touch&) { beganInside_ = false; },
        .swallow = true});
    areas_ = &touches.create<Node>();
    closeHole();
    stopPulse();
}

void guideMaskUI::lock()
{
    locked_ = true;
    listener_->swallow = true;
}

void guideMaskUI::unlock() { locked_ = false; }

// --- the hole ---

void guideMaskUI::openHole(const Hole& hole, const Ref<Node>& shape)
{
    closeHole();
    missingSeconds_ = 0;
    hole_ = hole;
    const auto clip = make<ClipNode>(shape, minAlpha, true);
    clip->add(dark_);
    clip_ = clip;
    add(clip_, -1);
    (hole.radius > 0 ? ring_ : frame_)->setVisible(true);
    ring_->setPosition(hole.middle());
    ring_->setScale(hole.radius * 2.6 / std::max(1.0, ring_->width()));
    frame_->setPosition(hole.middle());
    frame_->setSize(hole.box.width + 16, hole.box.height + 16);
}

void guideMaskUI::openHole(const Hole& hole)
{
    const Colour white(255, 255, 255);
    openHole(hole,
        hole.radius > 0 ? PolygonNode::circle(hole.middle(), hole.radius, 48, white)
                        : make<PolygonNode>(roundedOutline(hole.box), white));
}

void guideMaskUI::stopFollowing()
{
    path_.clear();
    arrow_ = nullptr;
    fairy_ = nullptr;
    controlMoves_ = false;
}

void guideMaskUI::setRectangleArea(double x, double y, double width, double height)
{
    stopFollowing();
    openHole({{x, y, width, height}});
}

void guideMaskUI::setCircleArea(double x, double y, double radius)
{
    stopFollowing();
    openHole({{x - radius, y - radius, 2 * radius, 2 * radius}, radius});
}

void guideMaskUI::setSpriteArea(double x, double y, std::string_view picture)
{
    const auto shape = make<Sprite>(picture);
    shape->setPosition(x, y);
    stopFollowing();
    openHole({{x - shape->width() / 2, y - shape->height() / 2, shape->width(), shape->height()}}, shape);
}

void guideMaskUI::setControl(std::string_view path, Node* arrow)
{
    closeHole();
    dark_->setVisible(true);
    path_ = path;
    control_ = nullptr;
    arrow_ = arrow;
    fairy_ = nullptr;
    missingSeconds_ = 0;
    hasHitPanel_ = false;
    update(0);
}

Rect guideMaskUI::boxOf(const Node& control) const
{
    const Vec2 a = fromScreen(control.toScreen({0, 0}));
    const Vec2 b = fromScreen(control.toScreen({control.width(), control.height()}));
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}

std::optional<Rect> guideMaskUI::controlBox(std::string_view path) const
{
    const Node* const control = findInFront(*sceneFun.getCurScene(), path, *this);
    return control ? std::optional(boxOf(*control)) : std::nullopt;
}

bool guideMaskUI::isUsable(std::string_view path) const
{
    const Node* const control = findInFront(*sceneFun.getCurScene(), path, *this);
    const auto* const widget = dynamic_cast<const Widget*>(control);
    return widget ? widget->enabled() : control != nullptr;
}

// Returns false while the control still slides in.
bool guideMaskUI::isOnScreen(const Node& control) const
{
    const Rect box = boxOf(control), page{0, 0, rootLayout()->width(), rootLayout()->height()};
    return page.contains({box.x + box.width / 2, box.y + box.height / 2});
}

void guideMaskUI::openHoleOver(const Node& control)
{
    // The hole is at least `minSize` points wide and high, plus a margin of `room` on each side. It is a circle if it
    // is small, and its longer side is less than `maxCircleRatio` times the shorter one. While the control moves by
    // more than `maxMove` points per update, a tap could miss it.
    constexpr double room = 6, minSize = 56, maxCircleRatio = 1.35, maxMove = 4;
    const Rect box = boxOf(control);
    const Vec2 middle{box.x + box.width / 2, box.y + box.height / 2};
    const double width = std::max(minSize, box.width) + 2 * room, height = std::max(minSize, box.height) + 2 * room;
    const bool circle = std::max(width, height) < maxCircleRatio * std::min(width, height) && width < 240;
    const double radius = circle ? std::max(width, height) / 2 : 0;
    const Hole hole = circle ? Hole{{middle.x - radius, middle.y - radius, 2 * radius, 2 * radius}, radius}
                             : Hole{{middle.x - width / 2, middle.y - height / 2, width, height}};
    missingSeconds_ = 0;
    dark_->setVisible(!fairyPlace(&control));
    controlMoves_ = !hole_ || (hole_->middle() - hole.middle()).length() > maxMove;
    if (hole_ && (hole_->middle() - hole.middle()).length() < 0.5 && std::abs(hole_->box.width - hole.box.width) < 0.5)
        return;
    openHole(hole);
    placeArrowAndFairy();
}

void guideMaskUI::update(double dt)
{
    if (path_.empty()) {
        missingSeconds_ = hole_ && locked_ ? 0 : missingSeconds_ + dt;
        return;
    }
    const auto isReachable = [this] {
        return control_ && control_->running() && control_->visibleInTree() && isOnScreen(*control_);
    };
    if (!isReachable())
        control_ = findInFront(*sceneFun.getCurScene(), path_, *this);
    if (isReachable())
        // A pressed button changes its size, so the hole stays as it is during a touch.
        return beganInside_ ? void() : openHoleOver(*control_);
    missingSeconds_ += dt;
    if (hole_)
        closeHole();
    if (arrow_)
        arrow_->setVisible(false);
}

// Puts the arrow and the tutorial fairy next to the mask's hole, on a side that has room.
void guideMaskUI::placeArrowAndFairy()
{
    constexpr double arrowHeight = 170, halfArrowWidth = 68, gap = 8;
    if (!hole_)
        return;
    const Rect& box = hole_->box;
    const double high = rootLayout()->height();
    const bool fitsAbove = box.y + box.height + arrowHeight < high, fitsBelow = !fitsAbove && box.y > arrowHeight;
    if (const Node* const place = arrow_ ? placeOnPage(control_.get(), "arrowPlace") : nullptr) {
        arrow_->setVisible(true);
        arrow_->setRotation(-90);
        arrow_->setPosition(fromScreen(place->toScreen({0, 0})));
    } else if (arrow_) {
        arrow_->setVisible(true);
        arrow_->setRotation(fitsBelow ? 180 : 0);
        const double x = std::clamp(hole_->middle().x, halfArrowWidth, rootLayout()->width() - halfArrowWidth);
        double y = hole_->middle().y; // inside the hole, if there is room neither above nor below it
        if (fitsAbove)
            y = box.y + box.height + gap;
        else if (fitsBelow)
            y = box.y - gap;
        arrow_->setPosition(x, y);
    }
    if (const Node* const place = fairy_ ? fairyPlace(control_.get()) : nullptr) {
        fairy_->setPosition(fromScreen(place->toScreen({0, 0})));
        fairy_->setIsFlip(false);
    } else if (fairy_) {
        // `edge` is the minimum distance between the tutorial fairy and the screen's sides. It is needed if the hole is
        // so wide that there is no room for the fairy beside it.
        constexpr double fairyDistance = 100, fairyHeight = 380, edge = 160;
        const double wide = rootLayout()->width(), speech = fairy_->speechWidth();
        const bool right = hole_->middle().x < wide / 2;
        const double x = std::clamp(right ? box.x + box.width + fairyDistance : box.x - fairyDistance, edge, wide - edge);
        fairy_->setPosition(x, std::clamp(box.y - 20, 18.0, std::max(18.0, high - fairyHeight)));
        fairy_->setIsFlip(x > speech && (!right || x + speech > wide));
    }
}

std::optional<Vec2> guideMaskUI::tapTarget() const
{
    if (!hole_ || !locked_ || controlMoves_)
        return {};
    return toScreen(hole_->middle());
}

void guideMaskUI::placeBeside(elvesModelDialogueModel& fairy)
{
    fairy_ = &fairy;
    placeArrowAndFairy();
}

void guideMaskUI::closeHole()
{
    hole_.reset();
    beganInside_ = false;
    dark_->detach();
    if (clip_)
        clip_->remove();
    clip_.reset();
    ring_->setVisible(false);
    frame_->setVisible(false);
}

bool guideMaskUI::isTouchInArea(Vec2 point) const
{
    if (!hole_)
        return false;
    return hole_->radius > 0 ? (point - hole_->middle()).length() < hole_->radius : hole_->box.contains(point);
}

// --- touches ---

bool guideMaskUI::touchBegan(Vec2 point)
{
    if (!locked_)
        return false;
    const bool isRepeated = std::exchange(isRepeatedTap_, false);
    beganInside_ = isTouchInArea(point) && !controlMoves_;
    pressed_ = beganInside_ && control_ && !path_.empty() ? widgetBehind(hole_->middle()) : nullptr;
    // The tap is too early while the control still moves, or while the screen blocks touches because it was just
    // entered.
    const bool isTooEarly = controlMoves_ || (pressed_ && pressed_->name() == "lockLayout");
    beganInside_ &= !isTooEarly;
    // If a panel covers the control, it receives the tap, and usually closes. So only the next tap continues the
    // tutorial. It does so even if a panel still covers the control, because the player could otherwise be trapped. The
    // announcement of an achievement covers nothing, because it also lets the control receive the tap.
    hitsPanel_ = beganInside_ && pressed_ && !hasHitPanel_ && pressed_->blocksTouchAt(toScreen(hole_->middle()))
        && isOnOtherPanel(*pressed_, *control_);
    if (isRepeated || hitsPanel_)
        pressed_ = nullptr;
    // Some controls, such as figures, do not receive taps themselves. The widget behind them does, and finds the tapped
    // figure by the position. In this case, the tap must be exactly at the control's centre.
    const bool needsCentre = pressed_ && !isSameOrInside(*pressed_, *control_) && !isSameOrInside(*control_, *pressed_);
    repeatsTap_ = pressed_
        && (needsCentre || !boxOf(*control_).contains(point) || widgetBehind(point) != pressed_.get());
    listener_->swallow = !beganInside_ || repeatsTap_;
    if (beganInside_)
        tapGuard().acceptQuickTaps(); // otherwise, the control could ignore a quick tap that continues the tutorial
    if (!beganInside_ && !isTooEarly)
        refuse();
    return true;
}

Widget* guideMaskUI::widgetBehind(Vec2 point) const
{
    return touchableWidgetAt(*sceneFun.getCurScene(), toScreen(point), this);
}

void guideMaskUI::touchEnded(Vec2 point)
{
    if (!std::exchange(beganInside_, false) || !isTouchInArea(point))
        return;
    // The player tapped into the hole, but the tap would not reach the control in it. So it is repeated at the centre
    // of the control.
    if (repeatsTap_ || (pressed_ && !pressed_->hitTest(toScreen(point)))) {
        isRepeatedTap_ = true;
        for (const auto phase : {Director::Pointer::Down, Director::Pointer::Up})
            director().sendPointer(phase, toScreen(hole_->middle()));
        return;
    }
    if (hitsPanel_) {
        hasHitPanel_ = true;
        return;
    }
    unlock();
    executeTouchRight();
}

void guideMaskUI::executeTouchRight(bool clear)
{
    const Ref<Node> keepAlive(this);
    path_.clear();
    closeHole();
    const auto function = clear ? std::exchange(callFun_, {}) : callFun_;
    if (function)
        function();
}

void guideMaskUI::refuse()
{
    constexpr double minInterval = 1.36, pulseSeconds = 0.5, pulseWidth = 250, pulseOpacity = 100;
    if (!hole_) {
        if (clock::monotonic() - lastWaitMessage_ <= minInterval)
            return;
        lastWaitMessage_ = clock::monotonic();
        ERROR_SOUND();
        return sceneFun.toast("亲，请稍候片刻");
    }
    if (std::exchange(isPulsing_, true))
        return;
    ERROR_SOUND();
    sceneFun.toast("亲，请按照引导指示点击");
    pulse_->setPosition(hole_->middle());
    pulse_->setVisible(true);
    const double endScale = pulseWidth / std::max(1.0, pulse_->width());
    const auto pulse = together({scaleTo(pulseSeconds, endScale), fadeTo(pulseSeconds, pulseOpacity)});
    pulse_->run(sequence({pulse, [this] { stopPulse(); }}));
}

void guideMaskUI::stopPulse()
{
    pulse_->stopActions();
    pulse_->setScale(pulseScale_);
    pulse_->setVisible(false);
    pulse_->setOpacity(255);
    isPulsing_ = false;
}

void guideMaskUI::onEnter() { stopPulse(); }

void guideMaskUI::addAreaBlock(double x, double y, double width, double height, std::string_view warning)
{
    constexpr double minInterval = 1.3;
    Panel& area = areas_->create<Panel>(Size{width, height});
    area.setPosition(x, y);
    area.onTap([this, warning = std::string(warning)] {
        const double now = gTime.getServerTime();
        if (lastWarning_ != 0 && now - lastWarning_ < minInterval)
            return;
        lastWarning_ = now;
        if (!warning.empty())
            sceneFun.toast(warning);
    });
}
