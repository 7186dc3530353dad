// A scroll bar that disappears when the view stops moving. Its node needs the pictures "ImageBar" and "ImageBlock". If
// the node is wider than high, the bar is horizontal.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class sliderBar : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "common/scrollbar";

    void onAttach() override;
    void setInfo(ScrollView& view);
    void sliderBarScrolling() { hideDownTime_ = 1; }
    void keepVisible() { alwaysVisible_ = true; } // keeps the bar visible while there is something to scroll
    void myUpdate(double dt) override;

    // The length and the start of the scroll bar's moving block, as fractions of the bar's length (0 to 1). If the
    // player drags the contents beyond their end, the block gets shorter.
    struct Block {
        double length, begin;
    };
    static Block blockOf(double view, double content, double scrolled);

private:
    void place(const Block& exact);
    Weak<ScrollView> view_;
    double hideDownTime_ = 0;
    bool alwaysVisible_ = false, hiding_ = false;
};

// A scroll bar that is created without a layout.
class sliderBarUI : public Node {
public:
    sliderBarUI(std::string_view track, std::string_view thumb, Size size);
    void upDateSliderBar(ListView& list); // attaches the bar to the list, and scrolls the list to its top

private:
    sliderBar* bar_;
};
