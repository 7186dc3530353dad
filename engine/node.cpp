/*
 * Keeps a tree of nodes in which a parent owns its children by reference and a child points back
 * without owning. addChild() and removeFromParent() change the tree and pass on the enter, exit
 * and cleanup events, which reach a node's own method, then its attachments, then its handlers.
 * State that many nodes can do without, such as actions, timers and handlers, lives in a RareData
 * object made on first use, so readers first check that it exists. Callbacks may change the tree
 * and these lists at any moment, so the loops that call them walk over copies, and an "ended" flag
 * stops an action or timer that is still in such a copy.
 */
#include "engine/node.h"

#include "base/format.h"
#include "base/log.h"
#include "engine/canvas.h"
#include "engine/director.h"
#include "engine/node_rare_data.h"

#include <cstdlib>
#include <cxxabi.h>

namespace engine {

namespace {

// Returns a class's name without its namespace. `encoded` is what std::type_info::name() returns.
std::string className(const char* encoded)
{
    // The decoded name is allocated with malloc(), so it must be released with free(). It is null
    // if decoding fails; the encoded name is then used as it is.
    const std::unique_ptr<char, decltype(&std::free)> decoded(abi::__cxa_demangle(encoded, nullptr, nullptr, nullptr),
        &std::free);
    const std::string fullName = decoded ? decoded.get() : encoded;
    // For "engine::List<engine::Row>" the search starts at the "<" and goes backwards, so it finds
    // the first "::" and the result is "List<engine::Row>". Without a "<" it starts at the end of
    // the name.
    const std::size_t last = fullName.rfind("::", fullName.find('<')); // ignores namespaces in template arguments
    return last == std::string::npos ? fullName : fullName.substr(last + 2);
}

} // namespace

Node& Attachment::node() const
{
    if (!node_)
        throw std::logic_error("the node of this attachment no longer exists");
    return *node_;
}

Node::Node() = default;

Node::~Node()
{
    // Children can outlive their parent if someone else holds a reference to them. Without this
    // they would keep a pointer to a destroyed node.
    for (const Ref<Node>& child : children_)
        child->parent_ = nullptr;
}

Node::RareData& Node::rareData()
{
    if (!rareData_)
        rareData_ = std::make_unique<RareData>();
    return *rareData_;
}

// --- name, tag and data ---

Value Node::data()
{
    RareData& rare = rareData();
    if (rare.data.missing())
        rare.data = Value::record();
    return rare.data;
}

std::string Node::path() const
{
    // A node without a name appears as its class, so a path can look like "Scene/menu/ok".
    const std::string own = name_.empty() ? className(typeid(*this).name()) : name_;
    return parent_ ? parent_->path() + "/" + own : own;
}

const std::string& Node::layout() const
{
    // The function returns a reference, so a node without rare data needs an empty string that
    // outlives the call.
    static const std::string none;
    return rareData_ ? rareData_->layout : none;
}

void Node::setLayout(std::string_view file) { rareData().layout = file; }

// --- the tree ---

Scene* Node::scene() const
{
    const Node* top = this;
    while (top->parent_)
        top = top->parent_;
    // The cast gives null if the topmost node is not a scene, for example in a tree that has not
    // been added to one yet.
    return dynamic_cast<Scene*>(const_cast<Node*>(top));
}

void Node::addChild(const Ref<Node>& child, double z)
{
    if (!child)
        throw std::logic_error("cannot add a child to " + path() + ": the child is null");
    // Starts at this node, so adding a node to itself is refused too. A cycle would make every
    // walk up to the root endless.
    for (const Node* above = this; above; above = above->parent_)
        if (above == child.get())
            throw std::logic_error("cannot add " + child->path() + " to itself or to a node inside it");
    // The old parent's list may hold a reference that the removal below gives up, and handlers run
    // in between, so this one keeps the node alive.
    const Ref<Node> keepAlive = child;
    // The removal is not permanent: a running node gets its exit events, but no cleanup, so its
    // actions and timers survive the move.
    if (child->parent_)
        child->removeFromParent(false);
    child->parent_ = this;
    children_.push_back(child);
    drawingOrderStale_ = true;
    child->setZ(z);
    onChildrenChanged();
    // Comes last, so that enter handlers already see the node in its new place. If this node is
    // not running yet, the child enters later, together with it.
    if (running_)
        child->enter();
}

void Node::removeFromParent(bool permanently)
{
    if (!parent_)
        return;
    Node& old = *parent_;
    const Ref<Node> self = this;
    // The exit events come before the node is unlinked, so handlers can still reach the parent and
    // the scene.
    if (running_) {
        exitStarted();
        exit();
    }
    if (permanently)
        cleanup();
    if (parent_ != &old) // an event handler has already removed or moved the node
        return;
    parent_ = nullptr;
    std::erase(old.children_, this);
    old.drawingOrderStale_ = true;
    old.onChildrenChanged();
    // Hands a reference to the director, because the node may be removing itself from one of its
    // own functions, which still needs it after this call returns.
    if (permanently)
        director().deleteAfterStep(self);
}

void Node::remove() { removeFromParent(true); }

void Node::removeChildren()
{
    // Takes the last child until none is left, instead of iterating, because handlers may change
    // the list. Children that they add here are removed as well. The temporary reference is needed
    // because remove() erases the list's own one.
    while (!children_.empty())
        Ref<Node>(children_.back())->remove();
}

void Node::removeChildren(int tag)
{
    const std::vector<Ref<Node>> all = children_;
    // The check of the parent skips children that a handler of an earlier child has already
    // removed or moved elsewhere.
    for (const Ref<Node>& child : all)
        if (child->tag_ == tag && child->parent_ == this)
            child->remove();
}

Ref<Node> Node::detach()
{
    // Must be taken before the removal, since the parent's list may hold the last reference. There
    // is no cleanup, so the node can be added again with its actions and timers.
    Ref<Node> self = this;
    removeFromParent(false);
    return self;
}

void Node::moveInto(Node& parent, bool keepScreenPosition)
{
    // The position is in the space of the old parent, so it must be converted before add()
    // replaces that parent. Only the position is kept on the screen; the scale and rotation of the
    // new parent take effect.
    const Vec2 screenPosition = parent_ ? parent_->toScreen(position_) : position_;
    parent.add(Ref<Node>(this), z_);
    if (keepScreenPosition)
        setPosition(parent.fromScreen(screenPosition));
}

Node* Node::find(std::string_view name) const
{
    for (const Ref<Node>& child : children_)
        if (child->name_ == name)
            return child.get();
    return nullptr;
}

Node* Node::findPath(std::string_view names) const
{
    // For "menu/ok", the first round looks up "menu" and cuts off five characters, and the second
    // finds no "/" and looks up "ok". A name that is not found ends the loop with null.
    const Node* at = this;
    while (at) {
        const std::size_t end = names.find('/');
        at = at->find(names.substr(0, end));
        if (end == names.npos)
            break;
        names.remove_prefix(end + 1);
    }
    return const_cast<Node*>(at);
}

Node* Node::findTag(int tag) const
{
    for (const Ref<Node>& child : children_)
        if (child->tag_ == tag)
            return child.get();
    return nullptr;
}

Node* Node::findDeep(std::string_view name) const
{
    // Searches level by level, so of several nodes with this name, one closest to this node is
    // found. The node itself is not compared.
    std::vector<const Node*> level{this};
    while (!level.empty()) {
        std::vector<const Node*> below;
        for (const Node* node : level) {
            if (Node* found = node->find(name))
                return found;
            for (const Ref<Node>& child : node->children_)
                below.push_back(child.get());
        }
        level.swap(below);
    }
    return nullptr;
}

Ref<Node> Node::clone() const
{
    Ref<Node> copy = createSameType();
    copy->copyProperties(*this);
    copy->copyChildren(*this);
    return copy;
}

void Node::copyChildren(const Node& from)
{
    removeChildren(); // the constructor may have added children
    for (const Ref<Node>& child : from.children_)
        add(child->clone(), child->z_);
}

void Node::copyProperties(const Node& from)
{
    // Data, attachments, handlers, timers and running actions are not copied here, so a clone
    // starts without them unless its own type adds them.
    name_ = from.name_;
    tag_ = from.tag_;
    if (from.rareData_ && !from.rareData_->layout.empty())
        setLayout(from.rareData_->layout);
    if (from.rareData_ && from.rareData_->layoutRule)
        setLayoutRule(*from.rareData_->layoutRule);
    // Only the plan is shared. The copy gets a run of its own, which starts from the beginning.
    if (from.rareData_ && from.rareData_->motion)
        setMotion(Action(from.rareData_->motion->plan));
    size_ = from.size_;
    // The offset becomes part of the copy's base position: with a base x of 10 and an added offset
    // of 2, the copy has a base of 12 and no offset.
    setPosition(from.position_);
    anchor_ = from.anchor_;
    scale_ = from.scale_;
    fitScale_ = from.fitScale_;
    skew_ = from.skew_;
    rotation_ = from.rotation_;
    globalZ_ = from.globalZ_;
    z_ = from.z_;
    opacity_ = from.opacity_;
    tint_ = from.tint_;
    visible_ = from.visible_;
    passesOpacity_ = from.passesOpacity_;
    passesTint_ = from.passesTint_;
    greySelf_ = from.greySelf_;
    descendantsGrey_ = from.descendantsGrey_;
    dimmed_ = from.dimmed_;
}

void Node::addAttachment(const Ref<Attachment>& attachment)
{
    // Keeps the node alive during the calls below. If this function is called by the node's own constructor, nobody
    // owns the node yet, so there is nothing to keep alive.
    const Ref<Node> keepAlive = references() > 0 ? this : nullptr;
    // The node is set before onAttach() is called, so the attachment can already use node() there.
    attachment->node_ = this;
    rareData().attachments.push_back(attachment);
    attachment->onAttach();
    // A running node has already had its enter event, so the attachment gets it now. Otherwise
    // sendEvent() delivers it when the node enters.
    if (running_)
        callAndLogErrors("Enter handler", this, [&] { attachment->onEnter(); });
}

const std::vector<Ref<Attachment>>& Node::attachments() const
{
    static const std::vector<Ref<Attachment>> none;
    return rareData_ ? rareData_->attachments : none;
}

// --- position and look ---

void Node::setPosition(Vec2 position)
{
    // The position is always the base position plus the added offset. With a base x of 10,
    // addOffset() by 3 gives 13, and shift() by 5 then gives a base of 15 and a position of 18.
    // Setting a position drops the offset.
    position_ = basePosition_ = position;
    addedOffset_ = {};
}

void Node::shift(Vec2 by)
{
    basePosition_ = basePosition_ + by;
    position_ = basePosition_ + addedOffset_;
}

void Node::addOffset(Vec2 by)
{
    addedOffset_ = addedOffset_ + by;
    position_ = basePosition_ + addedOffset_;
}

void Node::setAnchor(Vec2 anchor) { anchor_ = anchor; }
void Node::setSize(Size size) { size_ = size; }
void Node::setScale(double x, double y) { scale_ = {x, y}; }
void Node::setRotation(double degrees) { rotation_ = degrees; }
void Node::setSkew(double x, double y) { skew_ = {x, y}; }

void Node::setZ(double z)
{
    // The limits keep the value in the range of int, because converting a larger double is
    // undefined. Rounding goes down for negative values too, so -0.5 becomes -1, not 0.
    z_ = static_cast<int>(std::floor(std::clamp(z, -2e9, 2e9)));
    if (parent_)
        parent_->drawingOrderStale_ = true;
}

bool Node::visibleInTree() const
{
    for (const Node* at = this; at; at = at->parent_)
        if (!at->visible_)
            return false;
    return true;
}

const std::vector<Node*>& Node::drawingOrder() const
{
    // Sorts only when a child was added or removed or got a new z since the last call. The sort is
    // stable, so children with equal z stay in the order in which they were added.
    if (drawingOrderStale_) {
        drawingOrder_.clear();
        for (const Ref<Node>& child : children_)
            drawingOrder_.push_back(child.get());
        std::stable_sort(drawingOrder_.begin(), drawingOrder_.end(),
            [](const Node* a, const Node* b) { return a->z_ < b->z_; });
        drawingOrderStale_ = false;
    }
    return drawingOrder_;
}

void Node::setLayoutRule(const LayoutRule& rule) { rareData().layoutRule = std::make_unique<LayoutRule>(rule); }

LayoutRule Node::layoutRule() const { return rareData_ && rareData_->layoutRule ? *rareData_->layoutRule : LayoutRule{}; }

void Node::relayout()
{
    // A copy, because changing the size or position of a child may run code that changes the list.
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below) {
        if (const LayoutRule* rule = child->rareData_ ? child->rareData_->layoutRule.get() : nullptr) {
            const Size before = child->requestedSize();
            Size size = before;
            // A fraction of 0 means that this side does not depend on the parent, so the child's
            // requested size stays.
            if (rule->width.fraction != 0)
                size.width = rule->width.inPoints(size_.width);
            if (rule->height.fraction != 0)
                size.height = rule->height.inPoints(size_.height);
            if (!(size == before))
                child->setSize(size);
            const Vec2 position = rule->positionIn(size_);
            // An axis that does not depend on the parent's size is left alone, so a position that
            // was set by other code is not overwritten.
            if (rule->x.fraction != 0 || rule->scalesPosition)
                child->setX(position.x);
            if (rule->y.fraction != 0 || rule->scalesPosition)
                child->setY(position.y);
            child->setFitScale(rule->fitScaleIn(size_));
        }
        // Comes after the child's own size is set, because the rules of its children refer to that
        // size. Children without a rule are visited too, since nodes inside them may have one.
        child->relayout();
    }
}

