// Keeps a page up to date that shows data of the player:
//
//   keepUpToDate(*this, [this] { showItems(); });
//
// The constructor needs no other call that draws the data. Some pages must also react to other events:
//   - After the reply to its own request, a page redraws itself in the function that it passes to gNet.request().
//   - Other packets can also change the data while the page is open, for example when the player gets items. The page
//     finds them in gNet.pdata (net/gnet.h).
//   - Things that expire while the page is open, such as a monthly card, need a timer: every(1, ...).
//   - onRoleReloaded() is for other reactions than redrawing, for example to close yesterday's offer, or to request
//     messages that were missed while the connection was lost.
//   - onEnter() is for other reactions when the page appears, for example to start an animation, or to report a fight.
#pragma once

#include "enginenames.h"

#include <functional>

// Calls `redraw` when the page opens, and each time it may be outdated:
//   - The page is shown again, after it was hidden or another screen covered it. The player may have got items meanwhile.
//   - The role's data has been loaded again, for example at midnight or after a lost connection.
//   - The player has got VIP points, usually because a payment has been credited. This can happen when the player has
//     already returned from the mall.
// `redraw` must keep what the player has chosen or typed, and the place to which the player has scrolled.
void keepUpToDate(Node& page, std::function<void()> redraw);

// Calls `react` each time the role's data has been loaded again. If another screen covers the page at that time, `react`
// is called later, when the page is on top again.
void onRoleReloaded(Node& page, std::function<void()> react);
