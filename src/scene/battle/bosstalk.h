// BossTalk lets bosses and heroes speak over a battle that stands still: one line a tap.
#pragma once

#include "house.h"

class DialogueBox;

class BossTalk : public Node {
public:
    // Null where there is no dialogue box. `lines` are rows of `missiontalk`.
    static Ref<BossTalk> create(const Value& lines, std::function<void()> done);
    BossTalk(const Value& lines, const Ref<Node>& box, std::function<void()> done);

    void onEnter() override;

private:
    void talk();
    void next();

    Value lines_;
    std::size_t at_ = 0;
    Ref<Node> box_;
    DialogueBox& dialogue_;
    std::function<void()> done_;
    bool begun_ = false;
};
