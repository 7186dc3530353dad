// MissionEnd handles the end of a stage, a trial or a dreamland level. It reports the result to the server. When the
// reply arrives, it updates the campaign's progress and opens the result screen with the rewards.
#pragma once

#include "scene/battle/modebattle.h"
#include "scene/battle/resultscreen.h"

class MissionEnd {
public:
    explicit MissionEnd(modeBattle& battle) : battle_(battle) {}

    void sendBattleEndMessage();
    bool receive(const Value& packet);             // returns false if it does not handle this packet
    void backBattleEndMessage(const Value& reply); // called when the server has accepted the result
    void handleNewRuns();

private:
    modeBattle& battle_;
    Weak<Node> screen_;
};

// Returns the rewards for the victory screen as a list of {id, num}. The enemies' drops come first; drops of the same
// item are added up. The rewards in the server's reply follow.
Value awardProps(const Value& setUp, const Value& reply, double overKillGold);
