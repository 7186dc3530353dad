// A node is an element of the screen, such as a picture, a text or a button, or an invisible container for other nodes.
// Parents own their children. A removed node is only deleted at the end of the game step (1/30 s), so that a handler
// may remove its own button, panel or scene. Code that may outlive a node refers to it with a Weak, which becomes null
// when the node is deleted.
#pragma once

#include "base/handle.h"
#include "base/value.h"
#include "engine/action.h"
#include "engine/geometry.h"
#include "engine/keys.h"
#include "engine/touch.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace engine {

using base::make;
using base::Ref;
using base::Value;
using base::Weak;

class Canvas;
struct Clip;
class Node;
class Scene;

// A length that depends on the parent's length: `fraction` times the parent's length, plus `points`.
struct RelativeLength {
    double points = 0, fraction = 0;
    double inPoints(double parent) const { return points + fraction * parent; }
};
inline RelativeLength operator+(RelativeLength a, RelativeLength b) { return {a.points + b.points, a.fraction + b.fraction}; }
inline RelativeLength operator*(RelativeLength a, double factor) { return {a.points * factor, a.fraction * factor}; }

// Defines how a node's position and size depend on its parent's size.
struct LayoutRule {
    RelativeLength x, y, width, height;
    // If the parent's height is less than `fullSizeHeight`, the node is drawn smaller. 0: it always keeps its size.
    // With `scalesPosition`, its distance from the parent's edges then shrinks, too.
    double fullSizeHeight = 0;
    bool scalesPosition = false;
    bool dependsOnParent() const
    {
        return fullSizeHeight > 0 || x.fraction != 0 || y.fraction != 0 || width.fraction != 0 || height.fraction != 0;
    }
    double fitScaleIn(Size parent) const
    {
        return fullSizeHeight > 0 ? std::clamp(parent.height / fullSizeHeight, 0.1, 1.0) : 1;
    }
    Vec2 positionIn(Size parent) const
    {
        const double scale = scalesPosition ? fitScaleIn(parent) : 1;
        return {x.points * scale + x.fraction * parent.width, y.points * scale + y.fraction * parent.height};
    }
};

// Base class for code that adds behaviour to a node, usually to a node from a layout file. The node owns its
// attachments and calls the functions below.
class Attachment : public base::RefCounted {
public:
    Node& node() const; // throws if the node no longer exists

    virtual void onAttach() {}
    virtual void onEnter() {}
    virtual void onExit() {}
    virtual void onCleanup() {}
    virtual void update(double) {} // called in every game step after node().setUpdating(true)

private:
    friend class Node;
    Weak<Node> node_;
};

// Thrown if a node lacks a child that the code needs, or if the child has another type.
class MissingChild : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Node : public base::RefCounted {
public:
    Node();
    ~Node() override;

