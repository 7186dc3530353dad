/*
 * Slides a window in and out from above and fades it. isShow toggles the window, and its buttons
 * all lead to the same child panel. The positions from the layout are saved before anything moves
 * and serve as the targets of each drop.
 */
#include "scene/maincity/mainactivebtnwindow.h"

#include "scene/base/press.h"

namespace {

constexpr double dropSeconds = 0.2;

void dropIn(Node& node, Vec2 target, double height)
{
    node.stopActions();
    node.setVisible(true);
    node.setPosition({target.x, target.y + height});
    node.run(moveTo(dropSeconds, target));
}

} // namespace

mainActiveBtnWindow::mainActiveBtnWindow(const Ref<Widget>& layout, Node* scene)
    : baseUI(layout, scene), bg_(getChildByName("bg")), childPanel_(getChildByName("child_panel")),
      bgPosition_(bg_.position()), childPanelPosition_(childPanel_.position())
{
    childPanel_.setVisible(false);
    const Node& buttons = childNode(bg_, "model");
    for (int button = 1; button <= 5; ++button)
        onTapWithZoom(child<Widget>(buttons, format("btn_%d", button)), [this] { openChildPanel(); }, 1.2);
}

bool mainActiveBtnWindow::isShow()
{
    constexpr double height = 400, openOpacity = 100;
    const bool wasOpen = isOpen_;
    isOpen_ = !wasOpen;
    childPanel_.setVisible(false);
    // Cancels a closing that is still running; its hide() would otherwise make a quickly reopened
    // window vanish.
    stopActions();
    if (wasOpen) {
        bg_.stopActions();
        bg_.run(moveTo(dropSeconds, {bgPosition_.x, bgPosition_.y + height}));
        // The window stays visible until "bg" has slid out, and is hidden after that.
        run(sequence({delay(dropSeconds), fadeTo(0, 0), hide()}));
    } else {
        setVisible(true);
        setOpacity(0);
        run(fadeTo(0.4, openOpacity));
        dropIn(bg_, bgPosition_, height);
    }
    return wasOpen;
}

void mainActiveBtnWindow::openChildPanel()
{
    // Further taps do not restart the drop while the panel is visible.
    if (!childPanel_.visible())
        dropIn(childPanel_, childPanelPosition_, 890);
}
