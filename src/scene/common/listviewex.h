// Long lists in few nodes: the rows that the layout put into a list, or the three pages of a page
// view, show whatever is in sight. Entries count from 1 here, as in the screens' records.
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
    void reset(); // to entry 1, at the top
    void setBeginIndex(int entry); // the first to be seen, after refresh()
    int getBeginIndex() const { return static_cast<int>(list().firstEntry()); } // entries before the first row
    int getTotalNum() const { return static_cast<int>(total_); }
    void setMask(Node* up, Node* down, sliderBar* slider = nullptr); // marks for more above and below; so is a "fade" beside the list
    // Plays an effect on a row that is seen, closes the gap, and shows one entry less.
    void autoRemoveItem(int entry, std::string_view effect = "ui_0311", std::string_view animation = "1_1", double scale = 1,
        std::function<void()> done = {}, double closing = 0.3);
    ListView& list() const;

private:
    void showMarks();
    void closeGap(int entry, double seconds, std::function<void()> done);
    Fill fill_;
    std::size_t total_ = 0;
    Weak<Node> up_, down_;
    Weak<Node> sliderNode_; // its widget lives as long as it
    sliderBar* slider_ = nullptr;
    int begin_ = 0;
    int removing_ = 0; // entries that total_ still counts
};

class pageViewEx : public baseCustomWidget {
public:
    using Fill = std::function<void(Node& page, int entry)>;

    void onAttach() override;
    void setDataChangeCallback(Fill fill) { fill_ = std::move(fill); }
    void setTotalNum(std::size_t count);
    void refresh();
    void reset();
    void setBeginIndex(int entry); // of the first page, after refresh(); pages().showPage() then chooses among them
    int getBeginIndex() const { return begin_; }
    int getTotalNum() const { return static_cast<int>(total_); }
    int current() const { return begin_ + static_cast<int>(pages().current()) + 1; } // the entry that is shown
    void turn(int by);                                                               // arrows beside it
    void onTurn(std::function<void()> handler) { turned_ = std::move(handler); }
    void myUpdate(double) override;
    PageView& pages() const;

private:
    void follow();
    Fill fill_;
    std::function<void()> turned_;
    std::vector<Ref<Node>> pool_;
    std::size_t total_ = 0;
    int begin_ = 0;
};
