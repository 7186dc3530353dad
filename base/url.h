// Texts as they stand in addresses.
#pragma once

#include <string>
#include <string_view>

namespace base {

std::string fromUrl(std::string_view text); // "b%20y+z" as "b y z"; a broken %xx stays as it is

} // namespace base
