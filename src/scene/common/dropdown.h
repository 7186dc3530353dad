// A list that drops down from its head.
#pragma once

#include "scene/base/baseui.h"

class Drop_down_list : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/n_drop_down_list";
    using Touched = std::function<void(Widget& option, TouchPhase phase)>;

    void onAttach() override;
    void setItem(const Ref<Widget>& item); // the first is the head, the others its options
    void setCallBackFun(Touched function) { touched_ = std::move(function); }
    void setSelect(bool open);
    void setBaseItemName(const Node& optionPanel); // the head says the same
    Widget* getItemById(int number) const;         // options count from 1
    void setArrowButtonPosition(Vec2 position);
    bool isShow() const { return isShow_; }

private:
    Widget* head_ = nullptr;
    std::vector<Widget*> options_;
    Touched touched_;
    bool isShow_ = false, open_ = false; // what the head's taps have asked for, and how it stands
};
