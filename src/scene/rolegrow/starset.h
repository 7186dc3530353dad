// The eight pieces that light a role's next star: what can be done about each, and what the step costs.
#pragma once

#include "progress/goals.h"
#include "scene/rolegrow/growpage.h"

struct StarSet {
    enum Status { status_in = 1, status_have, status_nothing, status_canCom = 5 }; // worn, in the bag, neither, can be made
    struct Piece {
        Value id;
        Status status;
        bool fits; // his level is high enough for it
    };
    std::vector<Piece> pieces; // none where the tables know no set
    double stones = 0, gold = 0;
    double making = 0; // the gold that all pieces cost which can be made

    bool known() const { return !pieces.empty(); }
    bool top() const { return stones == 0; }
    bool filled() const;   // every piece is worn
    bool complete() const; // or could be, without making any
    bool canEquip() const; // something can be put on or made
    const Piece* toMake() const;
    const Piece* toWear() const;
    bool canPay() const;

private:
    const Piece* first(bool (*fits)(const Piece&)) const;
};
StarSet starSet(const GrowRole& role);

std::string starText(const StarStage& at); // "2星4级"
StarStage starOf(const GrowRole& role);
void showStars(Node& panel, const Value& roleId, StarStage at); // a node that includes ui_rolegrow/stars
