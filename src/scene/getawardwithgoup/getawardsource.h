// Shows received items as small notices, which rise one after the other in a column and fade out.
//
//   getAwardSource& taken = panel.create<getAwardSource>();
//   taken.pushElementDataList(things);   // [{id, count}, ...]
#pragma once

#include "enginenames.h"

#include <deque>

class getAwardSource : public Node {
public:
    getAwardSource() { setUpdating(true); }
    void pushElementDataList(const Value& things);
    void update(double dt) override;

private:
    void upPopElement();
    std::deque<Ref<Node>> waiting_;
    std::vector<Weak<Node>> shown_;
    double time_ = 0; // seconds until the next notice appears
};
