// Views whose content can be scrolled: ScrollView for any content, ListView for a list of items, and PageView for
// pages.
//
// The inner node contains the content, and moves when the view scrolls. Code and actions can change its position at any
// time, and a drag or a fling continues from there. (A fling is the movement that continues after the finger was
// lifted.) In a vertical view, the inner node's y is 0 when the view is scrolled to the bottom. When it is scrolled to
// the top, y is the view's height minus the content's height.
#pragma once

#include "engine/controls.h"

#include <optional>

namespace engine {

class ScrollView : public Panel {
public:
    enum class Direction { None, Vertical, Horizontal, Both };
    enum class Event { Scrolling, Top, Bottom, Left, Right, Bounced };

    // The view is touchable by default. After setTouchable(false), it still scrolls, but taps between its items go
    // through to the nodes behind the view. After setEnabled(false), neither the view nor its content receives touches.
    explicit ScrollView(Size size = {}, Direction direction = Direction::Vertical);
    ~ScrollView() override;

    Node& inner() const { return *inner_; }
    void setInnerSize(Size size); // the content is always at least as large as the view; its upper edge stays in place
    void setDirection(Direction direction); // can also be changed during a touch
    Direction direction() const { return direction_; }
    // The handler receives these events. Scrolling: in each game step in which the content has moved. Top, Bottom, Left
    // and Right: when the player scrolls to this edge or pulls the content beyond it, but not when code scrolls there.
    // Bounced: when content that was beyond an edge has moved back.
    void onScroll(std::function<void(Event)> handler) { scrollHandler_ = std::move(handler); }

    // Positions are in percent. 0 is the top or the left end, 100 the bottom or the right end.
    void jumpTo(double percentX, double percentY) { scrollTo(percentX, percentY, 0); }
    void scrollTo(double percentX, double percentY, double seconds);
    void jumpToTop() { jumpTo(0, 0); }
    void jumpToBottom() { jumpTo(0, 100); }
    // While this is set, the player cannot scroll any view. The game sets it while a tutorial shows the player which
    // button to tap, so that this button does not move away.
    static void setScrollingLocked(bool locked) { scrollingLocked_ = locked; }
    static bool scrollingLocked() { return scrollingLocked_; }
    void stop(); // stops a fling, a bounce or scrollTo(); the view stays at its current position
    bool dragging() const { return dragging_; }
    bool moving() const
    {
        return dragging_ || isFlinging_ || inner_->hasActions(bounceTag) || inner_->hasActions(scrollToTag);
    }

    Node* find(std::string_view name) const override;
    void removeChildren() override { inner_->removeChildren(); }
    void setSize(Size size) override;
    using Node::setSize;
    void update(double dt) override;
    bool childrenTouchable() const override { return enabled(); }
    bool blocksTouchAt(Vec2 screenPoint) const override { return enabled() && hitTest(screenPoint); }
    bool scrollByWheel(double notches) override;

protected:
    // Tags of the actions that move the content: `bounceTag` if they move it back from beyond an edge, `scrollToTag` if
    // scrollTo() has started them.
    static constexpr int bounceTag = 0x5c01, scrollToTag = 0x5c02;
    // Returns whether the items are side by side. setDirection(Direction::None) does not change this.
    bool isHorizontal() const { return isHorizontal_; }
    // Called after children were added to the content or removed from it.
    virtual void contentChanged() {}
    // Called before code scrolls the view. Derived classes place their items here, so that the content has its final
    // size.
    virtual void arrange() {}
    Ref<Node> createSameType() const override { return make<ScrollView>(); }
    void copyProperties(const Node& from) override;
    void copyChildren(const Node& from) override;
    void addChild(const Ref<Node>& child, double z) override;

    // The lowest and the highest position that the content can have without empty space at the view's edges.
    struct Range {
        Vec2 low, high;
    };
    Range range() const;
    Vec2 clampedToRange(Vec2 position) const; // the nearest position in range()
    void sendEvent(Event event);
    virtual void handleRelease(Vec2 velocity); // in points per second
    bool beginTouch(const Touch& touch);
    void moveTouch(const Touch& touch);
    void endTouch();
    // Sets the size of the content, and moves it by `moved`, so that the visible items stay in place.
    void resizeContent(Size size, Vec2 moved) { resizeContent(size, moved, overscroll()); }
    // Returns the point of the content that must stay in place when items are added or removed. During a drag, this is
    // the point under the finger, during a fling the middle of the view. Returns nothing if the view is not moving.
    std::optional<Vec2> fixedPoint() const;
    // Returns whether the touch has stopped a fling. Such a touch does not count as a tap.
    bool stoppedFling() const { return stoppedFling_; }

private:
    class Inner;
    void resizeContent(Size size, Vec2 moved, Vec2 overscroll);
    Vec2 overscroll() const; // how far the content is beyond an edge, after it was pulled or flung there
    void updateVelocity(double dt);
    void sendEdgeEvents(Vec2 before);
    void bounceBack(double seconds);

