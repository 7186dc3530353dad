// Boxes that ask a question or show a message, and wait for a button. The caller adds the box to its scene and shows
// it:
//
//   const auto box = promptBoxSC("要离开公会吗？");
//   box->setSureCallback([=] { quit(); box->remove(); });
//   add(box).setVisible(true);
#pragma once

#include "scene/base/baseui.h"

struct PromptKind;

class PromptBox : public baseUI {
public:
    PromptBox(const PromptKind& kind, std::string_view text);

    void setSureCallback(std::function<void()> function) { sureCallback_ = std::move(function); }
    void setCloseCallback(std::function<void()> function) { closeCallback_ = std::move(function); }
    void setCancelCallback(std::function<void()> function) { closeCallback_ = std::move(function); }
    // A touch outside the box closes it and calls `function`.
    void setBlankPressCallback(std::function<void()> function);
    void setGoShopCallback(std::function<void()> function) { sureCallback_ = std::move(function); }
    void setGotMallType(int page) { mallPage_ = page; }
    void MakeNetZOrder(); // moves the box in front of the layer that blocks the screen during a request
    void noClose();       // touches outside the box do not close it
    void pressSure() { press(true); }
    // Hides the second button, if there is one, and moves the OK button to the middle. If `callsBack` is false, the OK
    // button only closes the box, and does not call the function of setSureCallback().
    void changeBtn(bool callsBack);
    Widget* onlyCloseButton() const; // the OK button if nothing else closes the box, otherwise null
    // Marks an action that cannot be undone: the OK button becomes red and gets the text `buttonText`.
    void showAsDangerous(std::string_view buttonText);

private:
    void press(bool sure);
    void removeThen(std::function<void()> then = {});

    const PromptKind& kind_;
    std::function<void()> sureCallback_, closeCallback_, outsideCallback_;
    int mallPage_;
    bool closesOnOutsideTouch_, sureOnlyCloses_ = false;
};

// The button opens the mall at `page` (a MALL_PAGE_TYPE).
Ref<PromptBox> promptBoxGoShop(std::string_view text, int page);
Ref<PromptBox> promptBoxS1(std::string_view text);         // one button; its callback must close the box
Ref<PromptBox> promptBoxSC(std::string_view text);         // yes and no; the callback for "yes" must close the box
Ref<PromptBox> promptBoxSC1(std::string_view text);        // yes and no; both callbacks must close the box
Ref<PromptBox> suer_cancel_box(std::string_view text);     // like promptBoxSC1(); changeBtn() hides one button
Ref<PromptBox> sure_and_cancel_box(std::string_view text); // yes and no; both close the box, and it is shown at once

// Asks the player to confirm an action that cannot be undone. `buttonText` is the text of the red button. If the player
// confirms, `confirmed` is called, unless the node `page` has been removed in the meantime.
void askToConfirm(Node& page, std::string_view text, std::string_view buttonText, std::function<void()> confirmed);
