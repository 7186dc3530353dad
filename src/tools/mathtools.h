// Distances and chances. What decides a battle passes the battle's own random numbers.
#pragma once

#include "base/random.h"
#include "engine/geometry.h"

inline double getDistance(engine::Vec2 a, engine::Vec2 b) { return (a - b).length(); }
inline double getDistanceX(engine::Vec2 a, engine::Vec2 b) { return std::abs(a.x - b.x); }
inline bool RateCheck(double rate, base::Random& random = base::play()) { return random.fraction() < rate; } // 0 never, 1 always
// A whole number around an amount, so that no two blows are alike. 0 stays 0.
inline double floatRandom(double amount, base::Random& random = base::play()) { return std::round(amount * random.between(0.95, 1.05)); }
