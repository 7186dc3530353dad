// Constants of the dreamland, a mode with battles for gold, dust and other rewards.
#pragma once

namespace dream {

constexpr int dreamsPerDay = 2;         // number of dreams that are open each day
constexpr double maxSkippedFights = 10; // largest number of fights that a player can skip with one request

} // namespace dream
