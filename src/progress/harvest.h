// When the player has won a trial (a kind of battle), heroes can stay at its place to harvest rewards. A harvest takes
// some time. It continues while the player uses other screens or is offline.
#pragma once

namespace shiLianModule {

bool checkShouGeTime(); // returns whether a harvest has ended and can be collected

} // namespace shiLianModule
