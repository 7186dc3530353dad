/*
 * Connects the box's two buttons to callbacks that the owner can set or replace at any time; a tap
 * without a callback does nothing.
 */
#include "core/download/downloadpromptui.h"

downLoadPromptUI::downLoadPromptUI(std::string_view text) : core_baseUI("ui_updatedownload/L_DownLoadPromptUI")
{
    setString(text);
    // Calls a copy of the callback, because the callback may remove the box and so destroy the
    // member while it is running.
    part<Widget>("Button_Update").onTap([this] {
        if (const auto function = sure_)
            function();
    });
    part<Widget>("Button_Close").onTap([this] {
        if (const auto function = close_)
            function();
    });
    showScaleEffect();
}

void downLoadPromptUI::setString(std::string_view text) { part<Label>("Text").setText(text); }
void downLoadPromptUI::hideUpdateButton() { part<Node>("Button_Update").setVisible(false); }

void downLoadPromptUI::setVisibleCloseButton(bool visible)
{
    Node &close = part<Node>("Button_Close"), &update = part<Node>("Button_Update");
    close.setVisible(visible);
    if (!visible)
        update.setX(child(*rootLayout().find("Sprite_BG"), "Text").x()); // centres the button that remains
}
