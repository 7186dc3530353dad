// The screen that chooses a random opponent for an arena fight. Five reels, as in a slot machine, show possible
// opponents. A light moves over them and stops at the chosen opponent.
#pragma once

#include "scene/pvpscene/pvpscene.h"

#include <array>

class arena_run_head;

class SPvpUI : public baseUI {
public:
    explicit SPvpUI(pvpScene& arena);

private:
    static constexpr int reelCount = 5;
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("Panel_main"), name); }
    void initMyHead();
    void sendFlushDataMess(bool paid);
    void flushDataListener(const Value& reply, bool paid);
    void buyNewOpponents();
    void requestMatch();
    void lightReel(int reel); // counted from 1; 0 switches all lights off
    void moveLight(int step);
    void showMatch();
    void setrunend(bool enabled); // enables the buttons and the reels, or disables them while the reels spin
    void showLineUpOf(const arena_run_head& reel);

    pvpScene& arena_;
    std::array<arena_run_head*, reelCount> heads_{};
    Value opponentOffer_; // the server's reply: {data: possible opponents, rand: number of the chosen opponent, hash}
    int opponentReel_ = 0;
};
