// Calls a function when a page is shown again, after it was hidden or another screen covered it. The player may have
// changed meanwhile what the page shows, for example by getting items. The city's top bar hides its pages while the
// player uses another feature.
//
//   onShownAgain(*this, [this] { showItems(); });
//
// There are three ways to keep an open page up to date. Many pages need more than one of them:
//   - onRoleReloaded() from rolereloaded.h, because the data of all pages can change at midnight.
//   - onEnter(), for a page that only another screen can cover. It is also called when the page opens.
//   - onShownAgain(), for a page that can also be hidden while its screen stays open, like the pages of the top bar.
#pragma once

#include "enginenames.h"

#include <functional>

// Does not call `redraw` when the page appears for the first time.
void onShownAgain(Node& page, std::function<void()> redraw);