    static inline bool scrollingLocked_ = false;
    Ref<Node> inner_;
    std::function<void(Event)> scrollHandler_;
    Direction direction_;
    Vec2 velocity_;       // of the content, in points per second
    Vec2 dragDistance_;   // how far the finger has moved the content since the last step
    Vec2 fingerPosition_; // in the view's space
    Vec2 lastReported_;   // the content's position in the last game step; if it has changed, a Scrolling event is sent
    Size contentSize_;    // the size that was set for the content; inner_ is always at least as large as the view
    unsigned reportedEdges_ = 0; // the edges for which an event was sent during this touch; one bit for each Event
    bool touched_ = false, dragging_ = false, isFlinging_ = false, stoppedFling_ = false, isHorizontal_ = false;
    // true: the touch has stopped the content while it was moving. The content may be beyond an edge or between two
    // pages, so it must move to a valid position after the touch.
    bool interrupted_ = false;
};

// A list of items, one below the other or side by side. The items are the children of inner().
class ListView : public ScrollView {
public:
    explicit ListView(Size size = {}, Direction direction = Direction::Vertical);

    // Sets the node that pushNewItem() and insertNewItem() copy.
    void setItemTemplate(const Ref<Node>& item) { itemTemplate_ = item; }
    Node& pushNewItem();
    Node& insertNewItem(std::size_t index);
    void push(const Ref<Node>& item) { insert(item, items().size()); }
    void insert(const Ref<Node>& item, std::size_t index);
    void removeItem(std::size_t index);
    void removeItems() { removeChildren(); }
    // Returns the items in the order in which they are shown. To move an item, detach it and insert it at its new
    // index.
    std::vector<Node*> items() const;
    Node* item(std::size_t index) const; // null if there is no such item
    int indexOf(const Node& item) const; // -1 if it is not in this list
    void setMargin(double margin); // the space between two items
    double margin() const { return margin_; }
    // For long lists: shows `entries` entries, but needs only a few nodes, called rows. The items that are already in
    // the list become these rows, and must all have the same size. When the list scrolls, a row that is no longer
    // visible is used for another entry, and `fill` is called to change its content. showEntries(0, {}) makes this a
    // normal list again.
    void showEntries(std::size_t entries, std::function<void(Node& row, std::size_t entry)> fill);
    void refillRows(); // calls `fill` for all rows
    // Changes the number of entries. Rows that still show the same entry are not filled again.
    void setEntries(std::size_t entries) { entries_ = entries; }
    std::size_t entries() const { return entries_; }
    std::size_t firstEntry() const; // the index of the first entry that a row shows
    Node* rowOf(std::size_t entry) const; // the row that shows this entry, or null
    void jumpToEntry(std::size_t entry);
    double rowDistance() const; // the distance from one row to the next
    // The handler is called when the player taps an item, and receives the item's index. After showEntries(), it
    // receives the index of the entry that the item shows.
    void onSelect(std::function<void(std::size_t)> handler);
    bool hasHandler() const override { return selectHandler_ || ScrollView::hasHandler(); }

    // Places all items immediately. If this is not called, they are placed in the next game step.
    void placeItems();
    void update(double dt) override;

protected:
    Ref<Node> createSameType() const override { return make<ListView>(); }
    void copyProperties(const Node& from) override;
    void copyChildren(const Node& from) override;
    void addChild(const Ref<Node>& child, double z) override;
    void arrange() override { placeItems(); }
    void contentChanged() override;

private:
    void placeRows();
    void select(const Touch& touch);
    // Where placeItems() has last put an item: the distances of its two ends from the start of the list.
    struct PlacedItem {
        const Node* item;
        double from, to;
    };
    std::vector<PlacedItem> placedItems_;
    std::function<void(Node&, std::size_t)> fillRow_;
    // The entry that a row of a long list shows, and the row's position.
    struct Row {
        std::size_t entry = std::string::npos; // npos: none
        Vec2 position;
    };
    std::vector<Row> rows_;
    std::size_t entries_ = 0;
    std::vector<Ref<Node>> orderedItems_; // in the order in which they are shown
    std::function<void(std::size_t)> selectHandler_;
    Ref<Node> itemTemplate_;
    double margin_ = 0;
};

// Shows one of several pages. Each page is as large as the view.
class PageView : public ScrollView {
public:
    explicit PageView(Size size = {});

    void push(const Ref<Node>& page) { insert(page, pages_.size()); }
    void insert(const Ref<Node>& page, std::size_t index); // the visible page stays the same
    const std::vector<Ref<Node>>& pages() const { return pages_; }
    std::size_t current() const { return current_; }
    void showPage(std::size_t page, double seconds = 0.3); // 0 seconds: immediately
    // Sets whether the player can turn pages with a swipe. showPage() works in both cases.
    void setSwipeEnabled(bool enabled) { setDirection(enabled ? Direction::Horizontal : Direction::None); }
    // The handler is called each time the view has turned to another page. current() already returns this page.
    void onTurn(std::function<void()> handler) { turnHandler_ = std::move(handler); }

    void setSize(Size size) override;
    using Node::setSize;
    bool scrollByWheel(double) override { return false; }

protected:
    Ref<Node> createSameType() const override { return make<PageView>(); }
    void copyChildren(const Node& from) override;
    void addChild(const Ref<Node>& child, double) override { push(child); }
    void handleRelease(Vec2 velocity) override;
    void contentChanged() override;

private:
    void placePages();
    void reportTurn();
    std::vector<Ref<Node>> pages_;
    std::function<void()> turnHandler_;
    std::size_t current_ = 0;
    std::size_t lastReported_ = 0; // the page for which onTurn()'s handler was last called
};

} // namespace engine
