// The box in which a guild chooses its banner. It shows the banners that no other guild has.
#pragma once

#include "scene/unionwar/unionbattle.h"

class union_battle_choose_sign : public baseUI {
public:
    // Requests the banners that no other guild uses, and then opens the box. `confirmed` is called when the player
    // confirms a banner, before the choice is sent to the server.
    static void open(Node& requester, unionbattle& war, std::function<void()> confirmed = {});
    union_battle_choose_sign(unionbattle& war, const Value& ids, std::function<void()> confirmed);

private:
    void choose(int slot);
    void send();
    Node& bannersPanel() const;

    unionbattle& war_;
    Value freeBanners_, chosen_;
    int selectedSlot_ = 0;
    std::function<void()> onConfirm_;
};
