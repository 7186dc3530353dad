// CarriedItems stores the items that the player takes into a fight: two potions, a mixture and a meal. The effects of
// the mixture and the meal are shown as icons on the line-up screen. This class is not in use: no button lets the
// player choose items, and no battle reads them.
#pragma once

#include "enginenames.h"

#include <array>
#include <vector>

class CarriedItems {
public:
    enum Place { Prop1, Prop2, Mixture, Food };
    // `field` contains the nodes "NodeBuffPos_1", "NodeBuffPos_2" and so on, at which the icons of the effects are
    // shown.
    explicit CarriedItems(Node& field) : field_(&field) {}

    Value candidates(Place place) const; // ids of the items in the bag that fit this slot, one for each stack
    // Returns the id of the item that is chosen for this slot; 0: none.
    const Value& chosen(Place place) const { return chosen_[place]; }
    void choose(Place place, const Value& itemId);
    Value uids() const; // uids of the chosen items in the bag, for the set-up of a battle

private:
    struct Buff {
        Value id;
        Ref<Node> icon;
    };
    void addBuff(const Value& id);
    void removeBuff(const Value& id);
    Node* field_;
    std::array<Value, 4> chosen_{0, 0, 0, 0};
    std::vector<Buff> buffs_;
};
