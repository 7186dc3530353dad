// Constants of the dreamland. `dreamsPerDay` is the number of dreams that are open each day. `maxSkippedFights` is the
// largest number of fights in a dream that can be skipped at once.
#pragma once

namespace dream {

constexpr int dreamsPerDay = 2;
constexpr double maxSkippedFights = 10;

} // namespace dream
