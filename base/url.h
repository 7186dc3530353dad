// Decodes texts from URLs.
#pragma once

#include <string>
#include <string_view>

namespace base {

std::string urlDecoded(std::string_view text); // turns "b%20y+z" into "b y z"; an invalid %xx stays as it is

} // namespace base
