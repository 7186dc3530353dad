// The mall: a list of pages at the left, the chosen page beside it, and the player's money at the top.
//
// A page is created when the player chooses it for the first time, and then stays in memory. A page looks like this:
//
//   class heishiUI : public mallPage {
//   public:
//       explicit heishiUI(Node* mall) : mallPage("ui_mall/heishiUI", mall)
//       {
//           part<Widget>("buy").onTap(...);
//           keepUpToDate(*this, [this] { showGoods(); });
//       }
//       void receive(const Value& packet) override; // called for each packet from the server, even while hidden
//   };
//   const screens::Registered<heishiUI> registered("heishiUI");
//
// To open the mall on a certain page, call pushMall() or gotoMallByType() (common/gotosw.h).
#pragma once

#include "scene/base/basescene.h"
#include "scene/base/baseui.h"

#include <array>

class goldAndToken;
class mallScene;

class mallPage : public baseUI {
public:
    mallPage(std::string_view layout, Node* mall);
    virtual void show() { setVisible(true); } // called each time the player chooses the page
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
    void changePage(int page); // `page`: a MALL_PAGE_TYPE; if the mall does not have this page, no page is shown
    template <class T> T* pageAs(int page) const
    {
        return dynamic_cast<T*>(pages_[static_cast<std::size_t>(page) - 1].get());
    }
    void updateInfo(); // shows the player's money, and red dots beside the pages that have something free

    void update(double dt) override;
    void dispatchEvent(std::string_view name, const Value& data) override;

private:
    static constexpr int pages = 6;
    Node& scenebg() const { return getChildByName("scenebg"); }
    Node& entry(int page) const; // the page's button in the list
    void showScrollArrows();
    void closeBoxes();

    int page_ = 0; // MALL_PAGE_TYPE of the page that is shown, or 0
    std::array<Ref<mallPage>, pages> pages_;
    goldAndToken* money_ = nullptr;
};
