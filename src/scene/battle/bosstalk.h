// BossTalk shows a dialogue of bosses and heroes on top of a paused battle. Each tap shows the next line.
#pragma once

#include "enginenames.h"

class DialogueBox;

class BossTalk : public Node {
public:
    // `lines` are ids of the table `missiontalk`; `done` is called after the last line.
    BossTalk(const Value& lines, std::function<void()> done);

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
