// MissionEnd is how a stage, a trial or a dreamland level ends: the report to the server, and what
// its answer brings, which is progress, rewards and the screen that shows them.
#pragma once

#include "scene/battle/modebattle.h"
#include "scene/battle/resultscreen.h"

class MissionEnd {
public:
    explicit MissionEnd(modeBattle& battle) : battle_(battle) {}

    void sendBattleEndMessage();
    bool receive(const Value& packet);               // false: it is about something else
    void backBattleEndMessage(const Value& reply);   // after a success
    void runsAdded();

private:
    modeBattle& battle_;
    Weak<Node> screen_;
};

// What the victory screen lists: {id, num}. Of the enemies' drops each thing once, then the server's.
Value awardProps(const Value& setUp, const Value& reply, double overKillGold);
