// The shortest and longest names for a guild, in characters.
#pragma once

#include <cstddef>

namespace guildName {

constexpr std::size_t shortest = 2, longest = 10;

} // namespace guildName
