// The second screen after an arena fight. It shows the change of stars. Then it shows the diamonds for an arena tier
// or a rank that the player has reached for the first time, and reward boxes that the player can open. When the screen
// is created, it stores the player's new tier and stars in the role's record.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class arena_head;

class Arena_result : public baseUI {
public:
    Arena_result(pvpScene& arena, bool won);
    void close() override;

private:
    static constexpr int boxCount = 3;
    Node& box(int number) const { return child(getChildByName("Panel_box"), format("box_%d", number)); }
    void showHero();
    void setHead();
    void starAniOver();
    void showBoxes();
    void open(int number);
    void showCloseButton();

    pvpScene& arena_;
    bool isWin_;
    arena_head* head_;
    std::size_t countOpne_ = 0; // number of reward boxes that the player has opened
};
