// The second screen after an arena fight. It shows the change of stars, then the diamonds for a stage or rank that was
// reached for the first time, and then reward boxes that the player opens. When the screen is created, it stores the
// player's new standing in the role's record.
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
    std::size_t countOpne_ = 0; // number of boxes that the player has opened
};
