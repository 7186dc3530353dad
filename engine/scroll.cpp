#include "engine/scroll.h"

#include "base/log.h"
#include "engine/director.h"

#include <algorithm>

namespace engine {

namespace {

constexpr double dragStart = 10;  // in points; if the finger has moved less, the touch is a tap
constexpr double friction = 2;    // a fling's speed is multiplied by exp(-friction) in each second
constexpr double slowest = 20;    // in points per second; a slower fling ends
constexpr double fastest = 4000;
constexpr double catching = 200;  // in points per second; a touch that stops a faster fling is not a tap
constexpr double wheelSpeed = 250; // in points per second, for each notch of the mouse wheel
constexpr double bounceTime = 0.3;
constexpr double turning = 0.25;   // seconds for the animation to the next page
constexpr double outside = 0.4;   // beyond its edge, the content follows only this share of the finger's movement

} // namespace

// --- free views ---

// The node that contains the view's content. It notifies the view when the content changes, because code can also
// remove items without calling the view.
class ScrollView::Inner : public Node {
public:
    explicit Inner(ScrollView* view) : view_(view) { setName("#inner"); }
    void leave() { view_ = nullptr; }

protected:
    void onChildrenChanged() override
    {
        if (view_)
            view_->contentChanged();
    }

private:
    ScrollView* view_;
};

ScrollView::ScrollView(Size size, Direction direction) : inner_(make<Inner>(this))
{
    setDirection(direction);
    setTouchable(true);
    Node::addChild(inner_, 0);
    setClipping(true);
    setSize(size);
    setUpdating(true);
    listen({.began = [this](const Touch& touch) { return begin(touch); },
        .moved = [this](const Touch& touch) { move(touch); },
        .ended = [this](const Touch&) { end(); },
        .cancelled = [this](const Touch&) { end(); },
        .watchesChildren = true});
}

ScrollView::~ScrollView() { static_cast<Inner&>(*inner_).leave(); }

void ScrollView::setDirection(Direction direction)
{
    direction_ = direction;
    if (direction == Direction::Horizontal || direction == Direction::Vertical)
        across_ = direction == Direction::Horizontal;
}

void ScrollView::addChild(const Ref<Node>& child, double z) { inner_->add(child, z); }

Node* ScrollView::find(std::string_view name) const
{
    Node* found = inner_->find(name);
    return found ? found : Node::find(name);
}

void ScrollView::setSize(Size size)
{
    const Vec2 over = beyond();
    inner_->shift({0, size.height - height()}); // keeps the upper edge of the content in place
    told_.y += size.height - height();
    Node::setSize(size);
    fit(wanted_, {}, over);
}

void ScrollView::setInnerSize(Size size) { fit(size, {}); }

Vec2 ScrollView::beyond() const { return moving() ? inner_->position() - kept(inner_->position()) : Vec2{}; }

std::optional<Vec2> ScrollView::focus() const
{
    if (!dragging_ && !flying_)
        return {};
    return (dragging_ ? finger_ : Vec2{width() / 2, height() / 2}) - inner_->position();
}

void ScrollView::fit(Size size, Vec2 moved, Vec2 over)
{
    wanted_ = size;
    const Vec2 from = inner_->position();
    const Size before = inner_->size();
    const bool wasEmpty = before.height <= 0;
    size = {std::max(size.width, width()), std::max(size.height, height())};
    inner_->setSize(size);
    // The content's top stays in place. Positions are measured from the bottom, so a change of the height also changes
    // the position.
    const Vec2 place = wasEmpty ? Vec2{0, height() - size.height} : from + Vec2{0, before.height - size.height} + moved;
    inner_->setPosition(kept(place - over) + over);
    told_ = told_ + (inner_->position() - from); // avoids a Scrolling event, because the player has not scrolled
}

ScrollView::Range ScrollView::range() const
{
    return {{std::min(0.0, width() - inner_->width()), std::min(0.0, height() - inner_->height())}, {0, 0}};
}

Vec2 ScrollView::kept(Vec2 place) const
{
    const auto [low, high] = range();
    return {std::clamp(place.x, low.x, high.x), std::clamp(place.y, low.y, high.y)};
}

void ScrollView::tell(Event event)
{
    const Ref<Node> held = this;
    if (const auto handler = scrolled_)
        guarded("scrolling", this, [&] { handler(event); });
}

bool ScrollView::begin(const Touch& touch)
{
    if (held_ || !enabled() || !hit(touch.position))
        return false;
    touched_ = true;
    edges_ = 0;
    caught_ = false;
    if (direction_ != Direction::None) { // if the player can't scroll the view, a touch doesn't stop its movement either
        interrupted_ = moving();
        caught_ = flying_ && velocity_.length() > catching;
        stop();
        velocity_ = dragged_ = {};
    }
    if (caught_)
        director().takeTouch(*this);
    return true;
}

void ScrollView::move(const Touch& touch)
{
    if (!touched_ || direction_ == Direction::None)
        return;
    const Vec2 way = fromScreen(touch.position) - fromScreen(dragging_ ? touch.previous : touch.start);
    if (!dragging_) {
        const bool across = std::abs(way.x) > std::abs(way.y);
        if (way.length() < dragStart || (direction_ == Direction::Vertical && across) || (direction_ == Direction::Horizontal && !across))
            return;
        dragging_ = true;
        finger_ = fromScreen(touch.position);
        director().takeTouch(*this);
        return; // the drag starts at the finger's current position, because the content would otherwise jump
    }
    Vec2 step{direction_ == Direction::Vertical ? 0 : way.x, direction_ == Direction::Horizontal ? 0 : way.y};
    const Vec2 place = inner_->position(), over = place + step - kept(place + step);
    if (over.x != 0)
        step.x *= outside;
    if (over.y != 0)
        step.y *= outside;
    inner_->shift(step);
    dragged_ = dragged_ + step;
    finger_ = fromScreen(touch.position);
}

// Computes the speed for a fling. The last steps count most, so that there is no fling if the finger has stopped before
// it is lifted.
void ScrollView::measure(double dt)
{
    velocity_ = velocity_ * 0.4 + dragged_ * (0.6 / dt);
    dragged_ = {};
}

void ScrollView::end()
{
    touched_ = false;
    const bool interrupted = std::exchange(interrupted_, false), dragged = std::exchange(dragging_, false);
    // `dragged_` is the movement since the last step. A short flick may be over before measure() is next called by a
    // step.
    if (!(dragged_ == Vec2{}))
        measure(stepTime);
    if (dragged || interrupted) // a tap may have stopped a movement, which must now be completed
        released(dragged ? velocity_ : Vec2{});
}

void ScrollView::released(Vec2 velocity)
{
    velocity_ = {std::clamp(velocity.x, -fastest, fastest), std::clamp(velocity.y, -fastest, fastest)};
    flying_ = velocity_.length() > slowest;
    if (!flying_)
        settle(bounceTime);
}

void ScrollView::settle(double seconds)
{
    flying_ = false;
    const Vec2 place = inner_->position(), rest = kept(place);
    if (rest == place)
        return;
    const auto arrived = [this] {
        tell(Event::Bounced);
        if (!touched_ && !flying_ && !inner_->acting(guiding))
            settle(bounceTime); // corrects the position if the content has changed during the bounce
    };
    inner_->run(sequence({moveTo(seconds, rest).ease(sineOut), arrived}), settling);
}

void ScrollView::stop()
{
    flying_ = false;
    inner_->stopActions(settling);
    inner_->stopActions(guiding);
}

// Each notch of the mouse wheel starts a small fling, so that the view scrolls as smoothly as with a finger.
bool ScrollView::turnWheel(double notches)
{
    const Vec2 way = across_ ? Vec2{notches, 0} : Vec2{0, -notches};
    const Vec2 place = inner_->position();
    if (held_ || direction_ == Direction::None || touched_ || (kept(place + way) - place).length() < 0.01)
        return false;
    const Vec2 before = flying_ ? velocity_ : Vec2{};
    stop();
    velocity_ = before + way * wheelSpeed;
    flying_ = true;
    return true;
}

void ScrollView::update(double dt)
{
    const Vec2 before = std::exchange(told_, inner_->position());
    if (dragging_) {
        if (dt > 0)
            measure(dt);
    } else if (flying_) {
        const Vec2 place = inner_->position();
        const bool beyond = !(kept(place) == place);
        velocity_ = velocity_ * std::exp(-(beyond ? friction * 6 : friction) * dt);
        inner_->shift(velocity_ * dt);
        if (velocity_.length() < (beyond ? 200 : slowest))
            settle(bounceTime);
        told_ = inner_->position();
    }
    if (!(before == told_)) {
        tell(Event::Scrolling);
        tellEdges(before);
    }
}

void ScrollView::tellEdges(Vec2 before)
{
    if (!dragging_ && !flying_ && !inner_->acting(settling))
        return;
    const auto [low, high] = range();
    const Vec2 now = told_;
    // `inwardsBefore` and `inwards` are the content's distances from the edge in the last step and now. Below 0, the
    // content was pulled beyond the edge.
    const auto look = [this](Event edge, double inwardsBefore, double inwards, bool scrolls) {
        const unsigned bit = 1u << static_cast<unsigned>(edge);
        const bool reached = scrolls && inwardsBefore > 0.5 && inwards <= 0.5;
        const bool pulled = dragging_ && inwards < -0.5 && !(edges_ & bit);
        if (!reached && !pulled)
            return;
        edges_ |= bit;
        tell(edge);
    };
    const bool scrollsX = low.x < high.x, scrollsY = low.y < high.y;
    look(Event::Top, before.y - low.y, now.y - low.y, scrollsY);
    look(Event::Bottom, high.y - before.y, high.y - now.y, scrollsY);
    look(Event::Left, high.x - before.x, high.x - now.x, scrollsX);
    look(Event::Right, before.x - low.x, now.x - low.x, scrollsX);
}

void ScrollView::scrollTo(double percentX, double percentY, double seconds)
{
    stop();
    arrange();
    const auto [low, high] = range();
    const double x = std::clamp(percentX, 0.0, 100.0) / 100, y = std::clamp(percentY, 0.0, 100.0) / 100;
    const Vec2 place{high.x + (low.x - high.x) * x, low.y + (high.y - low.y) * y};
    if (seconds > 0) {
        const auto arrived = [this] {
            if (!touched_)
                settle(bounceTime); // corrects the position if the content has changed meanwhile
        };
        inner_->run(sequence({moveTo(seconds, place).ease(sineOut), arrived}), guiding);
        return;
    }
    inner_->setPosition(place);
    told_ = place;
}

void ScrollView::copyLook(const Node& from)
{
    const auto& other = static_cast<const ScrollView&>(from);
    Panel::copyLook(from);
    direction_ = other.direction_;
    across_ = other.across_;
    wanted_ = other.wanted_;
    inner_->setSize(other.inner_->size());
    inner_->setPosition(other.inner_->position());
}

void ScrollView::copyChildren(const Node& from)
{
    for (const Ref<Node>& child : static_cast<const ScrollView&>(from).inner_->children())
        addChild(child->clone(), child->z());
}

// --- lists ---

ListView::ListView(Size size, Direction direction) : ScrollView(size, direction) {}

void ListView::addChild(const Ref<Node>& child, double) { push(child); }

void ListView::insert(const Ref<Node>& item, std::size_t place)
{
    inner().add(item); // if the item is already in this list, add() removes it from its old position
    order_.insert(order_.begin() + static_cast<std::ptrdiff_t>(std::min(place, order_.size())), item);
    placeItems();
}

void ListView::contentChanged()
{
    std::erase_if(order_, [this](const Ref<Node>& item) { return item->parent() != &inner(); });
}

Node& ListView::pushModel() { return insertModel(order_.size()); }

Node& ListView::insertModel(std::size_t place)
{
    if (!model_)
        throw std::logic_error(path() + ": no model item is set");
    const Ref<Node> copy = model_->clone();
    copy->setVisible(true);
    insert(copy, place);
    return *copy;
}

void ListView::removeItem(std::size_t place)
{
    if (Node* gone = item(place))
        gone->remove();
    placeItems();
}

std::vector<Node*> ListView::items() const
{
    std::vector<Node*> all;
    for (const Ref<Node>& item : order_)
        all.push_back(item.get());
    return all;
}

Node* ListView::item(std::size_t place) const
{
    return place < order_.size() ? order_[place].get() : nullptr;
}

int ListView::indexOf(const Node& item) const
{
    const auto found = std::find(order_.begin(), order_.end(), &item);
    return found == order_.end() ? -1 : static_cast<int>(found - order_.begin());
}

void ListView::setMargin(double margin)
{
    margin_ = margin;
    placeItems();
}

void ListView::placeItems()
{
    if (fill_)
        return placeRows();
    // One item must stay in place on the screen if something before it changes: the item under the finger, or during a
    // fling the one in the middle of the view.
    const auto present = [this](const Node* item) {
        return std::any_of(order_.begin(), order_.end(), [item](const Ref<Node>& one) { return one.get() == item && one->visible(); });
    };
    const auto focused = focus();
    const double line = !focused ? 0 : across() ? focused->x : inner().height() - focused->y;
    const auto held = !focused ? placed_.end()
                               : std::find_if(placed_.begin(), placed_.end(), [&](const Placed& one) { return one.to > line && present(one.item); });
    const Placed before = held == placed_.end() ? Placed{} : *held;
    placed_.clear();
    double length = 0, moved = 0;
    for (const Ref<Node>& item : order_) {
        if (!item->visible())
            continue;
        if (item.get() == before.item)
            moved = length - before.from;
        const double end = length + (across() ? item->width() * std::abs(item->scaleX()) : item->height() * std::abs(item->scaleY()));
        placed_.push_back({item.get(), length, end});
        length = end + margin_;
    }
    length = std::max(0.0, length - margin_);
    const Size wanted = across() ? Size{length, height()} : Size{width(), length};
    const Size full{std::max(wanted.width, width()), std::max(wanted.height, height())};
    if (!(full == inner().size()) || moved != 0)
        fit(wanted, across() ? Vec2{-moved, 0} : Vec2{0, moved});
    double at = 0;
    for (const Ref<Node>& item : order_) {
        if (!item->visible())
            continue;
        const Vec2 anchor = item->anchor();
        const double wide = item->width() * std::abs(item->scaleX()), high = item->height() * std::abs(item->scaleY());
        const Vec2 place = across() ? Vec2{at + anchor.x * wide, anchor.y * high}
                                  : Vec2{anchor.x * wide, full.height - at - (1 - anchor.y) * high};
        if (!(item->position() == place))
            item->setPosition(place);
        at += (across() ? wide : high) + margin_;
    }
}

void ListView::update(double dt)
{
    placeItems(); // in every step, because the size of items may have changed
    ScrollView::update(dt);
    if (fill_)
        placeRows(); // fills rows if other entries are visible now
}

// --- long lists ---

void ListView::showEntries(std::size_t entries, std::function<void(Node&, std::size_t)> fill)
{
    entries_ = entries;
    fill_ = std::move(fill);
    refill();
}

void ListView::refill()
{
    rows_.clear();
    placeItems();
}

double ListView::step() const
{
    const Node* row = item(0);
    return !row ? 0 : (across() ? row->width() * std::abs(row->scaleX()) : row->height() * std::abs(row->scaleY())) + margin_;
}

std::size_t ListView::firstEntry() const
{
    const std::size_t rows = order_.size();
    if (rows == 0 || entries_ <= rows || step() <= 0)
        return 0;
    const double scrolled = across() ? -inner().x() : inner().y() - (height() - inner().height());
    // If there are enough rows, one row is kept ready before the first visible one.
    const double first = std::floor(scrolled / step()) - (static_cast<double>(rows - 1) * step() > (across() ? width() : height()) + step() ? 1 : 0);
    return static_cast<std::size_t>(std::clamp(first, 0.0, static_cast<double>(entries_ - rows)));
}

Node* ListView::rowOf(std::size_t entry) const
{
    const std::size_t rows = order_.size(), first = firstEntry();
    return entry < entries_ && entry >= first && entry < first + rows ? order_[entry % rows].get() : nullptr;
}

void ListView::jumpToEntry(std::size_t entry)
{
    placeItems();
    const double range = across() ? inner().width() - width() : inner().height() - height();
    const double percent = range > 0 ? std::min(100.0, static_cast<double>(entry) * step() / range * 100) : 0;
    across() ? jumpTo(percent, 0) : jumpTo(0, percent);
    placeItems();
}

void ListView::placeRows()
{
    const std::size_t rows = order_.size();
    if (rows == 0)
        return;
    const double length = std::max(0.0, static_cast<double>(entries_) * step() - margin_);
    const Size full = across() ? Size{std::max(width(), length), height()} : Size{width(), std::max(height(), length)};
    if (!(full == inner().size()))
        setInnerSize(full);
    if (const double seen = across() ? width() : height(); entries_ > rows && static_cast<double>(rows) * step() < seen + step() - margin_)
        base::logWarningOnce("%s: %d rows are too few for a list of this size, some entries never show", path(), rows);
    rows_.resize(rows);
    const std::size_t first = firstEntry();
    for (std::size_t entry = first; entry < first + rows; ++entry) {
        const Ref<Node> row = order_[entry % rows];
        Row& known = rows_[entry % rows];
        if (entry >= entries_) {
            row->setVisible(false);
            known = {};
            continue;
        }
        const Vec2 anchor = row->anchor();
        const double wide = row->width() * std::abs(row->scaleX()), high = row->height() * std::abs(row->scaleY()), at = static_cast<double>(entry) * step();
        const Vec2 place = across() ? Vec2{at + anchor.x * wide, anchor.y * high} : Vec2{anchor.x * wide, full.height - at - (1 - anchor.y) * high};
        const bool filled = known.entry == entry;
        // If the row still shows the same entry at the same place, it is not moved, because an action may be moving it.
        if (!filled || !(known.place == place))
            row->setPosition(place);
        known = {entry, place};
        if (filled)
            continue;
        row->setVisible(true);
        const auto fill = fill_;
        fill(*row, entry);
        if (rows_.size() != rows) // stops if `fill` has added or removed rows
            return;
    }
}

void ListView::onSelect(std::function<void(std::size_t)> handler)
{
    if (!selected_)
        listen({.began = [this](const Touch& touch) { return enabled() && hit(touch.position); },
            .ended = [this](const Touch& touch) { select(touch); },
            .watchesChildren = true});
    selected_ = std::move(handler);
}

void ListView::select(const Touch& touch)
{
    if (dragging() || caught() || (touch.position - touch.start).length() >= dragStart)
        return;
    for (std::size_t at = 0; at < order_.size(); ++at) {
        const Node& item = *order_[at];
        if (item.visible() && Rect{0, 0, item.width(), item.height()}.contains(item.fromScreen(touch.position))) {
            if (const auto handler = selected_)
                handler(fill_ && at < rows_.size() ? rows_[at].entry : at);
            return;
        }
    }
}

void ListView::copyLook(const Node& from)
{
    const auto& other = static_cast<const ListView&>(from);
    ScrollView::copyLook(from);
    margin_ = other.margin_;
    model_ = other.model_;
}

void ListView::copyChildren(const Node& from)
{
    for (const Node* item : static_cast<const ListView&>(from).items())
        push(item->clone());
}

// --- pages ---

PageView::PageView(Size size) : ScrollView(size, Direction::Horizontal) {}

// Places the pages side by side, and keeps the visible page in its place on the screen.
void PageView::place()
{
    for (std::size_t at = 0; at < pages_.size(); ++at) {
        Node& page = *pages_[at];
        page.setPosition(static_cast<double>(at) * width() + page.anchor().x * page.width(), page.anchor().y * page.height());
    }
    inner().setSize({std::max(width(), width() * static_cast<double>(pages_.size())), height()});
    if (inner().acting(guiding)) // continues a page turn that was running, because its target has moved
        showPage(current_, turning);
}

void PageView::insert(const Ref<Node>& page, std::size_t at)
{
    inner().add(page); // if the page is already in this view, add() removes it from its old position
    at = std::min(at, pages_.size());
    const bool first = pages_.empty();
    pages_.insert(pages_.begin() + static_cast<std::ptrdiff_t>(at), page);
    if (!first && at <= told_)
        ++told_;
    if (!first && at <= current_) {
        ++current_;
        inner().shift({-width(), 0});
    }
    place();
}

void PageView::contentChanged()
{
    for (std::size_t at = pages_.size(); at-- > 0;) {
        if (pages_[at]->parent() == &inner())
            continue;
        pages_.erase(pages_.begin() + static_cast<std::ptrdiff_t>(at));
        const auto movesUp = [&](std::size_t page) { return page > 0 && (at < page || page == pages_.size()); };
        told_ -= movesUp(told_);
        if (movesUp(current_)) {
            --current_;
            inner().shift({width(), 0});
        }
        place();
    }
}

void PageView::setSize(Size size)
{
    if (size == this->size())
        return;
    stop();
    ScrollView::setSize(size);
    place();
    inner().setPosition(-static_cast<double>(current_) * width(), 0);
}

void PageView::showPage(std::size_t page, double seconds)
{
    if (pages_.empty())
        return;
    stop();
    current_ = std::min(page, pages_.size() - 1);
    const Vec2 target{-static_cast<double>(current_) * width(), 0};
    if (seconds <= 0) {
        inner().setPosition(target);
        return arrived();
    }
    inner().run(sequence({moveTo(seconds, target).ease(sineOut), [this] { arrived(); }}), guiding);
}

void PageView::arrived()
{
    if (std::exchange(told_, current_) == current_)
        return;
    const Ref<Node> held = this;
    if (const auto handler = turned_)
        guarded("page turn", this, [&] { handler(); });
}

void PageView::released(Vec2 velocity)
{
    // A fast swipe turns to the next page in the direction of the swipe, also from between two pages. A slow swipe
    // turns the page only if enough of the next page is already visible.
    const double at = -inner().x() / std::max(1.0, width()), beside = at - static_cast<double>(current_);
    double next = static_cast<double>(current_);
    if (std::abs(velocity.x) > 400)
        next = velocity.x < 0 ? std::floor(at) + 1 : std::ceil(at) - 1;
    else if (std::abs(beside) > 0.3)
        next += beside > 0 ? 1 : -1;
    showPage(static_cast<std::size_t>(std::max(0.0, next)), turning);
}

void PageView::copyChildren(const Node& from)
{
    const auto& other = static_cast<const PageView&>(from);
    for (const Ref<Node>& page : other.pages_)
        push(page->clone());
    showPage(other.current_, 0);
}

} // namespace engine
