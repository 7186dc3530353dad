// Boxes in which the player exchanges materials from the rewards of a world boss. The first exchange gives the boss
// himself as a hero. After that, the player can get other items.
#pragma once

#include "scene/base/baseui.h"

#include <array>

class SP;

class duihuan_layer : public baseUI {
protected:
    duihuan_layer(std::string_view layout, Node* scene, int boss);
    Widget& addPage(std::string_view layout) const;
    Value row(int number) const;
    // Requests an exchange. `number` is the row in the table of this boss's exchanges. If the exchange succeeds, calls
    // `playEffect`, which returns the length of its effect in seconds. Calls `showReward` after the effect, even if the
    // player has left this box by then.
    void requestExchange(int number, std::function<double()> playEffect, std::function<void()> showReward);

    int boss_;
    SP* figure_;

private:
    bool isExchanging_ = false; // until the reward is shown, so that quick taps do not exchange again
};

// The page on which the player exchanges materials for the boss himself; shown until the player has him as a hero.
class duihuan_layer_first : public duihuan_layer {
public:
    duihuan_layer_first(Node* scene, int boss);

private:
    void updateUI();
    Widget& page_;
};

class duihuan_layer_second : public duihuan_layer {
public:
    duihuan_layer_second(Node* scene, int boss);

private:
    void updateData();
    static constexpr int offerCount = 3;
    std::array<Node*, offerCount> materialNodes_{};
};
