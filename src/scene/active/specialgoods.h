// Sells an item directly on the screen that needs it, for the price in the table `hotsale`.
#pragma once

#include "enginenames.h"

#include <functional>

// Opens a box with `question`, in which the player can buy one piece of the item. `bought` is called when the purchase
// has succeeded.
void offerSpecialGoods(Node& page, std::int64_t itemId, std::string_view question, std::function<void()> bought);
