// The server lets a role that plays be loaded anew when much has changed at once, as each midnight does: what a page
// shows may be yesterday's then.
//
//   onLoadedAnew(*this, [this] { showDays(); });
#pragma once

#include "house.h"

#include <functional>

void onLoadedAnew(Node& page, std::function<void()> redraw); // also when it was covered meanwhile
