/*
 * Opens and closes panels and message boxes with a growing or shrinking animation. baseUI and
 * baseMessageBox start hidden and share open() and closeAnimated(), which mark their actions and
 * the cover with scaleTag, so that opening can cancel a closing that is still running. A closing
 * first hides the animated part and then calls the function it was given, which may remove the
 * panel. For this reason, several callbacks hold a reference to the panel until they have
 * finished. baseInheritWidget instead wraps a widget that already exists.
 */
#include "scene/base/baseui.h"

#include "core/corebasescene.h"
#include "data/datadefine.h"
#include "tools/soundtools.h"

#include "engine/layout.h"
#include "engine/screen.h"

namespace {

// Tag of the animations that open and close a panel, and of the cover that closeAnimated() adds.
constexpr int scaleTag = 0x5ca1e;

void open(Node& panel, Node& node)
{
    UI_OPEN_SOUND();
    // Cancels a closing that is still running and takes away its cover. Otherwise its last step
    // would hide the panel again, and the cover would block the buttons. The `done` of that
    // closing is then not called.
    node.stopActions(scaleTag);
    panel.removeChildren(scaleTag);
    node.setVisible(true);
    panel.setVisible(true);
    node.setPressScale(0.2);
    node.setOpacity(0);
    node.run(together({pressScaleTo(UI_SCALE_TIME, 0.2, 1).ease(backOut), fadeIn(0.2)}), scaleTag);
}

// Closes a panel with an animation: `node` shrinks and is then hidden. `node` is the panel itself or a part of it.
// During the animation, an invisible cover receives all touches, so that the player can't tap the panel's buttons or
// the screen behind the panel.
void closeAnimated(Node& panel, Node& node, double seconds, std::function<void()> done)
{
    UI_CLOSE_SOUND();
    node.stopActions(scaleTag);
    // Scale and opacity are restored while the node is hidden, so that it looks normal when it is
    // next shown. `done` comes last, because it may remove the panel.
    const auto end = [&panel, &node, done = std::move(done)] {
        panel.removeChildren(scaleTag);
        node.setVisible(false);
        node.setPressScale(1);
        node.setOpacity(255);
        if (done)
            done();
    };
    if (seconds <= 0) {
        // `done` may release the node while end() is still running.
        const Ref<Node> keepAlive(&node);
        return end();
    }
    Panel& cover = panel.add(make<Panel>(canvasSize), LOCAL_ZORDER_SCENE_UI_TOP);
    cover.setTag(scaleTag);
    // The origin of the screen in the panel's coordinates, so that the cover lies over the whole
    // screen even if the panel is elsewhere.
    cover.setPosition(panel.fromScreen({}));
    cover.setTouchable(true);
    node.run(sequence({pressScaleTo(seconds, 1, 0).ease(powerOut(0.5)), end}), scaleTag);
}

} // namespace

// --- panels ---

baseUI::baseUI(std::string_view layout, Node* scene) : scene_(scene)
{
    initLayout(layout.empty() ? Ref<Widget>() : loadLayout(layout));
}
baseUI::baseUI(const Ref<Widget>& root, Node* scene) : scene_(scene) { initLayout(root); }

void baseUI::initLayout(const Ref<Widget>& root)
{
    // The panel stays invisible until showScaleEffect() is called.
    setVisible(false);
    rootLayout_ = root;
    modal_ = make<Panel>(Size{1280, 720});
    modal_->setName("Modal");
    add(modal_);
    placeInVisibleBand(*this, root);
    setUpdating(true);
}

void baseUI::setModalCallback(std::function<void()> tappedOutside)
{
    modalCallback_ = std::move(tappedOutside);
    modal_->onTap([this] {
        // Calls a copy, because the function may replace modalCallback_ or remove this panel while
        // it runs.
        const auto function = modalCallback_;
        if (!function)
            return;
        BUTTON_SOUND();
        function();
    });
}

void baseUI::setButtonEnable(Widget& button, bool enabled, std::string_view markName)
{
    core_baseUI::setButtonEnable(button, enabled, markName);
}

