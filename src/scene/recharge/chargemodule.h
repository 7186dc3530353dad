// Money that was paid, until the server has credited it. Orders are kept on the device from the moment they get
// their number: neither a crash, nor another purchase, nor a change of role or screen loses one.
#pragma once

#include "common/gfun.h"

#include <map>

class chargeModule : public ChargeModule {
public:
    void begin(); // a role is in: its orders are asked about
    void dispose() override;
    void orderMade(const Value& tradeNumber) override;
    void setPayBuff(const Value& payment) override; // from the channel
    void storePaid(const Value& push) override;     // the server has heard from the store
    void chargeMornitor();                          // takes it to the server; each half second
    void sendDelayCheckChargeResult(double delay) override;
    void confirmed(const Value& reply) override;
    std::size_t waiting() const; // paid orders of this role that are not credited yet

private:
    void ask(const Value& order);
    void drop(std::string_view tradeNumber);

    Value pending_;
    std::map<std::string, int, std::less<>> attempts_; // by the order's number, in this role's time
    std::string asked_;                               // the order that the server is asked about now
    double askAgain_ = 0;
};

extern chargeModule gCharge;
