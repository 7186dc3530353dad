// The harvest of a trial, which goes on while the player is elsewhere.
#pragma once

namespace shiLianModule {

bool checkShouGeTime(); // it is over, and waits to be fetched

} // namespace shiLianModule
