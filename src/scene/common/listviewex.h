// Widgets for long lists and page views that need only a few nodes. The rows or pages of the layout are reused for the
// entries that are visible now. Entries are counted from 1.
//
//   listViewEx& list = binding<listViewEx>(child<ListView>(panel, "ListView"));
//   list.setDataChangeCallback([this](Node& row, int entry) { fill(row, goods[entry - 1]); });
//   list.setTotalNum(goods.size());
//   list.refresh();
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class sliderBar;

class listViewEx : public baseCustomWidget {
public:
    using Fill = std::function<void(Node& row, int entry)>;

    void onAttach() override;
    void setDataChangeCallback(Fill fill) { fill_ = std::move(fill); }
    void setTotalNum(std::size_t count);
    void refresh();
    void reset(); // empties the list until the next refresh()
    void setBeginIndex(int entry); // the next refresh() scrolls to this entry
    int getBeginIndex() const { return static_cast<int>(list().firstEntry()); } // the first row's entry, counted from 0
    int getTotalNum() const { return static_cast<int>(total_); }
    // Sets two nodes: `up` is visible while there are more entries above, `down` while there are more below. If there
    // is a node named "fade" beside the list, it is always treated like `down`.
    void setMask(Node* up, Node* down, sliderBar* slider = nullptr);
    // Call this after you have removed an entry from your data. It plays an effect on the entry's row, closes the gap
    // in `closeSeconds` seconds, and reduces the number of entries by one. It does nothing if the row is not visible.
    void autoRemoveItem(int entry, std::string_view effect = "ui_0311", std::string_view animation = "1_1",
        double scale = 1, std::function<void()> done = {}, double closeSeconds = 0.3);
    ListView& list() const;

private:
    void showMasks();
    void closeGap(int entry, double seconds, std::function<void()> done);
    Fill fill_;
    std::size_t total_ = 0;
    Weak<Node> up_, down_;
    Weak<Node> sliderNode_; // slider_ is valid as long as this node exists
    sliderBar* slider_ = nullptr;
    int firstEntry_ = 0;
    int pendingRemovals_ = 0; // number of removed entries that total_ still includes
};

class pageViewEx : public baseCustomWidget {
public:
    using Fill = std::function<void(Node& page, int entry)>;

    void onAttach() override;
    void setDataChangeCallback(Fill fill) { fill_ = std::move(fill); }
    void setTotalNum(std::size_t count);
    void refresh();
    void reset();
    // The next refresh() fills the first page with this entry, and the other pages with the entries after it. This does
    // not change which page is visible: call pages().showPage() for that.
    void setBeginIndex(int entry);
    int getBeginIndex() const { return firstEntry_; }
    int getTotalNum() const { return static_cast<int>(total_); }
    int current() const { return firstEntry_ + static_cast<int>(pages().current()) + 1; } // the entry that is shown
    void turn(int by);                                                               // 1: next page, -1: previous page
    void onTurn(std::function<void()> handler) { turned_ = std::move(handler); }
    void myUpdate(double) override;
    PageView& pages() const;

private:
    void reusePages();
    Fill fill_;
    std::function<void()> turned_;
    std::vector<Ref<Node>> pool_;
    std::size_t total_ = 0;
    int firstEntry_ = 0;
};
