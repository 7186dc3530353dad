// settlementFailureUI is a lost fight: another try, the way back, and what makes heroes stronger.
#pragma once

#include "scene/base/baseui.h"

class settlementFailureUI : public baseUI {
public:
    settlementFailureUI(Node* scene, const Value& record);
    void onEnter() override;

private:
    void doMissionAgain();
    void back();
    void quit();
    void showTiles();
    void toMission(std::string_view event); // of the screen that began the battle

    Value record_;
};
