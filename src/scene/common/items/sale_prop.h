// A box that sells items from the bag for gold, or turns summoning stones into dust (a currency). The player chooses
// the number. The box stays open after a sale. The bag receives the reply and calls updataUI(), or removes the box if
// no item is left.
//
//   const auto box = make<Sale_prop>(this);
//   box->setUIInfo(itemId, isStone);
//   add(box).showScaleEffect(&box->Panel_main());
#pragma once

#include "scene/base/baseui.h"

#include "engine/label.h"

#include <algorithm>

class Sale_prop : public baseUI {
public:
    explicit Sale_prop(Node* scene = nullptr);

    void setUIInfo(const Value& id, bool isStone = false);
    void updataUI(const Value& id); // updates the box after the server's reply
    Widget& Panel_main() const { return getChildByName<Widget>("Panel_main"); }

    // The item's entry in the bag, and the number that the player has chosen.
    struct Choice {
        Value uid;
        int maxCount = 0, selectedCount = 0;
        double pricePerPiece = 0; // how much gold or dust the player gets for one piece
        void change(int by) { selectedCount = std::clamp(selectedCount + by, 0, maxCount); }
    };
    const Choice& choice() const { return choice_; }

private:
    void setStoneTitle();
    void updateTexts();
    void send();
    Label& text(std::string_view name) const { return child<Label>(Panel_main(), name); }

    Choice choice_;
    bool isStone_ = false;
};
