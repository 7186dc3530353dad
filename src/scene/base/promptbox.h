// Boxes that ask or tell something and wait for a button. The caller adds a box to its scene and
// shows it:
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

    void setSureCallback(std::function<void()> function) { sure_ = std::move(function); }
    void setCloseCallback(std::function<void()> function) { other_ = std::move(function); }
    void setCancelCallback(std::function<void()> function) { other_ = std::move(function); }
    void setBlankPressCallback(std::function<void()> function); // a touch beside the box closes it first
    void setGoShopCallback(std::function<void()> function) { sure_ = std::move(function); }
    void setGotMallType(int page) { page_ = page; }
    void MakeNetZOrder(); // above the layer that waits for the network
    void noClose();       // touches beside the box do nothing
    void pressSure() { press(true); }
    void changeBtn(bool callsBack); // only the sure button, in the middle
    Widget* onlyWay() const;          // the sure button, where nothing else closes the box; or null
    void warn(std::string_view does); // what cannot be undone is said on a red button

private:
    void press(bool sure);
    void leave(std::function<void()> then = {});

    const PromptKind& kind_;
    std::function<void()> sure_, other_, blank_;
    int page_;
    bool maskCloses_, sureRemoves_ = false;
};

Ref<PromptBox> promptBoxGoShop(std::string_view text, int page); // leads to that page of the mall, a MALL_PAGE_TYPE
Ref<PromptBox> promptBoxS1(std::string_view text);         // one button
Ref<PromptBox> promptBoxSC(std::string_view text);         // yes or no; no closes it
Ref<PromptBox> promptBoxSC1(std::string_view text);        // yes or no; the caller closes it
Ref<PromptBox> suer_cancel_box(std::string_view text);     // the same, which can become one button
Ref<PromptBox> sure_and_cancel_box(std::string_view text); // closes by itself, and is shown at once

// Asks above the current screen before what cannot be undone; `does` is the word on the red button. Nothing comes of
// it when who asks has gone.
void askFirst(Node& asks, std::string_view text, std::string_view does, std::function<void()> then);
