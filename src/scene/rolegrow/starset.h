// The eight pieces of equipment that a role needs for its next star: the state of each piece, and the price of the
// star.
#pragma once

#include "progress/stars.h"
#include "scene/rolegrow/growpage.h"

struct StarSet {
    // status_in: the role wears the piece. status_have: it is in the bag. status_canCom: the player can craft it.
    // status_nothing: the player neither has it nor can craft it.
    enum Status { status_in = 1, status_have, status_nothing, status_canCom = 5 };
    struct Piece {
        Value id;
        Status status;
        bool isLevelReached; // the role's level is high enough for the piece
    };
    std::vector<Piece> pieces; // empty if the tables have no equipment for this star
    double stones = 0, gold = 0;
    double craftingGold = 0; // gold for crafting all pieces that can be crafted now

    bool exists() const { return !pieces.empty(); }
    bool isLastStar() const { return stones == 0; }
    bool isFilled() const;    // the role wears all pieces
    bool canBeFilled() const; // the role wears each piece, or can put it on now
    bool canEquip() const;    // at least one piece can be put on or crafted
    const Piece* firstCraftable() const;
    const Piece* firstWearable() const;
    bool canPay() const;

private:
    const Piece* findFirst(bool (*fits)(const Piece&)) const;
};
StarSet starSet(const GrowRole& role);

std::string starText(const StarStage& stage); // for example "2星4级"
StarStage starOf(const GrowRole& role);
void showStars(Node& panel, const Value& roleId, StarStage stage); // `panel` is a node that includes ui_rolegrow/stars
