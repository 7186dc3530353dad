// Reactions of buttons and pictures to taps.
#pragma once

#include "enginenames.h"

#include "engine/controls.h"
#include "tools/soundtools.h"

// Makes a tap on the button play the button sound and call `tapped`.
inline void onTapWithSound(Node& button, std::function<void()> tapped)
{
    dynamic_cast<Widget&>(button).onTap([tapped = std::move(tapped)] {
        BUTTON_SOUND();
        tapped();
    });
}

inline void onTapWithSound(const Node& parent, std::string_view name, std::function<void()> tapped)
{
    onTapWithSound(child(parent, name), std::move(tapped));
}

// Like onTapWithSound(), but for pictures. A picture also grows to the scale `pressedScale` while it is pressed.
inline void onTapWithZoom(Widget& picture, std::function<void()> tapped, double pressedScale = 1.1,
    void (*sound)() = BUTTON_SOUND)
{
    picture.onTouch([tapped = std::move(tapped), pressedScale, sound](Widget& sender, TouchPhase phase) {
        if (phase == TouchPhase::Began)
            return sender.setPressScale(pressedScale);
        if (phase == TouchPhase::Moved)
            return;
        sender.setPressScale(1);
        if (phase != TouchPhase::Ended)
            return;
        sound();
        tapped();
    });
}
