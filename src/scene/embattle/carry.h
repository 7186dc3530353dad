// Not in use: no button of the line-up fills it, and no battle reads it.
// Carry is what goes along into a fight besides the heroes: two potions, a mixture and a meal, one of each place.
// Mixtures and meals show what they give beside the field.
#pragma once

#include "house.h"

#include <array>
#include <vector>

class Carry {
public:
    enum Place { Prop1, Prop2, Mixture, Food };
    explicit Carry(Node& field) : field_(&field) {} // with the places "NodeBuffPos_1" and on

    Value candidates(Place place) const; // ids of what the bag holds for it, one for each stack
    const Value& held(Place place) const { return held_[place]; } // 0 for nothing
    void take(Place place, const Value& itemId);
    Value uids() const; // of the bag's entries, as a battle is told

private:
    struct Buff {
        Value id;
        Ref<Node> icon;
    };
    void addBuff(const Value& id);
    void removeBuff(const Value& id);
    Node* field_;
    std::array<Value, 4> held_{0, 0, 0, 0};
    std::vector<Buff> buffs_;
};
