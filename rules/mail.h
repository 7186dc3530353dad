// Rules of the game's mail. Letters without attached gifts are deleted after two days, both on the server and on the
// player's device.
#pragma once

namespace mail {

constexpr double secondsUntilDeleted = 2 * 86400;

} // namespace mail
