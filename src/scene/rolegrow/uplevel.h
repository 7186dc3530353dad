// A hero drinks experience potions: one for a tap, more and more while the finger stays. What was drunk counts at
// once; the server hears of it when the finger leaves.
#pragma once

#include "scene/rolegrow/growpage.h"

// How much of a potion's experience a hero can take: he never grows beyond the main role.
struct Drink {
    enum { Fine, Level, Above } state = Fine;
    double gain = 0;
};
Drink drink(const Value& hero, std::int64_t mainLevel, double experience);

class upLevel : public GrowPage {
public:
    explicit upLevel(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;
    void update(double dt) override;
    void left() override;

private:
    struct Cell {
        std::int64_t id;
        double gives;
        double count = 0;
        Node* node;
    };
    void press(Cell& cell, bool down);
    void use(Cell& cell);
    void end();
    void showCount(Cell& cell);
    void showBar();
    void takeBack();
    void playUpLevel();
    double progress() const; // the level, and the part of the next one

    std::vector<Cell> cells_;
    Cell* pressed_ = nullptr;
    int used_ = 0;
    double interval_ = 0, tick_ = 0, wait_ = 0; // between potions, to the next hurry, to the next potion
    int climbed_ = 0;                           // levels since the bar last stood still
    double shown_ = 0;                          // what the bar has reached of progress()
    Value whose_;                               // the hero's record
    Value before_;                              // as he was before this press
};
