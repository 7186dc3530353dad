// A shop whose goods change: at certain times, and when the player asks for others. Bound to a node that holds the eight
// cells of goods (ui_mall/mallobj, ui_pvp/pvpobj) and the bar (ui_common/n_shopbottom):
//
//   constexpr RefreshShop blackMarket{"heiShi", "blackmarket", "blackmarketrefresh", CLI_GET_HEISHI_LIST, CLI_HEISHI_BUY, CLI_HEISHI_SHUAXIN};
//   binding<refreshShop>(page, blackMarket, "%d", "bottom");   the cells are called "1" to "8"; "box/goods_%d" for deeper ones
//
// It asks for its goods when it enters a screen and when new ones are due, and sells them. server/features/refreshshop.h
// is the server's half.
#pragma once

#include "scene/base/baseui.h"

#include "rules/commands.h"

#include <array>

class buyObjNode;
class mallObj;
class shopbottom;

struct RefreshShop {
    const char* record; // of DataBuff, and of the reply to `list`
    const char* pages;  // the table that tells when there are new goods
    const char* prices; // of other goods, for diamonds
    Command list, buy, refresh;
    bool paged = false; // its goods are a list of pages
};

class refreshShop : public baseCustomWidget {
public:
    static constexpr const char* _name = "refreshShop";

    refreshShop(const RefreshShop& shop, std::string_view cells, std::string_view bar) : shop_(shop), cellNames_(cells), barName_(bar) {}
    void onAttach() override;
    void onEnter() override { load(); }
    void myUpdate(double) override;

    void load();
    void setPage(int page); // from 1
    void onChange(std::function<void()> function) { changed_ = std::move(function); } // goods or money are others now

private:
    static constexpr int places = 8;
    Value record() const;
    Value goods() const; // of the page that is shown
    void fill();
    void showBar();
    void open(int place);
    void buy(const Value& thing, int page, int place);
    void bought(const Value& reply, const Value& thing, int page, int place);
    void refreshed(const Value& reply);

    RefreshShop shop_;
    std::string cellNames_, barName_;
    std::array<mallObj*, places> cells_{};
    shopbottom* bar_ = nullptr;
    Weak<Node> box_; // in which something is bought
    std::function<void()> changed_;
    double next_ = 0; // when there are new goods
    int page_ = 1;
};
