// After a trial, heroes can harvest rewards there. This takes some time, and continues while the player uses other
// screens or is offline.
#pragma once

namespace shiLianModule {

bool checkShouGeTime(); // returns whether a harvest has ended and can be collected

} // namespace shiLianModule
