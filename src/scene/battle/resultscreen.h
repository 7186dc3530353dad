// What a battle tells the screen that shows its result. The screens are panels of common/screens.h,
// made with the record of what was won or lost.
#pragma once

class ResultScreen {
public:
    virtual ~ResultScreen() = default;
    virtual void goOn() = 0;                 // the key Back: what the page's own button does, when there is one
    virtual void backOpenCostBoxMessage() {} // the server has opened the chest that was paid for
    virtual void updateKeJin() {}            // premium currency has changed
    virtual void runsAdded() {}              // what was tapped while runs were missing goes on, nothing else
};
