/*
 * Passes each touch phase to its handler, after a check of the surrounding dialogue box if the
 * touch has ended.
 */
#include "scene/eventui/touchtrigger.h"

#include "scene/common/dialoguebox.h"
#include "tools/soundtools.h"

touchTrigger::touchTrigger()
{
    onTouch([this](Widget&, TouchPhase phase) {
        if (phase == TouchPhase::Ended)
            return tapped();
        const auto function = phase == TouchPhase::Began ? began_ : phase == TouchPhase::Moved ? moved_ : cancelled_;
        if (function)
            function();
    });
}

void touchTrigger::setTouchAnchor(double x, double y)
{
    setAnchor(x, y);
    setPosition(0, 0);
}

void touchTrigger::tapped()
{
    // This reference keeps the parent alive until the handler returns, even if the handler removes
    // it.
    const Ref<Node> keepAlive(parent());
    const auto box = dynamic_cast<DialogueBox*>(keepAlive.get());
    if (box && !box->isFinish())
        return;
    if (const auto function = ended_) {
        BUTTON_SOUND();
        function();
    }
}
