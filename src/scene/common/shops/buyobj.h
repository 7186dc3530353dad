// Widgets for goods in shops: mallObj is the cell of an item, and buyObjNode is the box that opens when the cell is
// tapped.
//
//   buyObjNode& box = buyObjNode::open(Value::record({{"id", 111408}, {"cost", 300}, {"costType", 49}}));
//   box.setbuyCallback(*this, [=] { gNet.SendPack(...); });       // not called if the player has too few diamonds
//   ... on the reply: box.refresh() or box.close()
//
// For prices in other currencies, the callback must check whether the player has enough.
#pragma once

#include "scene/base/baseui.h"

#include <optional>

class propClone;
class propInfoUI;

// Shows the portraits of the heroes that can use the item. `holder` contains the nodes "list" and "sliderbar". Returns
// false if no hero can use the item.
bool showHeroesThatUse(const Value& itemId, const Node& holder);

class buyObjNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "buyObjNode", *_bindRes = "ui_common/n_buyObj";

    void onAttach() override;
    static buyObjNode& open(const Value& info); // opens the box on the current screen
    // `info` has the fields id, count, cost, costType (the currency's item id) and buyGray. If buyGray is true or a
    // text, the item cannot be bought, and the text is shown on the button. The shop may add fields of its own.
    void setInfo(const Value& info);
    // Sets the function that buys the item. If the node `shop` no longer exists when the player buys, the box only
    // closes.
    void setbuyCallback(Node& shop, std::function<void()> buy);
    void refresh(); // updates the number of owned items
    // Shows a use button instead of the buy button if the player already has the item.
    void showUseButtonIfHaveMore();
    void hideList();
    void close();
    const Value& info() const { return info_; }

private:
    void showItem();
    void showPrice();
    void buy();
    void use();
    Node& base() const { return getChildByName("base"); }
    Node& part(std::string_view name) const { return child(child(base(), "propinfo"), name); }

    Value info_;
    Weak<Node> shop_;
    std::function<void()> buy_;
    propInfoUI* panel_ = nullptr;
    bool isshowUseButtonIfHaveMore_ = false;
};

class mallObj : public baseCustomWidget {
public:
    static constexpr const char *_name = "mallObj", *_bindRes = "ui_mall/mallobj";

    void onAttach() override;
    // If `count` is 0, the item is sold out. If it is missing, the item is for sale, but no number is shown. `tag`
    // selects the label in the corner of the cell: 1: always available, 2: rare, 3: popular, 4: special offer. `rank`
    // is the position among the best sellers, or a missing value.
    void setInfo(const Value& id, double price, std::int64_t currency, int tag, const Value& count, const Value& rank = {});
    void sold(bool out);
    void select(bool chosen);
    void showTishi(bool isUsable); // marks an item that one of the player's heroes can use

private:
    propClone* obj_ = nullptr;
};
