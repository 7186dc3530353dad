// What slides under the finger: free views, lists and pages.
//
// The inner node holds the content and moves; its position is readable and may be changed by
// code, actions included, at any time: a running drag or fling goes on from there. In a vertical
// view, y is the view's height minus the content's at the top and 0 at the end.
#pragma once

#include "engine/controls.h"

#include <optional>

namespace engine {

class ScrollView : public Panel {
public:
    enum class Direction { None, Vertical, Horizontal, Both };
    enum class Event { Scrolling, Top, Bottom, Left, Right, Bounced };

    // Touchable from the start: not touchable, it lets taps between its items through, but still
    // scrolls. Not enabled, neither it nor anything in it hears of touches.
    explicit ScrollView(Size size = {}, Direction direction = Direction::Vertical);
    ~ScrollView() override;

    Node& inner() const { return *inner_; }
    void setInnerSize(Size size); // at least as large as the view; stays at the top, or where it was
    void setDirection(Direction direction); // also in mid-touch
    Direction direction() const { return direction_; }
    // Edges are told when the player reaches them or pulls beyond them, not when code jumps there.
    void onScroll(std::function<void(Event)> handler) { scrolled_ = std::move(handler); }

    // 0 is the top or the left end, 100 the other one; at once, or over time.
    void jumpTo(double percentX, double percentY) { scrollTo(percentX, percentY, 0); }
    void scrollTo(double percentX, double percentY, double seconds);
    void jumpToTop() { jumpTo(0, 0); }
    void jumpToBottom() { jumpTo(0, 100); }
    // While held, no view follows a finger: a player who is shown what to tap shall find it there.
    static void hold(bool held) { held_ = held; }
    static bool held() { return held_; }
    void stop(); // ends fling, bounce and scrolling over time where they are
    bool dragging() const { return dragging_; }
    bool moving() const { return dragging_ || flying_ || inner_->acting(settling) || inner_->acting(guiding); }

    Node* find(std::string_view name) const override;
    void removeChildren() override { inner_->removeChildren(); }
    void setSize(Size size) override;
    using Node::setSize;
    void update(double dt) override;
    bool childrenTouchable() const override { return enabled(); }
    bool covers(Vec2 screenPoint) const override { return enabled() && hit(screenPoint); }
    bool turnWheel(double notches) override;

protected:
    // The tags of the inner node's moves: back to where it may rest, and to where code sent it.
    static constexpr int settling = 0x5c01, guiding = 0x5c02;
    // Whether items stand side by side; a list that is locked for a while keeps its order.
    bool across() const { return across_; }
    // The inner node's children came or went, by whatever call.
    virtual void contentChanged() {}
    // Brings what is in it up to date, before it scrolls by code.
    virtual void arrange() {}
    Ref<Node> blank() const override { return make<ScrollView>(); }
    void copyLook(const Node& from) override;
    void copyChildren(const Node& from) override;
    void addChild(const Ref<Node>& child, double z) override;

    // Where the inner node may stand at rest, from its lowest to its highest place.
    struct Range {
        Vec2 low, high;
    };
    Range range() const;
    Vec2 kept(Vec2 place) const; // the nearest place within the range
    void tell(Event event);
    virtual void released(Vec2 velocity); // points a second
    bool begin(const Touch& touch);
    void move(const Touch& touch);
    void end();
    // A new size for the content, of which what is in sight stands `moved` from where it was in it.
    void fit(Size size, Vec2 moved) { fit(size, moved, beyond()); }
    // Where nothing may jump, whatever comes and goes: under the finger, or in the middle of what flies.
    std::optional<Vec2> focus() const;
    bool caught() const { return caught_; } // the touch has stopped a fling, and is no tap

private:
    class Inner;
    void fit(Size size, Vec2 moved, Vec2 over);
    Vec2 beyond() const; // how far it is pulled, or flies, over an edge
    void measure(double dt);
    void tellEdges(Vec2 before);
    void settle(double seconds);

