// Constants of the dreamland. Its battles are called dreams, and give gold, dust and other rewards.
#pragma once

namespace dream {

constexpr int dreamsPerDay = 2;         // number of dreams that players can fight each day
constexpr double maxSkippedFights = 10; // largest number of fights that a player can skip with one request

} // namespace dream
