// The shortest and longest names for a guild, in characters.
#pragma once

#include <cstddef>

namespace guildName {

constexpr std::size_t minLength = 2, maxLength = 10;

} // namespace guildName
