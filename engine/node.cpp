#include "engine/node.h"

#include "base/format.h"
#include "base/log.h"
#include "engine/canvas.h"
#include "engine/director.h"
#include "engine/node_life.h"

#include <cstdlib>
#include <cxxabi.h>

namespace engine {

namespace {

// Returns a class's name without its namespace. `encoded` is what std::type_info::name() returns.
std::string className(const char* encoded)
{
    const std::unique_ptr<char, decltype(&std::free)> decoded(abi::__cxa_demangle(encoded, nullptr, nullptr, nullptr), &std::free);
    const std::string whole = decoded ? decoded.get() : encoded;
    const std::size_t last = whole.rfind("::", whole.find('<')); // the arguments of a template have namespaces, too
    return last == std::string::npos ? whole : whole.substr(last + 2);
}

} // namespace

Node& Attachment::node() const
{
    if (!node_)
        throw std::logic_error("this attachment's node is gone");
    return *node_;
}

Node::Node() = default;

Node::~Node()
{
    for (const Ref<Node>& child : children_)
        child->parent_ = nullptr;
}

Node::Life& Node::life()
{
    if (!life_)
        life_ = std::make_unique<Life>();
    return *life_;
}

// --- name, tag and data ---

Value Node::data()
{
    Life& mine = life();
    if (mine.data.missing())
        mine.data = Value::record();
    return mine.data;
}

std::string Node::path() const
{
    const std::string own = name_.empty() ? className(typeid(*this).name()) : name_;
    return parent_ ? parent_->path() + "/" + own : own;
}

const std::string& Node::layout() const
{
    static const std::string none;
    return life_ ? life_->layout : none;
}

void Node::setLayout(std::string_view file) { life().layout = file; }

// --- the tree ---

Scene* Node::scene() const
{
    const Node* top = this;
    while (top->parent_)
        top = top->parent_;
    return dynamic_cast<Scene*>(const_cast<Node*>(top));
}

void Node::addChild(const Ref<Node>& child, double z)
{
    if (!child)
        throw std::logic_error("add: no child given");
    for (const Node* above = this; above; above = above->parent_)
        if (above == child.get())
            throw std::logic_error("add: " + child->path() + " would stand below itself");
    const Ref<Node> held = child;
    if (child->parent_)
        child->takeOut(false);
    child->parent_ = this;
    children_.push_back(child);
    drawingStale_ = true;
    child->setZ(z);
    onChildrenChanged();
    if (running_)
        child->enter();
}

void Node::takeOut(bool forGood)
{
    if (!parent_)
        return;
    Node& old = *parent_;
    const Ref<Node> held = this;
    if (running_) {
        exitStarted();
        exit();
    }
    if (forGood)
        cleanup();
    if (parent_ != &old) // an event handler has already removed or moved the node
        return;
    parent_ = nullptr;
    std::erase(old.children_, this);
    old.drawingStale_ = true;
    old.onChildrenChanged();
    if (forGood)
        director().keep(held);
}

void Node::remove() { takeOut(true); }

void Node::removeChildren()
{
    while (!children_.empty())
        Ref<Node>(children_.back())->remove();
}

void Node::removeChildren(int tag)
{
    const std::vector<Ref<Node>> all = children_;
    for (const Ref<Node>& child : all)
        if (child->tag_ == tag && child->parent_ == this)
            child->remove();
}

Ref<Node> Node::detach()
{
    Ref<Node> held = this;
    takeOut(false);
    return held;
}

void Node::moveInto(Node& parent, bool keepPlace)
{
    const Vec2 place = parent_ ? parent_->toScreen(position_) : position_;
    parent.add(Ref<Node>(this), z_);
    if (keepPlace)
        setPosition(parent.fromScreen(place));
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
    Ref<Node> copy = blank();
    copy->copyLook(*this);
    copy->copyChildren(*this);
    return copy;
}

void Node::copyChildren(const Node& from)
{
    removeChildren(); // the constructor may have added children
    for (const Ref<Node>& child : from.children_)
        add(child->clone(), child->z_);
}

void Node::copyLook(const Node& from)
{
    name_ = from.name_;
    tag_ = from.tag_;
    if (from.life_ && !from.life_->layout.empty())
        setLayout(from.life_->layout);
    if (from.life_ && from.life_->follow)
        setFollow(*from.life_->follow);
    if (from.life_ && from.life_->motion)
        setMotion(Action(from.life_->motion->plan));
    size_ = from.size_;
    setPosition(from.position_);
    anchor_ = from.anchor_;
    scale_ = from.scale_;
    shrink_ = from.shrink_;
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
    greyBelow_ = from.greyBelow_;
    dimmed_ = from.dimmed_;
}

void Node::attachThis(const Ref<Attachment>& attachment)
{
    // Keeps the node alive during the calls below. If this function is called by the node's own constructor, nobody
    // owns the node yet, so there is no reference that could be held.
    const Ref<Node> held = references() > 0 ? this : nullptr;
    attachment->node_ = this;
    life().attachments.push_back(attachment);
    attachment->onAttach();
    if (running_)
        guarded("enter", this, [&] { attachment->onEnter(); });
}

const std::vector<Ref<Attachment>>& Node::attachments() const
{
    static const std::vector<Ref<Attachment>> none;
    return life_ ? life_->attachments : none;
}

// --- position and look ---

void Node::setPosition(Vec2 position)
{
    position_ = rest_ = position;
    slid_ = {};
}

void Node::shift(Vec2 by)
{
    rest_ = rest_ + by;
    position_ = rest_ + slid_;
}

void Node::slide(Vec2 by)
{
    slid_ = slid_ + by;
    position_ = rest_ + slid_;
}

void Node::setAnchor(Vec2 anchor) { anchor_ = anchor; }
void Node::setSize(Size size) { size_ = size; }
void Node::setScale(double x, double y) { scale_ = {x, y}; }
void Node::setRotation(double degrees) { rotation_ = degrees; }
void Node::setSkew(double x, double y) { skew_ = {x, y}; }

void Node::setZ(double z)
{
    z_ = static_cast<int>(std::floor(std::clamp(z, -2e9, 2e9)));
    if (parent_)
        parent_->drawingStale_ = true;
}

bool Node::shown() const
{
    for (const Node* at = this; at; at = at->parent_)
        if (!at->visible_)
            return false;
    return true;
}

const std::vector<Node*>& Node::drawingOrder() const
{
    if (drawingStale_) {
        drawing_.clear();
        for (const Ref<Node>& child : children_)
            drawing_.push_back(child.get());
        std::stable_sort(drawing_.begin(), drawing_.end(), [](const Node* a, const Node* b) { return a->z_ < b->z_; });
        drawingStale_ = false;
    }
    return drawing_;
}

void Node::setFollow(const Follow& follow) { life().follow = std::make_unique<Follow>(follow); }

Follow Node::follow() const { return life_ && life_->follow ? *life_->follow : Follow{}; }

void Node::relayout()
{
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below) {
        if (const Follow* rule = child->life_ ? child->life_->follow.get() : nullptr) {
            const Size before = child->askedSize();
            Size size = before;
            if (rule->width.part != 0)
                size.width = rule->width.of(size_.width);
            if (rule->height.part != 0)
                size.height = rule->height.of(size_.height);
            if (!(size == before))
                child->setSize(size);
            const Vec2 place = rule->placeIn(size_);
            if (rule->x.part != 0 || rule->hangs)
                child->setX(place.x);
            if (rule->y.part != 0 || rule->hangs)
                child->setY(place.y);
            child->setShrink(rule->shrinkIn(size_));
        }
        child->relayout();
    }
}

