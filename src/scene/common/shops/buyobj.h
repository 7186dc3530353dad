// Goods in shops: the cell in which one lies, and the box that opens when it is tapped.
//
//   buyObjNode& box = buyObjNode::open(Value::record({{"id", 111408}, {"cost", 300}, {"costType", 49}}));
//   box.setbuyCallback(*this, [=] { gNet.SendPack(...); });       once it can be paid in diamonds
//   ... on the reply: box.refresh() or box.close()
//
// The shop compares prices in other currencies itself.
#pragma once

#include "scene/base/baseui.h"

#include <optional>

class propClone;
class propInfoUI;

// Heads of those who need the item, in a list beside it. False, and an empty list, where nobody does.
bool showWhoNeeds(const Value& itemId, const Node& holder); // of a "list" and a "sliderbar"

class buyObjNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "buyObjNode", *_bindRes = "ui_common/n_buyObj";

    void onAttach() override;
    static buyObjNode& open(const Value& info); // above the current screen
    // {id, count, cost, costType: the currency's item, buyGray: may not be bought, or a text that says why}, and whatever
    // the shop keeps with it.
    void setInfo(const Value& info);
    void setbuyCallback(Node& shop, std::function<void()> buy); // for as long as the shop is there
    void refresh();                // how many one has may have changed
    void showUseButtonIfHaveMore(); // for what is used from the bag
    void hideList();
    void close();
    const Value& info() const { return info_; }

private:
    void showThing();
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
    // A count of 0 is sold out, none is for sale. `tag` chooses one of four signs, `rank` tells a best seller's place.
    void setInfo(const Value& id, double price, std::int64_t currency, int tag, const Value& count, const Value& rank = {});
    void sold(bool out);
    void select(bool chosen);
    void showTishi(bool wanted); // one of the player's heroes can use it

private:
    propClone* obj_ = nullptr;
};
