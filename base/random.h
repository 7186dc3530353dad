// Random numbers with a fixed algorithm: the same seed gives the same numbers on every
// machine. What decides a battle draws from a generator of its own, seeded with it;
// whatever is mere decoration draws from decoration(), so looks never change results.
#pragma once

#include <array>
#include <cstdint>

namespace base {

class Random {
public:
    explicit Random(std::uint64_t seed = 1) { reseed(seed); }

    void reseed(std::uint64_t seed);
    std::uint64_t next();
    double fraction();                                  // from 0 up to, not including, 1
    double between(double low, double high);            // a fraction of the way
    std::int64_t whole(std::int64_t low, std::int64_t high); // both may come
    bool chance(double probability) { return fraction() < probability; }

private:
    std::array<std::uint64_t, 4> state_{};
};

Random& play();       // for the game's own decisions outside battles
Random& decoration(); // for looks alone

} // namespace base