    // --- name, tag and data ---
    const std::string& name() const { return name_; }
    void setName(std::string_view name) { name_ = name; }
    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }
    // Returns a record in which code can store any values that belong to this node.
    Value data();
    std::string path() const; // the names from the scene down to this node, for log messages
    // If this node is the root of a tree that was loaded from a layout file, returns the name of the file. Otherwise,
    // returns "".
    const std::string& layout() const;
    void setLayout(std::string_view file);

    // --- the tree ---
    Node* parent() const { return parent_; }
    Scene* scene() const;                    // the scene that contains the node, even if it isn't on top; or null
    bool running() const { return running_; } // true between the events Enter and Exit
    const std::vector<Ref<Node>>& children() const { return children_; } // in the order in which they were added

    // Adds a child and returns it, so that the caller can set it up. A child that has another parent is moved.
    template <class T> T& add(const Ref<T>& child, double z = 0)
    {
        addChild(child, z);
        return *child;
    }
    template <class T, class... Args> T& create(Args&&... args) { return add(make<T>(std::forward<Args>(args)...)); }

    // Removes the node permanently: its actions and timers end. Does nothing if the node has no parent.
    void remove();
    virtual void removeChildren();
    void removeChildren(int tag); // only the children with this tag
    // Takes the node out of its parent, so that it can be added elsewhere. Its actions and timers pause until it is in
    // the running scene again.
    Ref<Node> detach();
    // Moves the node to another parent. Its actions and timers continue. With `keepScreenPosition`, its position on the
    // screen stays the same.
    void moveInto(Node& parent, bool keepScreenPosition = false);

    virtual Node* find(std::string_view name) const; // searches only the direct children; null if none has this name
    Node* findPath(std::string_view names) const; // for example "Panel_main/bg/Text_1"
    Node* findTag(int tag) const;
    Node* findDeep(std::string_view name) const; // searches all descendants, level by level

    // Returns a copy of the tree: names, tags, positions and looks, but no handlers, actions or attachments.
    Ref<Node> clone() const;

    template <class T, class... Args> T& attach(Args&&... args)
    {
        Ref<T> attachment = make<T>(std::forward<Args>(args)...);
        addAttachment(attachment);
        return *attachment;
    }
    void addAttachment(const Ref<Attachment>& attachment);
    const std::vector<Ref<Attachment>>& attachments() const;
    template <class T> T* findAttachment() const // the first attachment of this type, or null
    {
        for (const Ref<Attachment>& attachment : attachments())
            if (T* found = dynamic_cast<T*>(attachment.get()))
                return found;
        return nullptr;
    }

    // --- position and look ---
    Vec2 position() const { return position_; }
    void setPosition(Vec2 position);
    void setPosition(double x, double y) { setPosition({x, y}); }
    double x() const { return position_.x; }
    double y() const { return position_.y; }
    void setX(double x) { setPosition({x, position_.y}); }
    void setY(double y) { setPosition({position_.x, y}); }
    void shift(Vec2 by);
    // Moves the node by a distance that is stored apart from its own position. Actions use this, so that a node that is
    // moved away and back ends exactly where it was.
    void addOffset(Vec2 by);
    Vec2 basePosition() const { return basePosition_; } // the position without the distances from addOffset()

    // The anchor is the point of the node that is placed at the node's position. (0, 0) is the node's lower left
    // corner, (1, 1) its upper right corner.
    Vec2 anchor() const { return anchor_; }
    void setAnchor(Vec2 anchor);
    void setAnchor(double x, double y) { setAnchor({x, y}); }
    Size size() const { return size_; }
    virtual void setSize(Size size);
    void setSize(double width, double height) { setSize(Size{width, height}); }
    double width() const { return size_.width; }
    double height() const { return size_.height; }

    double scaleX() const { return scale_.x; }
    double scaleY() const { return scale_.y; }
    double scale() const { return scale_.x; }
    void setScale(double scale) { setScale(scale, scale); }
    void setScale(double x, double y);
    double rotation() const { return rotation_; } // degrees, clockwise
    void setRotation(double degrees);
    // Distorts the node by rotating its axes separately, in degrees: `x` rotates the vertical axis, `y` the horizontal
    // one. With y = 180, the node and its children are mirrored.
    void setSkew(double x, double y);
    void setMirrored(bool mirrored) { setSkew(skew_.x, mirrored ? 180 : 0); }
    bool mirrored() const { return std::lround(skew_.y / 180) % 2 != 0; }

    // Siblings are drawn in the order of z, and with the same z in the order in which they were added. A child with z
    // below 0 is drawn behind its parent's own picture. setZ() rounds down to a whole number.
    int z() const { return z_; }
    void setZ(double z);
    // Changes the drawing order within the whole scene: below 0, the node is drawn behind everything else, above 0 in
    // front of everything else. Applies only to the node itself, not to its children. 0: normal order.
    double globalZ() const { return globalZ_; }
    void setGlobalZ(double z) { globalZ_ = z; }

    bool visible() const { return visible_; }
    void setVisible(bool visible) { visible_ = visible; }
    bool visibleInTree() const; // the node and all its parents are visible

    double opacity() const { return opacity_; } // 0 to 255
    void setOpacity(double opacity) { opacity_ = std::clamp(opacity, 0.0, 255.0); }
    Colour tint() const { return tint_; }
    void setTint(Colour tint) { tint_ = tint; }
    // Set whether the node's children inherit its opacity and its tint. By default, they inherit both.
    void setPassesOpacity(bool passes) { passesOpacity_ = passes; }
    void setPassesTint(bool passes) { passesTint_ = passes; }
    bool passesOpacity() const { return passesOpacity_; }
    bool passesTint() const { return passesTint_; }

    // A temporary scale around the centre of the node, in addition to scale(). Used for pressed buttons.
    void setPressScale(double factor) { pressScale_ = factor; }
    double pressScale() const { return pressScale_; }
    // A permanent scale around the node's anchor, in addition to scale(). Used for nodes that are too large for a small
    // screen.
    void setFitScale(double factor) { fitScale_ = factor; }
    double fitScale() const { return fitScale_; }
    // Shows the node and its children in grey and a little darker, as a sign that they cannot be used. tint() stays
    // unchanged.
    void setDimmed(bool dimmed) { dimmed_ = dimmed; }
    bool dimmed() const { return dimmed_; }

    // setGrey() removes the colours from the node's own picture, setDescendantsGrey() from all its descendants. A tint
    // is still applied.
    void setGrey(bool grey) { greySelf_ = grey; }
    void setDescendantsGrey(bool grey) { descendantsGrey_ = grey; }
    bool grey() const { return greySelf_; }
    bool descendantsGrey() const { return descendantsGrey_; }

    // setLayoutRule() sets how the node's position and size depend on its parent's size. After the size of a node has
    // changed, call its relayout(), which adapts all its descendants.
    void setLayoutRule(const LayoutRule& rule);
    LayoutRule layoutRule() const; // by default, nothing depends on the parent
    void relayout();

    // --- coordinates; "screen" means the canvas of 1280 x 960 ---
    Transform transform() const;       // from this node's space into its parent's
    Transform screenTransform() const; // from this node's space into the screen's
    Vec2 toScreen(Vec2 point) const { return screenTransform()(point); }
    Vec2 fromScreen(Vec2 point) const { return screenTransform().inverse()(point); }
    Vec2 toParent(Vec2 point) const { return transform()(point); }
    Vec2 centreInScreenSpace() const { return toScreen({size_.width / 2, size_.height / 2}); }
    // Converts a point from this node's space to the other node's space.
    Vec2 toNode(const Node& other, Vec2 point) const { return other.fromScreen(toScreen(point)); }
    Rect boundingBox() const; // the node's bounding box in its parent's space

    // --- time ---
    // Actions and timers belong to the node. They pause while the node is not in the running scene, and end when it is
    // removed. They continue while it is hidden.
    void run(const Action& action, int tag = 0);
    void stopActions();
    void stopActions(int tag);
    void stopActionsAndTimers();
    // Sets an endless action that is part of the node's look, such as a slow glow. stopActions() does not stop it, and
    // clone() copies it.
    void setMotion(const Action& motion);
    bool hasActions() const;
    bool hasActions(int tag) const;

    using Timer = unsigned; // 0: no timer
    Timer after(double seconds, std::function<void()> function); // 0 seconds: in the next game step
    Timer every(double seconds, std::function<void()> function); // first call after one interval; 0: every game step
    void cancel(Timer timer);

    virtual void update(double) {} // called in every game step if setUpdating(true) was called
    void setUpdating(bool updating);
    bool updating() const { return updating_; }
    // Called in every game step after all updates, if setAnimating(true) was called. Skeletons and particles use this.
    virtual void animate(double) {}
    void setAnimating(bool animating) { animating_ = animating; }

    void setPaused(bool paused) { paused_ = paused; }                // pauses only this node
    void setPausedWithChildren(bool paused) { pausedWithChildren_ = paused; } // also pauses all descendants
    bool paused() const { return paused_ || pausedWithChildren_; }
    bool pausedWithChildren() const { return pausedWithChildren_; }

    // --- events ---
    virtual void onEnter() {}         // the node is now in the running scene; parents get this event first
    virtual void onEnterFinished() {} // the change to the node's scene, including the fade, is complete
    virtual void onExitStarted() {}   // the node will leave the running scene; sent before the fade, if there is one
    virtual void onExit() {}          // the node has left the running scene
    virtual void onCleanup() {}       // the node was removed permanently
    // Adds a handler for an event. This is for nodes without a class of their own, such as those from layouts.
    enum class Event { Enter, EnterFinished, ExitStarted, Exit, Cleanup };
    void on(Event event, std::function<void()> handler);

    // Adds a listener for all touches, wherever they are on the screen. Widget::onTouch() is for touches on a widget.
    std::shared_ptr<TouchListener> listen(TouchListener listener);
    void onKey(std::function<void(Key, bool pressed)> handler);

    // --- for the engine and for derived classes ---
    // Draws the node itself, in its own space. The canvas applies transform, opacity and tint.
    virtual void draw(Canvas&) {}
    // Returns whether the node has parts that overlap. If such a node is partly transparent, it is first drawn into a
    // texture without transparency. Otherwise, its lower parts would be visible through the upper ones.
    virtual bool fadesAsWhole() const { return false; }
    // The area to which the node clips its own picture and its children; null if it does not clip.
    virtual const Clip* clip() const { return nullptr; }
    const std::vector<Node*>& drawingOrder() const; // the children, sorted by z
    // Returns whether the node's shape contains this point, which is in the node's own space. Needed if the node is the
    // stencil of a ClipNode, which means that its shape defines which parts of other nodes are visible and can be
    // touched.
    virtual bool shapeContains(Vec2 point) const { return Rect{0, 0, size_.width, size_.height}.contains(point); }
    // Returns whether shapeContains() is only approximate, for example because it ignores transparent pixels of a
    // picture.
    virtual bool shapeIsApproximate() const { return true; }
    // Returns whether the node can be touched at this point, because it is visible there and not clipped. This is only
    // approximate if the node is clipped by the shape of a picture: the picture's whole box counts as visible, and an
    // inverted clip is ignored.
    bool isVisibleAt(Vec2 screenPoint) const;
    // Returns whether the node's descendants receive touches.
    virtual bool childrenTouchable() const { return true; }
    // Returns whether the node blocks touches at this point of the screen for the nodes behind it.
    virtual bool blocksTouchAt(Vec2) const { return false; }
    // Called when the mouse wheel is turned over the node. The argument is above 0 if the wheel is turned up. Returns
    // whether the node has scrolled.
    virtual bool scrollByWheel(double) { return false; }

