// Distances and random numbers. Code that influences the result of a battle must pass battle::random as
// `random`, so that the battle can be repeated with the same result.
#pragma once

#include "base/random.h"
#include "engine/geometry.h"

inline double getDistance(engine::Vec2 a, engine::Vec2 b) { return (a - b).length(); }
inline double getDistanceX(engine::Vec2 a, engine::Vec2 b) { return std::abs(a.x - b.x); }
// Returns true with this probability, from 0 to 1.
inline bool RateCheck(double rate, base::Random& random = base::gameRandom()) { return random.fraction() < rate; }
// Returns the amount, randomly changed by up to 5 % and rounded, so that not all hits have the same damage.
inline double floatRandom(double amount, base::Random& random = base::gameRandom())
{
    return std::round(amount * random.between(0.95, 1.05));
}
