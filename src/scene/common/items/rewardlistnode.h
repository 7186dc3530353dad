// Rewards in one row. rewardListNode spreads them from the middle, each with a sparkle:
//
//   binding<rewardListNode>(layoutNode).setInfo(pairs);   // [[id, count], ...]; call it only once
//
// rewardwithok is a list with an OK button on a darkened screen. Its entries are {id, num}.
#pragma once

#include "scene/base/baseui.h"

class rewardListNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "rewardListNode", *_bindRes = "ui_common/n_rewardList";

    void setInfo(const Value& pairs);
    // The distance between two rewards, in points, at the start and at the end of the animation.
    struct Spacing {
        double from, to;
    };
    static Spacing spacingOf(std::size_t count);
};

class rewardwithok : public baseCustomWidget {
public:
    static constexpr const char *_name = "rewardwithok", *_bindRes = "ui_common/L_rewardList";

    void onAttach() override;
    void setData(const Value& entries);
    void setOkCallback(std::function<void()> closed) { closed_ = std::move(closed); }

private:
    void close();
    std::function<void()> closed_;
};