// --- coordinates ---

Transform Node::transform() const
{
    const Vec2 scale = scale_ * shrink_;
    Transform t{scale.x, 0, 0, scale.y, position_.x, position_.y};
    const double turnX = rotation_ + skew_.y, turnY = rotation_ + skew_.x;
    if (turnX != 0) {
        const double angle = radians(-turnX);
        t.a = std::cos(angle) * scale.x;
        t.b = std::sin(angle) * scale.x;
    }
    if (turnY != 0) {
        const double angle = radians(-turnY);
        t.c = -std::sin(angle) * scale.y;
        t.d = std::cos(angle) * scale.y;
    }
    const Vec2 origin{anchor_.x * size_.width, anchor_.y * size_.height};
    t.tx -= t.a * origin.x + t.c * origin.y;
    t.ty -= t.b * origin.x + t.d * origin.y;
    if (squeeze_ == 1)
        return t;
    const double rest = (1 - squeeze_) / 2;
    return t * Transform{squeeze_, 0, 0, squeeze_, size_.width * rest, size_.height * rest};
}

Transform Node::screenTransform() const
{
    Transform all = transform();
    for (const Node* above = parent_; above; above = above->parent_)
        all = above->transform() * all;
    return all;
}

Rect Node::box() const
{
    const Transform t = transform();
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
bool passes(const Clip& cut, Vec2 point)
{
    if (!cut.stencil)
        return cut.box.contains(point);
    bool painted = false, rough = false;
    const auto look = [&](const auto& self, const Node& node, Vec2 outer) -> void {
        if (!node.visible())
            return;
        const Vec2 inner = node.transform().inverse()(outer);
        if (node.shapeHas(inner)) {
            painted = true;
            rough |= node.shapeIsRough();
        }
        for (const Ref<Node>& child : node.children())
            self(self, *child, inner);
    };
    look(look, *cut.stencil, point);
    return cut.inverted ? !painted || rough : painted;
}

} // namespace

