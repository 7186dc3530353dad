// A box in which the player chooses how many pieces of an item to buy. It sends no request, but passes the number to
// the callback. The caller removes the box when the purchase has succeeded.
//
//   buy_goblin_goods_box& box = buy_goblin_goods_box::open(cloak, OBJID::XINDE, price);
//   box.setCallback([](int count) { ... });
#pragma once

#include "scene/base/baseui.h"

class buy_goblin_goods_box : public baseUI {
public:
    explicit buy_goblin_goods_box(Node* scene = nullptr);
    static buy_goblin_goods_box& open(const Value& itemId, std::int64_t currency, double price);

    void setInfo(const Value& itemId, std::int64_t currency, double price);
    void setCallback(std::function<void(int count)> callback) { callback_ = std::move(callback); }
    int sum() const { return sum_; } // the chosen number

private:
    void change(int by);
    int maxCount() const;
    Widget& main() const { return getChildByName<Widget>("Panel_main"); }
    Widget& counter(std::string_view name) const { return child<Widget>(child(main(), "Panel_count_widget"), name); }

    std::function<void(int)> callback_;
    int sum_ = 1;
    double price_ = 0, balance_ = 0;
};
