// A box with a list of all items that a rebirth returns.
#pragma once

#include "scene/base/baseui.h"

class get_hugely_prop_box : public baseUI {
public:
    get_hugely_prop_box(Node* scene, const Value& props); // `props`: [{id, count}, ...]
    static void open(const Value& props); // opens the box on the current screen, unless `props` is empty
};

// Fills a row of a list with the items from index `first` on. Their icons go into the nodes obj1, obj2 ..., their names
// into the labels below.
void fillRefund(Node& row, const Value& props, std::size_t first, int places);
