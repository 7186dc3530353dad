// The bases of panels, small message boxes and widgets.
//
//   class bagPanel : public baseUI {
//   public:
//       bagPanel() : baseUI("ui_bag/L_Bag") { closedBy(getChildByName("bg"), {"PanelMask", "Button_close"}); }
//   };
//   sceneFun.getCurScene()->add(make<bagPanel>()).showScaleEffect();
#pragma once

#include "house.h"

#include "engine/controls.h"
#include "engine/layout.h"

// A panel lies in the band of the screen that is played in, hidden until it is shown.
class baseUI : public Node {
public:
    explicit baseUI(std::string_view layout, Node* scene = nullptr);
    // Takes a node that already stands in a screen's layout.
    explicit baseUI(const Ref<Widget>& root, Node* scene = nullptr);

    Widget* rootLayout() const { return rootLayout_.get(); }
    Node* owner() const { return scene_.get(); } // the screen that it belongs to
    template <class T = Node> T& getChildByName(std::string_view name, const Node* parent = nullptr) const
    {
        return child<T>(parent ? *parent : rootLayout_ ? static_cast<const Node&>(*rootLayout_) : *this, name);
    }

    void setModalCallback(std::function<void()> tappedOutside); // beside everything that the layout has
    // A disabled button is dim, does nothing when tapped and shows its child of this name. One that
    // shall say why it is dim is only darkened, by `setBright`.
    static void setButtonEnable(Widget& button, bool enabled, std::string_view markName = {});

    void showScaleEffect(Node* node = nullptr); // grows from its middle; the root, when none is said
    void hideScaleEffect(Node* node = nullptr, std::function<void()> done = {}, double seconds = 0);

    // A tap on one of these, in the layout or in `panel`, clicks and closes it.
    void closedBy(const Node& panel, std::initializer_list<std::string_view> buttons);
    Widget* wayOut() const; // the first of these that can be tapped now, or null
    virtual void close(); // removes it; a panel that closes in its own way overrides this
    void onClosed(std::function<void()> function) { closed_ = std::move(function); } // called once, when it has gone

private:
    void adopt(const Ref<Widget>& root);
    Ref<Widget> rootLayout_;
    Ref<Panel> modal_;
    std::function<void()> modalCallback_, closed_;
    std::vector<Weak<Widget>> closers_;
    Weak<Node> scene_;
};

// A small box in the middle, in front of a mask that closes it. Its layout has "PanelMask" and
// "bg", in it "panel_content" and, where that belongs, "content_pos".
class baseMessageBox : public Node {
public:
    explicit baseMessageBox(std::string_view layout, Node* scene = nullptr);

    Widget& rootLayout() const { return *rootLayout_; }
    Node& bg() const { return *bg_; }
    Node& content() const; // panel_content, or bg in a layout without it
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

// Code bound to a node of a layout. A widget says which layout it comes from, and builds itself
// when it is attached:
//
//   struct itemCell : baseCustomWidget {
//       static constexpr const char *_name = "itemCell", *_bindRes = "common/item";
//       explicit itemCell(Value item);
//       void onAttach() override;
//   };
//   itemCell& cell = binding<itemCell>(layoutNode, item);   // to a node that is there
//   itemCell& other = createWidget<itemCell>(parent, item); // with a new copy of its layout
//
// A node is bound once. Rows that are filled again and again find theirs with attached<itemCell>().
class baseCustomWidget : public Attachment {
public:
    virtual void myUpdate(double) {}
    void update(double dt) final { myUpdate(dt); }
    // Of its node, which must have it.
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

// Free-standing, for lists and the like: the node carries the widget.
template <class T, class... Args> Ref<Widget> makeWidget(Args&&... args)
{
    Ref<Widget> node = widgetLayout(T::_bindRes);
    binding<T>(*node, std::forward<Args>(args)...);
    return node;
}

// A widget around a layout node, as large as that.
class baseInheritWidget : public Widget {
public:
    explicit baseInheritWidget(const Ref<Widget>& root);
    Widget& rootLayout() const { return *rootLayout_; }

private:
    Ref<Widget> rootLayout_;
};
