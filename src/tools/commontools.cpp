/*
 * Schedules functions on the director's game-wide timers, so that they don't depend on a
 * particular node, and passes payment data and the end of the game on to `gFun`.
 */
#include "tools/commontools.h"

#include "common/gfun.h"
#include "common/userdata.h"

#include "engine/director.h"

Node::Timer performWithDelayGlobal(std::function<void()> function, double delay)
{
    // An empty function schedules nothing and returns 0 as the timer.
    return function ? director().after(delay, std::move(function)) : 0;
}
Node::Timer performWithDelayForever(std::function<void()> function, double interval)
{
    return director().every(interval, std::move(function));
}
void unscheduleGlobal(Node::Timer timer) { director().cancel(timer); }

void afterRemoval(Node& node, std::function<void()> function)
{
    node.on(Node::Event::Cleanup, [function = std::move(function)] {
        performWithDelayGlobal([function] {
            // Checked when the timer fires, because the player may have signed out between the
            // removal and this step.
            if (gPLAYER.isInit())
                function();
        });
    });
}

void payCallback(const Value& payment) { gFun.charge->setPayBuff(payment); }
void disposeGame() { gFun.task->dispose(); }
