// Simulates the SDK of a distribution channel (an app store). On a real phone, the store's SDK signs players in and
// takes their payments. Settings and tests choose how this simulation answers: it accepts, refuses or cancels, and
// answers late or never.
#pragma once

#include "enginenames.h"

#include <functional>

class SimulatedChannelSdk {
public:
    enum Answer { Yes, No, Cancel, Never, Offline };
    Answer start = Yes, login = Yes, pay = Yes;
    double delay = 0.3; // seconds before each answer
    std::string channel = "160100"; // id of the simulated store
    std::string storeKey; // key with which the store signs its messages to the game's server
    // The last 100 calls to the SDK with their arguments, oldest first.
    std::vector<std::pair<std::string, Value>> calls;

    // Changes `start`, `login`, `pay`, `delay` and `channel`. `words` is a text such as "login=cancel pay=never
    // delay=2". Returns false if it contains unknown words.
    bool configure(std::string_view words);

    void begin(std::function<void(Answer)> done);
    // Signs in with the account of this device. `session` is {id, time, sign}, or a missing value if there was no
    // sign-in.
    void signIn(std::function<void(Answer, const Value& session)> done);
    void signOut();
    bool signedIn() const { return signedIn_; }
    bool openAccountPage(); // opens the channel's page about the player's account; returns false if there is none
    // Simulates a payment. `product` describes the purchase in the format of the channel. If the payment succeeds, the
    // game's server is notified, as a store would do. Then `done` gets the store's number of the order.
    void simulatePayment(const Value& tradeNumber, const Value& product,
        std::function<void(Answer, const std::string& order)> done);
    // Simulates a call to the SDK: only adds it to `calls`.
    void recordCall(std::string_view what, const Value& arguments = {});

private:
    void answer(Answer result, std::function<void()> done) const;
    void notify(const std::string& address, std::function<void()> done);
    std::string deviceUser() const;
    bool signedIn_ = false;
};

extern SimulatedChannelSdk gSimulatedSdk;
