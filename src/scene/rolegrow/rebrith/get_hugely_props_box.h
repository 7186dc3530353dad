// All that a rebirth gives back, however much it is: a list, where the usual band has no room for it.
#pragma once

#include "scene/base/baseui.h"

class get_hugely_prop_box : public baseUI {
public:
    get_hugely_prop_box(Node* scene, const Value& props); // {id, count} each
    static void open(const Value& props); // above the current screen
};

// Shows the things from `first` on in the places obj1, obj2 ... of a row, with their names below.
void fillRefund(Node& row, const Value& props, std::size_t first, int places);
