// What a screen needs now and then can be bought on the spot, at the price of the best sellers.
#pragma once

#include "house.h"

#include <functional>

// Asks first; `bought` is told when it has come.
void offerSpecialGoods(Node& page, std::int64_t item, std::string_view question, std::function<void()> bought);
