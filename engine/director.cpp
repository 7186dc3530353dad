#include "engine/director.h"

#include "base/log.h"
#include "base/worker.h"
#include "engine/node_rare_data.h"
#include "engine/tapguard.h"
#include "engine/touch_order.h"

#include <algorithm>
#include <optional>
#include <ranges>

namespace engine {

Scene::Scene()
{
    setName("scene");
    setSize(canvasSize);
}

Director& director()
{
    // Never deleted, because nodes that are destroyed when the program ends may still use it.
    static Director* instance = new Director;
    return *instance;
}

void callAndLogErrors(const char* what, const Node* where, const std::function<void()>& function)
{
    try {
        function();
    } catch (const std::exception& error) {
        if (where)
            base::logError("%s of %s failed: %s", what, where->path(), error.what());
        else
            base::logError("%s failed: %s", what, error.what());
    }
}

// --- scenes ---

Scene* Director::top() const { return scenes_.empty() ? nullptr : scenes_.back().get(); }

void Director::push(Ref<Scene> scene, double fade)
{
    changes_.push_back({Change::Kind::Push, std::move(scene), fade, 0});
}

void Director::replace(Ref<Scene> scene, double fade)
{
    changes_.push_back({Change::Kind::Replace, std::move(scene), fade, 0});
}

void Director::pop()
{
    // npos means: close the topmost scene. The number of scenes that remain is not known yet, because all changes are
    // only applied at the end of the game step. So two calls of pop() in one step close two scenes.
    changes_.push_back({Change::Kind::PopTo, nullptr, 0, std::string::npos});
}

void Director::popToLevel(std::size_t level) { changes_.push_back({Change::Kind::PopTo, nullptr, 0, level}); }

// Applies all changes of scene that were requested in this game step. Enters only the scene that is on top in the end,
// because the scenes in between are never visible. The scene that was visible until now exits or fades out.
void Director::changeScenes()
{
    // Takes the changes out of the queue, because a scene that enters may add changes for the next game step.
    std::deque<Change> changes;
    changes.swap(changes_);
    if (changes.empty())
        return;
    endFade();
    cancelTouch();
    const Ref<Scene> before = top();
    std::vector<Ref<Scene>> closed;
    std::optional<double> fade;
    for (const Change& change : changes) {
        const std::size_t depth = scenes_.size(), below = depth - !scenes_.empty();
        const bool pops = change.kind == Change::Kind::PopTo;
        const bool popsToLevel = pops && change.level != std::string::npos;
        const std::size_t level = change.kind == Change::Kind::Push ? depth : popsToLevel ? change.level : below;
        if (pops && level >= depth)
            continue;
        for (; scenes_.size() > level; scenes_.pop_back())
            closed.push_back(scenes_.back());
        if (change.scene)
            scenes_.push_back(change.scene);
        fade = change.fade;
    }
    if (!fade)
        return;

    oldScene_ = before;
    removesOldScene_ = std::erase(closed, before) > 0;
    if (oldScene_)
        oldScene_->exitStarted();
    fadeSeconds_ = fadeSecondsLeft_ = oldScene_ && !scenes_.empty() ? *fade : 0;
    const Ref<Scene> next = top();
    if (fadeSecondsLeft_ <= 0)
        endFade();
    for (const Ref<Scene>& scene : closed) {
        scene->cleanup();
        deleteAfterStep(scene);
    }
    if (!next)
        return end();
    next->enter(); // during a fade, the new scene enters before the old one exits
    if (fadeSecondsLeft_ <= 0)
        next->enterFinished();
}

// Exits the old scene. If there was a fade, also sends the EnterFinished event to the new scene.
void Director::endFade()
{
    const bool faded = fadeSeconds_ > 0;
    fadeSecondsLeft_ = fadeSeconds_ = 0;
    if (const Ref<Scene> old = std::exchange(oldScene_, nullptr)) {
        old->exit();
        if (removesOldScene_) {
            old->cleanup();
            deleteAfterStep(old);
        }
    }
    if (faded && top())
        top()->enterFinished();
}

std::vector<Director::VisibleScene> Director::visibleScenes() const
{
    if (scenes_.empty())
        return {};
    if (fadeSecondsLeft_ <= 0)
        return {{scenes_.back().get(), 1}};
    // `rest` goes from 1 to 0 during the fade. In the first half, the old scene gets dark. In the second half, the new
    // scene appears.
    const double rest = fadeSecondsLeft_ / fadeSeconds_;
    return rest > 0.5 ? std::vector<VisibleScene>{{oldScene_.get(), rest * 2 - 1}}
                      : std::vector<VisibleScene>{{scenes_.back().get(), 1 - rest * 2}};
}

void Director::clear()
{
    endFade();
    cancelTouch();
    tapGuard() = {};
    changes_.clear();
    input_.clear();
    textKeys_.clear();
    if (const Ref<Scene> last = scenes_.empty() ? nullptr : scenes_.back()) {
        last->exitStarted();
        last->exit();
    }
    while (!scenes_.empty()) {
        const Ref<Scene> scene = scenes_.back();
        scenes_.pop_back();
        scene->cleanup();
    }
    timers_ = make<Node>();
    removed_.clear();
    timeScale_ = 1;
    paused_ = ending_ = false;
}

// --- the game step ---

void Director::deliverEachStep(base::Worker& worker)
{
    workers_.push_back(&worker);
    deliverEachStep([&worker] { worker.deliver(); });
}

void Director::waitForWorkers() const
{
    for (base::Worker* worker : workers_)
        worker->wait();
}

void Director::stopWorkers() const
{
    for (base::Worker* worker : workers_)
        worker->stop();
}

void Director::step()
{
    ++steps_;
    for (const auto& deliver : stepFunctions_)
        callAndLogErrors("processing of results from other threads", nullptr, deliver);
    // Handles input after these results, so that whatever a tap loads is processed in a later step, even if it is ready
    // at once. Otherwise, the same taps could lead to different results in tests, depending on the machine's speed.
    handleInput();
    if (!paused_) {
        if (const Ref<Scene> scene = top())
            callAndLogErrors("pump()", scene.get(), [&] { scene->pump(stepTime); });
        updateNodes(stepTime * timeScale_);
    }
    if (fadeSecondsLeft_ > 0 && (fadeSecondsLeft_ -= stepTime) < 1e-9)
        endFade();
    changeScenes();
    tapGuard().findNewWidgets();
    // Empties removed_ before the nodes are deleted, because deleting them may remove other nodes, which are then added
    // to removed_.
    std::vector<Ref<Node>> removed;
    removed.swap(removed_);
}

namespace {

// Adds all nodes for which `matches` returns true to `nodes`: parents before children, siblings in the order in which
// they were added.
void collect(Node& node, std::vector<Ref<Node>>& nodes, bool (*matches)(const Node&))
{
    if (matches(node))
        nodes.emplace_back(&node);
    for (const Ref<Node>& child : node.children())
        collect(*child, nodes, matches);
}

bool isStopped(const Node& node)
{
    if (!node.running() || node.paused())
        return true;
    for (const Node* above = node.parent(); above; above = above->parent())
        if (above->pausedWithChildren())
            return true;
    return false;
}

} // namespace

void Director::updateNodes(double dt)
{
    std::vector<Ref<Node>> nodes;
    const auto needsUpdate = [](const Node& node) {
        return node.updating_ || node.animating_
            || (node.rareData_ && (node.rareData_->hasActions() || !node.rareData_->timers.empty()));
    };
    if (oldScene_)
        collect(*oldScene_, nodes, needsUpdate);
    const std::size_t oldSceneNodes = nodes.size();
    if (top())
        collect(*top(), nodes, needsUpdate);

    for (const Ref<Node>& node : nodes)
        if (node->rareData_ && node->rareData_->hasActions() && !isStopped(*node))
            node->rareData_->updateActions(*node, dt);
    if (oldScene_)
        oldScene_->beforeUpdates(false);
    for (std::size_t at = 0; at < nodes.size(); ++at) {
        if (at == oldSceneNodes && top())
            top()->beforeUpdates(true);
        const Ref<Node>& node = nodes[at];
        if (!node->updating_ || isStopped(*node))
            continue;
        callAndLogErrors("update()", node.get(), [&] { node->update(dt); });
        if (node->rareData_) {
            const auto attachments = node->rareData_->attachments;
            for (const Ref<Attachment>& attachment : attachments)
                callAndLogErrors("update()", node.get(), [&] { attachment->update(dt); });
        }
    }
    if (timers_->rareData_)
        timers_->rareData_->updateTimers(*Ref<Node>(timers_), dt);
    for (const Ref<Node>& node : nodes)
        if (node->rareData_ && !node->rareData_->timers.empty() && !isStopped(*node))
            node->rareData_->updateTimers(*node, dt);
    for (const Ref<Node>& node : nodes)
        if (node->animating_ && !isStopped(*node))
            callAndLogErrors("animation", node.get(), [&] { node->animate(dt); });
}

// --- input ---

void Director::sendPointer(Pointer pointer, Vec2 position)
{
    input_.push_back({.kind = Input::Kind::Pointer, .pointer = pointer, .position = position});
}

void Director::sendWheel(Vec2 position, double notches)
{
    input_.push_back({.kind = Input::Kind::Wheel, .position = position, .notches = notches});
}

void Director::sendKey(Key key, bool pressed)
{
    input_.push_back({.kind = Input::Kind::Key, .key = key, .pressed = pressed});
}

void Director::sendText(std::string_view typed)
{
    input_.push_back({.kind = Input::Kind::Text, .text = std::string(typed)});
}

void Director::sendComposition(std::string_view unfinished)
{
    input_.push_back({.kind = Input::Kind::Composition, .text = std::string(unfinished)});
}

void Director::handleInput()
{
    std::deque<Input> input;
    input.swap(input_);
    for (const Input& event : input) {
        if (event.kind == Input::Kind::Pointer) {
            handlePointer(event.pointer, event.position);
        } else if (event.kind == Input::Kind::Wheel) {
            handleWheel(event.position, event.notches);
        } else if (event.kind == Input::Kind::Text || event.kind == Input::Kind::Composition) {
            // A copy, because the call may close the text field, which clears the function.
            if (const auto field = event.kind == Input::Kind::Text ? onText : onComposition)
                callAndLogErrors("text input", nullptr, [&] { field(event.text); });
        } else if (!isUsedByTextField(event.key, event.pressed) && top() && !fading() && changes_.empty()) {
            std::vector<Ref<Node>> nodes;
            collect(*top(), nodes, [](const Node& node) { return node.rareData_ && !node.rareData_->keys.empty(); });
            for (const Ref<Node>& node : nodes) {
                const auto handlers = node->rareData_->keys;
                for (const auto& handler : handlers)
                    if (node->running())
                        callAndLogErrors("key handler", node.get(), [&] { handler(event.key, event.pressed); });
            }
        }
    }
}

// Returns whether a text field uses this key event. If a field has used the press of a key, it also gets the release,
// even if the press has closed the field.
bool Director::isUsedByTextField(Key key, bool pressed)
{
    if (!pressed)
        return std::erase(textKeys_, key) > 0;
    const auto field = onTextKey; // a copy, because the call may close the text field, which clears onTextKey
    bool used = false;
    if (field)
        callAndLogErrors("text input", nullptr, [&] { used = field(key); });
    if (used && std::find(textKeys_.begin(), textKeys_.end(), key) == textKeys_.end())
        textKeys_.push_back(key);
    return used;
}

void Director::handlePointer(Pointer pointer, Vec2 position)
{
    if (pointer == Pointer::Down) {
        cancelTouch(); // ends the previous touch, in case its release was lost
        tapGuard().handleTouch(position);
        // Ignores touches during a change of scene. Otherwise, a double tap on a back button would close two scenes.
        if (fading() || !top() || !changes_.empty())
            return;
        touching_ = true;
        touch_ = {position, position, position};
        beginTouch();
        return;
    }
    if (!touching_)
        return;
    touch_.previous = std::exchange(touch_.position, position);
    if (pointer == Pointer::Cancel)
        return cancelTouch();
    const bool ended = pointer == Pointer::Up;
    if (ended)
        touching_ = false;
    // A handler may cancel the touch for listeners that come later in the list. So the loop uses a copy of the list,
    // and skips listeners that are no longer in the original.
    auto claims = ended ? std::exchange(claims_, {}) : claims_;
    for (const Claim& claim : claims) {
        const Ref<Node> node = claim.node.lock();
        const auto& handler = ended ? claim.listener->ended : claim.listener->moved;
        if (!node || !node->running() || !handler)
            continue;
        if (!ended
            && std::none_of(claims_.begin(), claims_.end(),
                [&](const Claim& c) { return c.listener == claim.listener; }))
            continue;
        callAndLogErrors("touch handler", node.get(), [&] { handler(touch_); });
    }
}

std::vector<Director::TouchReceiver> Director::listeners() const
{
    std::vector<TouchReceiver> receivers;
    for (Node* const node : visibleNodesFrontToBack(*top()))
        if (node->rareData_)
            for (const auto& listener : node->rareData_->listeners | std::views::reverse)
                receivers.push_back({node, listener});
    return receivers;
}

// Scrolls the list under the mouse pointer. If this list is inside another one, and can't scroll any further in this
// direction, scrolls the outer list instead.
void Director::handleWheel(Vec2 position, double notches)
{
    if (touching_ || fading() || !top())
        return;
    tapGuard() = {}; // because the list moves other widgets to the place of the last tap
    for (const auto& [node, listener] : listeners()) {
        if (!node->blocksTouchAt(position))
            continue;
        for (Node* at = node.get(); at; at = at->parent())
            if (at->scrollByWheel(notches))
                return;
        return;
    }
}

void Director::beginTouch()
{
    const Node* swallowedBy = nullptr;
    const auto isSameOrAbove = [](const Node* upper, const Node* lower) {
        while (lower && lower != upper)
            lower = lower->parent();
        return lower != nullptr;
    };
    const auto receivers = listeners();
    for (const auto& [node, listener] : receivers) {
        if (!touching_)
            return;
        if (!node->running() || (swallowedBy && !(listener->watchesChildren && isSameOrAbove(node.get(), swallowedBy))))
            continue;
        bool wanted = false;
        callAndLogErrors("touch handler", node.get(), [&] { wanted = listener->began && listener->began(touch_); });
        if (!wanted)
            continue;
        if (touching_)
            claims_.push_back({node.get(), listener});
        if (listener->swallow && !swallowedBy)
            swallowedBy = node.get();
    }
}

void Director::claimTouch(const Node& list)
{
    tapGuard() = {}; // the touch is no tap, and the list moves other widgets to its place
    std::vector<Claim> cancelled;
    std::erase_if(claims_, [&](const Claim& claim) {
        const Node* ancestor = claim.node ? claim.node->parent() : nullptr;
        while (ancestor && ancestor != &list)
            ancestor = ancestor->parent();
        // If lists are inside lists, the first list that starts to scroll keeps the touch, and the lists around it lose
        // the touch.
        const bool losesTouch = claim.node.get() != &list && (ancestor || claim.listener->watchesChildren);
        if (losesTouch)
            cancelled.push_back(claim);
        return losesTouch;
    });
    for (const Claim& claim : cancelled)
        if (const Ref<Node> node = claim.node.lock(); node && claim.listener->cancelled)
            callAndLogErrors("touch handler", node.get(), [&] { claim.listener->cancelled(touch_); });
}

void Director::cancelTouch()
{
    touching_ = false;
    for (const Claim& claim : std::exchange(claims_, {}))
        if (const Ref<Node> node = claim.node.lock(); node && node->running() && claim.listener->cancelled)
            callAndLogErrors("touch handler", node.get(), [&] { claim.listener->cancelled(touch_); });
}

} // namespace engine
