// A grid of items from the bag, five in each row. A tap selects an item, and a long touch opens its tooltip.
//
//   itemGrid& grid = binding<itemGrid>(listNode);
//   grid.onChoose([this](const Value& entry) { ... });
//   grid.show(rebirth::gearInBag());
#pragma once

#include "scene/base/baseui.h"

class listViewEx;

class itemGrid : public baseCustomWidget { // its node must be a list whose rows use the layout ui_common/itemrow
public:
    static constexpr const char* _name = "itemGrid";

    void onAttach() override;
    // Shows a list of {id, count}. The selected item stays selected if it is still there.
    void show(const std::vector<Value>& entries);
    void onChoose(std::function<void(const Value& entry)> chosen) { onChoose_ = std::move(chosen); }
    const Value& chosen() const { return chosen_; } // a missing value if no item is selected
    void choose(const Value& entry);                // selects the entry without calling the function of onChoose()
    Node* iconOf(const Value& entry) const;         // null if no row shows the entry now
    void setMask(Node& up, Node& down);
    void jumpToTop();
    bool empty() const { return entries_.empty(); }

private:
    void fill(Node& row, int number);
    void bindIcon(Node& place);

    std::vector<Value> entries_;
    Value chosen_;
    std::function<void(const Value&)> onChoose_;
    listViewEx* list_ = nullptr;
};
