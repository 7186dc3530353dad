// Not in use: no button of the line-up opens it.
// simplePackUI offers things of the bag, of which the player may take one along, or give the last one back.
//
//   host.showSimplePackUI(ids, chosen, [](const Value& id) { ... });   0: none goes along
#pragma once

#include "scene/base/baseui.h"

class propIcon;

class simplePackUI : public baseUI {
public:
    // Things may come more than once; `chosen` is one of them, or missing.
    simplePackUI(Node* scene, const Value& ids, const Value& chosen);
    void setSelectCallBack(std::function<void(const Value& id)> answer) { CallBackSelect_ = std::move(answer); }
    void open();

private:
    void addRow(const Value& ids, std::size_t first);
    void bind(propIcon& icon, Node& mark);
    std::function<void(const Value&)> CallBackSelect_;
    Value SelectId_;
    Weak<Node> tip_;
};
