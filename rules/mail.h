// Letters without gifts go after two days, from the server's record as from the device.
#pragma once

namespace mail {

constexpr double keptFor = 2 * 86400;

} // namespace mail
