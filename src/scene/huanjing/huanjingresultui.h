// Box with the results of an action that the player has repeated with one tap, such as dreams. They appear one after
// the other, with the newest at the top. After a tap, they appear faster. The button that closes the box appears after
// the last result.
//
//   huanjingresultUI::open("梦里所得", "场梦", OBJID::GOLD, {{12600}, {13180, 2}});
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

#include <vector>

class huanjingresultUI : public baseUI {
public:
    struct Attempt {
        double amount = 0;
        int crit = 1; // factor of a critical hit, already included in `amount`; 1: no critical hit
    };
    explicit huanjingresultUI(Node* scene);
    // `unit` is the text after the number of each attempt (1, 2, 3 and so on), such as "场梦".
    static huanjingresultUI& open(std::string_view title, std::string_view unit, const Value& item,
        std::vector<Attempt> attempts);
    // Shows a text above the results.
    void showMessage(std::string_view line) { child<Label>(panel(), "told").setText(line); }

private:
    void addRow();
    void enableButtonAfterPause();
    void showScrollArrows();
    ListView& list() const { return child<ListView>(panel(), "ListView"); }
    Widget& panel() const { return getChildByName<Widget>("PanelBase"); }
    Widget& button() const { return child<Widget>(panel(), "button"); } // closes the box

    std::string unit_;
    Value item_;
    std::vector<Attempt> attempts_;
    std::size_t shownCount_ = 0;
    bool isFaster_ = false;
    bool isRead_ = false; // whether the player has had time to read the whole list; then quick taps can close it, too
    Timer buttonTimer_ = 0;
};
