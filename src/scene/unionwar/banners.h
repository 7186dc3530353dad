// The banners that a guild may still choose.
#pragma once

#include "scene/unionwar/unionbattle.h"

class union_battle_choose_sign : public baseUI {
public:
    // Asks the server for them first. `confirmed` is called when one is chosen, before it is sent.
    static void open(Node& asks, unionbattle& war, std::function<void()> confirmed = {});
    union_battle_choose_sign(unionbattle& war, const Value& ids, std::function<void()> confirmed);

private:
    void choose(int slot);
    void send();
    Node& signs() const;

    unionbattle& war_;
    Value ids_, chosen_;
    int tapped_ = 0;
    std::function<void()> confirmed_;
};
