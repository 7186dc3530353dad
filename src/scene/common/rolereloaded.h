// Calls a function when the client has loaded the role's data again. The server requests this when much has changed at
// once, for example at midnight. Pages that do not use this function would still show yesterday's data.
//
//   onRoleReloaded(*this, [this] { showDays(); });
#pragma once

#include "enginenames.h"

#include <functional>

// While another screen covers the page, `redraw` is not called. It is called when the page is on top again.
void onRoleReloaded(Node& page, std::function<void()> redraw);
