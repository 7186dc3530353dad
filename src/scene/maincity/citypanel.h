// What panels of other systems hear while they are open above the main city, which gets their replies.
#pragma once

#include "house.h"

struct CityPanel {
    virtual ~CityPanel() = default;
    virtual void receive(const Value& reply) = 0;
    virtual void redraw() {} // the record has changed
};
