// Things of the bag, five to a row, of which one can be chosen. A finger that rests on one reads what it is.
//
//   itemGrid& grid = binding<itemGrid>(listNode);
//   grid.onChoose([this](const Value& entry) { ... });
//   grid.show(rebirth::gear());
#pragma once

#include "scene/base/baseui.h"

class listViewEx;

class itemGrid : public baseCustomWidget { // a list of rows ui_common/itemrow
public:
    static constexpr const char* _name = "itemGrid";

    void onAttach() override;
    void show(const std::vector<Value>& entries); // {id, count} each; the chosen one stays so while it is there
    void onChoose(std::function<void(const Value& entry)> chosen) { told_ = std::move(chosen); }
    const Value& chosen() const { return chosen_; } // missing for none
    void choose(const Value& entry);                // tells nobody
    Node* iconOf(const Value& entry) const;         // null while it is out of sight
    void setMask(Node& up, Node& down);
    bool empty() const { return entries_.empty(); }

private:
    void fill(Node& row, int number);
    void bindIcon(Node& place);

    std::vector<Value> entries_;
    Value chosen_;
    std::function<void(const Value&)> told_;
    listViewEx* list_ = nullptr;
};
