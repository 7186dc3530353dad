// Shows received items as small notices, which rise one after the other in a column and fade out.
//
//   getAwardSource& notices = panel.create<getAwardSource>();
//   notices.pushElementDataList(items);   // [{id, count}, ...]
#pragma once

#include "enginenames.h"

#include <deque>

class getAwardSource : public Node {
public:
    getAwardSource() { setUpdating(true); }
    void pushElementDataList(const Value& items);
    void update(double dt) override;

private:
    void upPopElement();
    std::deque<Ref<Node>> waiting_;
    std::vector<Weak<Node>> shown_;
    double time_ = 0; // seconds until the next notice appears
};
