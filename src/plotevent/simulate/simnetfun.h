// The simulated server. While some early tutorials run, it answers requests in place of the real server, so that each
// new player gets the same battles and the same rewards. These rewards are temporary. When the tutorial reports to the
// real server that its story was shown, the real server grants real rewards, and removeTemporaryRewards() removes the
// temporary ones.
#pragma once

#include "common/gfun.h"

class SimNet : public SimulatedServer {
public:
    bool isExcludMsg(int command) override; // returns whether this command always goes to the real server
    // Returns whether the main city sends this command when it opens. No tutorial needs a reply to it.
    static bool isCommonMsg(int command);
    // Returns the packets that take the place of the real reply. For most requests, there are none.
    std::vector<Value> getSimData(const Value& request) override;

    void setStep(int step) { step_ = step; } // 1: the simulated server answers requests; 0: it doesn't
    void setSimInfo(std::int64_t plotId, int step) { plotId_ = plotId, step_ = step; }
    void useCommon() { setSimInfo(0, 0); }
    bool isFighting() const; // returns whether a battle that the simulated server has started is still running
    void removeTemporaryRewards(); // called when the real server has granted the rewards; removes the temporary ones
    void dispose();

private:
    void addTemporaryRewards(const Value& record);

    std::vector<Value> temporaryRewards_; // the packets with temporary items and heroes
    std::int64_t plotId_ = 0;
    int step_ = 0;
    bool isFighting_ = false;
};

extern SimNet simNet;
