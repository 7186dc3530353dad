// Constants of the dreamland. `doors` is the number of dreams that are open each day. `longestNight` is the largest
// number of fights in a dream that can be skipped at once.
#pragma once

namespace dream {

constexpr int doors = 2;
constexpr double longestNight = 10;

} // namespace dream
