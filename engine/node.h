// Node is one thing on the screen, or an invisible place for others. Parents own their
// children. A removed node stays valid until the end of the step, so a handler may remove its
// own button, panel or scene; whatever may outlive a node holds it in a Weak.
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

// A length that follows the parent's: some part of it, and some points more.
struct Measure {
    double points = 0, part = 0;
    double of(double parent) const { return points + part * parent; }
};
inline Measure operator+(Measure a, Measure b) { return {a.points + b.points, a.part + b.part}; }
inline Measure operator*(Measure a, double factor) { return {a.points * factor, a.part * factor}; }

// What of a node's place and size follows its parent's size.
struct Follow {
    Measure x, y, width, height;
    double needs = 0; // the parent's least height at which it has its full size; with less it shrinks
    bool hangs = false; // its distance from the parent's edges then shrinks, too
    bool follows() const { return needs > 0 || x.part != 0 || y.part != 0 || width.part != 0 || height.part != 0; }
    double shrinkIn(Size parent) const { return needs > 0 ? std::clamp(parent.height / needs, 0.1, 1.0) : 1; }
    Vec2 placeIn(Size parent) const
    {
        const double points = hangs ? shrinkIn(parent) : 1;
        return {x.points * points + x.part * parent.width, y.points * points + y.part * parent.height};
    }
};

// Something that a node carries and owns, and that lives through the node's events with it:
// code bound to a node that came out of a layout.
class Attachment : public base::Counted {
public:
    Node& node() const; // throws when the node is gone

    virtual void onAttach() {}
    virtual void onEnter() {}
    virtual void onExit() {}
    virtual void onCleanup() {}
    virtual void update(double) {} // every step, once node().setUpdating(true) is said

private:
    friend class Node;
    Weak<Node> node_;
};

// A child that a layout must have and has not.
class MissingChild : public std::runtime_error {
    using std::runtime_error::runtime_error;
};

class Node : public base::Counted {
public:
    Node();
    ~Node() override;

    // --- who it is ---
    const std::string& name() const { return name_; }
    void setName(std::string_view name) { name_ = name; }
    int tag() const { return tag_; }
    void setTag(int tag) { tag_ = tag; }
    // A record for whatever code wants to keep with this node.
    Value data();
    std::string path() const; // names from the scene down, for log lines
    // The file that this tree was loaded from, "" for nodes made by code.
    const std::string& layout() const;
    void setLayout(std::string_view file);

    // --- the tree ---
    Node* parent() const { return parent_; }
    Scene* scene() const;                    // the scene that it stands in, running or not
    bool running() const { return running_; } // it has entered and has not left
    const std::vector<Ref<Node>>& children() const { return children_; } // in the order in which they came

    // Gives the child back, so that it can be set up on the spot. A child that has a parent moves over.
    template <class T> T& add(const Ref<T>& child, double z = 0)
    {
        addChild(child, z);
        return *child;
    }
    template <class T, class... Args> T& create(Args&&... args) { return add(make<T>(std::forward<Args>(args)...)); }

    // Takes it out for good: its actions and delays end. Does nothing without a parent.
    void remove();
    virtual void removeChildren();
    void removeChildren(int tag); // those that carry this tag
    // Takes it out alive: whatever it does goes on when it enters a scene again.
    Ref<Node> detach();
    // Moves it to another parent with its state; `keepPlace` leaves it where it is on the screen.
    void moveInto(Node& parent, bool keepPlace = false);

    virtual Node* find(std::string_view name) const; // among its direct children; null where there is none
    Node* findPath(std::string_view names) const; // "Panel_main/bg/Text_1"
    Node* findTag(int tag) const;
    Node* findDeep(std::string_view name) const; // anywhere below, outermost first

    // A copy of the tree: names, tags, places and looks, but no handlers, actions or attachments.
    Ref<Node> clone() const;

    template <class T, class... Args> T& attach(Args&&... args)
    {
        Ref<T> made = make<T>(std::forward<Args>(args)...);
        attachThis(made);
        return *made;
    }
    void attachThis(const Ref<Attachment>& attachment);
    const std::vector<Ref<Attachment>>& attachments() const;
    template <class T> T* attached() const // the first one of this kind
    {
        for (const Ref<Attachment>& one : attachments())
            if (T* found = dynamic_cast<T*>(one.get()))
                return found;
        return nullptr;
    }

    // --- place and look ---
    Vec2 position() const { return position_; }
    void setPosition(Vec2 position);
    void setPosition(double x, double y) { setPosition({x, y}); }
    double x() const { return position_.x; }
    double y() const { return position_.y; }
    void setX(double x) { setPosition({x, position_.y}); }
    void setY(double y) { setPosition({position_.x, y}); }
    void shift(Vec2 by);
    // For moves over time: what is slid there and back leaves the node exactly where it was.
    void slide(Vec2 by);
    Vec2 rest() const { return rest_; } // its position without slides

