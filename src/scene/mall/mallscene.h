// The mall: its pages at the left, the chosen one beside them, what one owns above.
//
// A page is made when it is chosen for the first time, and stays. One that no file makes known is not listed:
//
//   class heishiUI : public mallPage {
//   public:
//       explicit heishiUI(Node* mall) : mallPage("ui_mall/heishiUI", mall) { part<Widget>("buy").onTap(...); }
//       void show() override;                       // each time it is chosen
//       void receive(const Value& packet) override; // of the server, whoever asked for it, also while it is hidden
//   };
//   const screens::Known<heishiUI> known("heishiUI");
//
// QUICK_VIP, a MALL_PAGE_TYPE, chooses the page on which the next mall opens.
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

class goldAndToken;
class mallScene;

class mallPage : public baseUI {
public:
    mallPage(std::string_view layout, Node* mall);
    virtual void show() { setVisible(true); }
    virtual void receive(const Value&) {}

protected:
    template <class T = Node> T& part(std::string_view name) const { return child<T>(*page_, name); }
    Node& page() const { return *page_; }
    mallScene& mall() const;

private:
    Node* page_;
};

class mallScene : public baseScene {
public:
    mallScene();
    void changePage(int page); // a MALL_PAGE_TYPE; one that is not there shows none
    template <class T> T* pageAs(int page) const { return dynamic_cast<T*>(pages_[static_cast<std::size_t>(page) - 1].get()); }
    void updateInfo(); // the player's money, and what waits on each page

    void onEnter() override;
    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    static constexpr int pages = 6;
    Node& scenebg() const { return getChildByName("scenebg"); }
    Node& entry(int page) const;
    void showMore();
    void closeBoxes();

    int page_ = 0; // that is shown
    bool entered_ = false;
    std::array<Ref<mallPage>, pages> pages_;
    std::array<Node*, pages> entries_{};
    goldAndToken* money_ = nullptr;
};
