// Shows a card pack just before the player opens it. After a purchase, the panel's argument is {"id": <row of
// `recommend`>, "list": <the pack's cards>}. If the argument is the number 6, the panel shows the free pack at the end
// of the game's introduction, and requests its cards from the server when the player opens the pack.
#pragma once

#include "scene/base/baseui.h"

class tuijiangoumaiUI : public baseUI {
public:
    tuijiangoumaiUI(Node* scene, const Value& argument);
    void onEnter() override;

private:
    void showPack();
    void open();
    void revealCards(const Value& cards);

    std::int64_t offer_;
    Value cards_;
    bool hasEntered_ = false, isOpened_ = false;
};
