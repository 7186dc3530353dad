// Random numbers from a fixed algorithm: the same seed gives the same numbers on every machine. Each battle has its own
// generator and seed. Code that only affects how things look must use visualRandom(). Otherwise, it would take numbers
// from the sequence that decides battles.
#pragma once

#include <array>
#include <cstdint>

namespace base {

class Random {
public:
    explicit Random(std::uint64_t seed = 1) { reseed(seed); }

    void reseed(std::uint64_t seed);
    std::uint64_t next();
    double fraction();                                         // 0 <= result < 1
    double between(double low, double high);                   // low <= result < high
    std::int64_t integer(std::int64_t low, std::int64_t high); // low <= result <= high
    bool chance(double probability) { return fraction() < probability; }

private:
    std::array<std::uint64_t, 4> state_{};
};

Random& gameRandom();   // decides things outside battles, e.g. which items drop
Random& visualRandom(); // for effects that only change how things look

} // namespace base
