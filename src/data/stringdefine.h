// Texts to which tables refer by a short code.
#pragma once

#include <string_view>

std::string_view STR_MALL(std::string_view code);
std::string_view STR_VIP(std::string_view code); // a line of the VIP page; "" if the code is unknown
