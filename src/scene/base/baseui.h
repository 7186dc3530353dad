// Base classes of panels, small message boxes and widgets.
//
//   class bagPanel : public baseUI {
//   public:
//       bagPanel() : baseUI("ui_bag/L_Bag") { closedBy(getChildByName("bg"), {"PanelMask", "Button_close"}); }
//   };
//   sceneFun.getCurScene()->add(make<bagPanel>()).showScaleEffect();
#pragma once

#include "enginenames.h"

#include "engine/controls.h"
#include "engine/layout.h"

// A panel fills the visible part of the canvas. A new panel is hidden until setVisible(true) or showScaleEffect() is
// called.
class baseUI : public Node {
public:
    explicit baseUI(std::string_view layout, Node* scene = nullptr);
    // Makes a panel from a node of a screen's layout. The node is moved into the panel.
    explicit baseUI(const Ref<Widget>& root, Node* scene = nullptr);

    Widget* rootLayout() const { return rootLayout_.get(); }
    Node* owner() const { return scene_.get(); } // the screen that was passed to the constructor, or null
    template <class T = Node> T& getChildByName(std::string_view name, const Node* parent = nullptr) const
    {
        return child<T>(parent ? *parent : rootLayout_ ? static_cast<const Node&>(*rootLayout_) : *this, name);
    }

    void setModalCallback(std::function<void()> tappedOutside); // called after a tap outside all widgets of the layout
    // Enables or disables a button. A disabled button is dimmed, does nothing when tapped and shows its child
    // `markName`. If a tap should still tell the player why the button is dimmed, call only setBright(false) instead.
    static void setButtonEnable(Widget& button, bool enabled, std::string_view markName = {});

    // Shows the panel with an animation in which `node` grows from its centre. Without a node, the whole layout grows,
    // except for the dark layer behind it.
    void showScaleEffect(Node* node = nullptr);
    // Hides the panel, or only `node`, with an animation of this length. 0: at once.
    void hideScaleEffect(Node* node = nullptr, std::function<void()> done = {}, double seconds = 0);

    // Makes the named buttons close the panel, with the button's sound. They are looked up in `panel` first, then in
    // the layout.
    void closedBy(const Node& panel, std::initializer_list<std::string_view> buttons);
    Widget* closeButton() const; // the first of the buttons from closedBy() that can be tapped now, or null
    virtual void close(); // removes the panel; panels that close in another way override this
    void onClosed(std::function<void()> function) { closed_ = std::move(function); } // called once, after close()

private:
    void initLayout(const Ref<Widget>& root);
    Ref<Widget> rootLayout_;
    Ref<Panel> modal_;
    std::function<void()> modalCallback_, closed_;
    std::vector<Weak<Widget>> closeButtons_;
    Weak<Node> scene_;
};

// A small box in the middle of the screen. A tap on the mask behind the box closes it. Its layout has the nodes
// "PanelMask" and "bg", and "bg" contains "panel_content". If "bg" also contains a node "content_pos", "panel_content"
// is moved to the position of that node.
class baseMessageBox : public Node {
public:
    explicit baseMessageBox(std::string_view layout, Node* scene = nullptr);

    Widget& rootLayout() const { return *rootLayout_; }
    Node& bg() const { return *bg_; }
    Node& content() const; // the node "panel_content", or "bg" if the layout has no such node
    void setString(std::string_view text);
    void showUI();

protected:
    virtual void onClickPanelMask(); // closes the box
    void close(std::function<void()> done = {});

private:
    Ref<Widget> rootLayout_;
    Node* bg_ = nullptr;
    bool closing_ = false;
};

// A widget is code that is attached to a node of a layout. It names its layout in `_bindRes`, and sets its node up in
// onAttach():
//
//   struct itemCell : baseCustomWidget {
//       static constexpr const char *_name = "itemCell", *_bindRes = "common/item";
//       explicit itemCell(Value item);
//       void onAttach() override;
//   };
//   itemCell& cell = binding<itemCell>(layoutNode, item);   // attaches it to an existing node
//   itemCell& other = createWidget<itemCell>(parent, item); // adds a new copy of its layout to the parent
//
// Bind a node only once. To update the node later, get its widget with node.findAttachment<itemCell>().
class baseCustomWidget : public Attachment {
public:
    virtual void myUpdate(double) {}
    void update(double dt) final { myUpdate(dt); }
    // Returns the descendant of the widget's node that has this name. The descendant must exist.
    template <class T = Node> T& getChildByName(std::string_view name) const { return child<T>(node(), name); }
};

inline Ref<Widget> widgetLayout(std::string_view layout) { return copyLayout(layout); }

template <class T, class... Args> T& binding(Node& node, Args&&... args)
{
    node.setUpdating(true);
    return node.attach<T>(std::forward<Args>(args)...);
}

template <class T, class... Args> T& createWidget(Node& parent, Args&&... args)
{
    Widget& node = parent.add(widgetLayout(T::_bindRes));
    return binding<T>(node, std::forward<Args>(args)...);
}

// Creates a new copy of the widget's layout without a parent, for example for a list. The returned node owns the
// widget.
template <class T, class... Args> Ref<Widget> makeWidget(Args&&... args)
{
    Ref<Widget> node = widgetLayout(T::_bindRes);
    binding<T>(*node, std::forward<Args>(args)...);
    return node;
}

// A widget that contains a node from a layout, and has the same size as this node.
class baseInheritWidget : public Widget {
public:
    explicit baseInheritWidget(const Ref<Widget>& root);
    Widget& rootLayout() const { return *rootLayout_; }

private:
    Ref<Widget> rootLayout_;
};
