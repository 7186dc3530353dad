// settlementFailureUI is a lost fight: another try, the way back, and what makes heroes stronger.
#pragma once

#include "scene/base/baseui.h"
#include "scene/battle/resultscreen.h"

class settlementFailureUI : public baseUI, public ResultScreen {
public:
    settlementFailureUI(Node* scene, const Value& record);
    void onEnter() override;
    void goOn() override { back(); }

private:
    void doMissionAgain();
    void back();
    void quit();
    void showTiles();
    void toMission(std::string_view event); // of the screen that began the battle

    Value record_;
};
