// A shop whose goods change at certain times, and when the player refreshes them. Its node must contain eight cells for
// goods (ui_mall/mallobj or ui_pvp/pvpobj) and the bar for refreshing them (ui_common/n_shopbottom):
//
//   constexpr RefreshShop blackMarket{"heiShi", "blackmarket", "blackmarketrefresh", CLI_GET_HEISHI_LIST, CLI_HEISHI_BUY, CLI_HEISHI_SHUAXIN};
//   binding<RefreshShopWidget>(page, blackMarket, "%d", "bottom");   // the cells are named "1" to "8"
//
// Cells inside other nodes are named by their path, for example "box/goods_%d". The widget requests the goods when its
// screen is entered and when new ones are due, and sends the purchases. The server's part is in
// server/features/refreshshop.h.
#pragma once

#include "scene/base/baseui.h"

#include "rules/commands.h"

#include <array>

class buyObjNode;
class mallObj;
class shopbottom;

struct RefreshShop {
    const char* record; // name of the shop's data, both in the role's DataBuff and in the reply to `list`
    const char* timesTable;  // the table with the times at which there are new goods
    const char* pricesTable; // the table with the prices of a refresh, in diamonds
    Command list, buy, refresh;
    bool hasPages = false; // true: the server sends the goods as a list of pages, each with a list of goods
};

class RefreshShopWidget : public baseCustomWidget {
public:
    static constexpr const char* _name = "RefreshShopWidget";

    RefreshShopWidget(const RefreshShop& shop, std::string_view cells, std::string_view bar)
        : shop_(shop), cellNames_(cells), barName_(bar)
    {
    }
    void onAttach() override;
    void onEnter() override { load(); }
    void myUpdate(double) override;

    void load();
    void setPage(int page); // from 1
    // Sets a function that is called when goods or money may have changed.
    void onChange(std::function<void()> function) { changed_ = std::move(function); }

private:
    static constexpr int places = 8;
    Value record() const;
    Value goods() const; // the goods of the current page
    void fill();
    void showBar();
    void open(int place);
    void buy(const Value& item, int page, int place);
    void handlePurchase(const Value& reply, const Value& item, int page, int place);
    void handleRefresh(const Value& reply);

    RefreshShop shop_;
    std::string cellNames_, barName_;
    std::array<mallObj*, places> cells_{};
    shopbottom* bar_ = nullptr;
    Weak<Node> box_; // the box in which the player buys something
    std::function<void()> changed_;
    double newGoodsTime_ = 0; // server time at which there will be new goods; 0: never
    int page_ = 1;
    bool isLoaded_ = false; // whether the goods have been received
};
