// A message box with two buttons, of which one can be hidden. It also works before the game itself has started.
// The caller adds the box to a scene, and removes it in the callbacks, because it does not close by itself.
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
