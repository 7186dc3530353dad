// Shows where a scrolled view stands, and goes away when it rests. Bound to a node with the
// pictures "ImageBar" and "ImageBlock"; wider than tall, it lies below its view.
#pragma once

#include "scene/base/baseui.h"

#include "engine/scroll.h"

class sliderBar : public baseCustomWidget {
public:
    static constexpr const char* _bindRes = "common/scrollbar";

    void onAttach() override;
    void setInfo(ScrollView& view);
    void sliderBarScrolling() { hideDownTime_ = 1; }
    void stay() { stays_ = true; } // while there is something to scroll
    void myUpdate(double dt) override;

    // How long the block is, and where it begins, in parts of the bar. Pulled beyond an end, it shrinks.
    struct Block {
        double length, begin;
    };
    static Block blockOf(double view, double content, double scrolled);

private:
    void place(const Block& block);
    Weak<ScrollView> view_;
    double hideDownTime_ = 0;
    bool stays_ = false, hiding_ = false;
};

// A bar made in code, beside a list that is filled anew now and then.
class sliderBarUI : public Node {
public:
    sliderBarUI(std::string_view track, std::string_view thumb, Size size);
    void upDateSliderBar(ListView& list); // takes the list back to its top

private:
    sliderBar* bar_;
};
