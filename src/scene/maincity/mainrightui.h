// The buttons at the right edge of the main city. They open the growth book (which shows the player's next goal), the
// shops, the old gods (who strengthen the player's roles), and the top bar with more buttons (topbuttonbar.h).
#pragma once

#include "scene/base/baseui.h"

class SP;

class mainRightUI : public baseCustomWidget {
public:
    static constexpr const char* _name = "mainRightUI";

    void onAttach() override;

    void updateGoblinRedPoint(); // updates all buttons except the one that opens the top bar
    void updateTopBar();
    Widget& button1() const { return *button1_; }

private:
    Widget& entry(std::string_view name) const;
    void updateGrowBook();

    Widget* button1_ = nullptr;
    // The animated icons of two buttons, for the shops and for the old gods (who strengthen the player's roles), and
    // the glow of the growth book when the player has reached one of its goals.
    SP *shops_ = nullptr, *gods_ = nullptr, *goal_ = nullptr;
};
