// A card of stone wakes: part after part strikes it and brings its colours back, and out of a golden one its hero
// leaps. It lies on the card for as long as it lasts, and goes with it.
//
//   cardWaking::begin({.face = card.item(), .rarity = 3, .sign = "job_img_frame", .badge = "frame_lv"}, [this] { close(); });
#pragma once

#include "house.h"

#include "engine/widget.h"

class SP;

class cardWaking : public Node {
public:
    struct Card {
        Widget& face; // what all cards show
        int rarity = 1;
        std::string_view sign, badge; // its parts at the lower and the upper left
        Value hero{};                 // who is heard, and leaps out of a golden one; nobody for creatures
    };
    static cardWaking& begin(const Card& card, std::function<void()> done);

    cardWaking(const Card& card, std::function<void()> done);
    void onEnter() override;
    void finish(); // at once, for whoever taps ahead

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