// --- coordinates ---

Transform Node::transform() const
{
    const Vec2 scale = scale_ * fitScale_;
    Transform t{scale.x, 0, 0, scale.y, position_.x, position_.y};
    // The x and y axes turn separately. Without skew both angles are equal, which is a plain
    // rotation; a skew turns one axis further than the other.
    const double turnX = rotation_ + skew_.y, turnY = rotation_ + skew_.x;
    if (turnX != 0) {
        // The sign makes positive degrees turn the y axis towards the x axis. At 90 degrees and
        // scale 1, a is 0, b is -1, c is 1 and d is 0.
        const double angle = radians(-turnX);
        t.a = std::cos(angle) * scale.x;
        t.b = std::sin(angle) * scale.x;
    }
    if (turnY != 0) {
        const double angle = radians(-turnY);
        t.c = -std::sin(angle) * scale.y;
        t.d = std::cos(angle) * scale.y;
    }
    // Moves the node so that its anchor, not its corner, lies at the position. With size 100 x 40,
    // anchor (0.5, 0.5), scale 2 and position (300, 200), the origin is (50, 20), so the corner
    // goes to (200, 160).
    const Vec2 origin{anchor_.x * size_.width, anchor_.y * size_.height};
    t.tx -= t.a * origin.x + t.c * origin.y;
    t.ty -= t.b * origin.x + t.d * origin.y;
    if (pressScale_ == 1)
        return t;
    // Shrinks the node around its centre, whatever its anchor is. With a press scale of 0.9 and a
    // width of 100, the margin moves it by 5, so the centre stays at 50 * 0.9 + 5 = 50.
    const double margin = (1 - pressScale_) / 2; // on each side, as a share of the size
    return t * Transform{pressScale_, 0, 0, pressScale_, size_.width * margin, size_.height * margin};
}

