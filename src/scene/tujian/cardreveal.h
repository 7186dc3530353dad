// The effect that reveals the card of a new hero or creature. The card is grey at first. Its parts, such as the rarity,
// fall onto it one after the other and get their colours. At the end, the hero jumps out of a golden card. The effect
// is a child of the card's node, so it is removed with the card.
//
//   CardReveal::begin({.face = card.item(), .rarity = 3, .lowerLeftPart = "icon", .upperLeftPart = "yueli_img"}, done);
#pragma once

#include "enginenames.h"

#include "engine/widget.h"

class SP;

class CardReveal : public Node {
public:
    struct Card {
        Widget& face; // the node with everything that is painted on the card
        int rarity = 1;
        std::string_view lowerLeftPart, upperLeftPart; // names of the nodes at the card's lower left and upper left
        Value hero{}; // id of the hero who speaks, and jumps out of a golden card; null for creatures
    };
    static CardReveal& begin(const Card& card, std::function<void()> done);

    CardReveal(const Card& card, std::function<void()> done);
    void onEnter() override;
    void finish(); // ends the effect at once, for example when the player taps

private:
    struct FallingPart;
    void play();
    void dropPart(const FallingPart& landing);
    void showHeroJump();
    void speak() const;
    SP& addLight(int which, Vec2 place, double z);
    Node& part(std::string_view name) const;

    Weak<Widget> face_;
    int rarity_;
    std::string lowerLeftPart_, upperLeftPart_;
    Value hero_;
    std::function<void()> done_;
    bool hasStarted_ = false, hasEnded_ = false;
};
