// Rewards in one row. The first spreads them from the middle, each with a sparkle:
//
//   binding<rewardListNode>(layoutNode).setInfo(pairs);   [[id, count], ...], once
//
// The other is a list with an OK button on a darkened screen: {id, num} each.
#pragma once

#include "scene/base/baseui.h"

class rewardListNode : public baseCustomWidget {
public:
    static constexpr const char *_name = "rewardListNode", *_bindRes = "ui_common/n_rewardList";

    void setInfo(const Value& pairs);
    // How far apart so many things stand, first and in the end.
    struct Spread {
        double from, to;
    };
    static Spread spreadOf(std::size_t count);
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
