// Computes SHA-1, only because an older account service requires it. Don't use it for anything new, because it is no
// longer secure.
#pragma once

#include <string>
#include <string_view>

namespace native {

std::string sha1(std::string_view text); // in hexadecimal digits

} // namespace native
