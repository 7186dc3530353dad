// Money that was paid, until the server has credited it. Paid orders are kept on the device: neither a crash, nor
// another purchase, nor a change of screen loses one.
#pragma once

#include "common/gfun.h"

class chargeModule : public ChargeModule {
public:
    void begin(); // a role is in: its waiting orders are asked about anew
    void setPayBuff(const Value& payment) override; // from the channel
    void chargeMornitor();                          // takes it to the server; each half second
    void sendDelayCheckChargeResult(double delay) override;
    void confirmed(const Value& reply) override;

private:
    void ask();
    Value paid() const; // the role's orders that wait, oldest first

    Value pending_;
    int attempts_ = 0;
    bool asking_ = false;
};

extern chargeModule gCharge;
