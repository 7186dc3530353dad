/*
 * Forwards the arrow's touches to the callback unless that is missing or blocked; the brightness
 * and the sound follow the touch in either case.
 */
#include "scene/common/arrownode.h"

#include "tools/soundtools.h"

void arrowNode::onAttach()
{
    constexpr double normalOpacity = 127.5;
    Widget& arrow = getChildByName<Widget>("arrow");
    arrow.setOpacity(normalOpacity);
    arrow.onTouch([this, &arrow](Widget&, TouchPhase phase) {
        // The callback may remove the arrow from the scene, but its opacity is still set
        // afterwards.
        const Ref<Node> keepAlive(&arrow);
        if (const auto function = function_; function && !isBlocked_)
            function(phase);
        if (phase == TouchPhase::Began)
            arrow.setOpacity(255);
        else if (phase != TouchPhase::Moved) {
            BUTTON_SOUND();
            arrow.setOpacity(normalOpacity);
        }
    });
}
