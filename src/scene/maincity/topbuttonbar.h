// The bar of further systems, which slides in above the main city. Three systems open as pages in
// it; the others slide it away, and call showTopBar() when they close.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class TopButtonBarLayer : public baseUI {
public:
    explicit TopButtonBarLayer(Node* city);

    void slideIn(std::function<void()> then = {});
    void slideAway(std::function<void()> then = {});
    void updateAllButton(); // red points
    void openFuncByType(int type); // of TopBarFunctionType
    void showPage(std::string_view panelName); // lowers it, or raises it when it is the one in view

private:
    struct Entry {
        int type;
        Widget* node;
    };
    struct Page {
        std::string name;
        Weak<Node> node;
        bool lowered = false;
    };
    void addEntries();
    void select(int type);
    void move(Page& page, bool down);
    Widget& main() const { return getChildByName<Widget>("Panel_main"); }
    Widget& band() const { return child<Widget>(main(), "band"); }

    std::vector<Entry> entries_;
    std::vector<Page> pages_;
    bool leaving_ = false; // under a second quick tap lies another entry by then, or nothing
    void showShades();
    void update(double dt) override;
};

class TopBarControl {
public:
    void showTopBar(int type = 0); // brings it back, or makes it; with one of TopBarFunctionType chosen
    void comeBack();               // after what was entered from it
    void removeTopBarLayer();
    void setTopNil(); // it has gone by itself
    void updateAllButton(); // its red points
    TopButtonBarLayer* topBar() const { return bar_.get(); }

private:
    void showOpener(bool shown);
    Weak<TopButtonBarLayer> bar_;
};
inline TopBarControl topbuttonbarcontrl;
