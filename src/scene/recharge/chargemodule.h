// Keeps track of payments until the server has credited them. The order of a payment is saved on this device as soon as
// it has a number, so that it is not lost by a crash, another purchase, or a change of role or screen.
#pragma once

#include "common/gfun.h"

#include <map>

class chargeModule : public ChargeModule {
public:
    // Called when a role has entered the city; starts to ask the server whether payments were credited.
    void startMonitor();
    void dispose() override;
    // Orders a product of the table `shangpin`. The payment begins when the server has replied. Quick taps order
    // only one product, because each order must be paid.
    void order(const Value& product);
    void orderMade(const Value& tradeNumber) override;
    void setPayBuff(const Value& payment) override;   // receives the result of a payment from the store
    void paymentReceived(const Value& push) override; // called when the server reports that a payment is confirmed
    void chargeMornitor(); // called every half second; asks the server whether the orders were credited
    void sendDelayCheckChargeResult(double delay) override;
    void paymentCredited(const Value& reply) override;
    std::size_t uncreditedOrders() const; // number of this role's paid orders that are not credited yet

private:
    void requestStatus(const Value& order);
    void deleteOrder(std::string_view tradeNumber);

    Value unreportedPayment_;
    // How often the server was asked about each order since the sign-in.
    std::map<std::string, int, std::less<>> attempts_;
    // Number of the order about which the server is being asked, or "".
    std::string askedOrder_;
    double nextRequestTime_ = 0;
    double nextOrderTime_ = 0; // taps before this time order nothing
};

extern chargeModule gCharge;
