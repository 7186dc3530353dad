// A shop whose goods change at the times in its table, and whenever the player refreshes them. Some refreshes are free;
// others cost a refresh card (an item) or diamonds. Client and server use the same record for the shop.
//
//   const Feature mall([] {
//       registerShop({.record = "heiShi", .pages = "blackmarket", .goods = "blackmarketgroup", .prices = "blackmarketrefresh",
//           .list = CLI_GET_HEISHI_LIST, .buy = CLI_HEISHI_BUY, .refresh = CLI_HEISHI_SHUAXIN});
//   });
//
// The client's part is in src/scene/common/shops/refreshshop.h.
#pragma once

#include "server/commands.h"

namespace server {

struct RefreshShop {
    const char* record; // the shop's field in DataBuff, and in the reply to the command `list`
    const char* pages; // a table that says from which group of goods each of the eight places on a page is filled
    const char* goods; // a table with all goods, and the groups to which they belong
    const char* prices; // a table with the price of the first refresh, the second one and so on, in diamonds
    Command list, buy, refresh;
    Currency currency = Gold; // the currency of goods whose row has none
    // The shop opens at the level of this OPEN_SYSTEM_LEVEL_TYPE (a feature of the game). 0 if it is always open.
    int system = 0;
    bool hasPages = false; // whether the record's field `propGroup` is a list of pages instead of a single page
    // Returns whether the player can buy on a page. If this function is not set, all pages are open.
    std::function<bool(Player&, const Value& page)> isPageOpen = {};
};
void registerShop(const RefreshShop& shop);

} // namespace server
