// simNet is the simulated server: while some early guides run, it answers requests in place of the
// real one, so that every newcomer meets the same fight and the same luck. What it has given is lent:
// the real server books it when it hears of the story, and takes its place.
#pragma once

#include "common/gfun.h"

class SimNet : public SimulatedServer {
public:
    bool isExcludMsg(int command) override; // the real server's in any case
    static bool isCommonMsg(int command);   // swallowed by every guide
    // What comes in place of a reply: nothing for most.
    std::vector<Value> getSimData(const Value& request) override;

    void setStep(int step) { step_ = step; } // replies belong to step 1; at step 0 there are none
    void setSimInfo(std::int64_t plotId, int step) { plotId_ = plotId, step_ = step; }
    void useCommon() { setSimInfo(0, 0); }
    bool fighting() const; // a fight that it has begun still runs
    void booked(); // the real server has given what was lent
    void dispose();

private:
    void lend(const Value& record);

    std::vector<Value> lent_; // the records that have given something
    std::int64_t plotId_ = 0;
    int step_ = 0;
    bool fights_ = false;
};

extern SimNet simNet;
