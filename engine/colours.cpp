/*
 * Turns hexadecimal colour text into a Colour; the fallback is returned unless the whole text is a
 * valid number.
 */
#include "engine/colours.h"

#include <charconv>

namespace engine {

Colour readColour(std::string_view text, Colour fallback)
{
    if (text.starts_with('#'))
        text.remove_prefix(1);
    std::uint32_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, 16);
    if ((text.size() != 6 && text.size() != 8) || error != std::errc() || end != text.data() + text.size())
        return fallback;
    // Six digits get full alpha: ff8000 becomes 0xff8000ff, so both forms split alike.
    const std::uint32_t rgba = text.size() == 6 ? number << 8 | 255 : number;
    return {int(rgba >> 24), int(rgba >> 16 & 255), int(rgba >> 8 & 255), int(rgba & 255)};
}

} // namespace engine
