// Base classes for the screens that are shown before the game itself starts: the logo and the content update. They must
// not use the connection, the server's time or the tables, because these are set up after the update.
#pragma once

#include "enginenames.h"

#include "engine/controls.h"
#include "engine/director.h"

class coreBaseScene : public Scene {
public:
    explicit coreBaseScene(std::string_view layout = {});
    Widget* rootNode() const { return rootNode_.get(); }
    template <class T = Node> T& getChildByName(std::string_view name) const { return child<T>(*rootNode_, name); }

    void blockMessage(double delay = 0.5); // blocks all touches; after `delay` seconds, shows a turning wheel, too
    void unblockMessage();
    virtual void onKeyPressed(Key) {}

    void onEnter() override;

private:
    void handleDeveloperKey(Key key, bool pressed);

    Ref<Widget> rootNode_;
    Ref<Panel> blocklayer_;
    bool block_ = false;
};

class core_baseUI : public Node {
public:
    // The first constructor loads the layout with this name. The second uses a node that has already been loaded.
    explicit core_baseUI(std::string_view layout);
    explicit core_baseUI(const Ref<Widget>& root);
    Widget& rootLayout() const { return *rootLayout_; }
    template <class T = Node> T& getChildByName(std::string_view name, const Node* parent = nullptr) const
    {
        return child<T>(parent ? *parent : *rootLayout_, name);
    }
    static void setButtonEnable(Widget& button, bool enabled, std::string_view maskName = {});
    void showScaleEffect();
    void hideScaleEffect(std::function<void()> done = {});

private:
    void setUpLayout();
    Ref<Widget> rootLayout_;
};

// The game uses only a part of the canvas, the visible band (screen::visibleBand()). Covers the canvas above and below
// this band.
void addLetterbox(Node& scene, bool takeTouches);
// Makes a screen's layout fill the visible band (the part of the canvas that the game uses). `root` is the layout's
// root.
void resizeToVisibleBand(Widget& root);
// Moves a panel to the visible band, adds the root of its layout to it, and makes this root fill the band.
void placeInVisibleBand(Node& panel, const Ref<Widget>& root);
// Returns the part of a dialog box's layout that grows when the box opens: the layout's only child apart from dark
// backgrounds, which keep their size. If there are several other children, returns the whole layout.
Node& growingPart(Node& layout);
// Returns whether `part` covers the whole layout, as the dark background of a dialog box does.
bool coversLayout(const Node& part, const Node& layout);
// Scales a node around its middle, independently of its anchor and its setScale(). `from` and `to` are factors.
Action pressScaleTo(double seconds, double from, double to);
