// Calls a function when a page is shown again, after it was hidden or another screen covered it. The player may have
// changed meanwhile what the page shows, for example by getting items. The city's top bar hides its pages while the
// player uses another feature.
//
//   onShownAgain(*this, [this] { showItems(); });
#pragma once

#include "enginenames.h"

#include <functional>

// Does not call `redraw` when the page appears for the first time.
void onShownAgain(Node& page, std::function<void()> redraw);
