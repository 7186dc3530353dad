// What a fight has changed: stars come or go, a tier that was never reached before pays, and one of three boxes may be
// opened. The role's record has it all as soon as this is made.
#pragma once

#include "scene/pvpscene/pvpscene.h"

class arena_head;

class Arena_result : public baseUI {
public:
    Arena_result(pvpScene& arena, bool won);
    void close() override;

private:
    static constexpr int boxes = 3;
    Node& box(int number) const { return child(getChildByName("Panel_box"), format("box_%d", number)); }
    void showHero();
    void setHead();
    void starAniOver();
    void goOn();
    void open(int number);
    void mayLeave();

    pvpScene& arena_;
    bool isWin_;
    arena_head* head_;
    std::size_t countOpne_ = 0; // of the boxes that it may be
};
