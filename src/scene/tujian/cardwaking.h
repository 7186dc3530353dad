// The effect with which the grey card of a new hero or creature gets its colours. The card's parts fall onto it one
// after the other, and a hero jumps out of a golden card. The effect is a sibling of the card's face, so it is removed
// with the card.
//
//   cardWaking::begin({.face = card.item(), .rarity = 3, .sign = "job_img_frame", .badge = "frame_lv"}, [this] { close(); });
#pragma once

#include "house.h"

#include "engine/widget.h"

class SP;

class cardWaking : public Node {
public:
    struct Card {
        Widget& face; // the node with everything that is painted on the card
        int rarity = 1;
        std::string_view sign, badge; // names of the face's parts at the lower left and the upper left
        Value hero{};                 // id of the hero who speaks and jumps out of a golden card; null for creatures
    };
    static cardWaking& begin(const Card& card, std::function<void()> done);

    cardWaking(const Card& card, std::function<void()> done);
    void onEnter() override;
    void finish(); // ends the effect at once, for example when the player taps

private:
    struct Landing;
    void play();
    void land(const Landing& landing);
    void leap();
    void speak() const;
    SP& light(int which, Vec2 place, double z);
    Node& part(std::string_view name) const;

    Weak<Widget> face_;
    int rarity_;
    std::string sign_, badge_;
    Value hero_;
    std::function<void()> done_;
    bool begun_ = false, over_ = false;
};
