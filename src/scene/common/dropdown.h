// A drop-down list. Its header shows the selected option, and a tap on the header opens or closes the list.
#pragma once

#include "scene/base/baseui.h"

class Drop_down_list : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "ui_common/n_drop_down_list";
    using Touched = std::function<void(Widget& option, TouchPhase phase)>;

    void onAttach() override;
    void setItem(const Ref<Widget>& item); // adds an item: the first one is the header, all others are options
    void setCallBackFun(Touched function) { touched_ = std::move(function); }
    void setSelect(bool open);
    void setBaseItemName(const Node& optionPanel); // copies the option's text to the header
    Widget* getItemById(int number) const;         // the first option is 1; null if there is none
    void setArrowButtonPosition(Vec2 position);
    bool isShow() const { return isShow_; }

private:
    Widget* header_ = nullptr;
    std::vector<Widget*> options_;
    Touched touched_;
    bool isShow_ = false; // whether the player's last tap has opened the list
    bool open_ = false;   // whether the list is open now; setSelect() changes this, too
};
