// This panel is not in use: no button of the line-up opens it.
// simplePackUI shows items of the bag. The player can choose one for a fight, or tap the chosen one to put it back.
//
//   host.showSimplePackUI(ids, chosen, [](const Value& id) { ... });   an id of 0: the player takes none
#pragma once

#include "scene/base/baseui.h"

class propIcon;

class simplePackUI : public baseUI {
public:
    // `ids` can contain the same item several times. `chosen` is the selected one, or a missing value if none is
    // selected.
    simplePackUI(Node* scene, const Value& ids, const Value& chosen);
    void setSelectCallBack(std::function<void(const Value& id)> chosen) { CallBackSelect_ = std::move(chosen); }
    void open();

private:
    void addRow(const Value& ids, std::size_t first);
    void bind(propIcon& icon, Node& mark);
    std::function<void(const Value&)> CallBackSelect_;
    Value SelectId_;
    Weak<Node> tip_;
};
