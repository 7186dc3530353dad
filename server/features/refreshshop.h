// A shop whose goods change: at the times that its table names, and whenever the player asks for others, which is free
// of charge now and then, else costs a card or diamonds. Client and server keep one record for it.
//
//   const Feature blackMarket([] {
//       openShop({.record = "heiShi", .pages = "blackmarket", .goods = "blackmarketgroup", .prices = "blackmarketrefresh",
//           .list = CLI_GET_HEISHI_LIST, .buy = CLI_HEISHI_BUY, .refresh = CLI_HEISHI_SHUAXIN});
//   });
//
// src/scene/common/shops/refreshshop.h is the client's half.
#pragma once

#include "server/commands.h"

namespace server {

struct RefreshShop {
    const char* record; // of DataBuff, and of the reply to `list`
    const char* pages;  // what lies in each of the eight places of a page
    const char* goods;
    const char* prices; // of the n-th time for diamonds
    Command list, buy, refresh;
    Currency currency = Gold; // of goods that name none
    int system = 0;           // OPEN_SYSTEM_LEVEL_TYPE: closed below its level
    bool paged = false;       // `propGroup` is a list of pages
    std::function<bool(Player&, const Value& page)> sells = {}; // whether the player may buy on this page; all, when not said
};
void openShop(const RefreshShop& shop);

} // namespace server
