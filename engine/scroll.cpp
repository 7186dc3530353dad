#include "engine/scroll.h"

#include "base/log.h"
#include "engine/director.h"
#include "engine/tapguard.h"

#include <algorithm>

namespace engine {

namespace {

// Lengths in points, speeds in points per second. A fling is the movement that continues after the finger was lifted.
constexpr double minDragDistance = 10; // if the finger has moved less, the touch is a tap
constexpr double friction = 2;         // a fling's speed is multiplied by exp(-friction) in each second
constexpr double minFlingSpeed = 20;   // a slower fling ends
constexpr double maxFlingSpeed = 4000;
constexpr double maxTapSpeed = 200;      // a touch that stops a faster fling is not a tap
constexpr double wheelSpeed = 250;       // for each notch of the mouse wheel
constexpr double bounceSeconds = 0.3;    // for the movement back after the content was beyond an edge
constexpr double pageTurnSeconds = 0.25; // for the movement to the next page
constexpr double overscrollShare = 0.4;  // beyond an edge, the content moves by this share of the finger's movement

} // namespace

// --- ScrollView ---

// The node that contains the view's content. It notifies the view when the content changes, because code can also
// remove items without calling the view.
class ScrollView::Inner : public Node {
public:
    explicit Inner(ScrollView* view) : view_(view) { setName("#inner"); }
    void forgetView() { view_ = nullptr; }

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
    listen({.began = [this](const Touch& touch) { return beginTouch(touch); },
        .moved = [this](const Touch& touch) { moveTouch(touch); },
        .ended = [this](const Touch&) { endTouch(); },
        .cancelled = [this](const Touch&) { endTouch(); },
        .watchesChildren = true});
}

ScrollView::~ScrollView() { static_cast<Inner&>(*inner_).forgetView(); }

void ScrollView::setDirection(Direction direction)
{
    direction_ = direction;
    if (direction == Direction::Horizontal || direction == Direction::Vertical)
        isHorizontal_ = direction == Direction::Horizontal;
}

void ScrollView::addChild(const Ref<Node>& child, double z) { inner_->add(child, z); }

Node* ScrollView::find(std::string_view name) const
{
    Node* found = inner_->find(name);
    return found ? found : Node::find(name);
}

void ScrollView::setSize(Size size)
{
    const Vec2 oldOverscroll = overscroll();
    inner_->shift({0, size.height - height()}); // keeps the upper edge of the content in place
    lastReported_.y += size.height - height();
    Node::setSize(size);
    resizeContent(contentSize_, {}, oldOverscroll);
}

void ScrollView::setInnerSize(Size size) { resizeContent(size, {}); }

Vec2 ScrollView::overscroll() const { return moving() ? inner_->position() - clampedToRange(inner_->position()) : Vec2{}; }

std::optional<Vec2> ScrollView::fixedPoint() const
{
    if (!dragging_ && !isFlinging_)
        return {};
    return (dragging_ ? fingerPosition_ : Vec2{width() / 2, height() / 2}) - inner_->position();
}

void ScrollView::resizeContent(Size size, Vec2 moved, Vec2 overscroll)
{
    contentSize_ = size;
    const Vec2 from = inner_->position();
    const Size before = inner_->size();
    const bool wasEmpty = before.height <= 0;
    size = {std::max(size.width, width()), std::max(size.height, height())};
    inner_->setSize(size);
    // The content's top stays in place. Positions are measured from the bottom, so a change of the height also changes
    // the position.
    const Vec2 position = wasEmpty ? Vec2{0, height() - size.height}
                                   : from + Vec2{0, before.height - size.height} + moved;
    inner_->setPosition(clampedToRange(position - overscroll) + overscroll);
    // update() compares the position with `lastReported_`, and sends a Scrolling event if they differ. This change must
    // not send one, because neither the player nor code has scrolled.
    lastReported_ = lastReported_ + (inner_->position() - from);
}

ScrollView::Range ScrollView::range() const
{
    return {{std::min(0.0, width() - inner_->width()), std::min(0.0, height() - inner_->height())}, {0, 0}};
}

Vec2 ScrollView::clampedToRange(Vec2 position) const
{
    const auto [low, high] = range();
    return {std::clamp(position.x, low.x, high.x), std::clamp(position.y, low.y, high.y)};
}

void ScrollView::sendEvent(Event event)
{
    const Ref<Node> keepAlive = this;
    if (const auto handler = scrollHandler_)
        callAndLogErrors("scroll handler", this, [&] { handler(event); });
}

bool ScrollView::beginTouch(const Touch& touch)
{
    if (scrollingLocked_ || !enabled() || !hitTest(touch.position))
        return false;
    touched_ = true;
    reportedEdges_ = 0;
    stoppedFling_ = false;
    // A touch stops the view's movement, unless only code can scroll this view.
    if (direction_ != Direction::None) {
        interrupted_ = moving();
        stoppedFling_ = isFlinging_ && velocity_.length() > maxTapSpeed;
        stop();
        velocity_ = dragDistance_ = {};
    }
    if (stoppedFling_)
        director().claimTouch(*this);
    return true;
}

void ScrollView::moveTouch(const Touch& touch)
{
    if (!touched_ || direction_ == Direction::None)
        return;
    const Vec2 distance = fromScreen(touch.position) - fromScreen(dragging_ ? touch.previous : touch.start);
    if (!dragging_) {
        const bool horizontal = std::abs(distance.x) > std::abs(distance.y);
        if (distance.length() < minDragDistance || (direction_ == Direction::Vertical && horizontal)
            || (direction_ == Direction::Horizontal && !horizontal))
            return;
        dragging_ = true;
        fingerPosition_ = fromScreen(touch.position);
        director().claimTouch(*this);
        return; // the drag starts at the finger's current position, because the content would otherwise jump
    }
    Vec2 step{direction_ == Direction::Vertical ? 0 : distance.x, direction_ == Direction::Horizontal ? 0 : distance.y};
    const Vec2 position = inner_->position(), beyond = position + step - clampedToRange(position + step);
    if (beyond.x != 0)
        step.x *= overscrollShare;
    if (beyond.y != 0)
        step.y *= overscrollShare;
    inner_->shift(step);
    dragDistance_ = dragDistance_ + step;
    fingerPosition_ = fromScreen(touch.position);
}

// Computes the speed at which the content continues to move after the finger is lifted. The most recent movement counts
// most. So the content does not continue to move if the finger has stopped before it is lifted.
void ScrollView::updateVelocity(double dt)
{
    velocity_ = velocity_ * 0.4 + dragDistance_ * (0.6 / dt);
    dragDistance_ = {};
}

void ScrollView::endTouch()
{
    touched_ = false;
    const bool interrupted = std::exchange(interrupted_, false), dragged = std::exchange(dragging_, false);
    // Normally, update() computes the speed in each game step. But a short flick can end before the next step, so its
    // speed is computed here.
    if (!(dragDistance_ == Vec2{}))
        updateVelocity(stepTime);
    // A tap that has stopped a movement may leave the content beyond an edge or between two pages. So the content must
    // move to a valid position, as after a drag.
    if (dragged || interrupted)
        handleRelease(dragged ? velocity_ : Vec2{});
}

void ScrollView::handleRelease(Vec2 velocity)
{
    velocity_ = {
        std::clamp(velocity.x, -maxFlingSpeed, maxFlingSpeed), std::clamp(velocity.y, -maxFlingSpeed, maxFlingSpeed)};
    isFlinging_ = velocity_.length() > minFlingSpeed;
    if (!isFlinging_)
        bounceBack(bounceSeconds);
}

void ScrollView::bounceBack(double seconds)
{
    isFlinging_ = false;
    const Vec2 position = inner_->position(), target = clampedToRange(position);
    if (target == position)
        return;
    const auto onArrival = [this] {
        sendEvent(Event::Bounced);
        if (!touched_ && !isFlinging_ && !inner_->hasActions(scrollToTag))
            bounceBack(bounceSeconds); // corrects the position if the content has changed during the bounce
    };
    inner_->run(sequence({moveTo(seconds, target).ease(sineOut), onArrival}), bounceTag);
}

void ScrollView::stop()
{
    isFlinging_ = false;
    inner_->stopActions(bounceTag);
    inner_->stopActions(scrollToTag);
}

// Each notch of the mouse wheel starts a small fling, so that the view scrolls as smoothly as with a finger.
bool ScrollView::scrollByWheel(double notches)
{
    const Vec2 direction = isHorizontal_ ? Vec2{notches, 0} : Vec2{0, -notches};
    const Vec2 position = inner_->position();
    if (scrollingLocked_ || direction_ == Direction::None || touched_
        || (clampedToRange(position + direction) - position).length() < 0.01)
        return false;
    const Vec2 velocity = isFlinging_ ? velocity_ : Vec2{};
    stop();
    velocity_ = velocity + direction * wheelSpeed;
    isFlinging_ = true;
    return true;
}

void ScrollView::update(double dt)
{
    const Vec2 before = std::exchange(lastReported_, inner_->position());
    if (dragging_) {
        if (dt > 0)
            updateVelocity(dt);
    } else if (isFlinging_) {
        const Vec2 position = inner_->position();
        const bool beyond = !(clampedToRange(position) == position);
        velocity_ = velocity_ * std::exp(-(beyond ? friction * 6 : friction) * dt);
        inner_->shift(velocity_ * dt);
        if (velocity_.length() < (beyond ? 200 : minFlingSpeed))
            bounceBack(bounceSeconds);
        lastReported_ = inner_->position();
    }
    if (!(before == lastReported_)) {
        sendEvent(Event::Scrolling);
        sendEdgeEvents(before);
    }
}

void ScrollView::sendEdgeEvents(Vec2 before)
{
    if (!dragging_ && !isFlinging_ && !inner_->hasActions(bounceTag))
        return;
    const auto [low, high] = range();
    const Vec2 now = lastReported_;
    // `distanceBefore` and `distance` tell how far the view can still scroll towards the edge, in the last game step
    // and now. Below 0, the content was pulled beyond the edge.
    const auto check = [this](Event edge, double distanceBefore, double distance, bool scrolls) {
        const unsigned bit = 1u << static_cast<unsigned>(edge);
        const bool reached = scrolls && distanceBefore > 0.5 && distance <= 0.5;
        const bool pulled = dragging_ && distance < -0.5 && !(reportedEdges_ & bit);
        if (!reached && !pulled)
            return;
        reportedEdges_ |= bit;
        sendEvent(edge);
    };
    const bool scrollsX = low.x < high.x, scrollsY = low.y < high.y;
    check(Event::Top, before.y - low.y, now.y - low.y, scrollsY);
    check(Event::Bottom, high.y - before.y, high.y - now.y, scrollsY);
    check(Event::Left, high.x - before.x, high.x - now.x, scrollsX);
    check(Event::Right, before.x - low.x, now.x - low.x, scrollsX);
}

void ScrollView::scrollTo(double percentX, double percentY, double seconds)
{
    stop();
    arrange();
    const auto [low, high] = range();
    const double x = std::clamp(percentX, 0.0, 100.0) / 100, y = std::clamp(percentY, 0.0, 100.0) / 100;
    const Vec2 position{high.x + (low.x - high.x) * x, low.y + (high.y - low.y) * y};
    if (seconds > 0) {
        const auto onArrival = [this] {
            if (!touched_)
                bounceBack(bounceSeconds); // corrects the position if the content has changed meanwhile
        };
        inner_->run(sequence({moveTo(seconds, position).ease(sineOut), onArrival}), scrollToTag);
        return;
    }
    inner_->setPosition(position);
    lastReported_ = position;
}

void ScrollView::copyProperties(const Node& from)
{
    const auto& other = static_cast<const ScrollView&>(from);
    Panel::copyProperties(from);
    direction_ = other.direction_;
    isHorizontal_ = other.isHorizontal_;
    contentSize_ = other.contentSize_;
    inner_->setSize(other.inner_->size());
    inner_->setPosition(other.inner_->position());
}

void ScrollView::copyChildren(const Node& from)
{
    for (const Ref<Node>& child : static_cast<const ScrollView&>(from).inner_->children())
        addChild(child->clone(), child->z());
}

// --- ListView ---

ListView::ListView(Size size, Direction direction) : ScrollView(size, direction) {}

void ListView::addChild(const Ref<Node>& child, double) { push(child); }

void ListView::insert(const Ref<Node>& item, std::size_t index)
{
    inner().add(item); // if the item is already in this list, add() removes it from its old position
    orderedItems_.insert(orderedItems_.begin() + static_cast<std::ptrdiff_t>(std::min(index, orderedItems_.size())), item);
    placeItems();
}

void ListView::contentChanged()
{
    std::erase_if(orderedItems_, [this](const Ref<Node>& item) { return item->parent() != &inner(); });
}

Node& ListView::pushNewItem() { return insertNewItem(orderedItems_.size()); }

Node& ListView::insertNewItem(std::size_t index)
{
    if (!itemTemplate_)
        throw std::logic_error(path() + ": cannot create an item, because setItemTemplate() was not called");
    const Ref<Node> copy = itemTemplate_->clone();
    copy->setVisible(true);
    insert(copy, index);
    return *copy;
}

void ListView::removeItem(std::size_t index)
{
    if (Node* removed = item(index))
        removed->remove();
    placeItems();
}

std::vector<Node*> ListView::items() const
{
    std::vector<Node*> all;
    for (const Ref<Node>& item : orderedItems_)
        all.push_back(item.get());
    return all;
}

Node* ListView::item(std::size_t index) const
{
    return index < orderedItems_.size() ? orderedItems_[index].get() : nullptr;
}

int ListView::indexOf(const Node& item) const
{
    const auto found = std::find(orderedItems_.begin(), orderedItems_.end(), &item);
    return found == orderedItems_.end() ? -1 : static_cast<int>(found - orderedItems_.begin());
}

void ListView::setMargin(double margin)
{
    margin_ = margin;
    placeItems();
}

void ListView::placeItems()
{
    if (fillRow_)
        return placeRows();
    // One item must stay in place on the screen if items before it change: the item under the finger, or during a fling
    // the item in the middle of the view.
    const auto isShown = [this](const Node* item) {
        return std::any_of(orderedItems_.begin(), orderedItems_.end(),
            [item](const Ref<Node>& placed) { return placed.get() == item && placed->visible(); });
    };
    const auto fixed = fixedPoint();
    const double line = !fixed ? 0 : isHorizontal() ? fixed->x : inner().height() - fixed->y;
    const auto isFixed = [&](const PlacedItem& placed) { return fixed && placed.to > line && isShown(placed.item); };
    const auto fixedItem = std::find_if(placedItems_.begin(), placedItems_.end(), isFixed);
    const PlacedItem before = fixedItem == placedItems_.end() ? PlacedItem{} : *fixedItem;
    placedItems_.clear();
    double length = 0, moved = 0;
    for (const Ref<Node>& item : orderedItems_) {
        if (!item->visible())
            continue;
        if (item.get() == before.item)
            moved = length - before.from;
        const double end = length
            + (isHorizontal() ? item->width() * std::abs(item->scaleX()) : item->height() * std::abs(item->scaleY()));
        placedItems_.push_back({item.get(), length, end});
        length = end + margin_;
    }
    length = std::max(0.0, length - margin_);
    const Size wanted = isHorizontal() ? Size{length, height()} : Size{width(), length};
    const Size full{std::max(wanted.width, width()), std::max(wanted.height, height())};
    if (!(full == inner().size()) || moved != 0)
        resizeContent(wanted, isHorizontal() ? Vec2{-moved, 0} : Vec2{0, moved});
    double at = 0;
    for (const Ref<Node>& item : orderedItems_) {
        if (!item->visible())
            continue;
        const Vec2 anchor = item->anchor();
        const double itemWidth = item->width() * std::abs(item->scaleX());
        const double itemHeight = item->height() * std::abs(item->scaleY());
        const Vec2 position = isHorizontal() ? Vec2{at + anchor.x * itemWidth, anchor.y * itemHeight}
                                  : Vec2{anchor.x * itemWidth, full.height - at - (1 - anchor.y) * itemHeight};
        if (!(item->position() == position))
            item->setPosition(position);
        at += (isHorizontal() ? itemWidth : itemHeight) + margin_;
    }
}

void ListView::update(double dt)
{
    placeItems(); // in every game step, because the size of items may have changed
    ScrollView::update(dt);
    if (fillRow_)
        placeRows(); // fills rows again if other entries are visible now
}

// --- ListView with many entries, see showEntries() ---

void ListView::showEntries(std::size_t entries, std::function<void(Node&, std::size_t)> fill)
{
    entries_ = entries;
    fillRow_ = std::move(fill);
    refillRows();
}

void ListView::refillRows()
{
    rows_.clear();
    placeItems();
}

double ListView::rowDistance() const
{
    const Node* row = item(0);
    if (!row)
        return 0;
    return (isHorizontal() ? row->width() * std::abs(row->scaleX()) : row->height() * std::abs(row->scaleY())) + margin_;
}

std::size_t ListView::firstEntry() const
{
    const std::size_t rows = orderedItems_.size();
    if (rows == 0 || entries_ <= rows || rowDistance() <= 0)
        return 0;
    const double scrolled = isHorizontal() ? -inner().x() : inner().y() - (height() - inner().height());
    // If there are enough rows, one of them is placed before the first visible row, ready for scrolling back.
    const double viewLength = isHorizontal() ? width() : height();
    const bool hasSpareRow = static_cast<double>(rows - 1) * rowDistance() > viewLength + rowDistance();
    const double first = std::floor(scrolled / rowDistance()) - (hasSpareRow ? 1 : 0);
    return static_cast<std::size_t>(std::clamp(first, 0.0, static_cast<double>(entries_ - rows)));
}

Node* ListView::rowOf(std::size_t entry) const
{
    const std::size_t rows = orderedItems_.size(), first = firstEntry();
    return entry < entries_ && entry >= first && entry < first + rows ? orderedItems_[entry % rows].get() : nullptr;
}

void ListView::jumpToEntry(std::size_t entry)
{
    placeItems();
    const double range = isHorizontal() ? inner().width() - width() : inner().height() - height();
    const double percent = range > 0 ? std::min(100.0, static_cast<double>(entry) * rowDistance() / range * 100) : 0;
    isHorizontal() ? jumpTo(percent, 0) : jumpTo(0, percent);
    placeItems();
}

void ListView::placeRows()
{
    const std::size_t rows = orderedItems_.size();
    if (rows == 0)
        return;
    const double length = std::max(0.0, static_cast<double>(entries_) * rowDistance() - margin_);
    const Size full = isHorizontal() ? Size{std::max(width(), length), height()}
                                     : Size{width(), std::max(height(), length)};
    if (!(full == inner().size()))
        setInnerSize(full);
    const double viewLength = isHorizontal() ? width() : height();
    const bool hasTooFewRows = static_cast<double>(rows) * rowDistance() < viewLength + rowDistance() - margin_;
    if (entries_ > rows && hasTooFewRows)
        base::logWarningOnce("%s: some entries are never visible, because %d rows are too few for a list of this size",
            path(), rows);
    rows_.resize(rows);
    const std::size_t first = firstEntry();
    for (std::size_t entry = first; entry < first + rows; ++entry) {
        const Ref<Node> row = orderedItems_[entry % rows];
        Row& shown = rows_[entry % rows];
        if (entry >= entries_) {
            row->setVisible(false);
            shown = {};
            continue;
        }
        const Vec2 anchor = row->anchor();
        const double rowWidth = row->width() * std::abs(row->scaleX());
        const double rowHeight = row->height() * std::abs(row->scaleY());
        const double at = static_cast<double>(entry) * rowDistance();
        const Vec2 position = isHorizontal() ? Vec2{at + anchor.x * rowWidth, anchor.y * rowHeight}
                                             : Vec2{anchor.x * rowWidth, full.height - at - (1 - anchor.y) * rowHeight};
        const bool filled = shown.entry == entry;
        // If the row still shows the same entry at the same place, it is not moved, because an action may be moving it.
        if (!filled || !(shown.position == position))
            row->setPosition(position);
        shown = {entry, position};
        if (filled)
            continue;
        row->setVisible(true);
        const auto fill = fillRow_;
        fill(*row, entry);
        if (rows_.size() != rows) // stops if `fill` has added or removed rows
            return;
    }
}

void ListView::onSelect(std::function<void(std::size_t)> handler)
{
    if (!selectHandler_)
        listen({.began = [this](const Touch& touch) {
                        return enabled() && hitTest(touch.position) && tapGuard().isMeantFor(*this);
                    },
            .ended = [this](const Touch& touch) { select(touch); },
            .watchesChildren = true});
    selectHandler_ = std::move(handler);
}

void ListView::select(const Touch& touch)
{
    if (dragging() || stoppedFling() || (touch.position - touch.start).length() >= minDragDistance)
        return;
    for (std::size_t at = 0; at < orderedItems_.size(); ++at) {
        const Node& item = *orderedItems_[at];
        if (item.visible() && Rect{0, 0, item.width(), item.height()}.contains(item.fromScreen(touch.position))) {
            if (const auto handler = selectHandler_)
                handler(fillRow_ && at < rows_.size() ? rows_[at].entry : at);
            return;
        }
    }
}

void ListView::copyProperties(const Node& from)
{
    const auto& other = static_cast<const ListView&>(from);
    ScrollView::copyProperties(from);
    margin_ = other.margin_;
    itemTemplate_ = other.itemTemplate_;
}

void ListView::copyChildren(const Node& from)
{
    for (const Node* item : static_cast<const ListView&>(from).items())
        push(item->clone());
}

// --- PageView ---

PageView::PageView(Size size) : ScrollView(size, Direction::Horizontal) {}

// Places the pages side by side, and keeps the visible page in its place on the screen.
void PageView::placePages()
{
    for (std::size_t at = 0; at < pages_.size(); ++at) {
        Node& page = *pages_[at];
        page.setPosition(static_cast<double>(at) * width() + page.anchor().x * page.width(),
            page.anchor().y * page.height());
    }
    inner().setSize({std::max(width(), width() * static_cast<double>(pages_.size())), height()});
    if (inner().hasActions(scrollToTag)) // continues a page turn that was running, because its target has moved
        showPage(current_, pageTurnSeconds);
}

void PageView::insert(const Ref<Node>& page, std::size_t index)
{
    inner().add(page); // if the page is already in this view, add() removes it from its old position
    index = std::min(index, pages_.size());
    const bool first = pages_.empty();
    pages_.insert(pages_.begin() + static_cast<std::ptrdiff_t>(index), page);
    if (!first && index <= lastReported_)
        ++lastReported_;
    if (!first && index <= current_) {
        ++current_;
        inner().shift({-width(), 0});
    }
    placePages();
}

void PageView::contentChanged()
{
    for (std::size_t index = pages_.size(); index-- > 0;) {
        if (pages_[index]->parent() == &inner())
            continue;
        pages_.erase(pages_.begin() + static_cast<std::ptrdiff_t>(index));
        const auto movesUp = [&](std::size_t page) { return page > 0 && (index < page || page == pages_.size()); };
        lastReported_ -= movesUp(lastReported_);
        if (movesUp(current_)) {
            --current_;
            inner().shift({width(), 0});
        }
        placePages();
    }
}

void PageView::setSize(Size size)
{
    if (size == this->size())
        return;
    stop();
    ScrollView::setSize(size);
    placePages();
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
        return reportTurn();
    }
    inner().run(sequence({moveTo(seconds, target).ease(sineOut), [this] { reportTurn(); }}), scrollToTag);
}

void PageView::reportTurn()
{
    if (std::exchange(lastReported_, current_) == current_)
        return;
    const Ref<Node> keepAlive = this;
    if (const auto handler = turnHandler_)
        callAndLogErrors("page handler", this, [&] { handler(); });
}

void PageView::handleRelease(Vec2 velocity)
{
    // A fast swipe always turns to the next page in the direction of the swipe. If parts of two pages are visible, the
    // view turns to one of these two. A slow swipe turns the page only if enough of the next page is already visible.
    const double at = -inner().x() / std::max(1.0, width()), distance = at - static_cast<double>(current_);
    double next = static_cast<double>(current_);
    if (std::abs(velocity.x) > 400)
        next = velocity.x < 0 ? std::floor(at) + 1 : std::ceil(at) - 1;
    else if (std::abs(distance) > 0.3)
        next += distance > 0 ? 1 : -1;
    showPage(static_cast<std::size_t>(std::max(0.0, next)), pageTurnSeconds);
}

void PageView::copyChildren(const Node& from)
{
    const auto& other = static_cast<const PageView&>(from);
    for (const Ref<Node>& page : other.pages_)
        push(page->clone());
    showPage(other.current_, 0);
}

} // namespace engine
