// Not in use: no code opens this screen.
// settlementScene shows a victory on a screen of its own, without the battle behind it.
#pragma once

#include "scene/base/basescene.h"

class settlementScene : public baseScene {
public:
    settlementScene(std::string_view layout, const Value& record); // if `record` is missing, the screen stays empty
    void onEnter() override;

private:
    Value record_;
    bool shown_ = false;
};
