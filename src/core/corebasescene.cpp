/*
 * Provides the common base of scenes and panels: both load a layout and fit it into the visible
 * band of the canvas. A scene also covers the strips above and below the band, handles keys and
 * can block touches while the game waits. A panel starts hidden; its scale effects show and hide
 * it, and both use growingPart() to choose the node that they scale.
 */
#include "core/corebasescene.h"

#include "core/config.h"
#include "data/cfgloader.h"
#include "data/gamesetting.h"

#include "engine/layout.h"
#include "engine/picture.h"
#include "engine/screen.h"
#include "engine/skeleton.h"
#include "native/device.h"

void addLetterbox(Node& scene, bool takeTouches)
{
    for (const bool upper : {true, false}) {
        // The strips share the height beyond 720: on a canvas 960 high, each is 120 high. The
        // upper one hangs from the top edge by its anchor, the lower one stands on the bottom
        // edge.
        ImageView& blind = scene.add(make<ImageView>("ui/common/ditu_shangxiapipeitiao.jpg"), LOCAL_ZORER_BLINDS);
        blind.setSize(canvasSize.width, (canvasSize.height - 720) / 2);
        blind.setAnchor(0, upper ? 1 : 0);
        blind.setPosition(0, upper ? canvasSize.height : 0);
        blind.setTouchable(takeTouches);
    }
}

void resizeToVisibleBand(Widget& root)
{
    const Rect band = screen::visibleBand();
    root.setAnchor(0, 0);
    root.setPosition(0, band.y);
    root.setSize(band.width, band.height);
    // Must come after setSize(), so that the children are arranged for the new size.
    root.relayout();
}

void placeInVisibleBand(Node& panel, const Ref<Widget>& root)
{
    panel.setPosition(0, screen::visibleBand().y);
    if (!root)
        return;
    if (root->parent() != &panel) {
        root->detach();
        panel.add(root);
    }
    resizeToVisibleBand(*root);
    // The panel already has the band's offset, and resizeToVisibleBand() has just given it to the
    // root as well. Without this line it would count twice: with an offset of 120, the root would
    // appear at 240.
    root->setPosition(0, 0);
}

// Sets the scale from `from` and ignores the node's current one. Halfway from 0.2 to 1.1, it is
// 0.65.
Action pressScaleTo(double seconds, double from, double to)
{
    return Action::custom(seconds,
        [=](Node&) { return [=](Node& node, double part) { node.setPressScale(from + (to - from) * part); }; });
}

// --- scenes ---

coreBaseScene::coreBaseScene(std::string_view layout)
{
    setTag(100000);
    setName("baseScene");
    director().setTimeScale(1); // resets the speed, because a developer may have changed it with a key
    if (!layout.empty()) {
        rootNode_ = loadLayout(layout);
        resizeToVisibleBand(*rootNode_);
        add(rootNode_);
    }
    addLetterbox(*this, false);
    onKey([this](Key key, bool pressed) {
        if (pressed)
            onKeyPressed(key);
        if (native::platform() == "windows")
            handleDeveloperKey(key, pressed);
    });
    setUpdating(true);
}

// The speed keys act when pressed, the others when released. Without MY_SHOW_SVN_VERSION, only
// Escape and Back work.
void coreBaseScene::handleDeveloperKey(Key key, bool pressed)
{
    if (!MY_SHOW_SVN_VERSION && key != Key::Escape && key != Key::Back)
        return;
    switch (key) {
    case Key::Up:
    case Key::W: return pressed ? director().setTimeScale(director().timeScale() * 2) : void();
    case Key::Down:
    case Key::S: return pressed ? director().setTimeScale(director().timeScale() / 2) : void();
    case Key::Escape:
    case Key::Back: return pressed ? void() : director().pop();
    case Key::R: return pressed ? void() : reloadCfgTables();
    case Key::Home: return pressed ? void() : pictures().logPictures();
    case Key::Delete: return pressed ? void() : pictures().releaseUnused();
    default: return;
    }
}

void coreBaseScene::onEnter()
{
    unblockMessage();
    after(0.1, [] { Skeleton::clearCache(); });
}