protected:
    // clone() calls these three functions: createSameType() creates a node of the same class, copyProperties() and
    // copyChildren() fill it.
    virtual Ref<Node> createSameType() const { return make<Node>(); }
    virtual void copyProperties(const Node& from);
    virtual void copyChildren(const Node& from);
    // Returns the size that was last set by setSize(). It can differ from size(), for example for a text that is as
    // high as its lines.
    virtual Size requestedSize() const { return size_; }
    // Called by add(). Lists override this function, because they put their children into an inner node.
    virtual void addChild(const Ref<Node>& child, double z);
    // Called after a child was added or removed.
    virtual void onChildrenChanged() {}

private:
    friend class Director;
    friend class Scene;
    struct RareData;

    void removeFromParent(bool permanently);
    void enter();
    void enterFinished();
    void exitStarted();
    void exit();
    void cleanup();
    void sendEvent(Event event);
    RareData& rareData();

    std::string name_;
    Node* parent_ = nullptr;
    std::vector<Ref<Node>> children_;
    mutable std::vector<Node*> drawingOrder_;
    std::unique_ptr<RareData> rareData_; // actions, timers, handlers and more; null for most nodes

    Vec2 position_, basePosition_, addedOffset_; // position_ is always basePosition_ + addedOffset_
    Vec2 anchor_, scale_{1, 1}, skew_;
    Size size_;
    double rotation_ = 0, globalZ_ = 0, opacity_ = 255, pressScale_ = 1, fitScale_ = 1;
    int tag_ = -1, z_ = 0;
    Colour tint_;
    mutable bool drawingOrderStale_ = false;
    bool visible_ = true, running_ = false, passesOpacity_ = true, passesTint_ = true;
    bool greySelf_ = false, descendantsGrey_ = false, updating_ = false, animating_ = false;
    bool paused_ = false, pausedWithChildren_ = false, dimmed_ = false;
};

// Returns a child that must exist. If it is missing, throws MissingChild with the names of the layout and of the child.
Node& childNode(const Node& parent, std::string_view name);
[[noreturn]] void throwWrongChildType(const Node& parent, const Node& child, const char* wanted);

template <class T = Node> T& child(const Node& parent, std::string_view name)
{
    Node& found = childNode(parent, name);
    if (T* wanted = dynamic_cast<T*>(&found))
        return *wanted;
    throwWrongChildType(parent, found, typeid(T).name());
}

// Returns the child with this name. Returns null if there is no such child, or if it has another type.
template <class T = Node> T* childOrNull(const Node& parent, std::string_view name)
{
    return dynamic_cast<T*>(parent.find(name));
}

// Calls a function of the game, such as an event handler. If it throws an exception, logs the error and returns
// normally. `what` names the function in the log message, for example "touch handler". `where` is the node to which the
// function belongs, or null.
void callAndLogErrors(const char* what, const Node* where, const std::function<void()>& function);

} // namespace engine
