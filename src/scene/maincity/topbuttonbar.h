// The top bar of the main city, with buttons for features such as achievements and daily tasks. It slides in when the
// player taps the button at the right edge. Three features open as pages inside the bar. For all others, the bar slides
// away, and comes back when the player returns.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class TopButtonBarLayer : public baseUI {
public:
    explicit TopButtonBarLayer(Node* city);

    void slideIn(std::function<void()> onDone = {});
    void slideAway(std::function<void()> onDone = {});
    void updateAllButton(); // updates the red dots on the buttons
    void openFuncByType(int type); // opens a feature; `type` is a TopBarFunctionType
    void showPage(std::string_view panelName); // opens the page, or closes it if it is open

private:
    struct Entry {
        int type;
        Widget* node;
    };
    struct Page {
        std::string name;
        Weak<Node> node;
        bool isOpen = false;
    };
    void addEntries();
    void select(int type);
    void slidePage(Page& page, bool down);
    Widget& main() const { return getChildByName<Widget>("Panel_main"); }
    Widget& band() const { return child<Widget>(main(), "band"); }

    std::vector<Entry> entries_;
    std::vector<Page> pages_;
    // True while the bar slides away. Taps are ignored during that time, because a quick second tap could hit another
    // button of the moving bar.
    bool isLeaving_ = false;
    void updateScrollHints();
    void update(double dt) override;
};

class TopBarControl {
public:
    void showTopBar(int type = 0); // shows the bar, and opens the feature `type` (a TopBarFunctionType; 0: none)
    void showAgain();              // shows the bar when the player returns from a feature that was opened from the bar
    void removeTopBarLayer();
    void setTopNil(); // called when the bar has removed itself
    void updateAllButton(); // updates the red dots in the bar
    TopButtonBarLayer* topBar() const { return bar_.get(); }

private:
    void showOpenButton(bool shown);
    Weak<TopButtonBarLayer> bar_;
};
inline TopBarControl topbuttonbarcontrl;
