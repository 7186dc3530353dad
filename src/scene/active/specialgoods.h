// Sells an item directly on the screen that needs it, for the price in the table `hotsale`.
#pragma once

#include "enginenames.h"

#include <functional>

// Asks the player whether to buy one `item`. Calls `bought` when the purchase has succeeded.
void offerSpecialGoods(Node& page, std::int64_t item, std::string_view question, std::function<void()> bought);
