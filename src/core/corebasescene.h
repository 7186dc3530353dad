// The bases of the few screens that run before the game proper: the logo and the content update.
// They know no connection, no clock and no tables.
#pragma once

#include "house.h"

#include "engine/controls.h"
#include "engine/director.h"

class coreBaseScene : public Scene {
public:
    explicit coreBaseScene(std::string_view layout = {});
    Widget* rootNode() const { return rootNode_.get(); }
    template <class T = Node> T& getChildByName(std::string_view name) const { return child<T>(*rootNode_, name); }

    void blockMessage(double delay = 0.5); // takes every touch; a wheel turns when it lasts
    void unblockMessage();
    virtual void onKeyPressed(Key) {}

    void onEnter() override;

private:
    void developersKey(Key key, bool pressed);

    Ref<Widget> rootNode_;
    Ref<Panel> blocklayer_;
    bool block_ = false;
};

class core_baseUI : public Node {
public:
    // A layout by its name, or a node that already stands in a screen's layout.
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
    void adopt();
    Ref<Widget> rootLayout_;
};

// Above and below the band that is played in, on screens that show more.
void addBlinds(Node& scene, bool takeTouches);
// Lays a screen's root out in that band.
void fillBand(Widget& root);
// The same for a panel, which takes its root in.
void fitToBand(Node& panel, const Ref<Widget>& root);
// What lies on a layout's shade, if that is one thing; else the layout itself. It grows when a box opens, and the shade stands.
Node& bodyOf(Node& layout);
bool isShade(const Node& part, const Node& layout);
// Grows or shrinks a node around its middle, whatever its anchor and scale are.
Action squeezeTo(double seconds, double from, double to);
