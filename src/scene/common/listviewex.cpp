#include "scene/common/listviewex.h"

#include "common/spine.h"
#include "data/datadefine.h"
#include "scene/common/sliderbar.h"
#include "scene/scenefun.h"
#include "timeupdate/timeupdate.h"

namespace {

constexpr int closeGapTag = 0xc105e; // the tag of the animation that closes the gap after a row was removed

} // namespace

// --- lists ---

ListView& listViewEx::list() const { return dynamic_cast<ListView&>(node()); }

void listViewEx::onAttach()
{
    total_ = list().items().size();
    for (Node* row : list().items())
        row->setVisible(false);
    list().onScroll([this](ScrollView::Event) {
        if (sliderNode_)
            slider_->sliderBarScrolling();
        showMasks();
    });
}

void listViewEx::setTotalNum(std::size_t count)
{
    total_ = count;
    pendingRemovals_ = 0; // the new number of entries no longer includes the removed ones
    list().setEntries(count);
}

void listViewEx::refresh()
{
    list().showEntries(total_, [this](Node& row, std::size_t entry) {
        if (const Fill fill = fill_)
            fill(row, static_cast<int>(entry) + 1);
    });
    if (const int begin = std::exchange(firstEntry_, 0))
        list().jumpToEntry(static_cast<std::size_t>(begin - 1));
    showMasks();
}

void listViewEx::reset()
{
    list().setEntries(0); // the old entries may no longer exist
    list().jumpToTop();
    for (Node* row : list().items())
        row->setVisible(false);
}

void listViewEx::setBeginIndex(int entry)
{
    if (fill_)
        firstEntry_ = std::max(1, entry);
}

void listViewEx::setMask(Node* up, Node* down, sliderBar* slider)
{
    up_ = Weak<Node>(up);
    down_ = Weak<Node>(down);
    slider_ = slider;
    sliderNode_ = Weak<Node>(slider ? &slider->node() : nullptr);
}

void listViewEx::showMasks()
{
    const double y = list().inner().y(), top = list().height() - list().inner().height();
    if (up_)
        up_->setVisible(y > top + 0.5);
    if (down_)
        down_->setVisible(y < -0.5);
    if (Node* fade = node().parent() ? node().parent()->find("fade") : nullptr) // shown while there are more rows below
        fade->setVisible(y < -0.5);
}

void listViewEx::autoRemoveItem(int entry, std::string_view effect, std::string_view animation, double scale,
    std::function<void()> done, double closeSeconds)
{
    Node* row = entry >= 1 ? list().rowOf(static_cast<std::size_t>(entry - 1)) : nullptr;
    if (!row)
        return;
    list().setEnabled(false);
    ++pendingRemovals_;
    const Ref<SP> shown = SP::create(effect);
    shown->setPosition(row->centreInScreenSpace());
    shown->setScale(scale);
    shown->setAnimation(0, animation);
    sceneFun.getCurScene()->add(shown, LOCAL_ZORDER_SCENE_UI_TOP);
    shown->registerSpineEventHandler([row = Weak<Node>(row)](const Skeleton::EventInfo&) {
        if (row)
            row->setVisible(false);
    }, SP::Event::Custom);
    const Weak<listViewEx> self(this);
    shown->onComplete([self, shown = shown.get(), row = Weak<Node>(row), entry, closeSeconds, done = std::move(done)] {
        REMOVE(*shown);
        if (row)
            row->setVisible(false); // in case the effect's animation has no event, which would have hidden the row
        if (self)
            self->closeGap(entry, closeSeconds, done);
    });
}

void listViewEx::closeGap(int entry, double seconds, std::function<void()> done)
{
    // At the end of the list, no row can move up into the gap, so the rows above it move down.
    const double step = list().rowDistance(), above = list().inner().y() - (list().height() - list().inner().height());
    const double below = -list().inner().y();
    const double down = std::clamp(step - below, 0.0, std::max(0.0, std::min(step, above)));
    const std::size_t first = list().firstEntry(), rows = list().items().size();
    const std::size_t removed = static_cast<std::size_t>(entry - 1);
    for (std::size_t at = first; at < first + rows; ++at)
        if (Node* row = list().rowOf(at); row && at != removed)
            row->run(moveBy(seconds, {0, at > removed ? step - down : -down}), closeGapTag);
    list().after(seconds, [self = Weak<listViewEx>(this), done = std::move(done)] {
        if (!self)
            return;
        for (Node* row : self->list().items())
            row->stopActions(closeGapTag);
        if (self->pendingRemovals_ > 0 && self->total_ > 0) {
            --self->pendingRemovals_;
            --self->total_;
        }
        self->refresh();
        self->list().setEnabled(true);
        if (done)
            done();
    });
}

// --- pages ---

PageView& pageViewEx::pages() const { return dynamic_cast<PageView&>(node()); }

void pageViewEx::onAttach()
{
    pool_ = pages().pages();
    total_ = pool_.size();
    pages().onTurn([this] {
        reusePages();
        if (const auto turned = turned_)
            turned();
    });
}

void pageViewEx::setTotalNum(std::size_t count)
{
    total_ = count;
    const std::size_t pageCount = std::min(count, pool_.size());
    while (pages().pages().size() > pageCount)
        Ref<Node>(pages().pages().back())->detach();
    for (const Ref<Node>& page : pool_)
        if (pages().pages().size() < pageCount && !page->parent())
            pages().push(page);
    firstEntry_ = std::clamp(firstEntry_, 0, std::max(0, static_cast<int>(total_) - static_cast<int>(pool_.size())));
}

void pageViewEx::refresh()
{
    int entry = firstEntry_;
    for (const Ref<Node>& page : std::vector(pages().pages()))
        if (++entry; fill_)
            fill_(*page, entry);
}

void pageViewEx::reset()
{
    firstEntry_ = 0;
    total_ = pool_.size();
    if (!pages().pages().empty())
        pages().showPage(0, 0);
}

void pageViewEx::setBeginIndex(int entry)
{
    if (fill_)
        firstEntry_ = entry - 1;
}

void pageViewEx::turn(int by)
{
    reusePages(); // the page may still be moving after the last turn
    const int target = static_cast<int>(pages().current()) + by;
    if (target >= 0 && target < static_cast<int>(pages().pages().size()))
        pages().showPage(static_cast<std::size_t>(target));
}

void pageViewEx::myUpdate(double)
{
    if (pages().dragging())
        reusePages(); // so that there is always a page on both sides of the visible one
}

// Reuses a few pages for any number of entries. If the player sees the last page and there are more entries, the
// first page is moved behind it and filled with the next entry. The same happens in the other direction.
void pageViewEx::reusePages()
{
    const auto last = pages().pages().size();
    if (last < 3 || total_ <= last)
        return;
    const bool later = pages().current() == last - 1 && firstEntry_ + static_cast<int>(last) < static_cast<int>(total_);
    const bool earlier = pages().current() == 0 && firstEntry_ > 0;
    if (!later && !earlier)
        return;
    const Ref<Node> page = pages().pages()[later ? 0 : last - 1]->detach();
    pages().insert(page, later ? last - 1 : 0);
    firstEntry_ += later ? 1 : -1;
    if (fill_)
        fill_(*page, later ? firstEntry_ + static_cast<int>(last) : firstEntry_ + 1);
}
