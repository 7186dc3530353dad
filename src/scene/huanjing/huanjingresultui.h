// What several goes brought, one row after the other, the newest above. A tap hurries; the button comes with the last.
//
//   huanjingresultUI::open("梦里所得", "场梦", OBJID::GOLD, {{12600}, {13180, 2}});
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

#include <vector>

class huanjingresultUI : public baseUI {
public:
    struct Go {
        double amount = 0;
        int crit = 1; // it came so many times over
    };
    explicit huanjingresultUI(Node* scene);
    // `unit` stands behind the number of each go.
    static huanjingresultUI& open(std::string_view title, std::string_view unit, const Value& item, std::vector<Go> goes);
    void say(std::string_view line) { child<Label>(panel(), "told").setText(line); } // above them

private:
    void addRow();
    void showMore();
    ListView& list() const { return child<ListView>(panel(), "ListView"); }
    Widget& panel() const { return getChildByName<Widget>("PanelBase"); }

    std::string unit_;
    Value item_;
    std::vector<Go> goes_;
    std::size_t shown_ = 0;
    bool hurried_ = false;
};
