// Sells things out of the bag for gold, or breaks summon stones into dust: as many as the player
// chooses. It stays open; the bag hears the reply and calls updataUI(), or removes it with the last one.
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
    void updataUI(const Value& id); // after a reply
    Widget& Panel_main() const { return getChildByName<Widget>("Panel_main"); }

    // One of the bag's entries, and how many of it: what is sent.
    struct Choice {
        Value uid;
        int most = 0, chosen = 0;
        double each = 0; // gold or dust
        void change(int by) { chosen = std::clamp(chosen + by, 0, most); }
    };
    const Choice& choice() const { return choice_; }

private:
    void setStoneTitle();
    void write();
    void send();
    Label& text(std::string_view name) const { return child<Label>(Panel_main(), name); }

    Choice choice_;
    bool isStone_ = false;
};
