// Director runs the scenes in steps of exactly 1/30 s. In each step, it handles in this order: results from other
// threads; input; pump() of the top scene (network and clocks); actions, updates, timers, then skeletons and particles;
// changes of scene; deletion of removed nodes. Then the frame is drawn.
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
    // Called in each game step (1/30 s) while this scene is on top, also during a fade, but not while the director is
    // paused.
    virtual void pump(double) {}
    // Called in each game step before the scene's nodes are updated. During a fade, it is also called for the old
    // scene, with `onTop` false.
    virtual void beforeUpdates(bool /*onTop*/) {}
};

class Director {
public:
    // --- scenes ---
    // push(), replace() and pop() take effect at the end of the game step, also while the director is paused. After
    // several calls in one step, only the scene that ends up on top is entered.
    void push(Ref<Scene> scene, double fade = 0);
    void replace(Ref<Scene> scene, double fade = 0); // also used for the program's first scene
    void pop();
    void popToRoot() { popToLevel(1); }
    void popToLevel(std::size_t level); // closes all but the lowest `level` scenes; 0 ends the program
    Scene* top() const;                 // during a fade, this is the new scene
    std::size_t depth() const { return scenes_.size(); }
    const std::vector<Ref<Scene>>& scenes() const { return scenes_; } // from bottom to top
    bool fading() const { return fadeSecondsLeft_ > 0; }

    // --- time ---
    // Stops pump(), actions, updates, timers, skeletons and particles. Input, drawing and changes of scene continue.
    void setPaused(bool paused) { paused_ = paused; }
    bool paused() const { return paused_; }
    double timeScale() const { return timeScale_; }
    void setTimeScale(double scale) { timeScale_ = std::max(0.0, scale); }
    std::uint64_t steps() const { return steps_; } // number of game steps since the start

    // Timers that do not belong to a scene. They follow the time scale and stop during a pause, just like the timers of
    // nodes.
    Node::Timer after(double seconds, std::function<void()> function) { return timers_->after(seconds, std::move(function)); }
    Node::Timer every(double seconds, std::function<void()> function) { return timers_->every(seconds, std::move(function)); }
    void cancel(Node::Timer timer) { timers_->cancel(timer); }

    // Adds a function that is called once in each game step, to process the results of other threads. The functions are
    // called in the order in which they were added.
    void deliverEachStep(std::function<void()> deliver) { stepFunctions_.push_back(std::move(deliver)); }
    // Calls the worker's deliver() in each game step, which processes the results of its jobs. The worker must exist
    // until the program ends.
    void deliverEachStep(base::Worker& worker);
    // Waits until all workers have finished their jobs, so that everything that is being loaded is available in the
    // next game step. Used when the game runs faster than real time.
    void waitForWorkers() const;
    // Stops all workers. Must be called before the program ends, because the workers could otherwise read data that is
    // already destroyed.
    void stopWorkers() const;

    void end() { ending_ = true; } // ends the program after this game step
    bool ending() const { return ending_; }

    // --- input; positions are on the canvas; all input is handled in the next game step ---
    enum class Pointer { Down, Move, Up, Cancel };
    void sendPointer(Pointer pointer, Vec2 position);
    void sendWheel(Vec2 position, double notches); // mouse wheel; `notches` is positive when it is turned up
    void sendKey(Key key, bool pressed);
    // An open text field sets onText, onComposition and onTextKey to receive typed text, the unfinished text of an
    // input method, and pressed keys.
    std::function<void(std::string_view text)> onText;
    std::function<void(std::string_view text)> onComposition;
    std::function<bool(Key)> onTextKey; // returns whether the text field has used the key
    void sendText(std::string_view typed);
    // Sends the text that the player is composing with an input method, for example the pinyin of a Chinese word.
    // Each call replaces the previous unfinished text. "": the player has finished or cancelled it.
    void sendComposition(std::string_view unfinished);
    Rect textFieldBox; // the open text field's box on the canvas; the operating system shows suggestions beside it
    // Called by a list when it starts to scroll. Cancels the current touch for all nodes inside the list, and for all
    // other lists. All other listeners still receive the rest of the touch.
    void claimTouch(const Node& list);
    void cancelTouch(); // for all listeners
    bool touching() const { return touching_; }

    void step(); // everything except drawing
    // Updates the nodes of the current scene for one game step, without handling input or calling Scene::pump(). This
    // is for code that computes a whole battle at once, without showing it.
    void updateSceneOnce() { updateNodes(stepTime); }
    // The scene to draw and its opacity (0 to 1). A fade first darkens the old scene, then brightens the new one.
    struct VisibleScene {
        Scene* scene;
        double opacity;
    };
    std::vector<VisibleScene> visibleScenes() const;

    // Closes all scenes immediately, without waiting for the end of the game step.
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
        enum class Kind { Pointer, Wheel, Key, Text, Composition } kind;
        Pointer pointer;
        Vec2 position;
        Key key;
        bool pressed;
        std::string text;
        double notches;
    };
    struct TouchReceiver {
        Ref<Node> node;
        std::shared_ptr<TouchListener> listener;
    };
    // A listener that receives the rest of the current touch, because it has returned true when the touch began.
    struct Claim {
        Weak<Node> node;
        std::shared_ptr<TouchListener> listener;
    };

    void handleInput();
    bool isUsedByTextField(Key key, bool pressed);
    void handlePointer(Pointer pointer, Vec2 position);
    void beginTouch();
    std::vector<TouchReceiver> listeners() const; // the touch listeners of the top scene, from front to back
    void handleWheel(Vec2 position, double notches);
    void updateNodes(double dt);
    void changeScenes();
    void endFade();
    void deleteAfterStep(Ref<Node> removed) { removed_.push_back(std::move(removed)); }

    Ref<Node> timers_ = make<Node>(); // belongs to no scene; the director itself advances its timers
    std::vector<Ref<Scene>> scenes_;
    std::deque<Change> changes_;
    std::deque<Input> input_;
    std::vector<Key> textKeys_; // keys that were pressed while a text field was open, and are not released yet
    std::vector<std::function<void()>> stepFunctions_; // from deliverEachStep()
    std::vector<base::Worker*> workers_;
    std::vector<Ref<Node>> removed_; // nodes that will be deleted at the end of the game step
    std::vector<Claim> claims_;
    Touch touch_;
    bool touching_ = false;

    Ref<Scene> oldScene_; // the scene that a fade replaces; null if there is no fade
    bool removesOldScene_ = false;
    double fadeSecondsLeft_ = 0, fadeSeconds_ = 0;

    double timeScale_ = 1;
    std::uint64_t steps_ = 0;
    bool paused_ = false, ending_ = false;
};

Director& director();

} // namespace engine