bool Node::reachable(Vec2 screenPoint) const
{
    for (const Node* at = this; at; at = at->parent_) {
        if (!at->visible_)
            return false;
        const Clip* cut = at->clip();
        const bool applies = cut && (at == this ? cut->self : cut->children);
        if (applies && !passes(*cut, at->fromScreen(screenPoint)))
            return false;
    }
    return true;
}

// --- time ---

namespace {

std::shared_ptr<Performance> begun(const Action& action, int tag = 0)
{
    if (!action.plan())
        return nullptr;
    auto performance = std::make_shared<Performance>();
    performance->plan = action.plan();
    performance->run = action.plan()->begin();
    performance->tag = tag;
    performance->born = director().steps();
    return performance;
}

} // namespace

void Node::run(const Action& action, int tag)
{
    if (auto performance = begun(action, tag))
        life().actions.push_back(std::move(performance));
}

void Node::setMotion(const Action& motion) { life().motion = begun(motion); }

void Node::stopActions()
{
    if (!life_)
        return;
    for (const auto& action : life_->actions)
        action->over = true;
    life_->actions.clear();
}

void Node::stopActions(int tag)
{
    if (!life_)
        return;
    std::erase_if(life_->actions, [tag](const auto& action) {
        action->over |= action->tag == tag;
        return action->over;
    });
}

void Node::stopActionsAndDelays()
{
    stopActions();
    if (!life_)
        return;
    for (const auto& delay : life_->delays)
        delay->over = true;
    life_->delays.clear();
}

bool Node::acting() const
{
    return life_ && std::any_of(life_->actions.begin(), life_->actions.end(), [](const auto& one) { return !one->over; });
}

bool Node::acting(int tag) const
{
    return life_ && std::any_of(life_->actions.begin(), life_->actions.end(),
               [tag](const auto& one) { return !one->over && one->tag == tag; });
}

bool Node::Life::isDue(std::uint64_t born) { return born < director().steps(); }

void Node::Life::moveActions(Node& node, double dt)
{
    auto walked = actions; // a copy, because callbacks may add and remove actions
    if (motion)
        walked.push_back(motion);
    for (const auto& action : walked) {
        if (action->over || !isDue(action->born) || node.paused())
            continue;
        guarded("action", &node, [&] {
            // Ends an action that throws an exception, because it would otherwise throw again in every step.
            struct EndOnThrow {
                Performance& action;
                bool good = false;
                ~EndOnThrow() { action.over |= !good; }
            } end{*action};
            action->over |= action->run->advance(node, dt, action->over) >= 0;
            end.good = true;
        });
    }
    std::erase_if(actions, [](const auto& action) { return action->over; });
    if (motion && motion->over)
        motion = nullptr;
}

Node::Timer Node::after(double seconds, std::function<void()> function)
{
    const Timer timer = every(seconds, std::move(function));
    life().delays.back()->again = false;
    return timer;
}

Node::Timer Node::every(double seconds, std::function<void()> function)
{
    auto delay = std::make_shared<Life::Delay>();
    Life& mine = life();
    delay->id = ++mine.lastTimer;
    delay->interval = seconds;
    delay->again = true;
    delay->born = director().steps();
    delay->function = std::move(function);
    mine.delays.push_back(delay);
    return delay->id;
}

