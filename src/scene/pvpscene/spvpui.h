// The screen that draws an opponent for an arena fight. Five drums, as in a slot machine, show possible opponents. A
// light moves over them and stops at the drawn opponent.
#pragma once

#include "scene/pvpscene/pvpscene.h"

#include <array>

class arena_run_head;

class SPvpUI : public baseUI {
public:
    explicit SPvpUI(pvpScene& arena);

private:
    static constexpr int drumCount = 5;
    template <class T = Node> T& part(std::string_view name) const { return child<T>(getChildByName("Panel_main"), name); }
    void initMyHead();
    void sendFlushDataMess(bool paid);
    void flushDataListener(const Value& reply, bool paid);
    void buyNewOpponents();
    void requestMatch();
    void lightDrum(int drum); // counted from 1; 0 switches all lights off
    void moveLight(int step);
    void showMatch();
    void setrunend(bool enabled); // enables the buttons and the drums, or disables them while the drums move
    void showLineUpOf(const arena_run_head& drum);

    pvpScene& arena_;
    std::array<arena_run_head*, drumCount> heads_{};
    Value opponentOffer_; // the server's offer: {data: possible opponents, rand: number of the drawn opponent, hash}
    int drawnDrum_ = 0;
};
