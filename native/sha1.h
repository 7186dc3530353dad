// The digest that an older account service asks for. For nothing new: it has been broken.
#pragma once

#include <string>
#include <string_view>

namespace native {

std::string sha1(std::string_view text); // in hexadecimal digits

} // namespace native
