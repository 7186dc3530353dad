// Director runs the scenes in steps of exactly 1/30 s. One step, in this order: touches and
// keys; what other threads finished; the top scene's pump (network and clocks); actions,
// updates, timers, skeletons and particles; removals and changes of scene; drawing.
#pragma once

#include "engine/node.h"

#include <deque>

namespace base {
class Worker;
}

namespace engine {

constexpr double stepTime = 1.0 / 30;
constexpr Size canvasSize{1280, 960};

class Scene : public Node {
public:
    Scene();
    // Once a step while this scene is on top, also during a fade, but not while the director is paused.
    virtual void pump(double) {}
    // Before its nodes are updated. One that leaves in a fade is updated, too, but is on top no more.
    virtual void beforeUpdates(bool /*onTop*/) {}
};

class Director {
public:
    // --- scenes; every change takes effect after the step, also while paused, and of several in
    // one step only the scene that is on top in the end enters ---
    void push(Ref<Scene> scene, double fade = 0);
    void replace(Ref<Scene> scene, double fade = 0); // the first scene, too
    void pop();
    void popToRoot() { popToLevel(1); }
    void popToLevel(std::size_t level); // as many scenes as are to be left; 0 ends the program
    Scene* top() const;                 // during a fade the coming one
    std::size_t depth() const { return scenes_.size(); }
    const std::vector<Ref<Scene>>& scenes() const { return scenes_; } // the lowest first
    bool fading() const { return fadeLeft_ > 0; }

    // --- time ---
    // Stops pump, actions, updates, timers and skeletons. Touch, drawing and changes of scene go on.
    void setPaused(bool paused) { paused_ = paused; }
    bool paused() const { return paused_; }
    double timeScale() const { return timeScale_; }
    void setTimeScale(double scale) { timeScale_ = std::max(0.0, scale); }
    std::uint64_t steps() const { return steps_; } // so far

    // Delays that outlive scenes, in game time as the nodes' are.
    Node::Timer after(double seconds, std::function<void()> function) { return timers_->after(seconds, std::move(function)); }
    Node::Timer every(double seconds, std::function<void()> function) { return timers_->every(seconds, std::move(function)); }
    void cancel(Node::Timer timer) { timers_->cancel(timer); }

    // Called once a step, in the order in which they were given, for what other threads finished.
    void onDeliver(std::function<void()> deliver) { delivers_.push_back(std::move(deliver)); }
    void onDeliver(base::Worker& worker); // it stays for as long as the program
    // For runs faster than time: what loads in the background is there in the next step.
    void waitForOthers() const;
    // Before the program ends: what still loads would read what that destroys.
    void endOthers() const;

    void end() { ending_ = true; } // after the step
    bool ending() const { return ending_; }

    // --- input, in canvas coordinates; waits for the next step ---
    enum class Pointer { Down, Move, Up, Cancel };
    void pointer(Pointer what, Vec2 position);
    void wheel(Vec2 position, double notches); // the mouse's, up above 0
    void key(Key key, bool pressed);
    // Text typed, and keys while a text field has the keyboard, go there.
    std::function<void(std::string_view text)> onText;
    std::function<bool(Key)> onTextKey; // true when the field took it
    void text(std::string_view typed);
    Rect textPlace; // where it is written, on the canvas: the system's suggestions stand beside it
    // A list that begins to scroll takes the running touch from whatever lies in it; who watches from
    // outside keeps it and still gets its end.
    void takeTouch(const Node& list);
    void cancelTouch(); // for everybody
    bool touching() const { return touching_; }

    void step(); // all but drawing
    void moveScene() { moveOn(stepTime); } // the running scene alone: for what must be computed at once
    // What lies where: fading scenes in front of each other, each with its opacity.
    struct Shown {
        Scene* scene;
        double opacity;
    };
    std::vector<Shown> shown() const;

    // Ends everything without another step: scenes leave and are cleaned up.
    void clear();

private:
    friend class Node;
    struct Change {
        enum class Kind { Push, Replace, PopTo } kind;
        Ref<Scene> scene;
        double fade;
        std::size_t level;
    };
    struct Input {
        enum class Kind { Pointer, Wheel, Key, Text } kind;
        Pointer pointer;
        Vec2 position;
        Key key;
        bool pressed;
        std::string text;
        double notches;
    };
    struct Hearing {
        Ref<Node> node;
        std::shared_ptr<TouchListener> listener;
    };
    struct Claim {
        Weak<Node> node;
        std::shared_ptr<TouchListener> listener;
    };

    void takeInput();
    bool takenByText(Key key, bool pressed);
    void handlePointer(Pointer what, Vec2 position);
    void beginTouch();
    std::vector<Hearing> listeners() const; // the front-most first
    void turnWheel(Vec2 position, double notches);
    void moveOn(double dt);
    void changeScenes();
    void endFade();
    void keep(Ref<Node> removed) { removed_.push_back(std::move(removed)); }

    Ref<Node> timers_ = make<Node>(); // stands in no scene; the director moves its delays on itself
    std::vector<Ref<Scene>> scenes_;
    std::deque<Change> changes_;
    std::deque<Input> input_;
    std::vector<Key> textKeys_; // pressed in a text field and not yet released
    std::vector<std::function<void()>> delivers_;
    std::vector<base::Worker*> workers_;
    std::vector<Ref<Node>> removed_; // valid until the end of the step
    std::vector<Claim> claims_;      // who wants the rest of the running touch
    Touch touch_;
    static constexpr std::int64_t longAgo = -1000;
    std::int64_t touchedAt_ = longAgo; // the step of the last one
    int touches_ = 0;
    bool touching_ = false;

    Ref<Scene> leaving_; // during a fade
    bool leavingForGood_ = false;
    double fadeLeft_ = 0, fadeTime_ = 0;

    double timeScale_ = 1;
    std::uint64_t steps_ = 0;
    bool paused_ = false, ending_ = false;
};

Director& director();

} // namespace engine