    // The anchor is the point of the node, in parts of its size, that stands at its position.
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
    // Turns one axis against the other. 180 on y mirrors the node and all below it.
    void setSkew(double x, double y);
    void setMirrored(bool mirrored) { setSkew(skew_.x, mirrored ? 180 : 0); }
    bool mirrored() const { return std::lround(skew_.y / 180) % 2 != 0; }

    // Siblings are drawn by z, then in the order in which they came; those below 0 lie behind
    // their parent's own picture. Fractions are rounded down.
    int z() const { return z_; }
    void setZ(double z);
    // Away from 0, the node itself (not its children) is drawn before or after the whole tree.
    double globalZ() const { return globalZ_; }
    void setGlobalZ(double z) { globalZ_ = z; }

    bool visible() const { return visible_; }
    void setVisible(bool visible) { visible_ = visible; }
    bool shown() const; // it and all above it are visible

    double opacity() const { return opacity_; } // 0 to 255
    void setOpacity(double opacity) { opacity_ = std::clamp(opacity, 0.0, 255.0); }
    Colour tint() const { return tint_; }
    void setTint(Colour tint) { tint_ = tint; }
    // Whether opacity and tint reach the children; both do from the start.
    void setPassesOpacity(bool passes) { passesOpacity_ = passes; }
    void setPassesTint(bool passes) { passesTint_ = passes; }
    bool passesOpacity() const { return passesOpacity_; }
    bool passesTint() const { return passesTint_; }

    // A passing change of scale around the middle, apart from its scale: pressed buttons.
    void setSqueeze(double factor) { squeeze_ = factor; }
    double squeeze() const { return squeeze_; }
    // A lasting one around its anchor, apart from its scale: what a small screen has no room for.
    void setShrink(double factor) { shrink_ = factor; }
    double shrink() const { return shrink_; }
    // Grey and a little darker, with all below it, as what cannot be used; its tint stays as it was.
    void setDimmed(bool dimmed) { dimmed_ = dimmed; }
    bool dimmed() const { return dimmed_; }

    // Grey is a look alone, and joins with tint. `self` is this node's own picture, `below` is
    // every node under it without itself.
    void setGrey(bool self) { greySelf_ = self; }
    void setGreyBelow(bool below) { greyBelow_ = below; }
    bool grey() const { return greySelf_; }
    bool greyBelow() const { return greyBelow_; }

    // Puts everything below into place anew, after this node's size has changed.
    void setFollow(const Follow& follow);
    Follow follow() const; // follows nothing from the start
    void relayout();

    // --- between spaces, at any time; "screen" is the canvas of 1280 x 960 ---
    Transform transform() const;       // from this node's space into its parent's
    Transform screenTransform() const; // from this node's space into the screen's
    Vec2 toScreen(Vec2 point) const { return screenTransform()(point); }
    Vec2 fromScreen(Vec2 point) const { return screenTransform().inverse()(point); }
    Vec2 toParent(Vec2 point) const { return transform()(point); }
    Vec2 centreOnScreen() const { return toScreen({size_.width / 2, size_.height / 2}); }
    // Where a point of this node lies in another one's space.
    Vec2 to(const Node& other, Vec2 point) const { return other.fromScreen(toScreen(point)); }
    Rect box() const; // the upright box around it in its parent's space

    // --- time ---
    // Actions and delays belong to the node: they wait while it is outside the running scene,
    // and end when it is removed. Hidden nodes go on.
    void run(const Action& action, int tag = 0);
    void stopActions();
    void stopActions(int tag);
    void stopActionsAndDelays();
    // What it does over and over as part of its look: it goes on when actions are stopped, and copies do it, too.
    void setMotion(const Action& motion);
    bool acting() const;
    bool acting(int tag) const;

    using Timer = unsigned; // 0 is none
    Timer after(double seconds, std::function<void()> function); // 0: in the next step
    Timer every(double seconds, std::function<void()> function); // first after one whole interval; 0: every step
    void cancel(Timer timer);

    virtual void update(double) {} // every step, once setUpdating(true) is said
    void setUpdating(bool updating);
    bool updating() const { return updating_; }
    // Besides: skeletons and particles move after all updates.
    virtual void animate(double) {}
    void setAnimating(bool animating) { animating_ = animating; }

