// How pictures answer a finger: they grow under it, and act when it lets go of them.
#pragma once

#include "house.h"

#include "engine/controls.h"
#include "tools/soundtools.h"

inline void pressable(Widget& entry, std::function<void()> tapped, double grown = 1.1, void (*sound)() = BUTTON_SOUND)
{
    entry.onTouch([tapped = std::move(tapped), grown, sound](Widget& sender, TouchPhase phase) {
        if (phase == TouchPhase::Began)
            return sender.setSqueeze(grown);
        if (phase == TouchPhase::Moved)
            return;
        sender.setSqueeze(1);
        if (phase != TouchPhase::Ended)
            return;
        sound();
        tapped();
    });
}
