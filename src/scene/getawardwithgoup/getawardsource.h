// What has been taken, as a column of small toasts that rise one after the other and fade.
//
//   getAwardSource& taken = panel.create<getAwardSource>();
//   taken.pushElementDataList(things);   [{id, count}, ...]
#pragma once

#include "house.h"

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
    double time_ = 0; // until the next one
};