    void setPaused(bool paused) { paused_ = paused; }            // this node alone
    void setPausedWithChildren(bool paused) { pausedAll_ = paused; } // and all below it
    bool paused() const { return paused_ || pausedAll_; }
    bool pausedWithChildren() const { return pausedAll_; }

    // --- events ---
    virtual void onEnter() {}            // after it has entered the running scene, parents first
    virtual void onEnterFinished() {}    // when the change of scene is over
    virtual void onExitStarted() {}
    virtual void onExit() {}
    virtual void onCleanup() {}          // it goes for good
    // The same for nodes that come out of layouts.
    enum class Event { Enter, EnterFinished, ExitStarted, Exit, Cleanup };
    void on(Event event, std::function<void()> handler);

    // Hears of every touch, wherever it is; widgets listen to those on themselves.
    std::shared_ptr<TouchListener> listen(TouchListener listener);
    void onKey(std::function<void(Key, bool pressed)> handler);

    // --- for the engine and for new kinds of node ---
    // Draws the node itself, in its own space; transform, opacity and tint are set.
    virtual void draw(Canvas&) {}
    // Whether it is made of parts that overlap, so that half of its opacity must not show one through another.
    virtual bool fadesAsOne() const { return false; }
    // What it cuts its own picture and its children to; null for nothing.
    virtual const Clip* clip() const { return nullptr; }
    const std::vector<Node*>& drawingOrder() const; // children by z
    // Whether it paints this point of its own space, as far as its shape tells: for what it is a stencil of.
    virtual bool shapeHas(Vec2 point) const { return Rect{0, 0, size_.width, size_.height}.contains(point); }
    // Whether only its pixels could tell.
    virtual bool shapeIsRough() const { return true; }
    // Whether a touch at this place reaches it through everything that clips it. Pictures that clip
    // count as boxes, and hide nothing when inverted.
    bool reachable(Vec2 screenPoint) const;
    // Whether what is below it hears of touches.
    virtual bool childrenTouchable() const { return true; }
    // Whether it keeps a touch there from what lies behind.
    virtual bool covers(Vec2) const { return false; }
    // The mouse's wheel, turned over it: up is above 0. True when it scrolls.
    virtual bool turnWheel(double) { return false; }

protected:
    // For clone(): a new node of the same class, and its own looks.
    virtual Ref<Node> blank() const { return make<Node>(); }
    virtual void copyLook(const Node& from);
    virtual void copyChildren(const Node& from);
    // The size last asked for, where it can differ from what came of it: a text grows with its lines.
    virtual Size askedSize() const { return size_; }
    // Where add() puts children: a list has a node of its own for them.
    virtual void addChild(const Ref<Node>& child, double z);
    // Called when a child came or went.
    virtual void onChildrenChanged() {}

private:
    friend class Director;
    friend class Scene;
    struct Life;

    void takeOut(bool forGood);
    void enter();
    void enterFinished();
    void exitStarted();
    void exit();
    void cleanup();
    void tell(Event event);
    Life& life();

    std::string name_;
    Node* parent_ = nullptr;
    std::vector<Ref<Node>> children_;
    mutable std::vector<Node*> drawing_;
    std::unique_ptr<Life> life_; // actions, timers and handlers: most nodes have none

    Vec2 position_, rest_, slid_; // the position is the sum of the other two
    Vec2 anchor_, scale_{1, 1}, skew_;
    Size size_;
    double rotation_ = 0, globalZ_ = 0, opacity_ = 255, squeeze_ = 1, shrink_ = 1;
    int tag_ = -1, z_ = 0;
    Colour tint_;
    mutable bool drawingStale_ = false;
    bool visible_ = true, running_ = false, passesOpacity_ = true, passesTint_ = true, greySelf_ = false,
         greyBelow_ = false, updating_ = false, animating_ = false, paused_ = false, pausedAll_ = false, dimmed_ = false;
};

// The child that code cannot do without: throws MissingChild, which names the layout and the child.
Node& childNode(const Node& parent, std::string_view name);
[[noreturn]] void childOfOtherKind(const Node& parent, const Node& child, const char* wanted);

template <class T = Node> T& child(const Node& parent, std::string_view name)
{
    Node& found = childNode(parent, name);
    if (T* wanted = dynamic_cast<T*>(&found))
        return *wanted;
    childOfOtherKind(parent, found, typeid(T).name());
}

// The child that a layout may lack: null then, or when it is of another kind.
template <class T = Node> T* childIf(const Node& parent, std::string_view name)
{
    return dynamic_cast<T*>(parent.find(name));
}

// Runs a call from the engine into the game: an exception ends that call alone and is logged
// with where it came from.
void guarded(const char* what, const Node* where, const std::function<void()>& function);

} // namespace engine