void baseUI::showScaleEffect(Node* node)
{
    constexpr double darkenSeconds = 0.12;
    // When a hidden panel opens, its full-size background parts fade in and don't grow with the
    // rest. Parts with an opacity other than 255 are left as they are.
    for (const Ref<Node>& part : rootLayout_ && !visible() ? rootLayout_->children() : std::vector<Ref<Node>>())
        if (coversLayout(*part, *rootLayout_) && part->opacity() == 255) {
            part->setOpacity(0);
            part->run(fadeIn(darkenSeconds));
        }
    // hideScaleEffect() hides the root layout as well as the growing part, so it must be shown
    // again here.
    if (!node && rootLayout_)
        rootLayout_->setVisible(true);
    open(*this, node ? *node : rootLayout_ ? growingPart(*rootLayout_) : *this);
}

void baseUI::hideScaleEffect(Node* node, std::function<void()> done, double seconds)
{
    if (node || !rootLayout_)
        return closeAnimated(*this, node ? *node : *this, seconds, std::move(done));
    closeAnimated(*this, growingPart(*rootLayout_), seconds, [this, done = std::move(done)] {
        // `done` may remove the panel, for example in close(), and this reference keeps it alive
        // until the callback ends.
        const Ref<Node> keepAlive(this);
        rootLayout_->setVisible(false);
        if (done)
            done();
    });
}

void baseUI::closedBy(const Node& panel, std::initializer_list<std::string_view> buttons)
{
    for (const std::string_view name : buttons) {
        Widget& button = getChildByName<Widget>(name, panel.find(name) ? &panel : nullptr);
        button.onTap([this] {
            BUTTON_SOUND();
            close();
        });
        closeButtons_.emplace_back(&button);
    }
}

Widget* baseUI::closeButton() const
{
    // Returns the first button, in the order given to closedBy(), that is visible and touchable
    // now, or null if there is none.
    for (const Weak<Widget>& one : closeButtons_)
        if (one && one->visibleInTree() && one->touchable())
            return one.get();
    return nullptr;
}

void baseUI::close()
{
    const Ref<Node> keepAlive(this);
    hideScaleEffect(nullptr, [this] { remove(); });
    // Called as soon as the closing has been started, not when the animation ends. The exchange
    // empties closed_ first, so a second close() doesn't call it again.
    if (const auto closed = std::exchange(closed_, nullptr))
        closed();
}

// --- message boxes ---

baseMessageBox::baseMessageBox(std::string_view layout, Node*) : rootLayout_(loadLayout(layout))
{
    setVisible(false);
    placeInVisibleBand(*this, rootLayout_);
    bg_ = &child(*rootLayout_, "bg");
    // With its anchor in the middle, the box grows and shrinks around its centre.
    bg_->setAnchor(0.5, 0.5);
    bg_->setPosition(rootLayout_->width() / 2, rootLayout_->height() / 2);
    Node* inside = bg_->find("panel_content");
    const Node* place = bg_->find("content_pos");
    if (!inside)
        logWarning("%s: the ui must have panel_content node ", layout);
    else if (place)
        inside->setPosition(place->position());
    child<Widget>(*rootLayout_, "PanelMask").onTap([this] { onClickPanelMask(); });
    setUpdating(true);
}

Node& baseMessageBox::content() const
{
    Node* inside = bg_->find("panel_content");
    return inside ? *inside : *bg_;
}

void baseMessageBox::setString(std::string_view text) { child<Label>(content(), "Text").setText(text); }
void baseMessageBox::showUI()
{
    // Allows close() to work again if the same box is shown once more.
    closing_ = false;
    open(*this, *bg_);
}

void baseMessageBox::onClickPanelMask()
{
    BUTTON_SOUND();
    close();
}

void baseMessageBox::close(std::function<void()> done)
{
    // A second tap during the animation is ignored, and the `done` of that second call is dropped.
    if (std::exchange(closing_, true))
        return;
    closeAnimated(*this, *bg_, UI_SCALE_TIME, [this, done = std::move(done)] {
        const Ref<Node> keepAlive(this);
        remove();
        if (done)
            done();
    });
}

// --- widgets ---

baseInheritWidget::baseInheritWidget(const Ref<Widget>& root) : rootLayout_(root)
{
    // rootLayout_ already holds the widget, so it survives being taken from its former parent.
    root->detach();
    add(root);
    // The qualified call runs Node's own setSize(), not an override.
    Node::setSize(root->size());
    setTouchable(false);
    setUpdating(true);
}
