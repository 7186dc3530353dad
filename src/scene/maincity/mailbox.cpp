/*
 * Shows a mailbox that can be tapped and whose animation tells whether a mail with state 0 is
 * waiting. Place and animations depend on the player's side. Nothing here watches gMailList, so
 * refresh must be called after it changes.
 */
#include "scene/maincity/mailbox.h"

#include "common/spine.h"
#include "common/userdata.h"
#include "rules/cells.h"
#include "scene/base/press.h"

#include "base/clock.h"
#include "engine/controls.h"

Mailbox::Mailbox(bool horde, std::function<void()> tapped) : box_(add(SP::create("ui_0448"))), isHorde_(horde)
{
    constexpr Size size{95, 140};
    constexpr double minTapInterval = 0.1;
    setPosition(horde ? Vec2{755, 539} : Vec2{787, 490});
    box_.setName("youxiangSpine");
    Panel& area = create<Panel>(size);
    area.setAnchor(0.5, 0);
    onTapWithZoom(area, [this, tapped = std::move(tapped)] {
        const double now = clock::monotonic();
        if (!lastTap_ || now - *lastTap_ >= minTapInterval)
            tapped();
        // Ignored taps count too: of taps at 0, 0.06 and 0.12 seconds, only the first gets
        // through.
        lastTap_ = now;
    });
    refresh();
}

void Mailbox::play(std::string_view animation, bool loop) { box_.setAnimation(0, animation, loop); }

void Mailbox::refresh()
{
    constexpr double secondsBetween = 5.5;
    // Ends the repeating sequence of an earlier refresh, which would otherwise play "2" again over
    // the new animation.
    box_.stopActions();
    if (!anyOf(gMailList, [](const Value& mail) { return mail["state"].integer() == 0; }))
        play(isHorde_ ? "1" : "3", false);
    else if (isHorde_)
        box_.run(forever(sequence({[this] { play("2", false); }, delay(secondsBetween)})));
    else
        play("4", true);
}
