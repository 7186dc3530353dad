// ResultScreen is the interface through which a battle informs the screen that shows its result. Such screens are
// panels of common/screens.h, and are created with a record of the result.
#pragma once

class ResultScreen {
public:
    virtual ~ResultScreen() = default;
    virtual void pressPageButton() = 0; // for the key Back: does the same as the visible button that leaves the page
    virtual void backOpenCostBoxMessage() {} // called when the server has opened the chest that the player paid for
    virtual void updateKeJin() {} // called when the player's amount of premium currency has changed
    // Called when the player has more dungeon runs. Repeats the action that failed because there were none left. The
    // screen of a lost battle does nothing here, because runs also regenerate while the player reads it.
    virtual void retryWithNewRuns() {}
};
