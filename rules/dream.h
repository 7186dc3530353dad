// The dreamland: two doors a day, and how often one may sleep through what lies behind one.
#pragma once

namespace dream {

constexpr int doors = 2;
constexpr double longestNight = 10;

} // namespace dream
