// Shows received items as small notices, which rise one after the other in a column and fade out.
//
//   getAwardSource& notices = panel.create<getAwardSource>();
//   notices.pushElementDataList(items);   // [{id, count}, ...]
#pragma once

#include "scene/base/baseui.h"

#include <deque>

class getAwardSource : public Node {
public:
    getAwardSource() { setUpdating(true); }
    void pushElementDataList(const Value& items); // leaves out items with a count of 0
    Node* pushElementData(const Value& item); // returns the new notice, or null if the item is missing in the tables
    static void flash(Node& notice); // plays an effect that draws attention to the notice; no code calls this
    void update(double dt) override;

private:
    void upPopElement();
    std::deque<Ref<Node>> waiting_;
    std::vector<Weak<Node>> shown_;
    double time_ = 0; // seconds until the next notice appears
};

// Not in use: no code opens this panel, because the friends screen shows its notices itself.
// It shows notices about received items in the middle of any screen.
class getAwardUI : public baseUI {
public:
    explicit getAwardUI(Node* scene);
    void pushElementDataList(const Value& items) { notices_.pushElementDataList(items); }
    Node* pushElementData(const Value& item) { return notices_.pushElementData(item); }

private:
    getAwardSource& notices_;
};
