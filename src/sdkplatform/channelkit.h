// The distribution channel's own kit. Phones get one with the app of their store; this machine has one that
// does as a setting or a test tells it: it signs in, takes money, refuses, cancels, and answers late or never.
#pragma once

#include "house.h"

#include <functional>

class ChannelKit {
public:
    enum Answer { Yes, No, Cancel, Never, Offline };
    Answer start = Yes, login = Yes, pay = Yes;
    double delay = 0.3;              // before it answers, in seconds
    std::string channel = "160100";  // the store that it stands for
    std::string storeKey;            // by which the game's side knows that it is the store
    std::vector<std::pair<std::string, Value>> told; // what it was asked and told, oldest first

    // "login=cancel pay=never delay=2": what is not named stays. False for words that it does not know.
    bool behave(std::string_view words);

    void begin(std::function<void(Answer)> done);
    // With {id, time, sign} of the account that belongs to this device.
    void signIn(std::function<void(Answer, const Value& session)> done);
    void signOut();
    bool signedIn() const { return signedIn_; }
    bool openCentre(); // the channel's page about the player's account; false where it has none
    // Shows the player what he is about to buy, as the channel wants to be told it. Then tells the game server's side that
    // the money is there, as a store does, and the game, with its order's number.
    void takeMoney(const Value& tradeNumber, const Value& product, std::function<void(Answer, const std::string& order)> done);
    void tell(std::string_view what, const Value& with = {});

private:
    void answer(Answer with, std::function<void()> done) const;
    void notify(const std::string& address, std::function<void()> heard);
    std::string deviceUser() const;
    bool signedIn_ = false;
};

extern ChannelKit gKit;