    static inline bool held_ = false;
    Ref<Node> inner_;
    std::function<void(Event)> scrolled_;
    Direction direction_;
    Vec2 velocity_, dragged_; // dragged_: since the last step
    Vec2 finger_;
    Vec2 told_;               // the inner place at the last step
    Size wanted_;             // the content's own size
    unsigned edges_ = 0;      // those that this touch has reached, by Event
    bool touched_ = false, dragging_ = false, flying_ = false, interrupted_ = false, caught_ = false,
         across_ = false;
};

// Items one below the other, or side by side. Its items are the inner node's children.
class ListView : public ScrollView {
public:
    explicit ListView(Size size = {}, Direction direction = Direction::Vertical);

    void setModel(const Ref<Node>& model) { model_ = model; } // what pushModel() copies
    const Ref<Node>& model() const { return model_; }
    Node& pushModel();
    Node& insertModel(std::size_t place);
    void push(const Ref<Node>& item) { insert(item, items().size()); }
    void insert(const Ref<Node>& item, std::size_t place);
    void removeItem(std::size_t place);
    void removeItems() { removeChildren(); }
    // In their order on the screen. An item may also be detached, and inserted again elsewhere.
    std::vector<Node*> items() const;
    Node* item(std::size_t place) const;
    int indexOf(const Node& item) const; // -1 where it is none
    void setMargin(double margin);
    double margin() const { return margin_; }
    // For long lists: the items become a pool of equal rows, which shows `entries` entries. A row is
    // filled when it takes the place of another entry; no entries and no function end this.
    void showEntries(std::size_t entries, std::function<void(Node& row, std::size_t entry)> fill);
    void refill(); // every row
    void setEntries(std::size_t entries) { entries_ = entries; } // the rows that go on showing the same are not filled again
    std::size_t entries() const { return entries_; }
    std::size_t firstEntry() const; // of the rows
    Node* rowOf(std::size_t entry) const; // null where none shows it
    void jumpToEntry(std::size_t entry);
    double step() const; // from row to row
    // Says which item, or entry of a long list, a finger was lifted from without scrolling.
    void onSelect(std::function<void(std::size_t)> handler);

    // Places the items anew at once; it happens by itself before the next drawing.
    void placeItems();
    void update(double dt) override;

protected:
    Ref<Node> blank() const override { return make<ListView>(); }
    void copyLook(const Node& from) override;
    void copyChildren(const Node& from) override;
    void addChild(const Ref<Node>& child, double z) override;
    void arrange() override { placeItems(); }
    void contentChanged() override;

private:
    void placeRows();
    void select(const Touch& touch);
    // Where items stood when they were placed last, from the start of the list.
    struct Placed {
        const Node* item;
        double from, to;
    };
    std::vector<Placed> placed_;
    std::function<void(Node&, std::size_t)> fill_;
    struct Row {
        std::size_t entry = std::string::npos;
        Vec2 place;
    };
    std::vector<Row> rows_;
    std::size_t entries_ = 0;
    std::vector<Ref<Node>> order_;
    std::function<void(std::size_t)> selected_;
    Ref<Node> model_;
    double margin_ = 0;
};

// Pages as large as the view, of which one is shown.
class PageView : public ScrollView {
public:
    explicit PageView(Size size = {});

    void push(const Ref<Node>& page) { insert(page, pages_.size()); }
    void insert(const Ref<Node>& page, std::size_t place); // the page shown stays in sight
    const std::vector<Ref<Node>>& pages() const { return pages_; }
    std::size_t current() const { return current_; }
    void showPage(std::size_t page, double seconds = 0.3); // 0: at once
    // Whether fingers turn pages; code always may.
    void setSwipes(bool swipes) { setDirection(swipes ? Direction::Horizontal : Direction::None); }
    bool swipes() const { return direction() != Direction::None; }
    // Once for each turn, when the new page stands; current() is the new one by then.
    void onTurn(std::function<void()> handler) { turned_ = std::move(handler); }

    void setSize(Size size) override;
    using Node::setSize;
    bool turnWheel(double) override { return false; }

protected:
    Ref<Node> blank() const override { return make<PageView>(); }
    void copyChildren(const Node& from) override;
    void addChild(const Ref<Node>& child, double) override { push(child); }
    void released(Vec2 velocity) override;
    void contentChanged() override;

private:
    void place();
    void arrived();
    std::vector<Ref<Node>> pages_;
    std::function<void()> turned_;
    std::size_t current_ = 0, told_ = 0;
};

} // namespace engine
