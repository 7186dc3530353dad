// A pack has been bought and comes into the hand, before it is opened: {"id": a row of `recommend`, "list": its cards}.
// By the number 6 alone it is the gift at the end of the first evening, which is asked for now.
#pragma once

#include "scene/base/baseui.h"

class tuijiangoumaiUI : public baseUI {
public:
    tuijiangoumaiUI(Node* scene, const Value& with);
    void onEnter() override;

private:
    void showPack();
    void open();
    void turnOver(const Value& cards);

    std::int64_t offer_;
    Value cards_;
    bool entered_ = false, opened_ = false;
};