void Node::cancel(Timer timer)
{
    if (life_)
        std::erase_if(life_->delays, [timer](const auto& delay) {
            delay->over |= delay->id == timer;
            return delay->over;
        });
}

void Node::Life::moveDelays(const Node& node, double dt)
{
    const auto walked = delays;
    for (const auto& delay : walked) {
        if (delay->over || !isDue(delay->born) || node.paused())
            continue;
        delay->waited += dt;
        if (delay->waited + 1e-9 < delay->interval)
            continue;
        // A timer is called at most once in a step. Time that is left over counts for the next interval.
        delay->waited = std::clamp(delay->waited - delay->interval, 0.0, std::max(0.0, delay->interval));
        delay->over = !delay->again;
        guarded("delay", &node, delay->function);
    }
    std::erase_if(delays, [](const auto& delay) { return delay->over; });
}

void Node::setUpdating(bool updating) { updating_ = updating; }

// --- events ---

void Node::on(Event event, std::function<void()> handler) { life().handlers.emplace_back(event, std::move(handler)); }

std::shared_ptr<TouchListener> Node::listen(TouchListener listener)
{
    listener.made = static_cast<std::int64_t>(director().steps());
    return life().listeners.emplace_back(std::make_shared<TouchListener>(std::move(listener)));
}

void Node::onKey(std::function<void(Key, bool)> handler) { life().keys.push_back(std::move(handler)); }

void Node::tell(Event event)
{
    using Handler = void (Node::*)();
    using AttachmentHandler = void (Attachment::*)();
    static constexpr Handler own[]
        = {&Node::onEnter, &Node::onEnterFinished, &Node::onExitStarted, &Node::onExit, &Node::onCleanup};
    static constexpr AttachmentHandler attached[]
        = {&Attachment::onEnter, nullptr, nullptr, &Attachment::onExit, &Attachment::onCleanup};
    static constexpr const char* names[] = {"enter", "enter finished", "exit started", "exit", "cleanup"};
    const auto at = static_cast<std::size_t>(event);

    guarded(names[at], this, [&] { (this->*own[at])(); });
    if (!life_)
        return;
    if (attached[at]) {
        const auto carried = life_->attachments;
        for (const Ref<Attachment>& one : carried)
            guarded(names[at], this, [&] { ((*one).*attached[at])(); });
    }
    const auto handlers = life_->handlers;
    for (const auto& [when, handler] : handlers)
        if (when == event)
            guarded(names[at], this, handler);
}

// In the functions below, event handlers may add or remove nodes. So the loops go over copies of the lists of children.

void Node::enter()
{
    const Ref<Node> held = this;
    running_ = true;
    tell(Event::Enter);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (running_ && child->parent_ == this && !child->running_)
            child->enter();
}

void Node::enterFinished()
{
    tell(Event::EnterFinished);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (child->running_)
            child->enterFinished();
}

void Node::exitStarted()
{
    tell(Event::ExitStarted);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (child->running_)
            child->exitStarted();
}

void Node::exit()
{
    const Ref<Node> held = this;
    running_ = false;
    tell(Event::Exit);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (child->running_)
            child->exit();
}

void Node::cleanup()
{
    const Ref<Node> held = this;
    tell(Event::Cleanup);
    const std::vector<Ref<Node>> below = children_;
    for (const Ref<Node>& child : below)
        if (child->parent_ == this)
            child->cleanup();
    stopActionsAndDelays();
    if (life_)
        life_->motion = nullptr;
}

// --- children by name ---

namespace {

std::string origin(const Node& node)
{
    for (const Node* at = &node; at; at = at->parent())
        if (!at->layout().empty())
            return at->layout() + " (" + node.path() + ")";
    return node.path();
}

} // namespace

Node& childNode(const Node& parent, std::string_view name)
{
    if (Node* found = parent.find(name))
        return *found;
    throw MissingChild(base::format("%s has no child \"%s\"", origin(parent), name));
}

void childOfOtherKind(const Node& parent, const Node& child, const char* wanted)
{
    throw MissingChild(base::format(
        "%s: child \"%s\" is a %s, not a %s", origin(parent), child.name(), className(typeid(child).name()), className(wanted)));
}

} // namespace engine
