// Not in use: nothing opens it.
// settlementScene shows a victory on a screen of its own, without the battle behind it.
#pragma once

#include "scene/base/basescene.h"

class settlementScene : public baseScene {
public:
    settlementScene(std::string_view layout, const Value& record); // without a record it stays empty
    void onEnter() override;

private:
    Value record_;
    bool shown_ = false;
};
