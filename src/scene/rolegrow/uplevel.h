// The page on which a hero drinks experience potions. A tap uses one potion. While the finger stays down, more follow,
// faster and faster. The hero's record changes at once, and the request is sent when the finger is lifted.
#pragma once

#include "scene/rolegrow/growpage.h"

// The result of drinking a potion. Potions cannot raise a hero above the main role's level. `AtLimit` means that the
// hero has already reached that level, and `AboveLimit` that its level is already higher than the main role's. `gain`
// is the experience that the hero gets.
struct PotionResult {
    enum { Allowed, AtLimit, AboveLimit } state = Allowed;
    double gain = 0;
};
PotionResult potionResult(const Value& hero, std::int64_t mainLevel, double experience);

class upLevel : public GrowPage {
public:
    explicit upLevel(roleGrowMainUI& screen);
    void updateUI() override;
    void receive(const Value& reply) override;
    void update(double dt) override;
    void handlePageLeft() override;

private:
    struct Cell {
        std::int64_t id;
        double givenExperience;
        double count = 0;
        Node* node;
    };
    void handlePress(Cell& cell, bool down);
    void use(Cell& cell);
    void sendUsedPotions();
    void showCount(Cell& cell);
    void showBar();
    void undoLastPress();
    void playUpLevel();
    double progress() const; // the level plus the part of the way to the next: 12.5 is halfway from 12 to 13

    std::vector<Cell> cells_;
    Cell* pressed_ = nullptr;
    int usedPotions_ = 0;
    // In seconds: the time between two potions, the time since interval_ was last shortened, and the time until the
    // next potion.
    double interval_ = 0, secondsSinceHurry_ = 0, secondsToNext_ = 0;
    // Number of levels that the experience bar has passed without a stop (at most 7). It selects the sound of the next
    // level, which gets higher each time.
    int levelsInRow_ = 0;
    double shownProgress_ = 0; // the value of progress() that the experience bar shows; it rises slowly
    Value shownHero_;          // the record of the shown hero
    Value heroBeforePress_;    // the hero's experience and level before the finger went down
};
