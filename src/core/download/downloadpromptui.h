// A box with two buttons for the screens before the game, and for messages that leave one way on.
// The caller adds it; it is shown already, and does not close by itself.
#pragma once

#include "core/corebasescene.h"

class downLoadPromptUI : public core_baseUI {
public:
    explicit downLoadPromptUI(std::string_view text);
    void setString(std::string_view text);
    void hideUpdateButton();
    void setVisibleCloseButton(bool visible);
    void scaleClose(std::function<void()> done) { hideScaleEffect(std::move(done)); }
    void setSureCallback(std::function<void()> function) { sure_ = std::move(function); }
    void setCloseCallback(std::function<void()> function) { close_ = std::move(function); }

private:
    template <class T> T& part(std::string_view name) const { return child<T>(getChildByName("Sprite_BG"), name); }
    std::function<void()> sure_, close_;
};