Transform Node::screenTransform() const
{
    Transform all = transform();
    // The factor on the right is applied first, so each parent's transform goes to the left of
    // what has been collected so far.
    for (const Node* above = parent_; above; above = above->parent_)
        all = above->transform() * all;
    return all;
}

Rect Node::boundingBox() const
{
    const Transform t = transform();
    // The box is in the parent's space. All four corners are needed, because after a rotation or
    // skew any of them can be the outermost. Children do not count.
    const Vec2 corners[] = {t({0, 0}), t({size_.width, 0}), t({0, size_.height}), t({size_.width, size_.height})};
    Vec2 low = corners[0], high = corners[0];
    for (const Vec2 corner : corners) {
        low = {std::min(low.x, corner.x), std::min(low.y, corner.y)};
        high = {std::max(high.x, corner.x), std::max(high.y, corner.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

namespace {

// Returns whether a point is visible inside a clip. The point is in the space of the node that has the clip.
bool isInsideClip(const Clip& clip, Vec2 point)
{
    if (!clip.stencil)
        return clip.box.contains(point);
    bool inside = false, approximate = false;
    const auto visit = [&](const auto& self, const Node& node, Vec2 outer) -> void {
        // A hidden node hides its whole subtree, so nothing inside it adds to the stencil.
        if (!node.visible())
            return;
        // The point arrives in the space of the node's parent, and its children in turn expect it
        // in the space of this node.
        const Vec2 inner = node.transform().inverse()(outer);
        if (node.shapeContains(inner)) {
            inside = true;
            approximate |= node.shapeIsApproximate();
        }
        for (const Ref<Node>& child : node.children())
            self(self, *child, inner);
    };
    visit(visit, *clip.stencil, point);
    // An inverted clip hides what is inside the stencil. If a shape that was hit is only
    // approximate, the point may still lie outside the real shape, so it counts as visible.
    return clip.inverted ? !inside || approximate : inside;
}

} // namespace

bool Node::isVisibleAt(Vec2 screenPoint) const
{
    for (const Node* at = this; at; at = at->parent_) {
        if (!at->visible_)
            return false;
        const Clip* clip = at->clip();
        // A clip can apply to the node that has it, to the nodes inside it, or to both, so the
        // start of the walk is tested differently from the nodes above it.
        const bool applies = clip && (at == this ? clip->clipsSelf : clip->clipsChildren);
        if (applies && !isInsideClip(*clip, at->fromScreen(screenPoint)))
            return false;
    }
    return true;
}

// --- time ---

namespace {

std::shared_ptr<NodeAction> makeNodeAction(const Action& action, int tag = 0)
{
    // An action without a plan gives null: run() then does nothing, and setMotion() removes the
    // current motion.
    if (!action.plan())
        return nullptr;
    auto nodeAction = std::make_shared<NodeAction>();
    nodeAction->plan = action.plan();
    nodeAction->run = action.plan()->begin();
    nodeAction->tag = tag;
    nodeAction->addedAtStep = director().steps();
    return nodeAction;
}

} // namespace

void Node::run(const Action& action, int tag)
{
    if (auto nodeAction = makeNodeAction(action, tag))
        rareData().actions.push_back(std::move(nodeAction));
}

// The motion is kept apart from the list of actions, so stopActions() does not stop it and
// hasActions() does not count it.
void Node::setMotion(const Action& motion) { rareData().motion = makeNodeAction(motion); }

void Node::stopActions()
{
    if (!rareData_)
        return;
    // Clearing the list is not enough: updateActions() may be walking over a copy, and the flag is
    // what keeps it from advancing these actions.
    for (const auto& action : rareData_->actions)
        action->ended = true;
    rareData_->actions.clear();
}

void Node::stopActions(int tag)
{
    if (!rareData_)
        return;
    std::erase_if(rareData_->actions, [tag](const auto& action) {
        action->ended |= action->tag == tag;
        return action->ended;
    });
}

void Node::stopActionsAndTimers()
{
    stopActions();
    if (!rareData_)
        return;
    for (const auto& timer : rareData_->timers)
        timer->ended = true;
    rareData_->timers.clear();
}

bool Node::hasActions() const
{
    // An action that has ended can stay in the list until updateActions() has finished its loop,
    // so the flag must be checked.
    return rareData_
        && std::any_of(rareData_->actions.begin(), rareData_->actions.end(),
            [](const auto& action) { return !action->ended; });
}

bool Node::hasActions(int tag) const
{
    return rareData_ && std::any_of(rareData_->actions.begin(), rareData_->actions.end(),
               [tag](const auto& action) { return !action->ended && action->tag == tag; });
}

// What is added in step 7 first runs in step 8. So a callback that starts a new action or timer
// cannot set it off within the same step.
bool Node::RareData::isDue(std::uint64_t addedAtStep) { return addedAtStep < director().steps(); }

void Node::RareData::updateActions(Node& node, double dt)
{
    auto current = actions; // a copy, because callbacks may add and remove actions
    if (motion)
        current.push_back(motion);
    for (const auto& action : current) {
        // Checked again for each action, because the callback of an earlier one may have ended it
        // or paused the node.
        if (action->ended || !isDue(action->addedAtStep) || node.paused())
            continue;
        callAndLogErrors("action", &node, [&] {
            // Ends an action that throws an exception, because it would otherwise throw again in every game step.
            struct EndOnThrow {
                NodeAction& action;
                bool succeeded = false;
                ~EndOnThrow() { action.ended |= !succeeded; }
            } end{*action};
            // A result of 0 or more means that the action is finished; a negative one keeps it for
            // the next step.
            action->ended |= action->run->advance(node, dt, action->ended) >= 0;
            end.succeeded = true;
        });
    }
    // Works on the real list, not on the copy, so actions that callbacks have added stay.
    std::erase_if(actions, [](const auto& action) { return action->ended; });
    if (motion && motion->ended)
        motion = nullptr;
}

Node::Timer Node::after(double seconds, std::function<void()> function)
{
    const Timer timer = every(seconds, std::move(function));
    // Relies on every() having just put the new timer at the end of the list.
    rareData().timers.back()->repeats = false;
    return timer;
}

Node::Timer Node::every(double seconds, std::function<void()> function)
{
    auto timer = std::make_shared<RareData::TimerState>();
    RareData& rare = rareData();
    // Numbers count up separately in each node, so a timer can only be cancelled through the node
    // that created it.
    timer->id = ++rare.lastTimer;
    timer->interval = seconds;
    timer->repeats = true;
    timer->addedAtStep = director().steps();
    timer->function = std::move(function);
    rare.timers.push_back(timer);
    return timer->id;
}

void Node::cancel(Timer timer)
{
    if (rareData_)
        std::erase_if(rareData_->timers, [timer](const auto& state) {
            // The flag also stops a timer that updateTimers() still has in its copy, so a callback
            // can cancel a timer that is due later in the same step.
            state->ended |= state->id == timer;
            return state->ended;
        });
}

void Node::RareData::updateTimers(const Node& node, double dt)
{
    const auto current = timers;
    for (const auto& timer : current) {
        if (timer->ended || !isDue(timer->addedAtStep) || node.paused())
            continue;
        // With an interval of 0.5, an elapsed time of 0.7 leads to a call and leaves 0.2. After a
        // long step that reaches 2.0, the remaining 1.5 is cut to 0.5, so at most one missed call
        // is made up for, in the next step.
        timer->elapsed += dt;
        // The tolerance absorbs rounding: ten steps of 0.1 add up to slightly less than 1, but
        // must complete an interval of 1.
        if (timer->elapsed + 1e-9 < timer->interval)
            continue;
        // A timer is called at most once in a game step. Time that is left over counts for the next interval.
        timer->elapsed = std::clamp(timer->elapsed - timer->interval, 0.0, std::max(0.0, timer->interval));
        // Set before the call, because the function may cancel its own timer, and a later
        // assignment would undo that.
        timer->ended = !timer->repeats;
        callAndLogErrors("timer", &node, timer->function);
    }
    std::erase_if(timers, [](const auto& timer) { return timer->ended; });
}

void Node::setUpdating(bool updating) { updating_ = updating; }

// --- events ---

void Node::on(Event event, std::function<void()> handler) { rareData().handlers.emplace_back(event, std::move(handler)); }

std::shared_ptr<TouchListener> Node::listen(TouchListener listener)
{
    return rareData().listeners.emplace_back(std::make_shared<TouchListener>(std::move(listener)));
}

void Node::onKey(std::function<void(Key, bool)> handler) { rareData().keys.push_back(std::move(handler)); }

void Node::sendEvent(Event event)
{
    using Handler = void (Node::*)();
    using AttachmentHandler = void (Attachment::*)();
    // The three tables are indexed by the value of the event, so their order must match that of
    // the enum. A null entry means that attachments have no function for this event.
    static constexpr Handler own[]
        = {&Node::onEnter, &Node::onEnterFinished, &Node::onExitStarted, &Node::onExit, &Node::onCleanup};
    static constexpr AttachmentHandler attached[]
        = {&Attachment::onEnter, nullptr, nullptr, &Attachment::onExit, &Attachment::onCleanup};
    static constexpr const char* names[] = {
        "Enter handler", "EnterFinished handler", "ExitStarted handler", "Exit handler", "Cleanup handler"};
    const auto index = static_cast<std::size_t>(event);

    callAndLogErrors(names[index], this, [&] { (this->*own[index])(); });
    // Checked only after the node's own method, which may have been the first to create the rare
    // data.
    if (!rareData_)
        return;
    if (attached[index]) {
        const auto attachments = rareData_->attachments;
        for (const Ref<Attachment>& attachment : attachments)
            callAndLogErrors(names[index], this, [&] { ((*attachment).*attached[index])(); });
    }
    // A copy, so a handler can register others while the loop runs; those are first called at the
    // next event.
    const auto handlers = rareData_->handlers;
    for (const auto& [when, handler] : handlers)
        if (when == event)
            callAndLogErrors(names[index], this, handler);
}

// In the functions below, event handlers may add or remove nodes. So the loops use copies of the lists of children.

void Node::enter()
{
    const Ref<Node> keepAlive = this;
    // Set before the event, so children that a handler adds enter at once through addChild(). The
    // loop below then skips them, because they are already running.
    running_ = true;
    sendEvent(Event::Enter);
    const std::vector<Ref<Node>> below = children_;
    // A handler may have taken this node out of the running tree or moved the child, so both are
    // checked before each child enters.
    for (const Ref<Node>& child : below)
        if (running_ && child->parent_ == this && !child->running_)
            child->enter();
}

void Node::enterFinished()
{
    sendEvent(Event::EnterFinished);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (child->running_)
            child->enterFinished();
}

void Node::exitStarted()
{
    sendEvent(Event::ExitStarted);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (child->running_)
            child->exitStarted();
}

void Node::exit()
{
    const Ref<Node> keepAlive = this;
    // Set before the event, so that children added by an exit handler do not enter.
    running_ = false;
    sendEvent(Event::Exit);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (child->running_)
            child->exit();
}

void Node::cleanup()
{
    const Ref<Node> keepAlive = this;
    sendEvent(Event::Cleanup);
    const std::vector<Ref<Node>> below = children_;
    // A child that a handler has moved to another parent is still in use and must not be cleaned
    // up.
    for (const Ref<Node>& child : below)
        if (child->parent_ == this)
            child->cleanup();
    // Comes after all handlers, so actions and timers that they start during the cleanup are
    // stopped as well.
    stopActionsAndTimers();
    if (rareData_)
        rareData_->motion = nullptr;
}

// --- children by name ---

namespace {

// Returns the layout and the path of a node, for error messages.
std::string locationOf(const Node& node)
{
    // Takes the closest layout at or above the node, since nodes inside a layout need not carry
    // its name themselves.
    for (const Node* at = &node; at; at = at->parent())
        if (!at->layout().empty())
            return at->layout() + " (" + node.path() + ")";
    return node.path();
}

} // namespace

Node& childNode(const Node& parent, std::string_view name)
{
    // Looks only at direct children. Unlike find(), it never gives null, so callers can use the
    // result without a check.
    if (Node* found = parent.find(name))
        return *found;
    throw MissingChild(base::format("%s has no child \"%s\"", locationOf(parent), name));
}

void throwWrongChildType(const Node& parent, const Node& child, const char* wanted)
{
    // `wanted` must be an encoded name from std::type_info, because className() decodes it like
    // the child's own.
    throw MissingChild(base::format(
        "%s: child \"%s\" is a %s, not a %s", locationOf(parent), child.name(), className(typeid(child).name()), className(wanted)));
}

} // namespace engine
