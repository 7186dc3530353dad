// The popup about a creature. The player summons it for dust, and can then activate it. Active creatures need insight,
// which grows with the player's level.
//
//   screens::show("tujian_life_showUI", Value::record({{"id", 10109}, {"from", screenCentreOf(card)}}));
#pragma once

#include "scene/tujian/cardpopup.h"

class SP;
class Tujian_life_card;

// Returns a text about the creature's skill and the attributes that it adds, with `separator` between the two.
std::string creatureBonusText(const Value& creatureRow, std::string_view separator = "");
Value ownedCreature(const Value& creatureId);
// Returns the record with which a card shows the creature: {jsonData: the creature's row, data: the player's creature}.
Value creatureRecord(const Value& creatureRow);

class tujian_life_showUI : public cardPopup {
public:
    tujian_life_showUI(Node* scene, const Value& argument);

private:
    void initData();
    bool canAfford() const; // whether there is enough dust to summon the creature
    // Whether the player has enough insight, a resource that grows with the player's level, to activate the creature.
    bool hasInsight() const;
    void showSummoning(bool shown);
    void showActivation(bool shown);
    void sendAction(int command, const Value& fields, std::function<void()> done);
    void handleSummoned();
    void handleActivated();
    void handleDeactivated();
    SP& playLight(const std::string& animation, std::function<void()> done);
    Node& action(std::string_view group, std::string_view name) const { return child(child(part("btn_node"), group), name); }
    Parts parts() override;

    Value row_;
    Tujian_life_card* card_ = nullptr;
};
