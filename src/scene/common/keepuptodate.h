// Keeps a page up to date that shows data of the player:
//
//   keepUpToDate(*this, [this] { showItems(); });
//
// This is all that most pages need. Three other ways are for other tasks than redrawing:
//   - onRoleReloaded(), to react to a new day, for example by closing a box whose offer has changed.
//   - onEnter(), for animations when the page appears.
//   - gNet.pdata (net/gnet.h), for packets that change the player's data while the page is open.
#pragma once

#include "enginenames.h"

#include <functional>

// Calls `redraw` when the page opens, and each time it may be outdated:
//   - The page is shown again, after it was hidden or another screen covered it. The player may have got items meanwhile.
//   - The role's data has been loaded again, for example at midnight or after a lost connection.
//   - A payment has been credited. This can happen when the player has already returned from the mall.
// `redraw` must keep what the player has chosen or typed, and the place to which the player has scrolled.
void keepUpToDate(Node& page, std::function<void()> redraw);

// Calls `react` each time the role's data has been loaded again. If another screen covers the page at that time, `react`
// is called later, when the page is on top again.
void onRoleReloaded(Node& page, std::function<void()> react);