// Touches are blocked at once, but the dark layer and the wheel appear only after `delayed`
// seconds, so a shorter wait shows nothing. Calls don't nest: while blocked, another call does
// nothing, and a single unblockMessage() ends the block.
void coreBaseScene::blockMessage(double delayed)
{
    if (std::exchange(block_, true))
        return;
    if (!blocklayer_) {
        blocklayer_ = make<Panel>(canvasSize);
        Sprite& wheel = blocklayer_->create<Sprite>("images/goldicon.png");
        wheel.setName("recicleImage");
        wheel.setPosition(canvasSize.width / 2, canvasSize.height / 2);
        wheel.run(forever(rotateBy(0.8, 360)));
        add(blocklayer_, LOCAL_ZORDER_SCENE_BLOCK_LAYER);
    }
    Node& wheel = child(*blocklayer_, "recicleImage");
    blocklayer_->setVisible(true);
    blocklayer_->setTouchable(true);
    blocklayer_->setColour({0, 0, 0, 0});
    wheel.setVisible(false);
    blocklayer_->run(sequence({delay(delayed), [this, &wheel] {
                                   blocklayer_->setColour({0, 0, 0, 120});
                                   wheel.setVisible(true);
                               }}));
}

void coreBaseScene::unblockMessage()
{
    block_ = false;
    if (!blocklayer_)
        return;
    // Cancels a delay that is still running. Otherwise it could darken the layer too early during
    // the next block.
    blocklayer_->stopActions();
    blocklayer_->setTouchable(false);
    blocklayer_->setVisible(false);
}

// --- panels ---

core_baseUI::core_baseUI(std::string_view layout) : rootLayout_(loadLayout(layout)) { setUpLayout(); }
core_baseUI::core_baseUI(const Ref<Widget>& root) : rootLayout_(root) { setUpLayout(); }

void core_baseUI::setUpLayout()
{
    setVisible(false);
    placeInVisibleBand(*this, rootLayout_);
    setUpdating(true);
}

void core_baseUI::setButtonEnable(Widget& button, bool enabled, std::string_view maskName)
{
    button.setTouchable(true); // even if it is disabled, so that taps on it don't reach the nodes behind it
    button.setEnabled(enabled);
    button.setBright(enabled);
    if (Node* mask = maskName.empty() ? nullptr : button.find(maskName))
        mask->setVisible(!enabled);
}

bool coversLayout(const Node& part, const Node& layout)
{
    return part.width() >= layout.width() && part.height() >= layout.height();
}

// Children as large as the layout, such as a backdrop, don't count. In a layout of 1280x720 with a
// child of the same size and one of 600x400, the smaller child is returned. If no smaller child or
// more than one is found, the layout itself is.
Node& growingPart(Node& layout)
{
    Node* body = nullptr;
    for (const Ref<Node>& part : layout.children()) {
        if (coversLayout(*part, layout))
            continue;
        if (body)
            return layout;
        body = part.get();
    }
    return body ? *body : layout;
}

void core_baseUI::showScaleEffect()
{
    setVisible(true);
    Node& body = growingPart(*rootLayout_);
    // Scale and opacity are set before the action starts, so the panel doesn't flash at full size.
    // It grows to 1.1 in 0.2 seconds while it fades in, then settles at 1 in 0.08.
    body.setPressScale(0.2);
    body.setOpacity(0);
    const Action grow = sequence({pressScaleTo(0.2, 0.2, 1.1).ease(exponentialIn), pressScaleTo(0.08, 1.1, 1)});
    body.run(together({grow, fadeIn(0.2)}));
}

void core_baseUI::hideScaleEffect(std::function<void()> done)
{
    growingPart(*rootLayout_)
        .run(sequence({pressScaleTo(0.2, 1, 0).ease(powerOut(0.5)),
            [this, done = std::move(done)] {
                // `done` may remove the panel from its parent. This reference keeps it alive until
                // the function ends.
                const Ref<Node> keepAlive(this);
                setVisible(false);
                // Restores the scale while the panel is hidden, so it has its full size even if it
                // is shown again without the effect.
                growingPart(*rootLayout_).setPressScale(1);
                if (done)
                    done();
            }}));
}
