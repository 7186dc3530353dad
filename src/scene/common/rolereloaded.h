// Calls a function when the client has loaded the role's data again. The server requests this when much has changed at
// once, for example at midnight. Pages that do not use this function would still show yesterday's data.
//
//   onRoleReloaded(*this, [this] { showDays(); });
//
// shownagain.h explains how to update a page when the player returns to it.
#pragma once

#include "enginenames.h"

#include <functional>

// Calls `redraw` each time the role's data has been loaded again. If another screen covers the page at that time,
// `redraw` is called later, when the page is on top again.
void onRoleReloaded(Node& page, std::function<void()> redraw);
