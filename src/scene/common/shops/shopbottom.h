// The bar at the foot of a shop that lays out other goods: free of charge now and then, else for a
// card, else for diamonds.
//
//   shopbottom& bar = binding<shopbottom>(child(page, "bottom"));   a node that includes ui_common/n_shopbottom
//   bar.setRefreshProtocal(CLI_HEISHI_SHUAXIN);
//   bar.setPage(1);
//   ... on each list and each refresh: bar.setInfo(usedFree, freeSince, price, left)
#pragma once

#include "scene/base/baseui.h"

// What it shows and asks for, without its look.
struct ShopRefresh {
    double freeMax = 0, free = 0, freeTime = 0, cooldown = 0; // the next free one comes a cooldown after freeTime
    double price = 0, left = 0, cards = 0;

    enum Mode { Card = 1, AllFree, SomeFree, Diamonds };
    enum Answer { UsedUp, TooFewDiamonds, Send };
    Mode mode() const;
    Answer ask(double diamonds) const;
    void advance(double now); // free ones come back with the time
    double untilFree(double now) const;
};

class shopbottom : public baseCustomWidget {
public:
    static constexpr const char *_name = "shopbottom", *_bindRes = "ui_common/n_shopbottom";

    void onAttach() override;
    void setRefreshProtocal(int command) { prot_ = command; }
    void setPage(int page) { page_ = page; }
    void onRefreshed(std::function<void(const Value& reply)> refreshed) { refreshed_ = std::move(refreshed); }
    void setInfo(double freeUsed, double freeSince, double price, double left);
    void myUpdate(double) override;

private:
    void refresh();
    void write(std::string_view name, std::string_view text); // in each mode that has it
    ShopRefresh state_;
    std::function<void(const Value&)> refreshed_;
    int prot_ = 0, page_ = 0;
    bool known_ = false;
};
