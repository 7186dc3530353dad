#include "base/random.h"

#include <bit>
#include <utility>

namespace base {

// The state is derived from the seed with splitmix64. next() implements xoshiro256**.
void Random::reseed(std::uint64_t seed)
{
    for (std::uint64_t& part : state_) {
        std::uint64_t mixed = seed += 0x9e3779b97f4a7c15u;
        mixed = (mixed ^ mixed >> 30) * 0xbf58476d1ce4e5b9u;
        mixed = (mixed ^ mixed >> 27) * 0x94d049bb133111ebu;
        part = mixed ^ mixed >> 31;
    }
}

std::uint64_t Random::next()
{
    const std::uint64_t result = std::rotl(state_[1] * 5, 7) * 9;
    const std::uint64_t shifted = state_[1] << 17;
    state_[2] ^= state_[0];
    state_[3] ^= state_[1];
    state_[1] ^= state_[2];
    state_[0] ^= state_[3];
    state_[2] ^= shifted;
    state_[3] = std::rotl(state_[3], 45);
    return result;
}

double Random::fraction() { return static_cast<double>(next() >> 11) * 0x1.0p-53; }

double Random::between(double low, double high) { return low + (high - low) * fraction(); }

std::int64_t Random::integer(std::int64_t low, std::int64_t high)
{
    if (high < low)
        std::swap(low, high);
    const std::uint64_t span = static_cast<std::uint64_t>(high) - static_cast<std::uint64_t>(low) + 1;
    if (span == 0)
        return static_cast<std::int64_t>(next());
    // 2^64 is usually not a multiple of `span`, so low results would be slightly more likely than high ones. To avoid
    // this, numbers from the largest multiple of `span` on are skipped.
    const std::uint64_t limit = ~std::uint64_t{0} / span * span;
    std::uint64_t number = next();
    while (number >= limit)
        number = next();
    return static_cast<std::int64_t>(static_cast<std::uint64_t>(low) + number % span);
}

Random& gameRandom()
{
    static Random random;
    return random;
}

Random& visualRandom()
{
    static Random random(2);
    return random;
}

} // namespace base
